// Tells the files that exports have written from the user's own, so that the former can be replaced unasked.
#pragma once

#include <filesystem>

// Has the disk remember that a file is a result, and of which bytes. Some disks keep no notes.
void NoteResult(const std::filesystem::path& file);

// Whether a file lies there as we have written it. Without a note it can be anybody's work. That it begins as our
// pictures do is enough where the user has named the place, and where the disk keeps no notes.
bool IsEarlierResult(const std::filesystem::path& file, bool is_place_named);

// Whether a file begins as our pictures do, apart from captions that were written into it.
bool BeginsAsOurPicture(const std::filesystem::path& file);

// Whether an .xmp file begins as ours do. In others another program, or the user with it, keeps notes about a picture.
bool HoldsOurNotes(const std::filesystem::path& file);
