#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "api/host_types.h"
#include "host/big_endian.h"
#include "host/documents/picture.h"

struct Frame {
  Picture picture;   // the whole frame, as large as the document
  int delay = 10;    // hundredths of a second
  int disposal = 0;  // kVDDisposal…
};

// A plane of eight-bit samples, as large as the document.
struct Mask {
  std::vector<uint8_t> samples;
};

struct AlphaChannel {
  std::string name;
  int id = 0;
  Mask mask;
};

// A slice as people draw them: what isn't covered by one is filled up by the plug-in.
struct Slice {
  int id = 0;     // from 1
  int group = 0;  // slices with the same number share their settings
  int left = 0;
  int top = 0;
  int width = 0;
  int height = 0;
  bool has_image = true;  // false shows `text` instead
  bool is_selected = false;
  std::string name;
  std::string link;
  std::string target;
  std::string message;
  std::string alt;
  std::string text;
  bool is_plain_text = false;  // else HTML
  std::string align;           // one of kAligns, or empty
  std::string vertical_align;  // one of kVerticalAligns, or empty
  uint32_t background = 0;     // 0xFFRRGGBB, kMatteBackground, or 0 for none
  std::string settings;        // the word in the document file that leads to its group
  std::string said;            // all that the document file said about it; empty when it was drawn since then
};

// Its name, or else its number.
std::string GetLabel(const Slice& slice);

inline constexpr std::string_view kAligns[] = {"left", "center", "right"};
inline constexpr std::string_view kVerticalAligns[] = {"top", "middle", "bottom", "baseline"};
inline constexpr uint32_t kMatteBackground = 0x00FFFFFF;

// Texts about the document. An empty one isn't there.
struct DocumentTexts : PictureTexts {
  std::string title;
  std::string headline;
  std::string credit;
  std::string source;
  std::vector<std::string> keywords;
};

using DocumentRecords = std::map<uint32_t, std::vector<Bytes>>;

// The record that holds the settings of all groups of slices.
inline constexpr uint32_t kOptimizationRecord = VD_CODE('t', 'p', 'o', 'm');  // "mopt" to the plug-in

// What the editor has open. All pictures and masks have the same size.
struct Document {
  // The first file that it was made of; empty where it was made in memory.
  std::filesystem::path GetSource() const { return sources.empty() ? std::filesystem::path() : sources[0]; }

  std::string name;                            // of the file, with its extension
  std::vector<std::filesystem::path> sources;  // every file that it was made of
  int width = 0;
  int height = 0;
  bool has_transparency = false;
  std::vector<Frame> frames;  // at least one
  int loops = 0;              // how often the frames play; 0 is forever
  Bytes profile;              // ICC profile, or empty
  double resolution = 72;     // pixels per inch
  std::vector<AlphaChannel> alphas;
  Mask text_mask;    // where texts are; empty without any
  Mask vector_mask;  // where vectors are
  std::vector<Slice> slices;
  DocumentTexts texts;

  DocumentRecords records;            // what plug-ins store in the document, by type
  DocumentRecords stored_records;     // as they were in its file
  bool has_copied_settings = false;   // the settings among them are another document's
  Bytes file_text;                    // all that its file said
  std::vector<std::string> warnings;  // of opening it
};

// The labels of slices that are named as in recordings: automatic ones, which have numbers below 0, count as one.
std::vector<std::string> NameSlices(const Document& document, std::span<const int32_t> slices);

// Whether slices make several images of it. A single one that covers the whole picture is like none.
bool IsCut(const Document& document);

// Whether it holds settings for its slices. They go before recorded ones.
inline bool HasStoredSettings(const Document& document) { return document.records.contains(kOptimizationRecord); }

// A document of one picture.
Document MakeDocument(const std::filesystem::path& path, DeepColors deep_colors = DeepColors::kBecomeSRGB);

// An animation with one picture a frame; smaller ones stand in the top left corner. Named after the first file, less
// the number at its end.
Document MakeAnimation(const std::vector<std::filesystem::path>& paths,
                       DeepColors deep_colors = DeepColors::kBecomeSRGB);

// Takes size, colours, texts and transparency from the frames, whose pictures come as they were read: brings them to
// one profile and one size, and makes transparent pixels black.
void FinishFrames(Document& document);
