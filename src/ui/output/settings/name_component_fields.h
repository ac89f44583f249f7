#pragma once

#include "framework/core/texts/zstring.h"
#include "webdoc/output/file_name_components.h"

class KVXItemRef;

// The slots of a file's or a slice's name as texts in fields: the name of a component in the user's language, such as
// "slice name", stands for it, and any other text for itself.

ZString GetComponentText(EFileNameComponent code);                             // fails for one that has no name
EFileNameComponent FindComponentCode(const NanoTrellis::UnicodeString& text);  // exactly; else kUserText

FileNameComponent ParseComponent(const NanoTrellis::UnicodeString& text);
NanoTrellis::UnicodeString FormatComponent(const FileNameComponent& component);  // empty for one that has no name

// The lists of the fields: within a file's name, at its end, and within a slice's name.
void FillComponentMenu(const KVXItemRef& field);
void FillExtensionMenu(const KVXItemRef& field);
void FillSliceComponentMenu(const KVXItemRef& field);
