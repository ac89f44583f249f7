// One run of a filter on one request: `Prepare`, `Setup`, `ChooseCompensationPlane`, then `Run`, within a current
// progress scope if there is one. At level L the picture has been halved L times, and lengths are scaled to match.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "imaging/filters/filter_description.h"

constexpr int32_t ScaleToLevel(int32_t length, int level) {
  return level > 0 ? int32_t((length + (int64_t{1} << (level - 1))) >> level) : length;
}

// For a radius, which doesn't vanish on the way.
constexpr int16_t ScaleRadiusToLevel(int16_t radius, int level) {
  return level > 0 ? int16_t(std::max(ScaleToLevel(radius, level), 1)) : radius;
}

class TFilterCommand {
 public:
  TFilterCommand(const TBuiltInFilter& description, const FilterRequest& request);
  virtual ~TFilterCommand() = default;

  virtual void Begin() {}
  // The request's planes as the filter needs them under a transparency.
  void Prepare(PlaneArray& source) const;
  // Empty planes for all that the run will produce.
  void Setup(PlaneArray& destination) const;
  void ChooseCompensationPlane(const PlaneArray& destination);
  virtual void Run(const PlaneArray& destination, const PlaneArray& source, const VRect& area, int level);

  // The input that an area of output needs.
  virtual VRect SelectPlane(const VRect& area, int level);
  virtual VRect GetMargin(int level) const = 0;  // how far the filter reads around a pixel, as a kernel's reach

  bool GetAdapterFlag() const { return description_.GetRow().adapter_flag; }

 protected:
  // One plane's share of a run.
  struct PlaneWork {
    const CountedBlockRef& source;
    const CountedBlockRef& destination;
    VRect area;
    int level;
    const CountedBlockRef& mask;  // may be null
    int plane;
  };

  virtual void FilterArea(const PlaneWork& work) = 0;
  virtual void ParametersChanged() { margin_level_.reset(); }

  VRect GetWorkingArea(const VRect& area) const;
  // What a run leaves alone comes from the request itself where it can, since preparing changes colours.
  const PlaneArray& GetUnfiltered(const PlaneArray& source, int level) const {
    return level == 0 ? request_.planes : source;
  }
  VRect GetInputBounds(int level) const { return ScaleRectByLevel(level, request_.planes.GetBounds(), 0); }
  bool IsLabColour(int plane) const;  // a or b

  const TBuiltInFilter& description_;
  const FilterRequest request_;
  ChannelBitSet planes_;  // that the run produces

 private:
  void Compensate(const PlaneArray& destination, const VRect& area) const;

  RequestKind run_kind_;
  FilterMode mode_;
  CountedBlockRef transparency_;
  CountedBlockRef compensation_plane_;
  VRect margin_;
  std::optional<int> margin_level_;
};

// A command with its settings, which may be changed between two runs.
template <class Record>
class TCommandWith : public TFilterCommand {
 public:
  using Parameters = Record;
  using TFilterCommand::TFilterCommand;

  const Parameters& GetParameters() const { return parameters_; }
  void SetParameters(const Parameters& parameters) {
    if (parameters == parameters_) return;
    ParametersChanged();
    parameters_ = parameters;
  }

 private:
  Parameters parameters_;
};

template <class Command>
constexpr FilterFamily FamilyOf() {
  using Parameters = typename Command::Parameters;
  return {[](ValueDictionary& descriptor) { Parameters().Write(descriptor); },
          [](const TBuiltInFilter& description, const FilterRequest& request,
             const ValueDictionary& descriptor) -> std::unique_ptr<TFilterCommand> {
            auto command = std::make_unique<Command>(description, request);
            Parameters parameters;
            parameters.Read(descriptor);
            command->SetParameters(parameters);
            return command;
          }};
}
