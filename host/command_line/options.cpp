// Every option of the command line. Those of the export's settings come from the tables that the plug-in reads, too.
#include <algorithm>
#include <cmath>
#include <filesystem>

#include "host/actions/term_values.h"
#include "host/command_line/command_line.h"
#include "host/file_bytes.h"
#include "host/names.h"
#include "platform/text/ascii.h"
#include "platform/text/text_bytes.h"

using namespace export_terms;

namespace {

constexpr char kFilesGroup[] = "Files";
constexpr char kDocumentGroup[] = "What is exported";
constexpr char kChannelsGroup[] = "channels";
constexpr char kPageGroup[] = "page";

const Term& GetTerm(Key key) { return *FindTerm(key); }

bool ReadFlag(std::string_view text) { return std::get<bool>(ParseTermValue(GetTerm(kVDKeyInterlaced), text)); }

int ReadWhole(std::string_view text, int smallest, int largest) {
  const std::optional<double> number = ParseNumber(text);
  if (!number || *number != std::floor(*number) || *number < smallest || *number > largest)
    throw UsageError("takes a whole number from " + std::to_string(smallest) + " to " + std::to_string(largest) +
                     ", not '" + std::string(text) + "'");
  return int(*number);
}

// An unset variable in a script must not pass for an option that was left out.
std::string_view RequireName(std::string_view text) {
  if (text.empty()) throw UsageError("takes a name, not ''");
  return text;
}

void AskFor(CommandLine& command, Key key, std::string_view text) {
  command.request.settings.Ask(GetTerm(key), ParseTermValue(GetTerm(key), text));
}

void AddFileOptions(std::vector<Option>& options) {
  const auto add = [&](std::string name, char letter, std::string takes, std::string help, auto apply) {
    options.push_back({std::move(name), letter, std::move(takes), std::move(help), kFilesGroup, apply});
  };
  add("window", 'w', "", "Compare and tune the settings in a window; further pictures are then saved alike",
      [](CommandLine& command, std::string_view text) { command.has_window = ReadFlag(text); });
  add("out", 'o', "FOLDER|FILE",
      "Where the results go; what is there is replaced [the current folder, and only earlier results]",
      [](CommandLine& command, std::string_view text) { command.request.out = RequireName(text); });
  add("replay", 'r', "FILE", "Export as recorded; options given beside it go first",
      [](CommandLine& command, std::string_view text) {
        command.read_files.push_back(command.request.replay = RequireName(text));
      });
  add("record", 0, "FILE", "Record the export as text that can be edited and replayed (.bin: as bytes)",
      [](CommandLine& command, std::string_view text) { command.record = RequireName(text); });
  add("update", 0, "", "Also keep the settings in the document files [yes in the window]",
      [](CommandLine& command, std::string_view text) { command.request.updates_documents = ReadFlag(text); });
  add("remember", 0, "", "Only keep the settings in the document files, and export nothing",
      [](CommandLine& command, std::string_view text) {
        AskFor(command, kVDKeyOperation, ReadFlag(text) ? "remember" : "save");
      });
  add("preferences", 0, "FOLDER", "Keep preferences there instead of in your configuration folder",
      [](CommandLine& command, std::string_view text) { command.settings_folder = RequireName(text); });
  add("quiet", 'q', "", "Only tell what goes wrong",
      [](CommandLine& command, std::string_view text) { command.is_quiet = ReadFlag(text); });
  options.push_back({"help", 'h', "", "Show this help; 'page' or 'channels' behind it shows more", kFilesGroup,
                     [](CommandLine& command, std::string_view) { command.wants_help = true; }});
  add("version", 0, "", "Show the version",
      [](CommandLine& command, std::string_view) { command.text = "Trimwell 1.0\n"; });
}

void AddDocumentOptions(std::vector<Option>& options) {
  constexpr int kLargestDelay = 65535;
  const auto add = [&](std::string name, char letter, std::string takes, std::string help, auto apply) {
    options.push_back({std::move(name), letter, std::move(takes), std::move(help), kDocumentGroup, apply});
  };
  add("scale", 's', "PERCENT", "Size of the result [100]", [](CommandLine& command, std::string_view text) {
    AskFor(command, kVDKeyHorizontalScale, text);
    AskFor(command, kVDKeyVerticalScale, text);
  });
  add("width", 0, "PIXELS",
      "Width of the result; the height follows, and small pictures are enlarged. With --height both are only limits: "
      "for srcset, --width 1600 --height 30000",
      [](CommandLine& command, std::string_view text) { AskFor(command, kTextKeyWidth, text); });
  add("height", 0, "PIXELS", "Height of the result; the width follows",
      [](CommandLine& command, std::string_view text) { AskFor(command, kTextKeyHeight, text); });
  add("html", 0, "", "Write a page beside the images",
      [](CommandLine& command, std::string_view text) { AskFor(command, kVDKeySaveHTML, text); });
  add("images", 0, "", "Write the images [yes]",
      [](CommandLine& command, std::string_view text) { AskFor(command, kVDKeySaveImages, text); });
  add("slices", 0, "1,3",
      "Only these slices, counted in the document file from 1. Settings are for them alone, and a page shows no "
      "others",
      [](CommandLine& command, std::string_view text) {
        if (text.empty()) throw UsageError("takes numbers like 1,3, not ''");
        AskFor(command, kVDKeySelectedSlices, text);
        AskFor(command, kVDKeySelectedSlicesOnly, "yes");
      });
  add("animate", 'a', "", "Make the pictures the frames of one animation",
      [](CommandLine& command, std::string_view text) { command.is_animation = ReadFlag(text); });
  add("delay", 0, "1/100 s", "How long each frame is shown [10]",
      [](CommandLine& command, std::string_view text) { command.request.delay = ReadWhole(text, 0, kLargestDelay); });
  add("loops", 0, "COUNT", "How often an animation plays; 0 is forever [0]",
      [](CommandLine& command, std::string_view text) { command.request.loops = ReadWhole(text, 0, kLargestDelay); });
  add("crop-frames", 0, "", "Keep only the part of a frame that changed [yes]",
      [](CommandLine& command, std::string_view text) { command.request.crop_frames = ReadFlag(text); });
  add("reuse-pixels", 0, "", "Leave out pixels that the frame before shows already [yes]",
      [](CommandLine& command, std::string_view text) { command.request.remove_redundant_pixels = ReadFlag(text); });
  add("srgb", 0, "", "Convert colours to sRGB [yes, unless their profile is embedded]",
      [](CommandLine& command, std::string_view text) { command.request.convert_to_srgb = ReadFlag(text); });
}

struct TermHelp {
  Key key;
  const char* takes;  // null shows what the term's table says
  const char* help;
};

constexpr char kTextsAreWhite[] = "Texts count as white in that channel";
constexpr char kVectorsAreWhite[] = "Vector shapes count as white in that channel";

constexpr TermHelp kTermHelp[] = {
    {kVDKeyInterlaced, nullptr, "Show a rough picture early while it loads"},
    {kVDKeyReduction, nullptr, "How the colours are chosen"},
    {kVDKeyNamedPalette, "NAME", "Colour table of your presets, for --reduction file"},
    {kVDKeyCustomPalette, "COLORS|FILE", "Colours like '#fff #ff8000', or a text file of them, for --reduction custom"},
    {kVDKeyAutoReduce, nullptr, "Before dithering, drop colours of a fixed table that the picture lacks"},
    {kVDKeyColors, nullptr, "Most colours"},
    {kVDKeyDither, nullptr, "How missing colours are mixed"},
    {kVDKeyDitherAmount, nullptr, "Strength of diffusion in percent"},
    {kVDKeyWebShift, nullptr, "Move colours to web-safe ones that are this near, in percent"},
    {kVDKeyTransparencyDither, nullptr, "How half-transparent edges are mixed"},
    {kVDKeyTransparencyDitherAmount, nullptr, "Strength of their diffusion in percent"},
    {kVDKeyLossy, nullptr, "Allowed loss that makes files smaller"},
    {kVDKeyTransparency, nullptr, "Keep transparent parts"},
    {kVDKeyQuality, nullptr,
     "Quality, on a scale of its own: by size, 60 is like 85 in most programs, 75 like 90, 85 like 95"},
    {kVDKeyOptimized, nullptr, "Smaller files through tables of their own"},
    {kVDKeyBlur, nullptr, "Blur before saving"},
    {kVDKeyEmbedProfile, nullptr, "Embed the colour profile"},
    {kVDKeyReductionChannel, "NAME", "Channel of the document that says which colours matter"},
    {kVDKeyReductionEmphasizeText, nullptr, kTextsAreWhite},
    {kVDKeyReductionEmphasizeVectors, nullptr, kVectorsAreWhite},
    {kVDKeyDitherChannel, "NAME", "Channel that steers the strength of dithering"},
    {kVDKeyDitherFloor, nullptr, "Percent of the strength that is left where that channel is black"},
    {kVDKeyDitherEmphasizeText, nullptr, "Keep texts free from dithering"},
    {kVDKeyDitherEmphasizeVectors, nullptr, "Keep vector shapes free from dithering"},
    {kVDKeyLossyChannel, "NAME", "Channel that steers the allowed loss"},
    {kVDKeyLossyFloor, nullptr, "Where that channel is black, 0 loses the most and 100 no more than elsewhere"},
    {kVDKeyLossyEmphasizeText, nullptr, kTextsAreWhite},
    {kVDKeyLossyEmphasizeVectors, nullptr, kVectorsAreWhite},
    {kVDKeyQualityChannel, "NAME", "Channel that steers the quality"},
    {kVDKeyQualityFloor, nullptr,
     "Percent of the quality that is seen where that channel is black; saves less than --quality"},
    {kVDKeyQualityEmphasizeText, nullptr, kTextsAreWhite},
    {kVDKeyQualityEmphasizeVectors, nullptr, kVectorsAreWhite},
};

std::string DescribeShortly(const Term& term) {
  if (term.type == ValueType::kBoolean) return "";
  if (term.type != ValueType::kEnumerated) return FormatNumber(term.smallest) + "-" + FormatNumber(term.largest);
  std::string text;
  for (const EnumTerm& value : term.enumeration.values)
    if (value.id != kVDDitherWhiteNoise)  // which is the same as noise
      text += (text.empty() ? "" : "|") + std::string(value.name);
  return text;
}

// " [selective; png-8: perceptual]"; nothing for flags that are off and for texts.
std::string DescribeDefaults(const Term& term) {
  std::string first, text;
  for (size_t row = 0; row < kFormats.size(); ++row) {
    if (!term.IsUsedBy(row)) continue;
    const std::string value = FormatTermValue(term, DefaultValue(term, row)).value_or("");
    if (first.empty()) {
      text = first = value;
    } else if (value != first) {
      text += "; " + std::string(kFormats[row].name) + ": " + value;
    }
  }
  return text.empty() || text == "no" ? "" : " [" + text + "]";
}

std::string NameFormats(const Term& term) {
  std::vector<std::string_view> names;
  for (size_t row = 0; row < kFormats.size(); ++row)
    if (term.IsUsedBy(row)) names.push_back(kFormats[row].name);
  return names.size() == kFormats.size() ? "Every format" : JoinNames(names);
}

bool IsSteering(const Term& term) {
  constexpr std::string_view kEnds[] = {"-channel", "-floor", "-text", "-vectors"};
  return std::any_of(std::begin(kEnds), std::end(kEnds),
                     [&](std::string_view end) { return term.name.ends_with(end); });
}

// Complains of the file, not of all that is in it.
ActionValue ReadPalette(const Term& term, const std::string& file) {
  constexpr uint64_t kMost = 1 << 16;  // more than 256 colours need: a film isn't read whole
  const Bytes bytes = ReadFile(file, kMost);
  try {
    std::string_view text = platform::AsText(bytes);
    platform::TakePrefix(text, platform::kByteOrderMark);
    if (bytes.size() < kMost) return ParseTermValue(term, text);
  } catch (const UsageError&) {
  }
  throw UsageError("takes " + DescribeTerm(term) + " from a text file, not '" + file + "'");
}

void ApplyTerm(CommandLine& command, const Term& term, std::string_view text) {
  std::error_code no_file;  // a long list of colours is too long for a name
  const bool may_be_file = term.key == kVDKeyCustomPalette;
  const bool is_file = may_be_file && std::filesystem::is_regular_file(text, no_file);
  if (may_be_file && !is_file && text.find_first_of("./") != text.npos)
    throw UsageError("finds no file '" + std::string(text) + "'");
  if (is_file) command.read_files.emplace_back(text);
  command.request.settings.Ask(term, is_file ? ReadPalette(term, std::string(text)) : ParseTermValue(term, text));
}

void AskForMatte(CommandLine& command, std::string_view text) {
  const std::optional<uint32_t> color = ParseColor(text);
  const bool keeps_color = text == "yes";
  if (text != "none" && text != "no" && !keeps_color && !color)
    throw UsageError("takes a colour like #ff8000 or none, not '" + std::string(text) + "'");
  ExportSettings& settings = command.request.settings;
  settings.Ask(GetTerm(kVDKeyMatte), keeps_color || color);
  if (!color) return;
  settings.Ask(GetTerm(kVDKeyMatteRed), int32_t(*color >> 16));
  settings.Ask(GetTerm(kVDKeyMatteGreen), int32_t(*color >> 8 & 255));
  settings.Ask(GetTerm(kVDKeyMatteBlue), int32_t(*color & 255));
}

// The end of a file name stands for its format, too.
void AskForFormat(CommandLine& command, std::string_view text) {
  const std::string_view format = GetFormatOfExtension("." + platform::ToLowerASCII(text));
  AskFor(command, kVDKeyFormat, format.empty() ? text : format);
}

void AddSettingOptions(std::vector<Option>& options) {
  const size_t first = options.size();
  options.push_back({"format", 'f', DescribeShortly(GetTerm(kVDKeyFormat)) + "|png",
                     "Format; png is png-8 or png-24, as suits the picture [photographs: jpeg, soft transparency: "
                     "png-24, animations: gif, otherwise png-8]",
                     "Every format", AskForFormat});
  options.push_back({"matte", 0, "COLOR|none",
                     "What shows through transparent parts [#ffffff; with --transparency-dither: none]",
                     NameFormats(GetTerm(kVDKeyMatte)), AskForMatte});
  for (const TermHelp& text : kTermHelp) {
    const Term& term = GetTerm(text.key);
    options.push_back({std::string(term.name), 0, text.takes != nullptr ? text.takes : DescribeShortly(term),
                       text.help + DescribeDefaults(term), IsSteering(term) ? kChannelsGroup : NameFormats(term),
                       [&term](CommandLine& command, std::string_view value) { ApplyTerm(command, term, value); }});
  }
  options.push_back(
      {"progressive", 0, "", "Show a rough picture early while it loads", NameFormats(GetTerm(kVDKeyPasses)),
       [](CommandLine& command, std::string_view text) { AskFor(command, kVDKeyPasses, ReadFlag(text) ? "3" : "1"); }});
  // Groups in the order in which they first come up.
  std::vector<std::string> groups;
  for (size_t i = first; i < options.size(); ++i) groups.push_back(options[i].group);
  std::stable_sort(options.begin() + ptrdiff_t(first), options.end(), [&](const Option& a, const Option& b) {
    return std::find(groups.begin(), groups.end(), a.group) < std::find(groups.begin(), groups.end(), b.group);
  });
}

void AddOutputOptions(std::vector<Option>& options) {
  for (const OutputOption& option : GetOutputOptions())
    options.push_back({std::string(option.name), 0, std::string(option.takes), std::string(option.help), kPageGroup,
                       [&option](CommandLine& command, std::string_view text) {
                         command.request.output.Set(option, text);
                         if (option.name == "background-image") command.read_files.emplace_back(text);
                       }});
}

constexpr char kIntroduction[] =
    "Makes pictures and documents small enough for the web.\n"
    "\n"
    "  trimwell photo.png                            the usual settings, into the current folder\n"
    "  trimwell photo.png --window                   see what each setting does, then save\n"
    "  trimwell photo.jpg -f jpeg --quality 60 -o site/\n"
    "  trimwell banner.png -f gif --colors 64 --dither diffusion\n"
    "  trimwell layout.json --html -o site/          a document with slices: images and a page\n"
    "  trimwell frame-*.png --animate --delay 10\n"
    "  trimwell photo.png -f gif --colors 32 --record web.action\n"
    "  trimwell *.jpg --replay web.action -o site/   the same for many\n"
    "\n"
    "Flags have an opposite: --no-transparency. Defaults stand in [ ].\n";

constexpr size_t kHelpColumn = 34;

// Texts that are too long for the line go on below.
std::string WrapHelp(std::string_view text) {
  constexpr size_t kWidth = 120 - kHelpColumn;
  std::string lines;
  while (text.size() > kWidth) {
    const size_t end = text.rfind(' ', kWidth);
    lines += std::string(text.substr(0, end)) + "\n" + std::string(kHelpColumn, ' ');
    text.remove_prefix(end + 1);
  }
  return lines + std::string(text) + "\n";
}

std::string FormatOption(const Option& option) {
  std::string text = option.letter != 0 ? std::string("  -") + option.letter + ", --" : "      --";
  text += option.name;
  if (!option.takes.empty()) text += " " + option.takes;
  text += text.size() + 2 > kHelpColumn ? "\n" + std::string(kHelpColumn, ' ')
                                        : std::string(kHelpColumn - text.size(), ' ');
  return text + WrapHelp(option.help);
}

}  // namespace

const std::vector<Option>& GetOptions() {
  static const std::vector<Option> options = [] {
    std::vector<Option> all;
    AddFileOptions(all);
    AddDocumentOptions(all);
    AddSettingOptions(all);
    AddOutputOptions(all);
    return all;
  }();
  return options;
}

std::string MakeHelp(std::string_view topic) {
  constexpr std::string_view kTopics[] = {kPageGroup, kChannelsGroup};
  if (std::ranges::find(kTopics, topic) == std::end(kTopics)) {
    const std::string_view similar = FindSimilarName(topic, kTopics);
    if (!similar.empty())
      throw UsageError("there is no help on '" + std::string(topic) + "' but on '" + std::string(similar) + "'");
    topic = "";
  }
  std::string text = topic.empty() ? kIntroduction : "";
  std::string group;
  for (const Option& option : GetOptions()) {
    const bool is_special = option.group == kPageGroup || option.group == kChannelsGroup;
    if (is_special ? option.group != topic : !topic.empty()) continue;
    if (topic.empty() && option.group != group) text += "\n" + option.group + ":\n";
    group = option.group;
    text += FormatOption(option);
  }
  if (topic == kPageGroup)
    text +=
        "\nPARTS of names have commas between them: document, slice, number, number2 (with two digits), abc, ABC,\n"
        "mmddyy, mmdd, ddmmyy, ddmm, yyyymmdd, yymmdd, yyddmm, mmddyyyy, _, -, space, ext (.gif) and EXT; anything\n"
        "else stands for itself. '--image-names document,_,number2,ext' gives page_01.gif.\n"
        "\nA picture without slices keeps its name, but blanks become dashes unless --name-rules leaves out unix.\n"
        "What --out names gets exactly that name, unless --name-rules is given.\n"
        "\nFew programs show the copyright notice of a JPEG; '--metadata copyright,exif' writes it where all look.\n"
        "'--metadata sidecar' never replaces an .xmp file that another program wrote.\n"
        "\nRecordings don't hold these settings; document files keep them with --update, and from the window.\n"
        "For other pictures, what was confirmed there holds in that run and in later windows only.\n";
  if (topic.empty())
    text +=
        "\nMore: 'trimwell --help page' for pages, file names and metadata; 'trimwell --help channels' for\n"
        "channels, texts and vectors that steer other settings.\n"
        "\nThe status is 0 when all is done, 1 when something failed, 2 when the call is wrong, 130 after Ctrl-C.\n";
  return text;
}
