#include "html/page/script_functions.h"

#include "foundation/files/safe_file_writer.h"
#include "foundation/text/native_text.h"
#include "foundation/text/number_format.h"
#include "html/text/output_charset.h"

std::u16string ScriptFunctionList::AddDocumentWriteFunction(std::u16string_view markup) {
  names_.push_back(NativeToWString("fn" + NumberFormatter("%05u").FormatInteger(uint32_t(names_.size()))));
  text_ += u"function " + names_.back() + u"() { document.write( '" + std::u16string(markup) + u" '); }";
  return MakeFunctionCallTag(names_.size() - 1);
}

std::u16string ScriptFunctionList::MakeFunctionCallTag(size_t index) const {
  return names_.empty() ? std::u16string() : u"<script type=\"text/javascript\">" + names_.at(index) + u"()</script>";
}

void ScriptFunctionList::WriteScriptFile(const FilePath& path, const TreeWriterSettings& settings) const {
  StSafeFileWriter writer(path, std::endian::little);
  writer.GetStream().WriteCString(GetOutputCharset(settings).Encode(text_, TextPlace::kScript));
  writer.Commit();
}

std::u16string MakeScriptSrcTag(std::u16string_view url) {
  return url.empty() ? std::u16string()
                     : u"<script src=\"" + std::u16string(url) + u"\" type=\"text/javascript\" ></script>";
}
