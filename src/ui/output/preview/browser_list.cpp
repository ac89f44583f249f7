#include "ui/output/preview/browser_list.h"

#include <algorithm>

#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/properties/property_values.h"
#include "platform/programs/installed_browsers.h"

namespace {

constexpr char kListKey[] = "BrowserList", kCurrentKey[] = "CurrentBrowser";

}  // namespace

BrowserList BrowserList::Read(const PropertyScope& properties) {
  BrowserList list{{}, ValueToFilePath(properties.GetValue(kCurrentKey))};
  if (const Value stored = properties.GetValue(kListKey); stored.GetType() == ValueType::kList) {
    for (const Value& entry : stored.GetList()) list.browsers.push_back(ValueToFilePath(entry));
  }
  std::erase(list.browsers, FilePath());
  return list;
}

void BrowserList::Write(PropertyScope& properties) const {
  ValueList stored;
  for (const FilePath& browser : browsers) stored.Append(FilePathToValue(browser));
  properties.SetValue(kListKey, stored);
  SetPathProperty(properties, kCurrentKey, current);
}

void BrowserList::SettleCurrent() {
  if (browsers.empty()) current = {};
  if (!Exists(current)) MakeFirstDefault();
}

void BrowserList::Adopt(const FilePath& browser) {
  if (std::ranges::count(browsers, browser) == 0) browsers.push_back(browser);
  current = browser;
}

void BrowserList::Add(const FilePath& browser) {
  if (std::ranges::count(browsers, browser.GetName(), &FilePath::GetName) == 0) browsers.push_back(browser);
}

void BrowserList::Remove(const std::set<size_t>& indexes) {
  for (auto index = indexes.rbegin(); index != indexes.rend(); ++index) {
    NanoTrellis::Require(*index < browsers.size());
    browsers.erase(browsers.begin() + ptrdiff_t(*index));
    MakeFirstDefault();
  }
}

void BrowserList::AddAll(const std::vector<FilePath>& found) {
  for (const FilePath& browser : found) Add(browser);
  MakeFirstDefault();
}

void BrowserList::MakeFirstDefault() {
  if (!browsers.empty()) current = browsers.front();
}

std::vector<FilePath> GetInstalledBrowsers() {
  std::vector<FilePath> browsers;
  for (const std::string& program : platform::FindInstalledBrowsers())
    browsers.push_back(MakeAbsoluteFilePath(program));
  return browsers;
}

std::u16string GetBrowserTitle(const FilePath& browser) { return StripExtension(NativeToWString(browser.GetName())); }
