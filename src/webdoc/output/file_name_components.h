#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <vector>

#include "foundation/exceptions.h"
#include "foundation/text/unicode_string.h"

// What one slot of a name stands for. Stored files may hold other numbers: they are kept, and give no text.
enum class EFileNameComponent : int32_t {
  kDocName = 0,
  kSliceName = 1,
  kTriggerName = 2,
  kSliceType = 3,
  kSlice = 4,
  kTriggerNumber = 5,
  kRolloverState = 6,
  kRolloverAbbreviation = 7,
  kNumber = 8,
  kTwoDigits = 9,
  kLowerLetters = 10,
  kUpperLetters = 11,
  kMonthDayYear = 12,
  kMonthDay = 13,
  kDayMonthYear = 14,
  kDayMonth = 15,
  kLongYearMonthDay = 16,
  kYearMonthDay = 17,
  kYearDayMonth = 18,
  kUnderscore = 19,
  kHyphen = 20,
  kSpace = 21,
  kLowerExtension = 22,
  kUpperExtension = 23,
  kNone = 24,
  kUserText = 25,
  kMonthDayLongYear = 26,
  kLayerName = 27,
  kLayerNameOrSliceNumber = 28,
  kLayerNumber = 29,
  kLayerTwoDigits = 30,
  kLayerLowerLetters = 31,
  kLayerUpperLetters = 32,
  kFrameNumber = 38,
  kFrameTwoDigits = 39,
  kFrameUpperLetters = 40,
  kFrameLowerLetters = 41,
};

// One slot of a name; only a user's text carries a text.
class FileNameComponent {
 public:
  FileNameComponent() = default;
  FileNameComponent(EFileNameComponent type) : type_(type) {}
  explicit FileNameComponent(const NanoTrellis::UnicodeString& user_text)
      : type_(EFileNameComponent::kUserText), text_(user_text) {}

  EFileNameComponent GetType() const { return type_; }
  const NanoTrellis::UnicodeString& GetText() const { return text_; }

  friend bool operator==(const FileNameComponent&, const FileNameComponent&) = default;

 private:
  EFileNameComponent type_ = EFileNameComponent::kNone;
  NanoTrellis::UnicodeString text_;
};

// The slots that a name is put together from, in order. Their number never changes; reading a stored list only replaces
// what the slots hold.
class FileNameComponents {
 public:
  FileNameComponents(std::initializer_list<FileNameComponent> slots) : slots_(slots) {}

  size_t GetCount() const { return slots_.size(); }
  const FileNameComponent& GetComponent(size_t index) const {
    NanoTrellis::Require(index < slots_.size());
    return slots_[index];
  }
  void SetComponent(size_t index, const FileNameComponent& component) {
    NanoTrellis::Require(index < slots_.size());
    slots_[index] = component;
  }
  auto begin() const { return slots_.begin(); }
  auto end() const { return slots_.end(); }

  friend bool operator==(const FileNameComponents&, const FileNameComponents&) = default;

 private:
  std::vector<FileNameComponent> slots_;
};

FileNameComponents DefaultImageNameComponents();  // 9 slots
FileNameComponents DefaultHtmlNameComponents();   // 6 slots
FileNameComponents DefaultSliceNameComponents();  // 6 slots

bool IsSeparatorComponent(EFileNameComponent type);

// Stands for a name that would be empty.
inline constexpr char16_t kEmptyNameText[] = u"_";

// The text of a component that needs nothing but a number (-1: none) or today's date; empty for all others. A separator
// gives nothing right behind another one: `previous` is the last component that gave text, kNone at the beginning.
NanoTrellis::UnicodeString FormatFileNameComponent(EFileNameComponent type, int32_t number,
                                                   EFileNameComponent previous);

// The text of a date component; empty for all others.
NanoTrellis::UnicodeString FormatDateComponent(EFileNameComponent type, std::chrono::year_month_day date);

// a, b, … z, aa, ab, … from the number 1 on; nothing below.
std::u16string MakeLetterSequence(char16_t first_letter, int32_t number);
