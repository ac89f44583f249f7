#pragma once

#include "foundation/files/file_path.h"
#include "html/page/state_image_table.h"
#include "webdoc/hot_spots/hot_spot_id.h"
#include "webdoc/output/output_settings.h"

class CImageDocData;

// What scripts call a hot spot: a slice like its first image, an image map by its name. Not escaped.
std::u16string GetHotSpotScriptName(const CImageDocData& document, HotSpotID hot_spot, const StateImageTable& images);

bool HasClientSideImageMap(ImageMapType type);
bool HasServerSideImageMap(ImageMapType type);

// Whether a save writes a map file for the server, which serves a page of one image.
bool NeedsServerMapFile(const CImageDocData& document, const HTMLSettings& settings);

// The name of the server's map file, beside the page that the user named. A page of several documents has one for each:
// page.map, page.2.map and so on.
std::u16string MakeMapFileName(const FilePath& destination, size_t document = 0);
