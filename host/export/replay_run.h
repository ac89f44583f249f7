#pragma once

#include "host/export/export_request.h"
#include "host/export/plugin_call.h"

// Plays the action without a window, and throws what the plug-in complains of; Canceled when the watcher said so.
// Without a save it changes what the document has stored.
PluginAnswer Replay(VDEntryPoint plugin, Document& document, const ExportRequest& request, const ExportWatcher& watcher,
                    const EditorDescriptor& action, SaveSession* save = nullptr);
