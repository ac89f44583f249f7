#pragma once

#include <string>
#include <string_view>

namespace Tanager {

// name [_instance] [-version] [-locale] [#endpoint], taken apart as it stands: "vandel_2-10.0-en_us#main".
struct SpecifierParts {
  static SpecifierParts Of(std::string_view text);

  std::string Join() const;
  std::string GetNameAndVersion() const;  // "vandel-10.0", or the name alone

  std::string name = {};
  std::string instance = {};
  std::string version = {};  // begins with a digit
  std::string locale = {};
  std::string endpoint = {};
};

// The address of a program, of one running instance of it, or of one endpoint in it; always in lower case. A text that
// is too long gives the empty specifier, which is valid nowhere.
class Specifier {
 public:
  static constexpr size_t kLongestText = 255;
  enum class Group { kAny, kOfThisProgram };

  explicit Specifier(std::string_view text = {});
  static Specifier Completed(std::string_view text);

  const std::string& GetText() const { return text_; }
  bool IsEmpty() const { return text_.empty(); }
  SpecifierParts GetParts() const { return SpecifierParts::Of(text_); }
  std::string GetName() const { return GetParts().name; }
  std::string GetInstance() const { return GetParts().instance; }
  std::string GetVersion() const { return GetParts().version; }
  std::string GetLocale() const { return GetParts().locale; }
  std::string GetEndpoint() const { return GetParts().endpoint; }

  // An empty text removes the part.
  Specifier& SetInstance(std::string_view instance);
  Specifier& SetEndpoint(std::string_view endpoint);

  // The rest asks the process's connector, and changes nothing without one.

  // Fills in version and locale. Of several programs of the name, that of our own group comes first, then one that
  // runs, then the newest in the user's language.
  void Complete(Group group = Group::kOfThisProgram);
  // Takes the locale of an installed program that serves `wanted` (empty: the user's); false when there is none.
  bool SetLocale(std::string_view wanted);
  Specifier ResolveInGroup() const;  // the program of this name that belongs with ours; else this specifier

  std::string GetApplicationPath() const;
  bool IsInstalled() const { return !GetApplicationPath().empty(); }
  bool IsRunning() const;         // answers at once, also for a program that hangs
  std::string GetStatus() const;  // "IDLE", "PUMPING", "BUSY" or one of ping.h; waits two seconds at most

  friend bool operator==(const Specifier&, const Specifier&) = default;

 private:
  std::string text_;
};

// Where the program's pump thread listens.
Specifier ThreadAddress(Specifier program);
std::string GetLaunchParamsKey(std::string_view specifier);
// The entry of the launching program's pump thread that holds the command line.
std::string GetLaunchInfoKey(Specifier launched);

}  // namespace Tanager
