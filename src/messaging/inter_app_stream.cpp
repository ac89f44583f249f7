#include "messaging/inter_app_stream.h"

#include <utility>

#include "messaging/identity.h"
#include "messaging/specifier.h"
#include "platform/file_tree.h"
#include "platform/standard_folders.h"

namespace Tanager {
namespace {

using Prefix = InterAppStream::Prefix;
using platform::MessageSocket;

constexpr int kMostInstances = 8;

bool IsCompanion(std::string_view name) { return SpecifierParts::Of(name).endpoint.starts_with(kCompanionMark); }

std::string GetAccompaniedName(std::string_view companion) {
  SpecifierParts parts = SpecifierParts::Of(companion);
  parts.endpoint.erase(0, kCompanionMark.size());
  if (parts.endpoint == "main") parts.endpoint.clear();
  return parts.Join();
}

// Names come out of messages and have any length, and everybody can list the sockets: only a hash goes there.
std::string GetSocketName(std::string_view name, Prefix prefix) {
  if (IsCompanion(name)) return GetSocketName(GetAccompaniedName(name), Prefix::kLegacy);
  const std::string home = std::to_string(platform::GetUserNumber()) + '\n' + platform::GetDataFolder() + '\n';
  const std::string start = prefix == Prefix::kLegacy ? "Ivo_and_Lars_" : "orvane/" + GetUserID() + '/';
  return "orvane/" + HashText(home + start + Specifier(name).GetText());
}

}  // namespace

InterAppStream::InterAppStream(std::string name, Prefix prefix)
    : name_(std::move(name)), prefix_(IsCompanion(name_) ? Prefix::kLegacy : prefix) {
  if (!Specifier(name_).IsEmpty()) socket_ = MessageSocket::Open(GetSocketName(name_, prefix_));
}

std::unique_ptr<InterAppStream> InterAppStream::OpenInstance(const std::string& name) {
  auto stream = std::make_unique<InterAppStream>(name);
  Specifier specifier(name);
  if (!specifier.IsEmpty() && specifier.GetInstance().empty()) {
    for (int instance = 1; instance <= kMostInstances && !stream->IsOpen(); ++instance)
      stream = std::make_unique<InterAppStream>(specifier.SetInstance(std::to_string(instance)).GetText());
  }
  return stream->IsOpen() ? std::move(stream) : nullptr;
}

bool InterAppStream::IsOwned(std::string_view name, Prefix prefix) {
  return MessageSocket::IsOwned(GetSocketName(name, prefix));
}

bool InterAppStream::IsReachable(std::string_view name) {
  return IsOwned(name, Prefix::kPerUser) || IsOwned(name, Prefix::kLegacy);
}

bool InterAppStream::SendTo(std::string_view receiver, std::string_view text, Prefix prefix) {
  return MessageSocket::SendTo(GetSocketName(receiver, prefix), text);
}

// A receiver that is there but can take no more has a companion with room: through it, a text would overtake others.
bool InterAppStream::SendWithFallback(std::string_view receiver, std::string_view text) const {
  return Send(receiver, text) || (!IsOwned(receiver, prefix_) && SendTo(receiver, text, Prefix::kLegacy));
}

bool InterAppStream::IsOpen() const {
  const std::lock_guard lock(mutex_);
  return socket_.has_value();
}

void InterAppStream::Close() {
  const std::lock_guard lock(mutex_);
  socket_.reset();
}

bool InterAppStream::HasMessage() {
  const std::lock_guard lock(mutex_);
  return socket_ && socket_->HasMessage();
}

bool InterAppStream::WaitForMessage(int milliseconds) {
  const std::lock_guard lock(mutex_);
  return socket_ && socket_->WaitForMessage(milliseconds);
}

bool InterAppStream::Read() {
  const std::lock_guard lock(mutex_);
  const std::optional<std::string> text = socket_ ? socket_->Receive() : std::nullopt;
  if (text) buffer_ += *text;
  return text.has_value();
}

bool InterAppStream::IsEmpty() const {
  const std::lock_guard lock(mutex_);
  return buffer_.empty();
}

std::string InterAppStream::TakeBuffer() {
  const std::lock_guard lock(mutex_);
  return std::exchange(buffer_, {});
}

}  // namespace Tanager
