#pragma once

#include <signal.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "tests/scoped_variable.h"

inline bool Eventually(const std::function<bool()>& condition) {
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(20);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > deadline) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  return true;
}

// The program of tests/device_peer as a test sees it. Whichever of them were started end with this object.
class DevicePeer {
 public:
  explicit DevicePeer(const std::filesystem::path& folder)
      : log_(folder / "peer.log"), log_variable_("DEVICE_PEER_LOG", log_) {}
  ~DevicePeer() { Kill(); }

  static std::filesystem::path GetProgram() {
    return std::filesystem::read_symlink("/proc/self/exe").replace_filename("device_peer");
  }

  static void Install(const std::filesystem::path& data_folder, const std::string& program = GetProgram()) {
    std::filesystem::create_directories(data_folder / "Orvane/Products");
    std::ofstream(data_folder / "Orvane/Products/pocketlab-1.0") << "Path=" << program << '\n';
  }

  std::vector<std::string> GetStarts() const { return ReadLog(true); }  // each the process's ID and its arguments
  std::vector<std::string> GetScripts() const { return ReadLog(false); }

  void Kill() {
    for (const std::string& start : GetStarts()) {
      const std::string process = std::to_string(std::stoi(start));
      std::error_code error;
      if (std::filesystem::read_symlink("/proc/" + process + "/exe", error) == GetProgram())
        kill(std::stoi(start), SIGKILL);
    }
  }

 private:
  std::vector<std::string> ReadLog(bool starts) const {
    std::vector<std::string> lines;
    std::ifstream file(log_);
    for (std::string line; std::getline(file, line);) {
      if ((line[0] >= '0' && line[0] <= '9') == starts) lines.push_back(line);
    }
    return lines;
  }

  std::filesystem::path log_;
  ScopedVariable log_variable_;
};
