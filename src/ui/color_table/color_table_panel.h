#pragma once

#include "framework/widgets/icon_popup.h"
#include "ui/color_table/color_table_pane.h"
#include "ui/context/dialog_context.h"

class ColorTableEditor;

// The page that shows the palette of the selected slices, with the buttons and the menu that edit it. A command changes
// the document's settings, and the page follows the document. It never optimises while it hears a message: a palette
// that isn't there yet is asked of the preview queue, and the one before it stays meanwhile, beside a warning.
class CLUTPanel : private SListener, private PreviewClient {
 public:
  explicit CLUTPanel(DialogContext& context);  // which has its preview area
  ~CLUTPanel() override;

  const ColorTable& GetColorTable() const { return pane_.GetPalette().table; }  // in the order that is shown

  // While it is hidden, only its colours follow the document.
  void ShowItems();
  void HideItems();

 private:
  void ListenToMessage(MessageId message, void* parameter) override;
  void GenerateTarget(LProgressScope& progress) override;

  ColorTablePane::Actions MakePaneActions();
  void SetUpButtons();
  void BuildMenu();

  void Update();
  void FetchColorTable();
  void UpdateCaption();
  void UpdateCommandStates();
  const char* ExplainEmptiness() const;
  bool HasResult() const;
  bool HasAnyTable() const;
  bool HasTarget() const;
  bool IsTableCurrent() const;
  ColorPageState GetState() const;

  void DoCommand(ColorCommand command);
  void Edit(const std::function<void(ColorTableEditor&)>& edit);
  void EditPalette(ColorCommand command, ColorTableEditor& editor) const;
  void AddEyedropperColor();
  void EditColor(NativeQuad color);
  void LoadColorTable();
  void SetSortOrder(ColorOrder order);
  bool CanChangeSelection() const;

  DialogContext& context_;
  CImageDocument& document_;
  ColorTablePane pane_;
  KVXIconPopup menu_;
  ColorOrder order_ = ColorOrder::kUnsorted;
  bool is_shown_ = false;
};
