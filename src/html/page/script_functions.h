#pragma once

#include <string>
#include <vector>

#include "foundation/files/file_path.h"
#include "webdoc/output/output_settings.h"

// Some browsers start an embedded object only when a script from another file has written it into the page. These are
// the functions of that file.
class ScriptFunctionList {
 public:
  // `markup` must be fit for a script's string between apostrophes. Answers the tag that calls the new function.
  std::u16string AddDocumentWriteFunction(std::u16string_view markup);
  std::u16string MakeFunctionCallTag(size_t index) const;  // empty while there are no functions

  // Writes the file in the page's encoding, in which browsers read it.
  void WriteScriptFile(const FilePath& path, const TreeWriterSettings& settings) const;

 private:
  std::vector<std::u16string> names_;
  std::u16string text_;
};

// The tag that loads a script file; empty without an address.
std::u16string MakeScriptSrcTag(std::u16string_view url);
