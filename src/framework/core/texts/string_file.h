#pragma once

#include <cstdint>
#include <span>
#include <string>

// The file with the texts in the user's language: looked for under `file_name` in the application's folder and its
// folder "Required", then under the same name with ".dat", then as "Nq12508.dat". Empty when there is none.
std::string FindStringDictionaryFile(const std::string& file_name, const std::string& application_folder);

// Fills the string dictionary from that file, or from `built_in` where there is none; only the first call does. A file
// that can't be read is left out: every text then shows in English. The name "reinit" empties the dictionary and
// reads again what was asked for last, so `built_in` must live on.
void LoadStringDictionary(const std::string& file_name, const std::string& application_folder = {},
                          std::span<const uint8_t> built_in = {});
