/*
 * Checks the messages of file exceptions and the exception type that a system error number turns
 * into. Raises throws a std::system_error inside WithFileErrors and tells whether the expected
 * type came out.
 */
#include "foundation/file_exceptions.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <string>

using NanoTrellis::ExpandDefaultText;
using NanoTrellis::UnicodeString;

namespace {

// False for another type as well as for no exception. A base class of the type thrown counts as a
// match.
template <class Expected>
bool Raises(int error, FileUse use) {
  try {
    WithFileErrors(use, "/a", [&] { throw std::system_error(error, std::generic_category()); });
  } catch (const Expected&) {
    return true;
  } catch (...) {
  }
  return false;
}

}  // namespace

TEST(FileExceptions, Messages) {
  EXPECT_EQ(ExpandDefaultText(FileNotFoundException(UnicodeString("/a b")).GetMessageKey()).UTF8(),
            "The file was not found. (/a b)");
  EXPECT_EQ(ExpandDefaultText(DiskFullException().GetMessageKey()).UTF8(), "There is not enough space on the disk.");
  try {
    // The inserted text is itself "^0" and has to appear unchanged in the message.
    throw MiscDiskStringException("$$$/x=no volume", UnicodeString("^0"));
  } catch (const MiscDiskException& failure) {
    EXPECT_EQ(ExpandDefaultText(failure.GetMessageKey()).UTF8(), "no volume (^0)");
  }
}

TEST(FileExceptions, FromSystemErrors) {
  EXPECT_TRUE(Raises<FileNotFoundException>(ENOTDIR, FileUse::kReading));
  EXPECT_TRUE(Raises<DiskFullException>(EDQUOT, FileUse::kWriting));
  EXPECT_TRUE(Raises<DuplicateNameException>(EEXIST, FileUse::kWriting));
  EXPECT_TRUE(Raises<FileAlreadyOpenException>(EBUSY, FileUse::kWriting));
  // The same EACCES gives different types for writing and for reading, so the use has to be passed
  // along with the error.
  EXPECT_TRUE(Raises<NoWritePermissionException>(EACCES, FileUse::kWriting));
  EXPECT_TRUE(Raises<MiscDiskException>(EACCES, FileUse::kReading));
  EXPECT_TRUE(Raises<std::bad_alloc>(ENOMEM, FileUse::kReading));
}
