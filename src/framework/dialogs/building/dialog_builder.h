#pragma once

#include <string>
#include <string_view>

#include "foundation/files/file_path.h"
#include "framework/dialogs/building/layout_classes.h"
#include "framework/layout/layout_cache.h"

// From the name of a layout to windows, items and attachments. "Name.lom" is a resource 'LOMf' in the layout language,
// "Name.xml" a resource 'XMLf' of finished descriptions; any other name fails an assertion. A text that is no layout
// throws std::logic_error, and a window that fails half-way is destroyed again. For whole dialogs see
// modal_dialog_handler.h.

// These answer the first object that they made. Items go into `dialog` or, without one, into the dialog that is being
// built.
LayoutObject BuildLayout(std::string_view name, KVXDialogRef dialog = {});
// For pages that take turns: makes `group`, and the items as its members. When `group` is there already it is shown.
LayoutObject BuildLayoutInItemGroup(KVXItemRef& group, std::string_view name, KVXDialogRef dialog = {});

// A dictionary makes an object of its "className" and then its "children"; with "lazy_children" the object gets them
// unbuilt under that key. A list makes each of its dictionaries.
LayoutObject BuildFromDescription(const Value& description);
bool ShouldCreate(const ValueDictionary& description);  // by "createOnOS" and "dontCreateOnOS"

const std::string& GetCurrentLayoutName();  // of the one that is being built

// The descriptions of the whole process, and their file. That is stale after an update of the editor or the plug-in, in
// another language, and when Shift is held.
LayoutCache& GetLayoutCache();
bool LoadLayoutCache(const FilePath& file);
void SaveLayoutCache(const FilePath& file);
void FlushLayoutCache(const FilePath& file);
