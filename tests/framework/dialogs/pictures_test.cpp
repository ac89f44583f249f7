/*
 * Decodes each PNG resource of the program and checks that the picture and cursor numbers lead to
 * something, or to nothing where none belongs. The host and the suites must stand first, since the
 * images are made through them.
 */
#include <gtest/gtest.h>

#include "framework/core/editor/plugin_framework_host.h"
#include "framework/dialogs/cursors.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/dialogs/pictures/interface_images.h"
#include "framework/dialogs/pictures/picture_ids.h"
#include "platform/resources.h"
#include "tests/window/driver/driver.h"

namespace {

TEST(Pictures, AllDecodeAndEveryNumberHasOne) {
  const TMWTrellisHost host(nullptr, &StartWindowModule());
  const StKVXSuites suites;
  // The table ends with an entry whose type is null.
  for (const platform::Resource* resource = platform::kResources; resource->type; ++resource) {
    if (std::string_view(resource->type) != "PNGf") continue;
    EXPECT_TRUE(GetInterfaceImage(resource->name).HasAlpha()) << resource->name;
  }
  for (int32_t id : PictureID::kAll) EXPECT_TRUE(GetPictureIcon(id)) << id;
  EXPECT_FALSE(GetPictureIcon(19008));
  for (int32_t id : {-3, 1000, 1003, 1007, 2005, 2006, 2007, 2008, 2017, 2052, 2066, 2125})
    EXPECT_NE(GetCursorForID(id), nullptr) << id;
  // An unknown number gives null, not some standard cursor.
  EXPECT_EQ(GetCursorForID(2009), nullptr);
}

}  // namespace
