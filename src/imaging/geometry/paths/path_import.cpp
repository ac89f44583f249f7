/*
 * Reads a path from a clipboard stream. ReadLWPaths pulls bytes through the data source and sends
 * drawing steps to the adapter, which passes them to a VDPathBuilder; notes in the text set the
 * operation and the initial fill on the way. The finished path is then mapped so that its box has
 * top above bottom and left before right.
 */
#include "imaging/geometry/paths/path_import.h"

#include <algorithm>
#include <utility>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "imaging/geometry/paths/path_builder.h"
#include "imaging/geometry/paths/path_records.h"
#include "imaging/geometry/paths/path_text_scanner.h"

namespace {

class ReadStreamDataSource final : public LWPaths::DataSource {
 public:
  explicit ReadStreamDataSource(SReadStream& stream) : stream_(stream) {}

  uint64_t GetLength() override { return stream_.GetLength(); }
  void Read(std::span<char> destination, uint64_t offset) override {
    // Each read sets its own position, so reads may come in any order, and the stream is left
    // wherever the last one ended.
    stream_.SetPosition(offset);
    std::ranges::copy(stream_.ReadText(destination.size()), destination.begin());
  }

 private:
  SReadStream& stream_;
};

class LWPathsAccumulatorAdapter final : public LWPaths::Accumulator {
 public:
  explicit LWPathsAccumulatorAdapter(VDPathBuilder& builder) : builder_(builder) {}

  void EndPath(bool even_odd) override {
    // The winding must be set first, because FinishComponent reads it when it builds the
    // component.
    builder_.SetNonZeroWinding(!even_odd);
    builder_.FinishComponent();
  }
  void MoveTo(double x, double y) override { builder_.MoveTo(x, y); }
  void LineTo(double x, double y) override { builder_.LineTo(x, y); }
  void CurveTo(double x1, double y1, double x2, double y2, double x3, double y3, bool smooth) override {
    builder_.CurveTo(x1, y1, x2, y2, x3, y3, smooth);
  }
  void CurveToV(double x2, double y2, double x3, double y3, bool smooth) override {
    // The first control point is the current point, so the curve leaves without a handle of its
    // own.
    builder_.CurveTo(builder_.GetCurrentPoint().h, builder_.GetCurrentPoint().v, x2, y2, x3, y3, smooth);
  }
  void CurveToY(double x1, double y1, double x3, double y3) override {
    builder_.CurveTo(x1, y1, x3, y3, x3, y3, false);
  }
  void ClosePath() override {
    // The builder treats closing nothing as a failure, which would spoil the whole import.
    if (builder_.HasKnots()) builder_.ClosePath();
  }
  void Note(std::string_view text) override {
    // Both values live on between notes, so a key that a note leaves out keeps its last setting.
    ParsePathOperationText(text, default_fill_, operation_);
    builder_.SetOperation(operation_);
    builder_.SetInitialFill(default_fill_);
  }
  bool ShouldStop() override { return builder_.HasFailed(); }

 private:
  VDPathBuilder& builder_;
  PathOperation operation_ = PathOperation::kUnion;
  bool default_fill_ = false;
};

void FailImport(const char* /*message*/) { ThrowBadClipboardPath(); }

}  // namespace

ClipboardPath ReadClipboardPath(SReadStream& stream) {
  ReadStreamDataSource source(stream);
  VDPathBuilder builder(true);
  LWPathsAccumulatorAdapter adapter(builder);
  const auto [read, has_crop_marks] = ReadLWPaths(source, adapter, FailImport);
  // Checked before MakePath so that a failed step is reported as a bad clipboard path and not as a
  // failed requirement.
  if (builder.HasFailed()) ThrowBadClipboardPath();
  const FloatRect box{std::min(read.top, read.bottom), std::min(read.left, read.right), std::max(read.top, read.bottom),
                      std::max(read.left, read.right)};
  const auto path = std::make_shared<VDPath>(*builder.MakePath());
  // If the box was read with top 100 and bottom 0, it becomes 0 to 100 and a point at 30 moves to
  // 70.
  path->TransformFrom(*path, PathSelection::kEverything, FloatMatrix::MakeRectToRect(read, box));
  return {path, box, has_crop_marks};
}

bool ProbeClipboardPath(SReadStream& stream) {
  try {
    ReadStreamDataSource source(stream);
    return ProbePathFile(source, "%Orvane_Vandel_Path_Begin", FailImport);
  } catch (...) {
    // A stream that can't be read counts as one without a path.
    return false;
  }
}

void ParsePathOperationText(std::string_view text, bool& default_fill, PathOperation& operation) {
  const auto take = [&](std::string_view keyword) {
    LWPaths::SkipAny(text, " ");
    return LWPaths::TakePrefix(text, keyword);
  };
  const auto skip_item = [&] {
    LWPaths::SkipAny(text, " ");
    // The first character goes unconditionally, since it may itself be a delimiter such as the
    // slash of a name. This also guarantees that the loop below advances.
    if (!text.empty()) text.remove_prefix(1);
    LWPaths::TakeWord(text, "%/()[]{}");
  };
  // Answers the place of the value among the keywords; an unknown one is passed over.
  const auto take_value = [&](std::initializer_list<std::string_view> keywords) -> std::optional<uint32_t> {
    const auto found = std::ranges::find_if(keywords, take);
    if (found != keywords.end()) return uint32_t(found - keywords.begin());
    skip_item();
    return std::nullopt;
  };
  if (!take("<<")) return;
  // `take` comes first because it skips spaces, so trailing ones don't hide the end of the text. A
  // missing `>>` ends the loop as well.
  while (!take(">>") && !text.empty()) {
    if (take("/operation")) {
      // The cast relies on the keywords standing in the order of the PathOperation values:
      // `/subtract` is found at place 1.
      if (const auto value = take_value({"/union", "/subtract", "/intersect", "/xor"}))
        operation = PathOperation(*value);
    } else if (take("/defaultFill")) {
      if (const auto value = take_value({"false", "true"})) default_fill = *value != 0;
    } else {
      // An unknown key is dropped along with its value.
      skip_item();
      skip_item();
    }
  }
}
