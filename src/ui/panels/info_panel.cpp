#include "ui/panels/info_panel.h"

#include "document/composite_color.h"
#include "html/text/color_text.h"
#include "target_settings/color_tables/color_table_search.h"
#include "ui/context/dialog_context.h"

std::array<std::string, 6> DescribeColorSample(const CompositeColorSample& sample, const ColorTable& table) {
  const std::string unknown = KVXText("$$$/Trimwell/InfoPanel/Invalid=--").UTF8();
  const auto number = [&](bool is_known, int value) { return is_known ? std::to_string(value) : unknown; };
  const NativeQuad color = sample.color;
  const bool shows = sample.valid && color.alpha != 0;
  return {number(shows, color.red),
          number(shows, color.green),
          number(shows, color.blue),
          number(sample.valid, color.alpha),
          shows ? NanoTrellis::UTF16ToUTF8(ColorToHex(color)) : unknown,
          number(sample.valid && !table.IsEmpty(), FindNearestColorIndex(table, color))};
}

InfoPanel::InfoPanel(DialogContext& context)
    : LPropertyListener(CompositeColorSample::GetKey(), GetGlobalProperties()), context_(context) {
  CompositeColorSample().Store();
  StartListening();
  PropertyChanged();
}

void InfoPanel::PropertyChanged() {
  using namespace ItemID;
  constexpr int32_t kValues[] = {kRed, kGreen, kBlue, kAlpha, kHex, kIndex};
  const ColorTable table = context_.get_shown_color_table ? context_.get_shown_color_table() : ColorTable();
  const auto texts = DescribeColorSample(CompositeColorSample::Load(), table);
  for (size_t i = 0; i < texts.size(); ++i) context_.Item(kValues[i]).SetText(texts[i]);
}
