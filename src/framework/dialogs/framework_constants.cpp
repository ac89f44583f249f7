/*
 * Gives layouts access to values by name, by entering pairs of name and value in the constant
 * table. The pairs stand in compile-time arrays, split by the type of their values, and
 * RegisterConstants walks through the arrays when the initializer runs it. One value can't be in
 * an array because it is computed from a platform metric at run time; RegisterMetricConstants
 * enters it separately. Layouts that use both kinds of names need both functions to have run.
 */
#include "framework/dialogs/framework_constants.h"

#include "api/kvx_item.h"
#include "framework/dialogs/desktop.h"
#include "framework/layout/constant_table.h"

namespace {

// A template because the values are message IDs, strings or integers. It stays a plain aggregate
// so that the arrays can be constexpr and the loops below can unpack it. Both depend on the order
// of the members: with the name second, the item types would still compile, as both members are
// strings there, but names and values would be exchanged.
template <class Type>
struct Constant {
  // Points to a string literal, which lives as long as the program.
  const char* name;
  Type value;
};

// A constant that the code has too.
#define NAMED(constant) \
  { #constant, constant }

// NAMED turns its argument into the text as well as the value: NAMED(msg_OK) becomes {"msg_OK",
// msg_OK}. Renaming such a constant in the code therefore renames it for layouts too, and a layout
// with the old name would no longer find it here.
constexpr Constant<MessageId> kMessages[] = {NAMED(msg_OK), NAMED(msg_Cancel), NAMED(msg_ControlClicked),
                                             NAMED(msg_ThumbDragged)};

// These values are strings, the same kind of text that KVXItemRef::GetItemType reports and IsType
// compares. A new item type needs its own line here before layouts can use its name from this
// table.
constexpr Constant<const char*> kItemTypes[] = {
    NAMED(kKVXDialType),
    NAMED(kKVXFrameType),
    NAMED(kKVXItemGroupType),
    NAMED(kKVXTabbedMenuType),
    NAMED(kKVXListBoxType),
    NAMED(kKVXHierarchyListBoxType),
    NAMED(kKVXPictureCheckBoxType),
    NAMED(kKVXPicturePushButtonType),
    NAMED(kKVXPictureRadioButtonType),
    NAMED(kKVXPictureStaticType),
    NAMED(kKVXPopupControlType),
    NAMED(kKVXPopupControlButtonType),
    NAMED(kKVXPopupSpinEditControlType),
    NAMED(kKVXPopupListType),
    NAMED(kKVXPopupMenuType),
    NAMED(kKVXResizeType),
    NAMED(kKVXScrollbarType),
    NAMED(kKVXScrollingPopupListType),
    NAMED(kKVXSliderType),
    NAMED(kKVXSpinEditType),
    NAMED(kKVXSpinEditPopupType),
    NAMED(kKVXSpinEditScrollingPopupType),
    NAMED(kKVXTextCheckBoxType),
    NAMED(kKVXTextEditType),
    NAMED(kKVXTextEditReadOnlyType),
    NAMED(kKVXTextEditMultiLineType),
    NAMED(kKVXTextEditMultiLineReadOnlyType),
    NAMED(kKVXTextEditPopupType),
    NAMED(kKVXTextEditScrollingPopupType),
    NAMED(kKVXTextPushButtonType),
    NAMED(kKVXTextRadioButtonType),
    NAMED(kKVXTextStaticType),
    NAMED(kKVXTextStaticMultiLineType),
    NAMED(kKVXProgressBarType),
    NAMED(kKVXChasingArrowsType),
    NAMED(kKVXUserType),
    NAMED(kKVXPasswordTextEditType),
};

// Justifications, units and fonts share this array because all are integers. Entries made with
// NAMED follow the constant in the code; those with a written-out number change only here. The
// application units run without a gap, number n being 100 + n, so kKVXAppUnits7 is 107.
constexpr Constant<int32_t> kTextConstants[] = {
    NAMED(kKVXLeftJustify),
    NAMED(kKVXCenterJustify),
    NAMED(kKVXRightJustify),
    NAMED(kKVXNoUnits),
    NAMED(kKVXPointUnits),
    NAMED(kKVXInchUnits),
    NAMED(kKVXMillimeterUnits),
    NAMED(kKVXCentimeterUnits),
    NAMED(kKVXPicaUnits),
    NAMED(kKVXPercentUnits),
    NAMED(kKVXDegreeUnits),
    NAMED(kKVXQUnits),
    NAMED(kKVXBase16Units),
    NAMED(kKVXPixelUnits),
    NAMED(kKVXTimeUnits),
    {"kKVXAppUnits1", 101},
    {"kKVXAppUnits2", 102},
    {"kKVXAppUnits3", 103},
    {"kKVXAppUnits4", 104},
    {"kKVXAppUnits5", 105},
    {"kKVXAppUnits6", 106},
    {"kKVXAppUnits7", 107},
    {"kKVXAppUnits8", 108},
    {"kKVXAppUnits9", 109},
    {"kKVXAppUnits10", 110},
    NAMED(kKVXDefaultFont),
    NAMED(kKVXDialogFont),
    NAMED(kKVXPaletteFont),
    NAMED(kKVXItalicDialogFont),
    NAMED(kKVXItalicPaletteFont),
    NAMED(kKVXBoldDialogFont),
    NAMED(kKVXBoldPaletteFont),
    NAMED(kKVXBoldItalicDialogFont),
    NAMED(kKVXBoldItalicPaletteFont),
    NAMED(kKVXFixedWidthFont),
    NAMED(kKVXItalicFixedWidthFont),
    NAMED(kKVXBoldFixedWidthFont),
    NAMED(kKVXBoldItalicFixedWidthFont),
};

// Styles with a number of their own mean nothing to our dialog manager.
constexpr Constant<int32_t> kStyles[] = {
    {"kKVXBlackFrameStyle", 0},
    {"kKVXGrayFrameStyle", 1},
    {"kKVXSunkenFrameStyle", 2},
    {"kKVXRaisedFrameStyle", 3},
    {"kKVXEtchedFrameStyle", 4},
    {"kKVXBlackAndSunkenRectPictureButtonStyle", 0},
    {"kKVXBlackRectPictureButtonStyle", 1},
    {"kKVXDisableAutoActivatePictureStaticStyle", 2},
    NAMED(kKVXIntegerNumeric),
    NAMED(kKVXMultiSelectListBoxStyle),
    {"kKVXDividedListBoxStyle", 2},
    {"kKVXTileListBoxStyle", 4},
    {"kKVXEntryAlwaysSelectedListBoxStyle", 8},
    {"kKVXBlackRectListBoxStyle", 16},
    {"kKVXUseImageListBoxStyle", 32},
    NAMED(kKVXEntryTextEditableListBoxStyle),
    NAMED(kKVXPasswordEditCreateOption),
    {"kKVXRightPopupMenuStyle", 0},
    {"kKVXBottomPopupMenuStyle", 1},
    NAMED(kKVXRoundPopupMenuStyle),
    {"kKVXVerticalSpinEditStyle", 0},
    {"kKVXHorizontalSpinEditStyle", 1},
    {"kKVXVerticalSpinEditPopupStyle", 0},
    {"kKVXHorizontalSpinEditPopupStyle", 4},
    {"kKVXSingleLineTextEditStyle", 0},
    NAMED(kKVXNumericTextEditStyle),
    NAMED(kKVXPasswordTextEditStyle),
    {"kKVXClippedTextStaticStyle", 1},
    {"kKVXDisableAutoActivateTextStaticStyle", 2},
    {"kKVXTruncateEndTextStaticStyle", 4},
    NAMED(kKVXTruncateMiddleTextStaticStyle),
    NAMED(kKVXUnicodeEditCreateOption),
    {"kKVXSingleLineEditPopupStyle", 0},
    {"kKVXNumericEditPopupStyle", 2},
    {"kKVXExclusiveEditPopupStyle", 5},
    {"kKVXRadioButtonOneAlwaysSetStyle", 0},
    {"kKVXRadioButtonAllowNoneSetStyle", 2},
    {"kKVXNoArrowDialStyle", 0},
    {"kKVXArrowAtEndDialStyle", 1},
    {"kKVXArrowAtCenterDialStyle", 2},
    {"kKVXNoSliderStyle", 0},
    {"kKVXNonLinearSliderStyle", 1},
    {"kKVXShowFractionSliderStyle", 2},
    NAMED(kKVXIgnoreRomanFontForcing),
};

// The windAttr_ values are separate bits, so a sum of different ones equals their union. Modal is
// bit 15 written as a signed 16-bit number: in 32 bits it is 0xFFFF8000, with the upper half set
// as well. Modal, TitleBar and Enabled together make -32768 + 2048 + 64 = -30656, whose lower half
// is 0x8840. The winPos_ values are not extended in this way: 0xA80A is stored as the positive
// 43018. Code that compares either with a 16-bit field has to mind this difference.
constexpr Constant<int32_t> kWindowConstants[] = {
    NAMED(dialog_DefaultButtonWidth),
    NAMED(dialog_DefaultMargin),
    {"windAttr_Modal", -32768},
    {"windAttr_Floating", 16384},
    {"windAttr_Regular", 8192},
    {"windAttr_CloseBox", 4096},
    {"windAttr_TitleBar", 2048},
    {"windAttr_Resizable", 1024},
    {"windAttr_SizeBox", 512},
    {"windAttr_Zoomable", 256},
    {"windAttr_ShowNew", 128},
    {"windAttr_Enabled", 64},
    {"windAttr_Targetable", 32},
    {"windAttr_GetSelectClick", 16},
    {"windAttr_HideOnSuspend", 8},
    {"windAttr_DelaySelect", 4},
    {"windAttr_EraseOnUpdate", 2},
    {"windLayer_Modal", 0},
    {"windLayer_Floating", 1},
    {"windLayer_Regular", 2},
    {"winPos_None", 0},
    {"winPos_CenterMainScreen", 0x280A},
    {"winPos_CenterParentWin", 0xA80A},
    {"winPos_CenterParentWinScreen", 0x680A},
    {"winPos_AlertMainScreen", 0x300A},
    {"winPos_AlertParentWin", 0xB00A},
    {"winPos_AlertParentWinScreen", 0x700A},
    {"winPos_StaggerMainScreen", 0x380A},
    {"winPos_StaggerParentWin", 0xB80A},
    {"winPos_StaggerParentWinScreen", 0x780A},
    {"wind_CloseItemSpacing", 5},
    {"wind_TightItemSpacing", 2},
    {"wind_ItemSpacing", 10},
    {"wind_WideItemSpacing", 20},
    {"wind_LabelSpacing", 2},
};

#undef NAMED

// No name occurs in two of the arrays, so no loop enters a name that another has entered already.
void RegisterConstants() {
  // A layout gets the plain code of the message, not a MessageId.
  for (const auto& [name, message] : kMessages) RegisterConstant(name, message.GetCode());
  for (const auto& [name, type] : kItemTypes) RegisterConstant(name, type);
  for (const auto& [name, number] : kTextConstants) RegisterConstant(name, Value(number));
  // Numbers repeat between names: kKVXSunkenFrameStyle and kKVXDividedListBoxStyle are both 2. A
  // style thus has a meaning only together with the type of its item, and a number can't be traced
  // back to one name.
  for (const auto& [name, number] : kStyles) RegisterConstant(name, Value(number));
  for (const auto& [name, number] : kWindowConstants) RegisterConstant(name, Value(number));
}

}  // namespace

// Creating the initializer enters nothing yet; the names exist once RegisterConstants has been run
// through it.
SInitializer MakeFrameworkConstantsInitializer() { return {SInitializer::kNormal, RegisterConstants, {}}; }

void RegisterMetricConstants() {
  constexpr uint32_t kCheckBoxWidthMetric = 5;
  // The metric is read once, at this call, and the sum is what layouts see: a metric of 13 gives
  // 17. A later change of the metric reaches them only through another call.
  RegisterConstant("item_LargeCheckboxExtraWidth", GetPlatformMetric(kCheckBoxWidthMetric) + 4);
}
