#include "messaging/diagnostics_tree.h"

#include <algorithm>

#include "messaging/plain_text.h"

namespace Tanager {

DiagnosticsLine ParseDiagnosticsLine(std::string_view text) {
  std::string_view fields = TakeUpTo(text, '\n');
  DiagnosticsLine line{.path = std::string(TakeUpTo(fields, ';'))};
  const std::string_view flag = TakeUpTo(fields, ';');
  if (flag != "0" && flag != "1") return line;
  line.has_children = flag == "1";
  line.label = TakeUpTo(fields, ';');
  line.value = TakeUpTo(fields, ';');
  return line;
}

void DiagnosticsNode::Write(Form form, std::string_view label, std::string_view value) const {
  out_->append(path_).append(form == Form::kBranch ? ";1;" : form == Form::kWithoutFlag ? ";" : ";0;");
  out_->append(label).append(";").append(value).append(form == Form::kUnclosed ? "\n" : ";\n");
}

DiagnosticsNode DiagnosticsNode::Branch(const std::string& name, std::string_view label, std::string_view value) const {
  const DiagnosticsNode branch = *this / name;
  branch.Write(Form::kBranch, label, value);
  return branch;
}

void DiagnosticsNode::Leaf(const std::string& name, std::string_view label, std::string_view value) const {
  (*this / name).Write(Form::kLeaf, label, value);
}

void DiagnosticsNode::Switch(const std::string& name, std::string_view label, bool is_on) const {
  Leaf(name, label, is_on ? "ON" : "OFF");
}

void DiagnosticsNode::Adopt(std::string_view line) const { out_->append(path_).append(line).append("\n"); }

std::string MakeReadableReport(std::string_view tree) {
  const std::string rule = "----------------------\n";
  std::string report = "Hubline Diagnostics\n" + rule;
  while (!tree.empty()) {
    const DiagnosticsLine line = ParseDiagnosticsLine(TakeUpTo(tree, '\n'));
    const size_t depth = line.path.empty() ? 0 : size_t(std::count(line.path.begin() + 1, line.path.end(), '/'));
    if (line.has_children) report += '\n';
    report.append(depth, '\t').append(line.label);
    report.append(line.has_children ? ": " : line.value.empty() ? "" : " = ").append(line.value).append("\n");
  }
  return report + rule;
}

}  // namespace Tanager
