#pragma once

#include <map>

#include "foundation/files/file_path.h"
#include "webdoc/hot_spots/hot_spot_id.h"
#include "webdoc/output/output_settings.h"

class CImageDocData;

// The pages of a document by the hot spot that each shows selected. Under none stands the page on which nothing is.
using PageFileTable = std::map<HotSpotID, FilePath>;

// Gives the page at that place in the table another path; past the end nothing happens.
void SetEntryPath(PageFileTable& pages, size_t index, const FilePath& path);

// The page on which nothing is selected has the name that the user chose, and is missing when the document opens with a
// hot spot selected; the others are named by the settings. A name gets a number when another page has it, and when a
// file has it and the settings number images as well. Never empty.
PageFileTable PlanPages(const CImageDocData& document, const FilePath& destination, const HTMLSettings& settings);

// The same for one page that holds several documents.
FilePath PlanPagePath(const FilePath& destination, const HTMLSettings& settings);
