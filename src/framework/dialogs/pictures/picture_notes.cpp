/*
 * Keeps the notes in one map by handle. Asking for notes that don't exist makes blank ones, so
 * callers need no check.
 */
#include "framework/dialogs/pictures/picture_notes.h"

#include <map>

namespace {

std::map<const void*, PictureNotes>& AllNotes() {
  static std::map<const void*, PictureNotes> notes;
  return notes;
}

}  // namespace

PictureNotes& GetPictureNotes(const void* handle) { return AllNotes()[handle]; }
void ForgetPictureNotes(const void* handle) { AllNotes().erase(handle); }
void ForgetAllPictureNotes() noexcept { AllNotes().clear(); }
