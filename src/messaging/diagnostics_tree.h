#pragma once

#include <string>
#include <string_view>

// The state of messaging as a tree for a debugging tool, one line a node: "path;1 or 0;label;value;".
namespace Tanager {

struct DiagnosticsLine {
  std::string path = {};
  bool has_children = false;
  std::string label = {};
  std::string value = {};
};

// Reads the first line. Without a proper flag there is only the path.
DiagnosticsLine ParseDiagnosticsLine(std::string_view text);

// A place in the tree, from which lines are appended to a text.
class DiagnosticsNode {
 public:
  // The tools expect a few lines without their flag or their last ";".
  enum class Form { kBranch, kLeaf, kWithoutFlag, kUnclosed };

  DiagnosticsNode(std::string& out, std::string path) : out_(&out), path_(std::move(path)) {}

  const std::string& GetPath() const { return path_; }
  DiagnosticsNode operator/(const std::string& name) const { return {*out_, path_ + '/' + name}; }

  void Write(Form form, std::string_view label, std::string_view value) const;
  DiagnosticsNode Branch(const std::string& name, std::string_view label, std::string_view value = {}) const;
  void Leaf(const std::string& name, std::string_view label, std::string_view value) const;
  void Switch(const std::string& name, std::string_view label, bool is_on) const;
  void Adopt(std::string_view line) const;  // of another tree, which comes to hang here

 private:
  std::string* out_;
  std::string path_;
};

// The tree, indented for people.
std::string MakeReadableReport(std::string_view tree);

}  // namespace Tanager
