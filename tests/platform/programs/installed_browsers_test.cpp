#include "platform/programs/installed_browsers.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "tests/scoped_variable.h"

namespace {

namespace fs = std::filesystem;

const std::string kBrowser = "[Desktop Entry]\nMimeType=text/html;x-scheme-handler/http;\n";

TEST(InstalledBrowsers, AnEntryNamesAProgramThatTakesTheAddressAlone) {
  const std::pair<std::string, std::string> cases[] = {
      {kBrowser + "Exec = surf %U\r\n[Desktop Action new]\nExec=other", "surf"},
      {kBrowser + R"(Exec="/opt/my\sweb/a \\"b\\"" %u)", "/opt/my web/a \"b\""},
      {kBrowser + "Exec=sandbox run surf %u", ""},
      {kBrowser + "Exec=surf\nNoDisplay=true", ""},
      {kBrowser + "Exec=surf\nTerminal=true", ""},
      {kBrowser, ""},
      {"[Desktop Entry]\nMimeType=x-scheme-handler/httpx\nExec=surf", ""},
  };
  for (const auto& [entry, program] : cases) EXPECT_EQ(platform::GetBrowserOfDesktopEntry(entry), program) << entry;
}

TEST(InstalledBrowsers, AreFoundOnceEachWithTheDefaultFirst) {
  const fs::path root = fs::temp_directory_path() / ("trimwell-browsers-" + std::to_string(getpid()));
  const std::pair<const char*, std::string> files[] = {
      {"system/applications/a.desktop", kBrowser + "Exec=alpha %u"},
      {"system/applications/again.desktop", kBrowser + "Exec=" + (root / "bin/alpha").string()},
      {"system/applications/gone.desktop", kBrowser + "Exec=missing"},
      {"system/applications/removed.desktop", kBrowser + "Exec=removed"},
      {"system/applications/z/last.desktop", kBrowser + "Exec=omega"},
      {"own/applications/removed.desktop", kBrowser + "Exec=removed\nHidden=true"},
      {"config/mimeapps.list", "[Default Applications]\nx-scheme-handler/http=none.desktop;z-last.desktop"},
  };
  for (const auto& [name, text] : files) {
    fs::create_directories((root / name).parent_path());
    std::ofstream(root / name) << text;
  }
  fs::create_directory(root / "bin");
  for (const char* program : {"alpha", "removed", "omega"}) fs::create_symlink("/bin/sh", root / "bin" / program);
  const ScopedVariable variables[] = {{"XDG_DATA_DIRS", root / "system"},
                                      {"XDG_DATA_HOME", root / "own"},
                                      {"XDG_CONFIG_HOME", root / "config"},
                                      {"PATH", root / "bin"}};
  EXPECT_THAT(platform::FindInstalledBrowsers(), testing::ElementsAre(root / "bin/omega", root / "bin/alpha"));
  fs::remove_all(root);
}

}  // namespace
