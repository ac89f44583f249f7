#include "foundation/text/string_key.h"

#include <atomic>

#include "foundation/exceptions.h"
#include "platform/text/ascii.h"

namespace NanoTrellis {
namespace {

std::atomic<const StringKeyResolver*> installed_resolver{nullptr};

std::string ExpandParam(const StringKeyParam& param) {
  switch (param.GetKind()) {
    case StringKeyParam::Kind::kNestedKey:
      return ExpandDefaultText(param.GetNestedKey()).UTF8();
    case StringKeyParam::Kind::kText:
      return param.GetText().UTF8();
    case StringKeyParam::Kind::kNumber:
      return std::to_string(param.GetNumber());
  }
  return {};
}

}  // namespace

StringKeyParam::StringKeyParam(const StringKey& key) : value_(std::make_shared<const StringKey>(key)) {}

StringKeyParam::Kind StringKeyParam::GetKind() const {
  return value_.index() == 0 ? Kind::kText : value_.index() == 1 ? Kind::kNumber : Kind::kNestedKey;
}

const UnicodeString& StringKeyParam::GetText() const {
  Require(GetKind() == Kind::kText);
  return *std::get_if<UnicodeString>(&value_);
}

int64_t StringKeyParam::GetNumber() const {
  Require(GetKind() == Kind::kNumber);
  return *std::get_if<int64_t>(&value_);
}

const StringKey& StringKeyParam::GetNestedKey() const {
  Require(GetKind() == Kind::kNestedKey);
  return **std::get_if<std::shared_ptr<const StringKey>>(&value_);
}

bool operator==(const StringKeyParam& a, const StringKeyParam& b) {
  if (a.GetKind() != b.GetKind()) return false;
  return a.GetKind() == StringKeyParam::Kind::kNestedKey ? a.GetNestedKey() == b.GetNestedKey() : a.value_ == b.value_;
}

StringKey::StringKey() : params_(1) {}
StringKey::StringKey(const char* literal) : has_key_text_(true), key_text_(literal) {}
StringKey::StringKey(const char* literal, const StringKeyParam& param) : StringKey(literal) {
  params_.push_back(param);
}
StringKey::StringKey(const char* literal, std::vector<StringKeyParam> params) : StringKey(literal) {
  params_ = std::move(params);
}
StringKey::StringKey(const UnicodeString& text) : params_{StringKeyParam(text)} {}

void StringKey::SetKeyText(const char* literal) { *this = StringKey(literal); }

void StringKey::SetParam(size_t index, const StringKeyParam& param) {
  StringKeyParam copy = param;  // may be one of ours
  if (index >= params_.size()) params_.resize(index + 1);
  params_[index] = std::move(copy);
}

const StringKeyParam& StringKey::GetParam(size_t index) const {
  Require(index < params_.size());
  return params_[index];
}

UnicodeString StringKey::GetDefaultText() const {
  size_t equals = key_text_.find('=');
  return equals == key_text_.npos ? UnicodeString() : UnicodeString(std::string_view(key_text_).substr(equals + 1));
}

bool StringKey::IsEmpty() const {
  return !has_key_text_ && !params_.empty() && params_[0].GetKind() == StringKeyParam::Kind::kText &&
         params_[0].GetText().IsEmpty();
}

void SetStringKeyResolver(const StringKeyResolver* resolver) { installed_resolver = resolver; }

UnicodeString LocalizeStringKey(const StringKey& key) {
  const StringKeyResolver* resolver = installed_resolver;
  return resolver ? resolver->Resolve(key) : ExpandDefaultText(key);
}

UnicodeString ExpandDefaultText(const StringKey& key) {
  if (!key.HasKeyText()) return key.GetParam(0).GetText();
  const std::string text = key.GetDefaultText().UTF8();
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '^' || i + 1 == text.size()) {
      result += text[i];
      continue;
    }
    char selector = text[++i];
    size_t index = size_t(selector - '0');
    if (platform::IsASCIIDigit(selector) && index < key.GetParamCount()) {
      result += ExpandParam(key.GetParam(index));
    } else {
      result += '^';
      if (selector != '^') result += selector;
    }
  }
  return UnicodeString(result);
}

}  // namespace NanoTrellis
