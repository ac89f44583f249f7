/*
 * Puts the facts about a preview into words and adds them to the page. DescribePreview makes the
 * lines, for which SettingsSummary words the settings that the targets have in common.
 * BuildInfoBlock gathers these lines and a listing of the page's source below a temporary root,
 * and AppendInfoBlock moves the root's children into a box at the end of the page's body. The
 * block has to be built before it is appended, or the listing would contain the block too.
 */
#include "ui/output/preview/preview_info_block.h"

#include <algorithm>

#include "foundation/null_check.h"
#include "foundation/streams/memory_port.h"
#include "foundation/text/languages.h"
#include "framework/core/texts/number_texts.h"
#include "html/text/output_charset.h"
#include "html/tree/code_style.h"
#include "html/tree/element_names.h"
#include "html/tree/html_writer.h"
#include "platform/text/encodings.h"
#include "target_settings/settings_comparison.h"
#include "ui/panes/annotations/format_names.h"

using std::u16string;
using Vireo::UTreeElement;
using Mixed = CMixedOptimizationSettings;

namespace {

constexpr int kSizeDigits = 4;
constexpr int32_t kGapBelowPicture = 5;

u16string Number(int64_t number) { return ZString::FromInteger(number).ToStdWString(); }

// The parameter fills the "^1" of a text, as in "^1% Web Snap". Texts without that mark leave it
// at 0.
u16string Text(const char* key, int32_t parameter = 0) {
  return ZString::FromKey(key, {ZString::FromInteger(parameter)}).ToStdWString();
}

u16string Comma() { return Text("$$$/BrowserPreview/CommaSpace=, "); }

// The second text brings its own leading blank: "Transparency" and " on" give "Transparency on".
u16string OnOrOff(const char* key, bool on) {
  return Text(key) + Text(on ? "$$$/BrowserPreview/Space/On= on" : "$$$/BrowserPreview/Space/Off= off");
}

u16string NamePalette(ReductionAlgorithm algorithm) {
  // The algorithm's value is the index here, so the order has to follow ReductionAlgorithm.
  constexpr const char* kNames[] = {"$$$/PaletteAlgorithm/AdaptiveFast=Adaptive",
                                    "$$$/PaletteAlgorithm/AdaptiveFixed=Selective",
                                    "$$$/PaletteAlgorithm/AdaptiveBest=Perceptual",
                                    "$$$/PaletteAlgorithm/MacSystem=Macintosh System",
                                    "$$$/PaletteAlgorithm/WinSystem=Windows System",
                                    "$$$/PaletteAlgorithm/Web=Restrictive (216 Web Colors)",
                                    "$$$/PaletteAlgorithm/Custom=Custom",
                                    "$$$/PaletteAlgorithm/FileBased=File Based"};
  // The cast turns a negative value into a huge one, so a single comparison catches values on both
  // sides of the table.
  return size_t(algorithm) < std::size(kNames) ? Text(kNames[size_t(algorithm)]) : u"";
}

// One set of texts for a kind of dither, so that colour and transparency dither share the choice
// in Of. Diffusion alone has an amount and needs a second text without one.
struct DitherNames {
  const char *none, *diffusion, *mixed_diffusion, *pattern, *noise;

  u16string Of(DitherAlgorithm algorithm, int32_t amount, bool amount_is_mixed) const {
    switch (algorithm) {
      case DitherAlgorithm::kNone:
        return Text(none);
      case DitherAlgorithm::kDiffusion:
        // When the targets differ in the amount, the text without a number is taken, since the
        // first target's amount would be wrong for others.
        return Text(amount_is_mixed ? mixed_diffusion : diffusion, amount);
      case DitherAlgorithm::kPattern:
        return Text(pattern);
      case DitherAlgorithm::kNoise:
        return Text(noise);
      default:
        return {};
    }
  }
};

constexpr DitherNames kColorDithers = {
    "$$$/BrowserPreview/Dither/None=No Dither", "$$$/BrowserPreview/Dither/Diffusion=^1% Diffusion Dither",
    "$$$/BrowserPreview/Dither/MixedDiffusion=Diffusion Dither", "$$$/BrowserPreview/Dither/Pattern=Pattern Dither",
    "$$$/BrowserPreview/Dither/Noise=Noise Dither"};

constexpr DitherNames kTransparencyDithers = {
    "$$$/BrowserPreview/TransparencyDither/None=No Transparency Dither",
    "$$$/BrowserPreview/TransparencyDither/Diffusion=^1% Diffusion Transparency Dither",
    "$$$/BrowserPreview/TransparencyDither/MixedDiffusion=Diffusion Transparency Dither",
    "$$$/BrowserPreview/TransparencyDither/Pattern=Pattern Transparency Dither",
    "$$$/BrowserPreview/TransparencyDither/Noise=Noise Transparency Dither"};

// The settings of targets of one format in words. Every piece but a format's last brings its own comma.
class SettingsSummary {
 public:
  // Only references are kept, so both arguments must outlive the summary.
  SettingsSummary(const Mixed& mixed, const PreviewFacts& facts) : mixed_(mixed), facts_(facts) {}

  // The first target's format decides for all. That holds because DescribePreview asks for a
  // summary only when the formats agree. Formats without a case here give an empty text.
  u16string Get() const {
    switch (first_.file_format) {
      case FileFormat::kGIF:
      case FileFormat::kPNG8:
        return OfIndexedFormat();
      case FileFormat::kJPEG:
        return OfJPEG();
      case FileFormat::kPNG24:
        // Transparency comes last here and gets no comma, as in "Non-Interlaced, Transparency on".
        // In OfIndexedFormat more pieces follow it, so it is given one.
        return Interlacing() + Transparency(u"");
      case FileFormat::kWBMP:
        return Dither();
      default:
        return {};
    }
  }

 private:
  // Drops a piece when the targets disagree on its setting. The piece has been worded from the
  // first target by then, which is why the methods below can read first_ freely. The setting may
  // be a member of TargetSettings or a function of it, such as GetSupportedTransparencyDither.
  u16string IfCommon(const auto& setting, const u16string& piece) const {
    return mixed_.IsMixed(setting) ? u"" : piece;
  }

  u16string OfIndexedFormat() const {
    u16string text = IfCommon(&TargetSettings::reduction_algorithm, NamePalette(first_.reduction_algorithm) + Comma());
    // The colour count appears only if the targets agree on both auto_reduce and num_colors,
    // because Colors reads both from the first target.
    text += IfCommon(&TargetSettings::auto_reduce, IfCommon(&TargetSettings::num_colors, Colors())) + Dither();
    // A lossy value of 0 isn't mentioned, and neither is one that the format can't use.
    if (AllowsLossyCompression(first_) && first_.lossy > 0)
      text += IfCommon(&TargetSettings::lossy, Text("$$$/BrowserPreview/Lossy=Lossy: ^1", first_.lossy) + Comma());
    // The frame count is a fact of the document and not a setting, so it needs no comparison
    // between targets. A single frame isn't worth a piece.
    if (facts_.frame_count > 1 && GetFormatCapabilities(first_.file_format).animation)
      text += Number(facts_.frame_count) + Text("$$$/BrowserPreview/Frames= frames") + Comma();
    return text + Transparency(Comma()) + TransparencyDither() + Interlacing() +
           IfCommon(&TargetSettings::web_shift_percent,
                    Text("$$$/BrowserPreview/WebSnap=^1% Web Snap", first_.web_shift_percent));
  }

  u16string OfJPEG() const {
    const char* progressive = first_.progressive ? "$$$/BrowserPreview/Progressive=Progressive"
                                                 : "$$$/BrowserPreview/NonProgressive=Non-Progressive";
    return IfCommon(&TargetSettings::quality,
                    Text("$$$/BrowserPreview/Quality=Quality is ") + Number(first_.quality) + Comma()) +
           IfCommon(&TargetSettings::progressive, Text(progressive) + Comma()) +
           IfCommon(&TargetSettings::optimized, OnOrOff("$$$/BrowserPreview/Optimized=Optimized", first_.optimized));
  }

  u16string Colors() const {
    const std::vector<size_t>& sizes = facts_.palette_sizes;
    const u16string colors = Text("$$$/BrowserPreview/Colors= Colors, ");
    if (first_.auto_reduce) return Text("$$$/BrowserPreview/AutoReduce=Auto") + colors;
    // Without measured palettes the number that was asked for has to do.
    if (sizes.empty()) return Number(first_.num_colors) + colors;
    // Measured sizes are told only if they are all equal: 64 and 64 give "64 Colors, ", while 64
    // and 32 give nothing.
    return std::ranges::count(sizes, sizes[0]) == std::ssize(sizes) ? Number(int64_t(sizes[0])) + colors : u"";
  }

  u16string Dither() const {
    // Targets with the same algorithm but different amounts keep the piece, only without its
    // percentage. Different algorithms drop it.
    const bool amounts_differ = mixed_.IsMixed(&TargetSettings::dither_percent);
    return IfCommon(&TargetSettings::dither_algorithm,
                    kColorDithers.Of(first_.dither_algorithm, first_.dither_percent, amounts_differ) + Comma());
  }

  u16string TransparencyDither() const {
    const u16string name =
        kTransparencyDithers.Of(GetSupportedTransparencyDither(first_), first_.transparency_dither_amount,
                                mixed_.IsMixed(&TargetSettings::transparency_dither_amount));
    // Compares the dither that each target supports, the same value that the name was made from,
    // and not the bare setting.
    return IfCommon(GetSupportedTransparencyDither, name + Comma());
  }

  u16string Transparency(const u16string& end) const {
    return IfCommon(&TargetSettings::transparency,
                    OnOrOff("$$$/BrowserPreview/Transparency=Transparency", first_.transparency) + end);
  }

  u16string Interlacing() const {
    const char* key = first_.interlaced ? "$$$/BrowserPreview/Interlaced=Interlaced"
                                        : "$$$/BrowserPreview/NonInterlaced=Non-Interlaced";
    return IfCommon(&TargetSettings::interlaced, Text(key) + Comma());
  }

  const Mixed& mixed_;
  const PreviewFacts& facts_;
  // Initialized from mixed_, so it has to be declared after it.
  const TargetSettings& first_ = mixed_.GetFirst();
};

// The page as its file would hold it, also where the encoding lacks a character.
u16string ListPage(const UTreeElement& page, const HTMLSettings& settings) {
  // Writes into memory with the same writer and settings as the page's file.
  MemBlockPort port;
  SWriteStream stream(port, std::endian::little);
  Vireo::WriteHtml(stream, page, settings);
  stream.Finish();
  const auto bytes = port.GetBlock()->GetBytes();
  // The bytes are in the output's code page, so they must be decoded with that one; another would
  // garble characters outside ASCII.
  return platform::DecodeText(std::string(bytes.begin(), bytes.end()), GetOutputCharset(settings).code_page);
}

UTreeElement& AppendPositionedBox(UTreeElement& body, int32_t image_height) {
  UTreeElement& box = body.AppendElement(Tag::kDiv);
  // The height is widened to 64 bits before the gap is added, so the sum can't overflow. A picture
  // 200 pixels high puts the box at 205.
  box.SetAttribute(Attribute::kStyle, u"position:absolute; left:1px; top: " +
                                          Number(int64_t{image_height} + kGapBelowPicture) +
                                          u"px; border-width:2; background-color:#FFFFFF;");
  return box;
}

// Answers the table's only cell, which takes the content. Having no position of its own, the table
// follows whatever the body already holds.
UTreeElement& AppendTableCell(UTreeElement& body) {
  UTreeElement& table = body.AppendElement(Tag::kTable);
  table.SetAttribute(Attribute::kWidth, u"80%");
  table.SetAttribute(Attribute::kBorder, 1);
  table.SetAttribute(Attribute::kCellPadding, 1);
  table.SetAttribute(Attribute::kCellSpacing, 2);
  table.SetAttribute(Attribute::kBgColor, u"#FFFFFF");
  return table.AppendElement(Tag::kTr).AppendElement(Tag::kTd);
}

}  // namespace

std::vector<u16string> DescribePreview(const PreviewFacts& facts) {
  const Mixed mixed(facts.targets);
  // Targets of different formats have no settings worth comparing, so the format is then given as
  // "Mixed" and the settings line is left out.
  const bool one_format = !mixed.IsMixed(&TargetSettings::file_format);
  const ZString format = one_format ? GetFormatName(mixed.GetFirst().file_format)
                                    : ZString::FromKey("$$$/BrowserPreview/MixedFileFormat=Mixed");
  // A negative size stands for an unknown one. It has to be caught before the cast, which would
  // make it enormous.
  const ZString size = facts.total_size < 0
                           ? GetUnknownText()
                           : FormatByteSize(uint64_t(facts.total_size), kSizeDigits, GetNumberFormatInfo());
  std::vector<u16string> lines = {Text("$$$/BrowserPreview/Format=Format: ") + format.ToStdWString(),
                                  Text("$$$/BrowserPreview/Dimensions=Dimensions: ") + Number(facts.width) +
                                      Text("$$$/BrowserPreview/WidthLabel=w") + Text("$$$/BrowserPreview/by= x ") +
                                      Number(facts.height) + Text("$$$/BrowserPreview/HeightLabel=h"),
                                  Text("$$$/BrowserPreview/Size=Size: ") + size.ToStdWString()};
  // The count is told from two images on.
  if (facts.image_count > 1)
    lines.push_back(Text("$$$/BrowserPreview/Images=Images: ") + Number(int64_t(facts.image_count)));
  if (one_format) lines.push_back(Text("$$$/BrowserPreview/Settings=Settings: ") + SettingsSummary(mixed, facts).Get());
  return lines;
}

UTreeElement BuildInfoBlock(const PreviewFacts& facts, const UTreeElement& page, const HTMLSettings& settings) {
  // This root only holds the parts together. AppendInfoBlock takes its children and drops it.
  UTreeElement block(Tag::kHtml);
  UTreeElement& list = block.AppendElement(Tag::kDl);
  for (const u16string& line : DescribePreview(facts)) list.AppendElement(Tag::kDt).AppendText(line);
  // Preformatted text keeps the line breaks and indents of the source, which a browser would
  // otherwise fold into single blanks.
  block.AppendElement(Tag::kPre)
      .AppendElement(Tag::kCode)
      .AppendText(MakeLineBreak(settings.line_endings) + ListPage(page, settings));
  return block;
}

void AppendInfoBlock(UTreeElement& page, UTreeElement block, bool positioned, int32_t image_height) {
  // The listing is full of markup that a browser would otherwise interpret instead of showing.
  // Escaping has to happen before the move, while the block is still apart, so that the page's own
  // text nodes aren't touched.
  EscapeTextNodes(block);
  // A page without a body makes this throw, before anything has been added to it.
  UTreeElement& body = *ThrowIfNull(FindElement(page, Tag::kBody));
  UTreeElement& box = positioned ? AppendPositionedBox(body, image_height) : AppendTableCell(body);
  // The block was passed by value, so its children can be moved out rather than copied.
  box.GetChildren() = std::move(block.GetChildren());
}
