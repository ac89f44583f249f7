// Tells the files that exports have written from the user's own, so that the former can be replaced unasked.
#pragma once

#include <filesystem>

// Notes on the disk that this file is a result, and of which source. Some disks keep no such notes.
void MarkAsResult(const std::filesystem::path& file, const std::filesystem::path& source);

// False for a file that was edited since. One without a note, like a copy, must carry our name in it.
bool IsEarlierResult(const std::filesystem::path& file);

// A source may have been moved, or lie in a new folder for temporary files each time. False also where nothing was
// noted.
bool IsResultOfOther(const std::filesystem::path& file, const std::filesystem::path& source);

// Whether an .xmp file begins as ours do. In others another program, or the user with it, keeps notes about a picture.
bool HoldsOurNotes(const std::filesystem::path& file);
