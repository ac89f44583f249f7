#pragma once

#include <cstdint>
#include <string_view>

#include "framework/layout/expression_scope.h"

class PowerTrellisGenerator;

// What ItemWidth, ItemHeight and MaxStaticTextWidth answer when the class doesn't say.
inline constexpr int32_t kMetricNotSet = 232323;

// The functions that layouts call; texts that are keys are translated first. Any other name gives 0.
//
//   MaxStringWidth(kvxFont: f, a: 'text', …)    the widest text, in the dialog font unless told otherwise
//   MaxStaticTextWidth(a: 'text', …)            the widest item of the class "StaticText" with such a title
//   ItemWidth(class_name: 'class', …)           of an item with these attributes; likewise ItemHeight
//   ToInteger(str: 'text')                      for measures that translators may change
//   CharConst(a: 'text')                        the code of up to four characters
//   IsEnvironment(os: 'WinAll', script: 'CJK')  1 or 0; the script may be left out
//   RegisterConstant(name: 'k', value: v)       for the layouts that are read later; gives the value
//   PropogateAttributes(a: 'font', …)           see PowerTrellisGenerator::PropagateAttribute; gives 0
class LomReanimationFunctions : public CClientFunctions {
 public:
  explicit LomReanimationFunctions(PowerTrellisGenerator& generator) : generator_(generator) {}

  int32_t Call(std::string_view name, const CExpressionScope& arguments) override;

 private:
  PowerTrellisGenerator& generator_;
};

// Whether the text names this system, which counts as "WinAll" and "WinXP", or the user's script, "Roman" or "CJK".
bool MatchesOperatingSystem(std::string_view systems);
bool MatchesScript(std::string_view scripts);
