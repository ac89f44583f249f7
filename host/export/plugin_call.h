// One run of the plug-in on a document, as a replay and the window share it.
#pragma once

#include <string>

#include "api/entry_point.h"
#include "host/actions/action_descriptor.h"
#include "host/export/output_settings.h"
#include "host/suites/session.h"

struct PluginAnswer {
  int16_t result;             // kVDResult…
  EditorDescriptor recorded;  // empty when the plug-in recorded nothing
  bool has_changed_document;
};

// Plays the action, with the plug-in's window if the session has one. What the plug-in stores in the session's document
// is in its records afterwards.
PluginAnswer CallPlugin(VDEntryPoint plugin, Session& session, const EditorDescriptor& action);

std::string DescribeResult(int16_t result);

// Without a name the plug-in chooses one.
void PutDestination(EditorDescriptor& action, const std::filesystem::path& folder, const std::string& file_name);

// Puts the output settings that were asked for into the document.
void PutOutputSettings(Document& document, const OutputChoices& output);

// A document without output settings or a method of resampling would get those that were last confirmed in a window.
// Gives it those of the model instead, or else the usual ones; the model's method goes before its own.
void AddMissingRecords(DocumentRecords& records, const DocumentRecords& model);

// Whether the next export of its file scales by the same method.
bool IsResampledAsInReplay(const Document& document);
