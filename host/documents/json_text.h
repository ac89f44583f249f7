#pragma once

#include <string>
#include <string_view>

#include "host/documents/json_node.h"

// Brings a JSON text up to date and leaves all that hasn't changed as its author wrote it: keys that are gone are taken
// out, and new ones stand behind the others, laid out like them. Lists grow at their front.
std::string UpdateText(std::string_view text, const JSON& now);
