// From what the plug-in has recorded to what its user said. The plug-in knows percentages and whole paths, as editors
// do.
#pragma once

#include <span>

#include "host/export/export_request.h"

// Whether two recordings of saves say the same about how pictures are optimised.
bool HaveSameTargetSettings(EditorDescriptor a, EditorDescriptor b);

// Leaves the colours of a named palette, since others may have another one of that name, or none.
void RecordColorsOfPalette(EditorDescriptor& recorded);

// "png" is either kind: a text says it as it was asked for.
void RecordFormat(const ExportSettings& settings, EditorDescriptor& recorded);

// Adds the size in pixels that was asked for, unless it was changed in the window.
void RecordSize(const Document& document, const ExportSettings& settings, EditorDescriptor& recorded);

// Puts the folder, as it was typed, in place of what is there, and a file's name, if there is one, with the document
// that it is for.
void RecordPlace(const std::filesystem::path& folder, const std::string& name, const std::string& owner,
                 EditorDescriptor& recorded);

// Without a place a replay takes the current folder.
void RemovePlace(EditorDescriptor& recorded);

// "the recording holds the settings of logo; lake has others": what the plug-in told of slices whose settings differ.
std::string DescribeRecordedSlices(std::span<const uint8_t> told, const Document& document);
