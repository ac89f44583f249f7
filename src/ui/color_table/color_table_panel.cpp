#include "ui/color_table/color_table_panel.h"

#include <algorithm>

#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "document/settings/color_table_editor.h"
#include "formats/color_table_file.h"
#include "formats/format_helper.h"
#include "framework/dialogs/color_picker.h"
#include "framework/dialogs/input_state.h"
#include "imaging/core/image/image.h"
#include "ui/color_table/color_table_dialogs.h"
#include "ui/context/progress_line.h"
#include "ui/panes/multi_image_pane.h"
#include "ui/panes/tools/eyedropper_color.h"

using namespace ItemID;
using Command = ColorCommand;

namespace {

constexpr char kSortOrderKey[] = "ColorSortingPreference";

constexpr struct {
  int32_t id;
  Command command;
  const char* picture;
  const char* tip;
} kButtons[] = {
    {kMapToTransparent, Command::kMap, "LayerLockTransIcon",
     "$$$/OptimizePalette/ToolTips/RemapButton=Maps selected colors to transparent"},
    {kShiftToWeb, Command::kShift, "ShiftToWeb",
     "$$$/OptimizePalette/ToolTips/WebShiftButton=Shifts/Unshifts selected colors to web palette"},
    {kLockColor, Command::kLock, "LayerLockIcon",
     "$$$/OptimizePalette/ToolTips/LockButton=Locks selected colors to prohibit being dropped"},
    {kNewColor, Command::kNewColor, "NewButton",
     "$$$/TrimWell/OptimizePalette/ToolTips/AddButton=Adds eyedropper color to palette"},
    {kDeleteColor, Command::kDelete, "TrashButton", "$$$/OptimizePalette/ToolTips/TrashButton=Deletes selected colors"},
};

constexpr struct {
  Command command;
  const char* text;  // null for a separator
} kMenuEntries[] = {
    {Command::kNewColor, "$$$/CLUTPalette/NewColor=New Color"},
    {Command::kDelete, "$$$/CLUTPalette/DeleteSelectedColors=Delete Color"},
    {},
    {Command::kSelectAll, "$$$/CLUTPalette/SelectAllColors=Select All Colors"},
    {Command::kSelectWebSafe, "$$$/CLUTPalette/SelectAllWebSafe=Select All Web Safe Colors"},
    {Command::kSelectNonWebSafe, "$$$/CLUTPalette/SelectAllNotWebSafe=Select All Non-Web Safe Colors"},
    {Command::kDeselectAll, "$$$/CLUTPalette/DeselectAllColors=Deselect All Colors"},
    {},
    {Command::kLock, "$$$/CLUTPalette/LockSelectedColors=Lock/Unlock Selected Colors"},
    {Command::kUnlockAll, "$$$/CLUTPalette/UnlockAllColors=Unlock All Colors"},
    {},
    {Command::kMap, "$$$/CLUTPalette/VDandWF/MapSelectedToTransparent=Map/Unmap Selected Colors to/from Transparent"},
    {Command::kUnmapAll, "$$$/CLUTPalette/VDandWF/UnmapTransparent=Unmap All Transparent Colors"},
    {},
    {Command::kShift, "$$$/CLUTPalette/WebShiftSeletedColors=Shift/Unshift Selected Colors to/from Web Palette"},
    {Command::kUnshiftAll, "$$$/CLUTPalette/UnshiftAllColors=Unshift All Colors"},
    {},
    {Command::kUnsorted, "$$$/CLUTPalette/SortByNothing=Unsorted"},
    {Command::kSortByHue, "$$$/CLUTPalette/SortByHue=Sort By Hue"},
    {Command::kSortByLuminance, "$$$/CLUTPalette/SortByLuminance=Sort By Luminance"},
    {Command::kSortByPopularity, "$$$/CLUTPalette/SortByPopularity=Sort By Popularity"},
    {},
    {Command::kLoad, "$$$/CLUTPalette/Load=Load Color Table..."},
    {Command::kSave, "$$$/CLUTPalette/Save=Save Color Table..."},
};

constexpr int32_t kFirstSortEntry = int32_t(Command::kUnsorted), kOrderCount = 4;

ColorOrder ReadSortOrder() {
  const int32_t order = GetGlobalProperties().GetInteger(kSortOrderKey, int32_t(ColorOrder::kLuminance));
  return order >= 0 && order < kOrderCount ? ColorOrder(order) : ColorOrder::kUnsorted;
}

FormatCapabilities GetCapabilities(FileFormat format) {
  return CanWriteFormat(format) ? GetFormatCapabilities(format) : FormatCapabilities();
}

FormatCapabilities GetCapabilities(const CImageDocument& document) {
  return GetCapabilities(document.GetCurrentTargetSettings().file_format);
}

}  // namespace

CLUTPanel::CLUTPanel(DialogContext& context)
    : context_(context),
      document_(context.GetDocument()),
      pane_(context.Item(kColorTable), MakePaneActions()),
      menu_(context.Item(kColorTableMenu)) {
  context_.Item(kColorCount).SetTipString("$$$/OptimizePalette/ToolTips/ColorCaption=Number of colors in palette");
  context_.Item(kColorTableWarning).SetPictureByName("CLUTPaletteWarning.png");
  context_.Item(kColorTableWarning).SetTipString("$$$/CLUTPalette/ToolTips/WarningTip=Color table is not current");
  SetUpButtons();
  BuildMenu();
  SetSortOrder(ReadSortOrder());
  pane_.AddListener(this);
  document_.AddListener(this);
  context_.preview_area->AddListener(this);  // which passes on the dialog's messages too
  context_.get_shown_color_table = [this] { return GetColorTable(); };
}

CLUTPanel::~CLUTPanel() { context_.get_shown_color_table = {}; }

ColorTablePane::Actions CLUTPanel::MakePaneActions() {
  ColorTablePane::Actions actions;
  for (const auto& button : kButtons)
    if (button.command != Command::kNewColor) actions.drop_buttons.push_back(context_.Item(button.id));
  actions.drop = [](KVXItemRef button) { button.SendNotify(kKVXNotifyUserChanged); };
  actions.edit = [this](NativeQuad color) { EditColor(color); };
  return actions;
}

void CLUTPanel::SetUpButtons() {
  for (const auto& button : kButtons) {
    const KVXItemRef item = context_.Item(button.id);
    item.SetPictureByName(std::string(button.picture) + ".png");
    item.SetRolloverPictureByName(std::string(button.picture) + "RO.png");
    item.SetRollover(true);
    item.SetTipString(button.tip);
    OnUserChange(item, [this, command = button.command] { DoCommand(command); });
  }
}

void CLUTPanel::BuildMenu() {
  menu_.SetItemStyle(kKVXRoundPopupMenuStyle);
  menu_.SetTipString("$$$/TrimWell/ColorPalette/ToolTips/Flyout=Color Palette Menu");
  for (const auto& [command, text] : kMenuEntries)
    text ? void(menu_.AppendMenuItem(text, int32_t(command))) : menu_.AppendSeparator();
  OnUserChange(menu_, [this] { DoCommand(Command(menu_.GetIntValue())); });
}

// ---- Following the document ----

void CLUTPanel::ShowItems() {
  is_shown_ = true;
  Update();
  menu_.Show();
  pane_.Show();
  for (const auto& button : kButtons) context_.Item(button.id).Show();
}

void CLUTPanel::HideItems() {
  is_shown_ = false;
  for (int32_t id = kColorTableMenu; id <= kColorTableWarning; ++id) context_.Item(id).Hide();
}

void CLUTPanel::ListenToMessage(MessageId message, void*) {
  const MessageId changes[] = {CImageDocument::kTargetSettingsChangedMessage,
                               CImageDocument::kOptimizedImageValidatedMessage,
                               CImageDocument::kSliceListChangedMessage,
                               CImageDocument::kSliceSelectionChangedMessage,
                               DialogContext::kImageLoadedMessage,
                               MultiImagePane::kActivePaneChangedMessage,
                               ImagePane::kViewStateChangedMessage};
  if (message == ColorTablePane::kSelectionChangedMessage) UpdateCommandStates();
  if (std::ranges::count(changes, message) > 0) Update();
}

void CLUTPanel::GenerateTarget(LProgressScope& progress) {
  document_.GetOptimizationManager().GetFinalColorTable(document_.GetOptimizationSettings(),
                                                        document_.GetCurrentTargetKey(), &progress);
  Update();
}

void CLUTPanel::Update() {
  FetchColorTable();  // the line under the picture tells a colour's index, whatever page is shown
  if (!is_shown_) return;
  pane_.Enable(HasTarget());
  pane_.SetNote(ExplainEmptiness());
  UpdateCaption();
  UpdateCommandStates();
}

void CLUTPanel::FetchColorTable() {
  const StChangeListening deaf(*this, false);
  context_.GetPreviewQueue().Remove(*this);
  if (!HasTarget() || document_.GetSelectedTargetKeys().empty()) return pane_.SetColors({});
  const COptimizationManager& manager = document_.GetOptimizationManager();
  const COptimizationSettings& settings = document_.GetOptimizationSettings();
  const SliceGroupID group = document_.GetCurrentTargetKey();
  if (!manager.IsColorTableCached(settings, group)) return context_.GetPreviewQueue().Add(*this);
  pane_.SetColors({SortColors(manager.PeekFinalColorTable(settings, group), order_),
                   settings.GetTargetSettings(group).color_table_control});
}

void CLUTPanel::UpdateCaption() {
  const bool is_mixed = document_.GetSelectedTargetKeys().size() > 1;
  const bool has_palette = HasResult() && HasAnyTable();
  ZString caption =
      ZString::FromKey(is_mixed ? "$$$/CLUTPalette/ColorMixedCaption=Mixed" : "$$$/CLUTPalette/ColorCaption=^1");
  caption.ReplaceParam(1, ZString::FromInteger(GetColorTable().GetCount()));
  context_.Item(kColorCount).SetText(caption);
  context_.Item(kColorCount).Show(has_palette);
  context_.Item(kColorTableWarning).Show(has_palette && !is_mixed && !IsTableCurrent());
}

void CLUTPanel::UpdateCommandStates() {
  const ColorPageState state = GetState();
  for (const auto& [command, text] : kMenuEntries)
    if (text) menu_.EnableMenuItem(int32_t(command), IsCommandEnabled(command, state));
  for (const auto& button : kButtons) context_.Item(button.id).Enable(IsCommandEnabled(button.command, state));
}

// Why the page stays empty; nothing while its colours are only on their way.
const char* CLUTPanel::ExplainEmptiness() const {
  const std::set<SliceGroupID> keys = document_.GetSelectedTargetKeys();
  if (!HasResult() || keys.empty()) return "";
  if (!HasAnyTable()) return "$$$/CLUTPalette/NoTable=This format has no color table.";
  return keys.size() > 1 ? "$$$/CLUTPalette/SeveralTables=Select one slice to see its colors." : "";
}

// Whether the format of a selected slice has one.
bool CLUTPanel::HasAnyTable() const {
  return std::ranges::any_of(document_.GetSelectionTargetSettings(),
                             [](const auto& entry) { return GetCapabilities(entry.second.file_format).indexed; });
}

bool CLUTPanel::HasTarget() const { return HasResult() && document_.GetSelectedTargetKeys().size() <= 1; }

// The original stands for the document's settings only where no other pane could.
bool CLUTPanel::HasResult() const {
  const MultiImagePane* area = context_.preview_area;
  if (!area || !context_.HasImage()) return false;
  return area->CountPanes() == 1 || !area->GetActivePane() || !area->GetActivePane()->IsShowingOriginal();
}

// Whether the palette is that of the settings, and a preview beside it was made with it.
bool CLUTPanel::IsTableCurrent() const {
  if (document_.GetSelectedSlices().empty()) return true;
  if (document_.IsCurrentTargetUnavailable(document_.GetCurrentTargetKey())) return false;
  const ImagePane* pane = context_.preview_area->GetActivePane();
  return !pane || pane->IsShowingOriginal() ||
         document_.GetOptimizationManager().IsOptimized(document_.GetOptimizationSettings(),
                                                        document_.GetSelectedSlices().front());
}

ColorPageState CLUTPanel::GetState() const {
  const FormatCapabilities format = GetCapabilities(document_);
  return {HasTarget(), format.indexed, format.fixed_color_table, pane_.GetPalette(), pane_.GetSelectedColors()};
}

// ---- Commands ----

void CLUTPanel::DoCommand(Command command) try {
  if (command >= Command::kSelectAll && command <= Command::kDeselectAll && !CanChangeSelection()) return;
  switch (command) {
    case Command::kNewColor:
      return AddEyedropperColor();
    case Command::kSelectAll:
      return pane_.SelectAllCells();
    case Command::kSelectWebSafe:
      return pane_.SelectWebSafe();
    case Command::kSelectNonWebSafe:
      return pane_.SelectNonWebSafe();
    case Command::kDeselectAll:
      return pane_.UnselectAllCells();
    case Command::kUnsorted:
    case Command::kSortByHue:
    case Command::kSortByLuminance:
    case Command::kSortByPopularity:
      return SetSortOrder(ColorOrder(int32_t(command) - kFirstSortEntry));
    case Command::kLoad:
      return LoadColorTable();
    case Command::kSave:
      return void(SaveColorTable(ColorTable(GetColorTable())));  // a copy: previews go on under the dialog
    default:
      return Edit([&](ColorTableEditor& editor) { EditPalette(command, editor); });
  }
} catch (...) {
  UErrorDialog().ReportCurrentException();
}

void CLUTPanel::Edit(const std::function<void(ColorTableEditor&)>& edit) {
  StShownProgress progress(context_.GetDialog(), "$$$/CLUTPalette/OptionMenu/RebuildColorTableCaption=Rebuilding...");
  ColorTableEditor editor(document_, progress);
  edit(editor);
  GenerateTarget(progress);  // the next command is meant for what it gives
}

void CLUTPanel::EditPalette(Command command, ColorTableEditor& editor) const {
  const std::vector<NativeQuad> selected = pane_.GetSelectedColors();
  switch (command) {
    case Command::kDelete:
      return editor.DeleteColors(selected);
    case Command::kLock:
      return editor.LockUnlockColors(selected);
    case Command::kUnlockAll:
      return editor.UnlockAllColors();
    case Command::kMap:
      return editor.MapUnmapTransparent(selected);
    case Command::kUnmapAll:
      return editor.UnmapAllTransparent();
    case Command::kShift:
      return editor.ShiftUnshiftColors(selected);
    case Command::kUnshiftAll:
      return editor.UnshiftAllColors();
    default:
      return;
  }
}

void CLUTPanel::AddEyedropperColor() {
  NativeQuad color = GetEyedropperColor();
  color.alpha = 255;
  Edit([&](ColorTableEditor& editor) {
    editor.AddColors({&color, 1}, ColorTable(GetColorTable()), IsControlKeyDown());
  });
  pane_.SelectColor(color);
}

void CLUTPanel::EditColor(NativeQuad color) {
  if (color.alpha < 255 || GetCapabilities(document_).fixed_color_table) return;
  RGBColor chosen(pane_.GetPalette().GetSource(color));
  if (PickColour(NanoTrellis::LocalizeStringKey("$$$/ColorPopup/Prompt=Choose a color:"), chosen, chosen))
    Edit([&](ColorTableEditor& editor) { editor.ReplaceColor(color, chosen.ToPixel()); });
}

void CLUTPanel::LoadColorTable() {
  FilePath file;
  if (OpenColorTableDialog("$$$/ColorTable/LoadTitle=Load Color Table", GetColorTableFolder(), file))
    Edit([&](ColorTableEditor& editor) { editor.SetCustomColorTable(LoadColorTableFile(file)); });
}

void CLUTPanel::SetSortOrder(ColorOrder order) {
  order_ = order;
  for (int32_t other = 0; other < kOrderCount; ++other)
    menu_.CheckMenuItem(kFirstSortEntry + other, ColorOrder(other) == order);
  GetGlobalProperties().SetInteger(kSortOrderKey, int32_t(order));
  Update();
}

bool CLUTPanel::CanChangeSelection() const {
  return std::ranges::none_of(document_.GetDocData().GetImage().GetLayerStack(),
                              [](const CLayer* layer) { return layer->GetLayerType() == LayerType::kIndexed; });
}
