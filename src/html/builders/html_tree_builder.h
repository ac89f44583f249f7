#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "html/page/generation_context.h"
#include "html/page/state_image_table.h"
#include "html/tree/document_tree.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

// Builds one page. All pages have the same frame; a derived class lays the slices out in it.
class HtmlTreeBuilder {
 public:
  // See BuildPage. Everything must outlive the builder.
  HtmlTreeBuilder(const TargetGenerationContext& context, const HTMLSettings& settings,
                  const std::vector<SliceID>& selected, const StateImageTable& images);
  HtmlTreeBuilder(const HtmlTreeBuilder&) = delete;
  HtmlTreeBuilder& operator=(const HtmlTreeBuilder&) = delete;
  virtual ~HtmlTreeBuilder() = default;

  UTreeElement BuildPage();  // once

 protected:
  // Lays out the page's list, or that of a table within it.
  virtual void Build(UTreeElement& parent, const SliceList& list, const std::vector<Slice>& cells) = 0;
  virtual void AddSliceContent(UTreeElement& parent, const Slice& slice) = 0;  // of a slice that shows an image
  virtual std::u16string_view GetStyleRules() const { return {}; }             // asked for when the body is complete

  void BuildNestedTable(UTreeElement& parent, const Slice& table);
  const std::u16string& GetTableIdentifier(const SliceList& list) const;
  std::u16string MakeUniqueIdentifier(const std::u16string& base);  // a name that nothing else in the page has

  const CImageDocData& GetDocument() const { return context_.GetImageDocData(); }
  const HTMLSettings& GetSettings() const { return settings_; }
  const StateImageTable& GetImages() const { return images_; }

 private:
  void NameTables();
  void AddSlices(UTreeElement& body);

  const TargetGenerationContext& context_;
  const HTMLSettings& settings_;
  const std::vector<SliceID>& selected_;
  const StateImageTable& images_;
  std::u16string page_name_;
  std::set<std::u16string> used_identifiers_;  // in lower case
  std::map<SliceID, std::u16string> table_identifiers_;
};

}  // namespace Vireo
