#pragma once

#include "host/command_line/command_line.h"

// The folder or file that --out names, or else the recording that is replayed; empty for neither. A name that is
// recorded for one document holds in a folder that --out names, too.
std::filesystem::path GetDestination(const ExportRequest& request);

// Tells the request where the results go. The end of a file's name also speaks of the page and the format. Throws a
// UsageError for a name that doesn't fit the other options.
void ChooseDestination(ExportRequest& request, bool has_several_documents);

// Makes the folder that was asked for, or recorded as one of the project's. A whole path that is gone may lead to a
// disk that isn't there. Throws a Failure when there is no folder, or none for the new recording.
void PrepareFolder(const CommandLine& command);
