// The settings that a document has stored for its slices. They go before recorded ones.
#pragma once

#include "api/entry_point.h"
#include "host/export/document_request.h"
#include "host/export/plugin_call.h"

// Where the slices of the request's model have different settings, gives each slice those of the one in its place,
// unless the document has stored its own. Others keep what the request holds, which is for the model's first slice, and
// so does a picture without slices: a warning says so.
void TakeSettingsOfSlices(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                          const ExportWatcher& watcher);

// Whether all slices were saved as the plug-in has recorded, and those that have kept theirs as the replayed recording
// says, too.
bool AreAsRecorded(const Document& document, const DocumentRequest& request, const EditorDescriptor& recorded,
                   const SaveSession& save);

// Tells that the slices keep what they have stored, unless that is what this run's window gave them.
void WarnOfKeptSettings(const Document& document, const ExportRequest& asked, const ExportWatcher& watcher);

// The recording that lays the settings of `action` over what the document's slices have stored; nothing when there is
// nothing to keep, and the action can hold for the whole document. Slices that aren't chosen are given the usual
// settings here if they have none.
std::optional<EditorDescriptor> PrepareChange(VDEntryPoint plugin, Document& document, const DocumentRequest& request,
                                              const ExportWatcher& watcher, const EditorDescriptor& action);
