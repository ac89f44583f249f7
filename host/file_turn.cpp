#include "host/file_turn.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <string>
#include <thread>

#include "host/failure.h"
#include "host/file_saving.h"
#include "host/interrupt.h"

// The mark is a folder, since any disk makes a new one for only one of those who ask.
FileTurn::FileTurn(const std::filesystem::path& file) : mark_(FollowLink(file)) {
  mark_.replace_filename(std::string(kHiddenPrefix) + mark_.filename().string());
  constexpr int kMostTries = 1000;  // a killed run leaves its mark
  for (int tries = 0; tries < kMostTries && mkdir(mark_.c_str(), S_IRWXU) != 0 && errno == EEXIST; ++tries) {
    if (WasInterrupted()) throw Failure(file.string() + ": the wait for another run was interrupted");
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
}

FileTurn::~FileTurn() { rmdir(mark_.c_str()); }
