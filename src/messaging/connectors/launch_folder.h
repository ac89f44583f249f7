#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "messaging/shared_files.h"

namespace Tanager {

// Reads the launch folder, where a program is a shortcut in "name/version/locale", or higher up. Letter case doesn't
// count in names. It remembers its answers, so it lives for one load.
//
//   vandel/10.0/en_US/Vandel.lnk              the program vandel-10.0-en_US
//   vandel/10.0/Vandel10.wcl                  its window class is "Vandel10"
//   vandel/10.0/en_US/Larkwood override.lnk   what it starts when it asks for larkwood
class LaunchFolderResolver {
 public:
  struct Program {
    std::string name = {};
    std::string version = {};  // empty: the highest
    std::string locale = {};   // empty: the user's

    friend auto operator<=>(const Program&, const Program&) = default;
  };

  struct Target {
    Path path;
    std::string window_class;
    std::string display_name;  // an override has none
  };

  explicit LaunchFolderResolver(Path folder) : folder_(std::move(folder)) {}

  std::vector<std::string> ListLaunchApplications() const;  // a specifier for each shortcut
  std::optional<Target> ResolveLaunchTarget(const Program& wanted, const Program& owner);

 private:
  std::optional<Target> Search(const Program& wanted, const Program& owner) const;

  Path folder_;
  std::map<std::pair<Program, Program>, Target> cache_;
};

// The locale folder that serves a user's language: "de_DE" for "de_at". Empty for one that the family doesn't speak.
std::string LocaleOfLanguage(std::string_view user_locale);

}  // namespace Tanager
