// Tells the files that exports have written from the user's own, so that the former can be replaced unasked.
#pragma once

#include <filesystem>
#include <string>

// What the disk is to know about a file that will lie at `place`: that it is a result, and of which source. The note
// goes along wherever the file is copied to, so it holds no names.
std::string MakeResultNote(const std::filesystem::path& file, const std::filesystem::path& place,
                           const std::filesystem::path& source);

// Some disks keep no notes.
void PutNote(const std::filesystem::path& file, const std::string& note);

// Whether a file begins as our pictures do. Most programs that edit one leave its beginning as it is.
bool BeginsAsOurPicture(const std::filesystem::path& file);

// Whether it lies there as we have written it. Without a note a file can be anybody's work. Our beginning is enough
// where the user has named the place, and where the disk keeps no notes.
bool IsEarlierResult(const std::filesystem::path& file, bool is_place_named);

// A source may have been moved, or lie in a new folder for temporary files each time. False also where nothing was
// noted.
bool IsResultOfOther(const std::filesystem::path& file, const std::filesystem::path& source);

// Whether an .xmp file begins as ours do. In others another program, or the user with it, keeps notes about a picture.
bool HoldsOurNotes(const std::filesystem::path& file);
