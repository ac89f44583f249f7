#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/dialogs/dialog_box.h"

class PropertyScope;

// The behaviour of one page of a PanelDialog. Its items exist from Initialize() on; OK and Cancel also reach a page
// that was never shown.
class DialogPanel {
 public:
  explicit DialogPanel(KVXDialogRef owner) : owner_(owner) {}
  virtual ~DialogPanel() = default;

  void Show();
  void Hide();
  void OK() { DoOK(); }
  void Cancel() { DoCancel(); }
  void Update() { DoUpdate(); }

  bool IsActive() const { return active_; }
  bool IsInitialised() const { return initialised_; }

 protected:
  virtual void Initialize() {}  // when it is first shown
  virtual void Activate() {}    // whenever it is shown
  virtual void Deactivate() {}
  virtual void DoOK() {}
  virtual void DoCancel() {}
  virtual void DoUpdate() {}  // what it shows has changed

  KVXItemRef FindItem(int32_t id) const { return owner_.Item(id); }

 private:
  const KVXDialogRef owner_;
  bool active_ = false;
  bool initialised_ = false;
};

// A dialog that shows one of several pages at a time, each built from its layout when it is first wanted. Its own
// layout has the popup 'popu' and the buttons 'prev' and 'next'; Ctrl with P, N or a digit turns the pages too.
class PanelDialog : public LDialogBox {
 public:
  // The shown page's ID is kept in the preferences under `recent_page_key`.
  PanelDialog(const ValueDictionary& description, Atom recent_page_key);

  void FinishCreate() override;
  void ListenToMessage(MessageId message, void* parameter) override;
  bool GetResetTitle(ZString&) override { return true; }
  void Reset() override { ResetPanels(); }

  void SelectPanel(Atom id);  // the first one without an ID
  void SelectNextPanel() { SelectPanelAhead(1); }
  void SelectPreviousPanel() { SelectPanelAhead(CountPanels() - 1); }
  void SelectPanelByIndex(size_t index);
  size_t CountPanels() const { return pages_.size(); }

  PropertyScope& GetPropertyScope() const { return scope_; }  // the default one when the dialog was made

 protected:
  // For the constructor of a subclass, in the order of the popup.
  void AddPanel(Atom id, std::string layout_name, const char* title, std::unique_ptr<DialogPanel> panel);
  void AddSeparator() { pages_.at(pages_.size() - 1).ends_section = true; }

  void ResetPanels();  // updates those that were built
  void ConfirmPanels();

  virtual void ShowPanel(Atom id, bool show);
  virtual bool HandleKey(const KVXTracker& tracker);
  virtual std::string GetSuffixLayoutName() const = 0;  // it makes the frame around the pages

 private:
  struct Page {
    Atom id;
    std::string layout_name;
    ZString title;
    std::unique_ptr<DialogPanel> panel;
    KVXItemRef group = {};  // of its items, once they are built
    bool ends_section = false;
  };

  bool Track(const KVXTracker& tracker) override { return HandleKey(tracker) || LDialogBox::Track(tracker); }

  size_t GetIndex(Atom id) const;
  void SelectPanelAhead(size_t count);
  void BuildPage(Page& page);

  std::vector<Page> pages_;
  PropertyScope& scope_;
  const Atom recent_page_key_;
  Atom current_page_;
};
