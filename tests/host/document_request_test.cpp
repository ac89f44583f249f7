// What options mean for one document.
#include "host/export/document_request.h"

#include <gmock/gmock.h>

#include "host/actions/term_values.h"
#include "host/command_line/destination.h"
#include "tests/host/fake_plugin.h"

namespace {

Document MakeDocumentOf(const std::filesystem::path& source, std::vector<Slice> slices = {}) {
  Document document;
  document.name = source.filename();
  document.sources = {source};
  document.width = 400;
  document.height = 200;
  document.frames.resize(1);
  document.slices = std::move(slices);
  return document;
}

// What is asked of the document, complained of and refused, a line each.
std::string Ask(std::vector<std::string> options, const Document& document, const OutputFiles& output) {
  std::string answer;
  const ExportWatcher watcher = {.show_warning = [&](const std::string& text) { answer += "warning: " + text + "\n"; }};
  options.push_back(document.GetSource());
  try {
    ExportRequest asked = ParseCommandLine(options).request;
    ChooseDestination(asked, false);
    const DocumentRequest request = MakeDocumentRequest(asked, document, output, watcher);
    if (!request.file_name.empty()) answer += "name: " + request.file_name + "\n";
    if (request.updates_file) answer += "updates\n";
    if (const ActionValue* scale = request.settings.Find(kVDKeyHorizontalScale))
      answer += "scale: " + *FormatTermValue(*FindTerm(kVDKeyHorizontalScale), *scale) + "\n";
  } catch (const Failure& failure) {
    answer += "refused: " + std::string(failure.what()) + "\n";
  }
  return answer;
}

TEST(DocumentRequest, FitsTheDocument) {
  const TestFolder folder;
  const std::string site = folder / "";
  const Document photo = MakeDocumentOf(folder / "photo.png");
  const Document page = MakeDocumentOf(folder / "page.json", std::vector<Slice>(2));

  const struct {
    std::vector<std::string> options;
    const Document& document;
    std::string answer;
  } kCases[] = {
      {{}, photo, ""},
      {{"--width", "100"}, photo, "scale: 25%\n"},
      {{"--height", "300"}, photo, "scale: 150%\n"},
      {{"--width", "100", "--height", "100"}, photo, "scale: 25%\n"},
      {{"--width", "900", "--height", "900"}, photo, "scale: 100%\n"},  // into a frame, and never larger
      {{"--scale", "9000"}, photo, "refused: " + site + "photo.png: a picture can be scaled to"},
      {{"--out", site + "logo.gif"}, photo, "name: logo.gif\n"},
      {{"--out", site + "logo.gif"},
       page,
       "refused: " + site + "page.json: its slices become images with names of their own"},
      {{"--out", site + "logo.gif", "--html"}, page, "refused: " + site + "page.json: its slices become images"},
      {{"--out", site + "index.html"}, page, "name: index.html\n"},
      {{"--slices", "3"}, page, "refused: " + site + "page.json: "},
      {{"--out", site}, page, ""},
      {{"--out", site, "--update"}, page, "updates\n"},
      {{"--out", site, "--update"}, photo, ""},
      {{"--remember", "--colors", "8"}, page, "updates\n"},
  };
  for (const auto& [options, document, answer] : kCases)
    EXPECT_THAT(Ask(options, document, OutputFiles({})),
                answer.starts_with("refused") ? testing::StartsWith(answer) : testing::Matcher<std::string>(answer))
        << document.name << " " << testing::PrintToString(options);
}

}  // namespace
