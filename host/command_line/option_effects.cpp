#include "host/command_line/option_effects.h"

#include <algorithm>

#include "host/actions/term_values.h"
#include "host/documents/document_file.h"
#include "platform/text/text_cutting.h"

namespace {

struct Case {
  const CommandLine& command;
  const ExportSettings& settings;
  const Document& document;

  bool Has(Key key) const { return settings.Find(key) != nullptr; }
  bool Has(Key key, std::string_view text) const {
    const ActionValue* value = settings.Find(key);
    return value != nullptr && *value == ParseTermValue(*FindTerm(key), text);
  }
  // The other half may be there already.
  bool HasStored() const { return !document.records.empty(); }
  bool IsDocument() const { return IsDocumentFile(document.sources[0]); }
};

bool HasPage(const Case& in) {
  return in.settings.WritesPage() || in.command.request.UpdatesFile(in.document.GetSource(), false);
}

bool IsDiffused(const Case& in) { return !in.Has(kVDKeyDither) || in.Has(kVDKeyDither, "diffusion"); }

template <Key kChannel, Key kText, Key kVectors>
bool IsSteered(const Case& in) {
  return in.Has(kChannel) || in.Has(kText) || in.Has(kVectors) || in.HasStored();
}

struct Need {
  std::string_view options;  // with commas between them
  bool (*is_met)(const Case&);
  std::string_view complaint;
};

constexpr std::string_view kPageOptions = "page";

constexpr Need kNeeds[] = {
    {kPageOptions, HasPage, "is about the page, and none is written: add --html"},
    {"styles", [](const Case& in) { return in.command.request.output.Find("layout") == "layers" || in.HasStored(); },
     "needs --layout layers"},
    {"delay,loops,crop-frames,reuse-pixels", [](const Case& in) { return in.document.frames.size() > 1; },
     "is about animations, and none is made: add --animate"},
    {"dither-amount,dither-channel,dither-floor,dither-text,dither-vectors", IsDiffused, "needs --dither diffusion"},
    {"transparency-dither-amount",
     [](const Case& in) {
       const bool may_have_stored = !in.Has(kVDKeyTransparencyDither) && in.HasStored();
       return in.Has(kVDKeyTransparencyDither, "diffusion") || may_have_stored;
     },
     "needs --transparency-dither diffusion"},
    {"dither-floor", IsSteered<kVDKeyDitherChannel, kVDKeyDitherEmphasizeText, kVDKeyDitherEmphasizeVectors>,
     "needs --dither-channel"},
    {"lossy-floor", IsSteered<kVDKeyLossyChannel, kVDKeyLossyEmphasizeText, kVDKeyLossyEmphasizeVectors>,
     "needs --lossy-channel"},
    {"quality-floor", IsSteered<kVDKeyQualityChannel, kVDKeyQualityEmphasizeText, kVDKeyQualityEmphasizeVectors>,
     "needs --quality-channel"},
    {"scale", [](const Case& in) { return !in.Has(kTextKeyWidth) && !in.Has(kTextKeyHeight); },
     "does nothing beside --width or --height"},
    {"scale,width,height,crop-frames,reuse-pixels,srgb", [](const Case& in) { return in.settings.WritesFiles(); },
     "is for one export, and documents don't keep it"},
    {"image-names,slice-names", [](const Case& in) { return !in.document.slices.empty(); },
     "is about slices, and there are none"},
    {"embed-profile", [](const Case& in) { return !in.document.profile.empty() || !in.Has(kVDKeyEmbedProfile, "yes"); },
     "finds no colour profile to embed: the colours are sRGB already"},
    {"update", [](const Case& in) { return in.IsDocument() || !in.command.request.updates_documents.value_or(false); },
     "is about document files: pictures keep no settings"},
};

bool Concerns(const Need& need, std::string_view option, const Case& in) {
  if (need.options == kPageOptions) {
    // The background's picture lies among the images of slices, too.
    const bool is_image = option == "background-image" && !in.document.slices.empty();
    return !is_image && std::ranges::count(in.command.request.output.GetPageOptions(), option) > 0;
  }
  for (std::string_view rest = need.options; !rest.empty();)
    if (platform::TakeUpTo(rest, ',') == option) return true;
  return false;
}

}  // namespace

std::set<std::string> ListIdleOptions(const CommandLine& command, const ExportSettings& settings,
                                      const Document& document) {
  const Case in{command, settings, document};
  std::set<std::string> idle;
  for (const Need& need : kNeeds)
    for (std::string_view option : command.given)
      if (Concerns(need, option, in) && !need.is_met(in))
        idle.insert("--" + std::string(option) + " " + std::string(need.complaint));
  return idle;
}

std::set<std::string> ListUnrecordedOptions(const CommandLine& command) {
  constexpr std::string_view kOfDocuments[] = {"delay", "loops", "crop-frames", "reuse-pixels", "srgb"};
  std::set<std::string> options;
  for (std::string_view option : command.given)
    if (std::ranges::count(kOfDocuments, option) > 0 || command.request.output.IsChosen(option))
      options.insert("--" + std::string(option));
  return options;
}
