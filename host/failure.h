#pragma once

#include <stdexcept>

// Something went wrong that the user can read about: the text says what, and with which file or option.
struct Failure : std::runtime_error {
  using runtime_error::runtime_error;
};

// The command line asks for something that doesn't exist or can't be.
struct UsageError : Failure {
  using Failure::Failure;
};

// The user pressed Ctrl-C.
struct Canceled : std::exception {
  const char* what() const noexcept override { return "cancelled"; }
};
