/*
 * Writes file name components as descriptors and reads them back, along with entries the reader
 * does not know.
 */
#include "webdoc/output/file_name_components_io.h"

#include <gtest/gtest.h>

#include "foundation/values/descriptor.h"

using enum EFileNameComponent;

namespace {

TEST(FileNameKeywords, ComeBackIntoTheSlotsThatThereAre) {
  ValueList list = WriteFileNameComponentsDescriptor({kUpperLetters, kLowerLetters, FileNameComponent(u"web")});
  ValueDictionary unknown = NewDescriptor("FileNameComponent");
  list.Append(unknown);
  SetDescriptorEnum(unknown, "FileNameComponentType", "EFileNameComponent", "weekday");
  list.Append(unknown);
  list.Append(unknown);
  FileNameComponents components{kSpace, kSpace, kSpace, kSpace, kSpace};
  // The entry without a type leaves its slot at kSpace, the unknown "weekday" becomes kDocName,
  // and the sixth entry finds no slot.
  ReadFileNameComponentsDescriptor(components, list);
  EXPECT_EQ(components,
            (FileNameComponents{kUpperLetters, kLowerLetters, FileNameComponent(u"web"), kSpace, kDocName}));
}

}  // namespace
