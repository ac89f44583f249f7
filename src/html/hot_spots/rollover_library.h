#pragma once

#include <string>

#include "html/page/state_image_table.h"

namespace Vireo {

// Browsers make a named image a member of the document, where handlers and this script would find it instead of these,
// or these instead of it.
inline constexpr const char16_t* kNamesOfScripts[] = {u"selected",     u"images",       u"layers", u"window",
                                                      u"changeImages", u"toggleImages", u"Array",  u"location",
                                                      u"item",         u"length"};

// The script in the head of a page with rollovers: the functions that its handlers call.
struct RolloverLibrary {
  bool finds_images = false;         // which are no members of the document in XML, nor in layers of old browsers
  bool has_selected_states = false;  // handlers choose by the selected hot spot
  std::u16string selected_name = {};
  std::u16string preload_statements = {};
  std::u16string state_functions = {};

  std::u16string WriteScript() const;  // between the marks that hide it; the page's writer lays it out
};

// One for each image that is loaded in advance.
std::u16string WritePreloadStatements(const StateImageTable& images);

}  // namespace Vireo
