#pragma once

#include <cstdint>
#include <cstring>
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "framework/core/editor/plugin_framework_host.h"
#include "host/suites/procedures.h"

// An editor with one small document, which answers what a test gives it. Memory and recordings are the program's. One
// at a time.
class FakeEditor {
 public:
  FakeEditor(int32_t image_mode, int32_t width, int32_t height);
  ~FakeEditor() { current_ = nullptr; }
  FakeEditor(const FakeEditor&) = delete;
  FakeEditor& operator=(const FakeEditor&) = delete;

  void AddColorChannel(int32_t type, std::vector<uint8_t> samples) {
    document.composite = AddChannel(document.composite, type, std::move(samples));
  }
  void SetTransparency(std::vector<uint8_t> samples) {
    document.transparency = AddChannel(nullptr, kVDChannelTransparency, std::move(samples));
  }
  void AddAlphaChannel(const char* name, int32_t id, std::vector<uint8_t> samples) {
    document.alphas = AddChannel(document.alphas, 0, std::move(samples));
    channels_.back().name = name;
    channels_.back().alpha_id = id;
  }

  std::map<VDCode, intptr_t> numbers;           // simple properties
  std::map<VDCode, std::vector<uint8_t>> data;  // complex ones
  std::map<VDCode, VDHandleBody> resources;     // one of each type
  bool refuses_writing = false;
  int reads_until_failure = -1;

  VDDocument document{sizeof(VDDocument), 1, nullptr, nullptr, nullptr};
  VDExportRecord record{};

 private:
  const VDChannel* AddChannel(const VDChannel* next, int32_t type, std::vector<uint8_t> samples) {
    ports_.push_back({samples_.emplace_back(std::move(samples)).data(), 1});
    channels_.push_back({sizeof(VDChannel), 1, next, &ports_.back(), type, 0, ""});
    return &channels_.back();
  }
  static FakeEditor* current_;

  std::deque<std::vector<uint8_t>> samples_;  // each of the whole document, row by row
  std::deque<VDChannelPortBody> ports_;
  std::deque<VDChannel> channels_;
  VDHandleProcs handles_;
  VDPropertyProcs properties_;
  VDResourceProcs resource_procs_;
  VDChannelProcs channel_procs_;
  VDColorSpaceSuite color_spaces_;
  VDBasicSuite basic_suite_;
};
