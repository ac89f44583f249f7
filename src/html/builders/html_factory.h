#pragma once

#include "html/builders/html_tree_builder.h"

namespace Vireo {

// Makes one page of several documents, each in a layer at its place.
class CHtmlFactory {
 public:
  // `file_name` is what title and comments call the page.
  CHtmlFactory(const HTMLSettings& settings, std::u16string_view file_name)
      : settings_(settings), file_name_(file_name) {}

  // The names in `images` must differ from those of the other documents. The page's scripts know one hot spot that is
  // selected, so only a document that stays alone may open with one. Nothing needs to outlive the call.
  void AddTargetPage(const TargetGenerationContext& context, const StateImageTable& images,
                     const std::vector<SliceID>& slices, GPoint position, PageOptions options);

  // Title, notice and background are those of `document`.
  UTreeElement AssemblePage(const CImageDocData& document) const;
  // A server knows only the place within one image, so each document has a map file of its own (MakeMapFileName).
  const std::u16string& GetServerMapText(size_t document) const { return parts_.at(document).server_map_text; }
  std::u16string GetCombinedServerMapText() const;

 private:
  RolloverLibrary JoinScripts() const;
  void AddHead(UTreeElement& html, const CImageDocData& document, const RolloverLibrary& script) const;

  HTMLSettings settings_;
  std::u16string file_name_;
  std::vector<HtmlPageParts> parts_;
  StateImageTable first_images_;  // where the background is found
  FilePath page_path_;
  std::set<std::u16string> used_identifiers_;
  bool needs_script_ = false;
};

}  // namespace Vireo
