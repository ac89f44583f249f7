#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "html/builders/page_parts.h"
#include "html/builders/slice_image.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

// What differs between the pages of one document.
struct PageOptions {
  HotSpotID selected = {};                         // when the page opens
  ScriptFunctionList* script_functions = nullptr;  // gets the functions for embedded objects
  // For one of several parts of a page: the identifiers that the others have, in lower case. Its own are added.
  std::set<std::u16string>* used_identifiers = nullptr;
  size_t part = 0;  // which of them it is
};

// Builds the pages of a document. All pages have the same frame; a derived class lays the slices out in it.
class HtmlTreeBuilder {
 public:
  // `selected` are the slices to show, or empty for all. Context and settings must outlive the builder.
  HtmlTreeBuilder(const TargetGenerationContext& context, const HTMLSettings& settings, std::vector<SliceID> selected);
  HtmlTreeBuilder(const HtmlTreeBuilder&) = delete;
  HtmlTreeBuilder& operator=(const HtmlTreeBuilder&) = delete;
  virtual ~HtmlTreeBuilder() = default;

  // `images` must have every image of MakeSliceListForSave, the spacer when NeedsSpacerImage says so, and the copy of
  // the background image if one is made. WriteHtml writes the page.
  UTreeElement BuildPage(StateImageTable images, const PageOptions& options = {});

  const HtmlPageParts& GetPageParts() const { return parts_; }  // of the last page

 protected:
  // Lays out the page's list, or that of a table within it.
  virtual void Build(UTreeElement& parent, const SliceList& list, const std::vector<Slice>& cells) = 0;

  UTreeElement& AddSliceContent(UTreeElement& parent, const Slice& slice);  // answers the slice's image
  void BuildNestedTable(UTreeElement& parent, const Slice& table);
  const std::u16string& GetTableIdentifier(const SliceList& list) const;
  std::u16string MakeUniqueIdentifier(const std::u16string& base);  // a name that nothing else in the page has
  void AddStyleRule(const std::u16string& rule) { parts_.style_rules += rule; }

  const CImageDocData& GetDocument() const { return context_.GetImageDocData(); }
  const HTMLSettings& GetSettings() const { return settings_; }
  const StateImageTable& GetImages() const { return images_; }

 private:
  void NameTables();
  void BuildParts(const PageOptions& options);
  UTreeElement BuildFrame();
  UTreeElement BuildBackgroundPage() const;

  const TargetGenerationContext& context_;
  const HTMLSettings& settings_;
  const std::vector<SliceID> selected_;
  const std::u16string page_name_;

  // These belong to the page that is being built.
  StateImageTable images_;
  HtmlPageParts parts_;
  const SliceImages* slice_images_ = nullptr;
  std::set<std::u16string> used_identifiers_;  // in lower case
  std::map<SliceID, std::u16string> table_identifiers_;
};

}  // namespace Vireo
