#pragma once

#include <optional>

#include "target_settings/optimization_settings.h"

class CImageDocData;
class ImageResources;
struct CFileFormatInfo;

// The settings as a document keeps them, behind a version. Reading answers nothing for another version.
void WriteOptimizationRecord(const COptimizationSettings& settings, SWriteStream& stream);
std::optional<COptimizationSettings> ReadOptimizationRecord(SReadStream& stream);

// Gives a document that has its image the settings to begin with: those that its file was written with, if `file_info`
// isn't null; else those in the resources; else JPEG for a photograph and GIF for all else.
//
// When that fails the document gets JPEG, and the settings are taken out of the resources so that it fails only once.
void LoadOptimizationSettings(ImageResources& resources, CImageDocData& document,
                              const CFileFormatInfo* file_info = nullptr);
