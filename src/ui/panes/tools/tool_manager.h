#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/regions/grect.h"
#include "foundation/text/four_char_code.h"

class ImagePane;

enum class ToolID : uint32_t {
  kNone = 0,
  kHand = FourCC("HanD"),
  kZoom = FourCC("ZooM"),
  kSliceSelect = FourCC("SlMd"),
  kEyedropper = FourCC("EyeD"),
};

// What the pointer does in the active pane. Points are those of the pane's item, modifiers those of a tracker.
class Tool {
 public:
  explicit Tool(ToolID id) : id_(id) {}
  virtual ~Tool() = default;
  Tool(const Tool&) = delete;
  Tool& operator=(const Tool&) = delete;

  ToolID GetID() const { return id_; }

  virtual bool IsForSettings() const { return false; }  // picks something for them, rather than moves the picture
  virtual int32_t GetCursorID(const ImagePane& pane, uint32_t modifiers) const = 0;
  virtual int32_t GetDragCursorID(const ImagePane& pane, uint32_t modifiers) const {
    return GetCursorID(pane, modifiers);
  }
  virtual void MouseDown(ImagePane&, GPoint, uint32_t /*modifiers*/) {}
  virtual void MouseDrag(ImagePane&, GPoint, uint32_t /*modifiers*/) {}
  virtual void MouseUp(ImagePane&, GPoint, uint32_t /*modifiers*/) {}
  virtual void Activate() {}
  virtual void Deactivate() {}

 private:
  ToolID id_;
};

// Owns the tools and knows the current one, which the preference "CurrentToolID" remembers.
class ToolManager {
 public:
  void AddTool(std::unique_ptr<Tool> tool) { tools_.push_back(std::move(tool)); }
  std::unique_ptr<Tool> RemoveTool(const Tool& tool);  // none is current when it was
  size_t GetToolCount() const { return tools_.size(); }
  Tool& GetToolAt(size_t index) const { return *tools_.at(index); }
  Tool* FindTool(ToolID id) const;

  void SetCurrentTool(Tool* tool);  // or none
  void SetCurrentToolByID(ToolID id) { SetCurrentTool(FindTool(id)); }
  Tool* GetCurrentTool();  // while none was set, the remembered one
  bool IsCurrentTool(const Tool* tool) const { return tool == current_; }

  // The current tool, or the one that these keys lend for as long as they are held: the hand with Space, the zoom tool
  // with Ctrl or Alt on top of the hand.
  Tool* GetToolFor(uint32_t modifiers);

 private:
  std::vector<std::unique_ptr<Tool>> tools_;
  Tool* current_ = nullptr;
};
