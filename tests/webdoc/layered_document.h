#pragma once

#include <gtest/gtest.h>

#include "imaging/core/animation/animation.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "tests/imaging/layer_stacks.h"
#include "tests/webdoc/slices/slice_fixtures.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/register_webdoc.h"

// A document with layers of its own, which are linked to it; at first there is one, over the whole page.
class LayeredDocument : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
    RegisterWebDoc();
  }
  static void TearDownTestSuite() { UnregisterWebDoc(); }

  LayeredDocument() {
    document_.SetImage(CImage(kPage.Width(), kPage.Height()));
    document_.SetHasOwnLayers(true);
    AddLayer(kPage);
  }

  CLayer& AddLayer(const GRect& bounds) { return image_.AddLayer(MakeLayer(bounds, kRed)); }
  Tamarind::Animation& Frames() { return document_.GetAnimation(); }

  CImageDocData document_;
  CImage& image_ = document_.GetImage();
};
