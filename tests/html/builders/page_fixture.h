#pragma once

#include <string>
#include <vector>

#include "html/page/state_image_table.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/webdoc/slices/slice_fixtures.h"
#include "webdoc/image_doc_data.h"

// Writes the page of a document and its images, as an export does.
class PageTest : public TestFolder {
 protected:
  static constexpr GRect kCanvas{0, 0, 600, 400};

  static void SetUpTestSuite();
  PageTest();

  void SetSlices(const std::vector<Vireo::Slice>& slices) { document_.SetSliceLists(MakeList(kCanvas, slices), true); }

  // Returns the page's source.
  std::string WritePage(const std::vector<SliceID>& selected = {});

  // How many pixels differ between the page, in a browser's window that is wider, and the image that the slices were
  // cut from.
  int CountWrongPixels();

  // Whether a shell command succeeds in the page's folder.
  bool Run(const std::string& command);

  CImageDocData document_;
  HTMLSettings settings_;

 private:
  StateImageTable WriteImages(const std::vector<Vireo::Slice>& cells);
};
