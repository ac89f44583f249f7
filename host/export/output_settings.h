// Choices about the page and its files, which the editor keeps in the document rather than in recorded actions.
#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "host/actions/action_descriptor.h"

struct OutputOption;

class OutputChoices {
 public:
  // Throws a UsageError for a value that the option doesn't take.
  void Set(const OutputOption& option, std::string_view text);

  // Sets the option of this name unless it was chosen.
  void Suggest(std::string_view name, std::string_view text);

  // The options that were asked for and change nothing but a page.
  const std::vector<std::string_view>& GetPageOptions() const { return page_options_; }

  bool IsEmpty() const { return chosen_.empty(); }
  bool IsChosen(std::string_view name) const { return chosen_.contains(name); }

  // The text that an option was set to; empty for others.
  std::string_view Find(std::string_view name) const;

  // The document's record with these choices in it; what wasn't chosen stays as it was stored.
  Bytes ApplyTo(const Bytes& stored) const;

 private:
  using Path = std::vector<std::string_view>;
  struct Change {
    Path path;
    ActionValue value;
  };
  friend struct OutputOption;
  static void PutAt(EditorDescriptor& descriptor, std::span<const std::string_view> path, const ActionValue& value);

  std::vector<Change> xhtml_;  // what changes with the page's language, unless another option says otherwise
  std::vector<Change> changes_;
  std::vector<std::string_view> page_options_;
  std::map<std::string_view, std::string> chosen_;  // by the names of the options
};

struct OutputOption {
  std::string_view name;
  std::string_view takes;  // what --help shows for the value; empty for a flag, which takes yes and no
  std::string_view help;

  // Adds what a text means, or returns false.
  using Changes = std::vector<OutputChoices::Change>;
  bool (*read)(std::string_view text, Changes& changes);

  std::string_view needs = {};  // what a complaint about a wrong value says, where `takes` is only a name
};

// In the order of --help.
std::span<const OutputOption> GetOutputOptions();
