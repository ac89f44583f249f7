/*
 * Builds windows, items and attachments from layout descriptions. BuildLayout() gets a description
 * from the cache or the resources, and BuildFromDescription() walks it: a dictionary makes one
 * object and then its children, a list makes its entries in order. Where a new object goes is
 * decided by the shared build context, which is therefore saved and put back around each layout
 * and each list entry. The layout cache is loaded and saved under a stamp that changes with the
 * program.
 */
#include "framework/dialogs/building/dialog_builder.h"

#include <filesystem>

#include "foundation/markup/value_markup_reader.h"
#include "foundation/null_check.h"
#include "foundation/text/four_char_code.h"
#include "foundation/text/languages.h"
#include "foundation/value_restorer.h"
#include "framework/core/description_values.h"
#include "framework/core/resource_data.h"
#include "framework/dialogs/building/build_context.h"
#include "framework/dialogs/building/item_generator.h"
#include "framework/dialogs/building/layout_functions.h"
#include "framework/dialogs/input_state.h"
#include "framework/dialogs/pictures/interface_images.h"
#include "framework/layout/layout_document.h"
#include "platform/standard_folders.h"

namespace {

std::string& CurrentLayoutName() {
  static std::string name;
  return name;
}

Value ReadDescription(std::string_view name) {
  // The ending picks the source: ".lom" is a layout resource, and anything else is markup, which
  // may itself be a reanimation document or plain XML values.
  if (name.ends_with(".lom")) return Reanimate(LoadLayoutResource(name));
  const std::span<const uint8_t> markup = LoadResourceData(FourCC("XMLf"), name);
  return IsReanimationDocument(markup) ? Reanimate(markup) : ReadXMLValue(markup);
}

Value GetDescription(std::string_view name) {
  NanoTrellis::Require(name.ends_with(".lom") || name.ends_with(".xml"));
  // A void value means that the name isn't cached; the description is then read once and kept for
  // later calls.
  Value description = GetLayoutCache().LookupCachedLayout(name);
  if (!description.IsVoid()) return description;
  description = ReadDescription(name);
  GetLayoutCache().CacheLayout(description, name);
  return description;
}

// The key "lazy_children" comes in as a truth value and goes out holding the children themselves.
// With "children" gone, BuildObject() doesn't build them; with no children, neither key remains.
void HoldChildrenBack(ValueDictionary& description) {
  const Value children = description.Get("children");
  description.Remove("children");
  description.Remove("lazy_children");
  if (!children.IsVoid()) description.Set("lazy_children", children);
}

LayoutObject BuildObject(ValueDictionary description) {
  if (!ShouldCreate(description)) return {};
  if (GetBooleanOption(description, "lazy_children", false)) HoldChildrenBack(description);
  LayoutObject object = CreateByClass(GetAtomPropertyOr(description, "className", {}), description);
  // If no object was made, its children are skipped too, as they would otherwise end up on
  // whatever the context holds.
  if (!IsNothing(object) && HasValue(description, "children")) BuildFromDescription(description.Get("children"));
  return object;
}

LayoutObject BuildList(const ValueList& descriptions) {
  LayoutObject first;
  for (const Value& description : descriptions) {
    if (description.GetType() != ValueType::kDictionary) continue;
    const StValueRestorer attachable(GetBuildContext().attachable);  // attachments hang on the parent, not on a sibling
    LayoutObject object = BuildObject(description.GetDictionary());
    // The first object that was really made is the result, so entries left out by ShouldCreate()
    // don't hide a later one.
    if (IsNothing(first)) first = std::move(object);
  }
  return first;
}

// The present group and item count only within their own dialog.
BuildContext ContextFor(KVXDialogRef dialog) {
  // Without a dialog, or with the present one, the whole context carries on. Another dialog starts
  // with no group and no attachable, so nothing gets added to an item of the wrong dialog.
  return !dialog || dialog == GetBuildContext().dialog ? GetBuildContext() : BuildContext{dialog, {}};
}

// Joins the system language and the modification times of program and library, so a change in any
// of them gives a different stamp.
std::string GetCacheStamp() {
  std::string stamp = std::to_string(GetSystemLanguage());
  for (const std::string& path : {platform::GetProgramPath(), platform::GetLibraryPath()}) {
    // With an error code, a file that can't be examined doesn't throw; its time is then a fixed
    // minimum value.
    std::error_code unknown;
    stamp += ' ' + std::to_string(std::filesystem::last_write_time(path, unknown).time_since_epoch().count());
  }
  return stamp;
}

}  // namespace

std::unique_ptr<LKVXWindow> LKVXWindow::CreateFromLayout(std::string_view name, bool show) {
  const StBuildContext context{KVXDialogRef()};  // nothing of a dialog that is being built around it
  LayoutObject object = BuildLayout(name);
  // Throws if the layout's first object isn't a window.
  std::unique_ptr<LKVXWindow> window = std::move(*ThrowIfNull(std::get_if<std::unique_ptr<LKVXWindow>>(&object)));
  if (show) window->Show();
  window->FinishCreate();
  return window;
}

LayoutObject BuildLayout(std::string_view name, KVXDialogRef dialog) {
  // Both values are put back on return or on an exception, so a layout can be built in the midst
  // of another.
  const StValueRestorer layout_name(CurrentLayoutName(), std::string(name));
  const StValueRestorer context(GetBuildContext(), ContextFor(dialog));
  return BuildFromDescription(GetDescription(name));
}

LayoutObject BuildLayoutInItemGroup(KVXItemRef& group, std::string_view name, KVXDialogRef dialog) {
  // The contents are built the first time only. Later calls show the existing group and return
  // nothing.
  if (group) {
    group.Show();
    return {};
  }
  const BuildContext around = ContextFor(dialog);
  group = ThrowIfNull(around.dialog.CreateItem(0, kKVXItemGroupType, GRect::FromSize(1, 1)));
  // A group made inside another one joins it, and then takes its place in the context for the
  // items built below.
  if (around.group) group.AddToGroup(around.group);
  const StBuildContext context(around.dialog, group);
  return BuildLayout(name);
}

LayoutObject BuildFromDescription(const Value& description) {
  return description.GetType() == ValueType::kDictionary ? BuildObject(description.GetDictionary())
                                                         : BuildList(description.GetList());
}

bool ShouldCreate(const ValueDictionary& description) {
  const std::optional<std::string> only_on = ValueAsText(description.Get("createOnOS"));
  const std::optional<std::string> never_on = ValueAsText(description.Get("dontCreateOnOS"));
  // A missing field sets no condition. If both fields match the present system, "dontCreateOnOS"
  // wins and the object isn't made.
  return (!only_on || MatchesOperatingSystem(*only_on)) && !(never_on && MatchesOperatingSystem(*never_on));
}

const std::string& GetCurrentLayoutName() { return CurrentLayoutName(); }

LayoutCache& GetLayoutCache() {
  static LayoutCache cache;
  return cache;
}

bool LoadLayoutCache(const FilePath& file) {
  // The last argument is false while the Shift key is held down.
  const bool is_loaded = GetLayoutCache().Load(file, GetCacheStamp(), !IsShiftKeyDown());
  SetInterfaceImageCaching(!is_loaded);  // pictures are kept for as long as every layout is
  return is_loaded;
}

// The stamp must be made the same way as in LoadLayoutCache(), or a saved cache would not be
// recognized.
void SaveLayoutCache(const FilePath& file) { GetLayoutCache().Save(file, GetCacheStamp()); }

void FlushLayoutCache(const FilePath& file) {
  GetLayoutCache().Flush(file, GetCacheStamp());
  SetInterfaceImageCaching(false);
}
