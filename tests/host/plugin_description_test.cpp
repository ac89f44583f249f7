#include "host/export/plugin_description.h"

#include <gmock/gmock.h>

#include <fstream>

#include "api/export_terms.h"
#include "host/export/plugin_library.h"
#include "host/failure.h"

using export_terms::Code;
using namespace std::string_literals;

namespace {

std::string ReadSectionOfPlugin(const char* name) {
  std::ifstream library(GetPluginPath(), std::ios::binary);
  return ReadLibrarySection(library, name);
}

TEST(PluginDescription, PropertiesAnnounceAnExport) {
  const std::string list = ReadSectionOfPlugin(kVDPropertyListSection);
  std::map<VDCode, std::string> properties = ParsePropertyList(list);
  EXPECT_EQ(properties.size(), 10u);
  EXPECT_EQ(properties[Code("kind")], "MEQ7");
  EXPECT_EQ(properties[kVDPluginNameProperty], "\x0BTrimwell..."s + std::string(8, '\0'));
  EXPECT_EQ(properties[Code("vers")], "\0\0\4\0"s);
  EXPECT_EQ(properties[kVDPluginModesProperty], "\xF8\xC0\0\0"s);
  EXPECT_EQ(properties[Code("hstm")], "\0\0\0\0beWEllun\x80\x3ETrimwell"s + std::string(6, '\0'));
  EXPECT_TRUE(properties[Code("enbl")].ends_with('\0'));
  EXPECT_THROW(ParsePropertyList(list.substr(0, list.size() - 1)), Failure);
}

TEST(PluginDescription, TerminologyNamesKeysAndValues) {
  const std::string terms = ReadSectionOfPlugin(kVDTerminologySection);
  size_t place = 0;
  const auto take = [&](size_t count) { return terms.substr(std::exchange(place, place + count), count); };
  const auto take_text = [&] { return take(uint8_t(take(1).at(0))); };
  const auto take_count = [&] { return int{take(2).at(0)}; };
  ASSERT_EQ(take(45), "\1\0\1\0\0\0\0\0\1\0\6Orvane\0beWE\1\0\1\0\0\0\1\0\x08TrimwellbeWE\0\x2E"s);
  take(1);
  std::map<std::string, std::string> names;  // by key and type
  for (int i = 0; i < 46; ++i) {
    const std::string name = take_text();
    names[take(8)] = name;
    EXPECT_EQ(take_text(), i == 0 ? "parent class export" : "");
    ASSERT_EQ(take(2), "\0\x10"s);
  }
  EXPECT_EQ(names.size(), 46u);
  EXPECT_EQ(names["loCNgnol"], "$$$/TMW/Automation/keyNumberOfColors=Number Of Colors");
  ASSERT_EQ(take(6), "\0\0\0\0\4\0"s);
  for (int count : {5, 5, 8, 2}) {
    const std::string type = take(4);
    ASSERT_EQ(take_count(), count);
    for (int i = 0; i < count; ++i) {
      const std::string name = take_text();
      names[take(4) + type] = name;
      EXPECT_EQ(take_text(), "");
    }
  }
  EXPECT_EQ(names["sBlFdRQK"], "$$$/TMW/Automation/FileBased=File-based");
  EXPECT_EQ(place, terms.size());

  const std::set<std::string_view> unnamed = {"dither-floor",  "lossy-floor",     "quality-floor",
                                              "selected-only", "selected-slices", "into-folder"};
  for (const std::span<const export_terms::Term> table :
       {std::span<const export_terms::Term>(export_terms::kSettings), {export_terms::kSaveTerms}})
    for (const export_terms::Term& term : table) {
      const std::string key = {char(term.key), char(term.key >> 8), char(term.key >> 16), char(term.key >> 24)};
      const auto found = names.lower_bound(key);
      const bool is_named = found != names.end() && found->first.starts_with(key);
      EXPECT_NE(is_named, unnamed.contains(term.name)) << term.name << ": add it to kKeys in plugin_resources.cpp";
    }
}

TEST(PluginDescription, OtherFilesAreNotLoaded) {
  for (const char* file : {"/proc/self/exe", "/etc/passwd", "/nowhere"})
    EXPECT_THROW(LoadPlugin(file), Failure) << file;
}

}  // namespace
