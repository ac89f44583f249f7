#pragma once

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "host/failure.h"
#include "host/names.h"
#include "platform/text/ascii.h"

using JSON = nlohmann::ordered_json;

// A place in the file: reads values with defaults, and says where the wrong ones stand.
class Node {
 public:
  Node(const JSON& json, std::string place, std::vector<std::string>* warnings = nullptr)
      : json_(json), place_(std::move(place)), warnings_(warnings) {
    if (!json.is_object()) Fail("must be a group of values in { }");
  }

  [[noreturn]] void Fail(const std::string& problem) const {
    throw Failure((place_.empty() ? "the document" : place_) + " " + problem);
  }

  bool Has(const char* key) const {
    known_.insert(key);
    return json_.contains(key);
  }

  std::string GetText(const char* key, std::string otherwise = "") const {
    return Get<std::string>(key, std::move(otherwise), &JSON::is_string, "must be a text in quotes");
  }
  // One of the words, or an empty text.
  std::string GetChoice(const char* key, std::span<const std::string_view> words) const {
    const std::string text = GetText(key);
    if (text.empty() || std::ranges::count(words, text) > 0) return text;
    std::string list;
    for (std::string_view word : words)
      list += (list.empty() ? "" : word == words.back() ? " or " : ", ") + std::string(word);
    throw Failure(Place(key) + " must be " + list);
  }
  bool GetFlag(const char* key, bool otherwise) const {
    return Get<bool>(key, otherwise, &JSON::is_boolean, "must be true or false");
  }
  double GetNumber(const char* key, double otherwise, double smallest, double largest) const {
    const double value = Get<double>(key, otherwise, &JSON::is_number, "must be a number");
    if (value < smallest || value > largest)
      throw Failure(Place(key) + " must lie between " + Plain(smallest) + " and " + Plain(largest));
    return value;
  }
  int GetInteger(const char* key, int otherwise, int smallest, int largest) const {
    return int(std::lround(GetNumber(key, otherwise, smallest, largest)));
  }

  // Calls `read` for each entry of a list; a missing list is empty.
  template <typename Read>
  void ForEach(const char* key, Read read) const {
    if (!Has(key)) return;
    const JSON& list = json_.at(key);
    if (!list.is_array()) throw Failure(Place(key) + " must be a list in [ ]");
    for (size_t i = 0; i < list.size(); ++i) {
      const Node node(list[i], Place(key) + "[" + std::to_string(i) + "]", warnings_);
      read(node);
      node.WarnOfOthers();
    }
  }

  // Once everything is read: of the fields that nobody asked for. A name like "_note" is the user's own.
  void WarnOfOthers() const {
    if (warnings_ == nullptr) return;
    const std::vector<std::string_view> names(known_.begin(), known_.end());
    for (const auto& [name, value] : json_.items()) {
      if (known_.contains(name) || name.empty() || !platform::IsASCIILetter(uint8_t(name[0]))) continue;
      const std::string similar(FindSimilarName(name, names));
      warnings_->push_back(Place(name) + " is left out" +
                           (similar.empty() ? "" : ": did you mean \"" + similar + "\"?"));
    }
  }

  // The same for a list of texts.
  std::vector<std::string> GetTexts(const char* key) const {
    if (!Has(key)) return {};
    const JSON& list = json_.at(key);
    const bool valid =
        list.is_array() && std::all_of(list.begin(), list.end(), [](const JSON& text) { return text.is_string(); });
    if (!valid) throw Failure(Place(key) + " must be a list of texts");
    return list.get<std::vector<std::string>>();
  }

 private:
  template <typename T>
  T Get(const char* key, T otherwise, bool (JSON::*is_right)() const noexcept, const char* problem) const {
    if (!Has(key)) return otherwise;
    const JSON& value = json_.at(key);
    if (!(value.*is_right)()) throw Failure(Place(key) + " " + problem);
    return value.get<T>();
  }

  std::string Place(const std::string& key) const { return place_.empty() ? key : place_ + "." + key; }
  static std::string Plain(double value) { return std::to_string(int64_t(value)); }

  const JSON& json_;
  std::string place_;
  std::vector<std::string>* warnings_;
  mutable std::set<std::string, std::less<>> known_;  // all that were asked for
};
