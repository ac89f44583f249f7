#pragma once

#include <chrono>
#include <memory>
#include <ostream>
#include <string>
#include <string_view>
#include <vector>

// Measures the phases of a computation. Phases count only inside a root timer of the same thread, and otherwise cost
// one test; a phase inside another becomes its child in the report.
//
//   PerfTimer export_time("Export", PerfTimer::kRoot);
//   …                              // functions that begin with PerfTimer phase("Quantize");
//   export_time.Print(std::cerr);
class PerfTimer {
 public:
  enum Kind { kPhase, kRoot };

  explicit PerfTimer(std::string_view name, Kind kind = kPhase);
  ~PerfTimer();
  PerfTimer(const PerfTimer&) = delete;
  PerfTimer& operator=(const PerfTimer&) = delete;

  // The time so far, then the phases that took more than a millisecond, indented.
  void Print(std::ostream& out);

 private:
  struct Node {
    std::string name;
    std::chrono::microseconds elapsed{0};
    std::vector<std::unique_ptr<Node>> children;
  };

  void TakeTime();
  static void PrintNode(std::ostream& out, const Node& node, int indentation);

  static thread_local Node* current;

  std::unique_ptr<Node> root_;  // of a root timer
  Node* node_ = nullptr;        // null when nothing is measured
  Node* outer_ = nullptr;
  std::chrono::steady_clock::time_point start_;
};
