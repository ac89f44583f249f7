#pragma once

#include <cstdlib>
#include <optional>
#include <string>

// Gives a variable of the environment another value for the length of a block.
class ScopedVariable {
 public:
  ScopedVariable(const char* name, const std::string& value) : name_(name) {
    if (const char* before = std::getenv(name)) before_ = before;
    setenv(name, value.c_str(), true);
  }
  ~ScopedVariable() { before_ ? setenv(name_, before_->c_str(), true) : unsetenv(name_); }
  ScopedVariable(const ScopedVariable&) = delete;
  ScopedVariable& operator=(const ScopedVariable&) = delete;

 private:
  const char* name_;
  std::optional<std::string> before_;
};
