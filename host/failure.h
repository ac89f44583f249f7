#pragma once

#include <stdexcept>
#include <string>

// Something went wrong that the user can read about: the text says what, and with which file or option.
struct Failure : std::runtime_error {
  using runtime_error::runtime_error;
};

// There may be enough memory when less goes on at once.
struct OutOfMemory : Failure {
  using Failure::Failure;
};

// The command line asks for something that doesn't exist or can't be.
struct UsageError : Failure {
  using Failure::Failure;
};

// The user pressed Ctrl-C.
struct Canceled : std::runtime_error {
  explicit Canceled(const std::string& how_far = "") : runtime_error("cancelled" + how_far) {}
};
