#include "ui/output/settings/settings_page.h"

#include "framework/core/properties/property_scope.h"
#include "ui/output/settings/name_component_fields.h"

void DocumentSettingsPanel::BindProperty(Atom key, std::function<Value()> get, std::function<void(const Value&)> set) {
  if (set) GetPropertyScope().AddPropertyListener(key, this);
  bindings_[key] = {std::move(get), std::move(set)};
}

void DocumentSettingsPanel::BindNameComponents(const std::string& key, int32_t first_item,
                                               FileNameComponents& components) {
  for (size_t slot = 0; slot < components.GetCount(); ++slot) {
    ZString name = ZString::FromKey("$$$/DocSettings/NamePart=Name Part ^1");
    name.ReplaceParam(1, ZString::FromInteger(int64_t(slot + 1)));
    FindItem(first_item + int32_t(slot)).SetAccessibleName(name);
    BindProperty(
        Atom(key + std::to_string(slot + 1)),
        [&components, slot] { return Value(FormatComponent(components.GetComponent(slot))); },
        [&components, slot](const Value& text) { components.SetComponent(slot, ParseComponent(text.GetString())); });
  }
}

void DocumentSettingsPanel::LoadFromSettings() {
  const StChangeListening not_by_the_user(*this, false);
  for (const auto& [key, binding] : bindings_) GetPropertyScope().SetValue(key, binding.get());
}

void DocumentSettingsPanel::ListenToMessage(MessageId message, void* parameter) {
  if (message != PropertyChangedMessage()) return;
  const Atom key = ChangedProperty(parameter);
  bindings_.at(key).set(GetPropertyScope().GetValue(key));
  SettingsChanged();
}
