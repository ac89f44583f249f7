#include "foundation/perf_timer.h"

#include <cstdio>

using std::chrono::steady_clock;

thread_local PerfTimer::Node* PerfTimer::current = nullptr;

PerfTimer::PerfTimer(std::string_view name, Kind kind) : outer_(current) {
  if (kind == kPhase && !outer_) return;
  auto node = std::make_unique<Node>();
  node->name = name;
  node_ = current = node.get();
  outer_ ? outer_->children.push_back(std::move(node)) : void(root_ = std::move(node));
  start_ = steady_clock::now();
}

PerfTimer::~PerfTimer() {
  if (!node_) return;
  TakeTime();
  current = outer_;
}

void PerfTimer::TakeTime() {
  node_->elapsed = std::chrono::duration_cast<std::chrono::microseconds>(steady_clock::now() - start_);
}

void PerfTimer::Print(std::ostream& out) {
  if (!node_) {
    out << "\n*** print on a PerfTimer that was not started ***\n";
    return;
  }
  TakeTime();
  out << '\n';
  PrintNode(out, *node_, 0);
}

void PerfTimer::PrintNode(std::ostream& out, const Node& node, int indentation) {
  const long long milliseconds = node.elapsed.count() / 1000;
  char time[64];
  std::snprintf(time, sizeof time, "%*sTime: %4lld.%03lld seconds, ", indentation, "", milliseconds / 1000,
                milliseconds % 1000);
  out << time << node.name << '\n';
  for (const std::unique_ptr<Node>& child : node.children) {
    if (child->elapsed > std::chrono::milliseconds(1)) PrintNode(out, *child, indentation + 2);
  }
}
