/*
 * Switches between the tools and stores the ID of the chosen one in the global properties.
 * SetCurrentTool is the one place where `current_` changes, so Deactivate of the old tool runs
 * before Activate of the new. While none is current, GetCurrentTool tries the stored ID, which
 * works once a tool with that ID was added.
 */
#include "ui/panes/tools/tool_manager.h"

#include <algorithm>

#include "api/kvx_types.h"
#include "framework/core/properties/property_scope.h"

namespace {

constexpr char kCurrentToolKey[] = "CurrentToolID";

ToolID GetRememberedTool() { return ToolID(GetGlobalProperties().GetInteger(kCurrentToolKey, 0)); }

}  // namespace

std::unique_ptr<Tool> ToolManager::RemoveTool(const Tool& tool) {
  const auto found = std::ranges::find(tools_, &tool, &std::unique_ptr<Tool>::get);
  if (found == tools_.end()) return nullptr;
  std::unique_ptr<Tool> removed = std::move(*found);
  tools_.erase(found);
  // The tool has left the list but still lives in `removed`, so Deactivate can run on it. This
  // also stores kNone.
  if (IsCurrentTool(&tool)) SetCurrentTool(nullptr);
  return removed;
}

Tool* ToolManager::FindTool(ToolID id) const {
  const auto found = std::ranges::find(tools_, id, &Tool::GetID);
  return found != tools_.end() ? found->get() : nullptr;
}

void ToolManager::SetCurrentTool(Tool* tool) {
  // With none current, null returns here, so a stored ID whose tool isn't found yet is kept.
  if (IsCurrentTool(tool)) return;
  if (current_) current_->Deactivate();
  current_ = tool;
  if (current_) current_->Activate();
  const ToolID id = tool ? tool->GetID() : ToolID::kNone;
  if (id != GetRememberedTool()) GetGlobalProperties().SetInteger(kCurrentToolKey, int32_t(id));
}

Tool* ToolManager::GetCurrentTool() {
  if (!current_) SetCurrentToolByID(GetRememberedTool());
  return current_;
}

Tool* ToolManager::GetToolFor(uint32_t modifiers) {
  Tool* current = GetCurrentTool();
  // Ctrl or Alt without Space changes nothing unless the hand is current.
  if (!current || (current->GetID() != ToolID::kHand && !(modifiers & kKVXModifierSpace))) return current;
  return FindTool(modifiers & (kKVXModifierControl | kKVXModifierAlt) ? ToolID::kZoom : ToolID::kHand);
}
