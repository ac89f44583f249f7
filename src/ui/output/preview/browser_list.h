#pragma once

#include <set>
#include <string>
#include <vector>

#include "foundation/files/file_path.h"

class PropertyScope;

// The programs that the user previews in, and the one that the preview button takes.
struct BrowserList {
  std::vector<FilePath> browsers;
  FilePath current;  // empty for the desktop's own

  // The properties "BrowserList" and "CurrentBrowser". What is of another kind counts as empty.
  static BrowserList Read(const PropertyScope& properties);
  void Write(PropertyScope& properties) const;

  // A current browser that is gone gives way to the first; without any listed, the desktop's own is used.
  void SettleCurrent();
  // Makes it the current one, and lists it unless that very file is listed.
  void Adopt(const FilePath& browser);

  // The commands of the list's dialog, where browsers are told apart by their file names.
  void Add(const FilePath& browser);
  void Remove(const std::set<size_t>& indexes);     // the first that remains becomes the current one
  void AddAll(const std::vector<FilePath>& found);  // likewise
  bool IsDefault(const FilePath& browser) const { return browser.GetName() == current.GetName(); }

 private:
  void MakeFirstDefault();
};

std::vector<FilePath> GetInstalledBrowsers();  // the user's default first

std::u16string GetBrowserTitle(const FilePath& browser);
