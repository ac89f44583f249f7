#include "messaging/identity.h"

#include <array>
#include <mutex>
#include <span>
#include <system_error>

#include "foundation/text/hex_digits.h"
#include "foundation/values/md5.h"
#include "messaging/plain_text.h"
#include "messaging/shared_files.h"
#include "platform/files.h"
#include "platform/locale.h"
#include "platform/programs/processes.h"
#include "platform/random_bytes.h"
#include "platform/text/text_bytes.h"

namespace Tanager {
namespace {

namespace fs = std::filesystem;

constexpr size_t kLongestID = 40;
constexpr char kDigestSeparator = '|';

struct Identifiers {
  std::mutex mutex;
  std::string user;
  std::string machine;
};

Identifiers& GetIdentifiers() {
  static Identifiers identifiers;
  return identifiers;
}

std::string ToShortHex(std::span<const uint8_t> bytes) {
  std::string text;
  for (const uint8_t byte : bytes) {
    if (byte >= 16) text += HexDigit(byte >> 4);
    text += HexDigit(byte & 15);
  }
  return text;
}

std::string ReadID(const Path& file) {
  const std::optional<std::string> text = ReadTextFile(file);
  return text ? text->substr(0, text->find('\n')) : "";
}

// Two programs may get here at once. A link is made only where there is nothing, so both go on with the first one's.
void CreateID(const Path& file) {
  const std::string id = MakeRandomID();
  if (id.empty() || !EnsureFolder(file.parent_path())) return;
  const Path draft = file.native() + '.' + MakeRandomID();
  try {
    fs::permissions(file.parent_path(), fs::perms::owner_all);
    platform::File written = platform::File::Create(draft);
    written.SetMode(0600);
    written.WriteAt(0, platform::AsBytes(id));
    written.Sync();
    fs::create_hard_link(draft, file);
  } catch (const std::system_error&) {  // reading it back tells how things stand
  }
  DeleteFileIfExists(draft);
}

std::string ReadOrCreateUserID() {
  const Path shared = GetSharedFolder();
  if (shared.empty()) return {};
  const Path file = shared / "IAC/UserID";
  if (!FileExists(file)) CreateID(file);
  return ReadID(file);
}

std::string ReadLocalID() {
  for (const Path& shared : GetSystemSharedFolders()) {
    if (std::string id = ReadID(shared / "IAC/Local-ID"); !id.empty()) return id;
  }
  return {};
}

}  // namespace

std::string MakeRandomID() {
  std::array<uint8_t, 16> bytes;
  try {
    platform::FillRandom(bytes);
  } catch (const std::system_error&) {
    return {};
  }
  return ToShortHex(bytes);
}

std::string GetUserID() {
  Identifiers& identifiers = GetIdentifiers();
  const std::lock_guard lock(identifiers.mutex);
  if (!identifiers.user.empty()) return identifiers.user;
  const std::string id = ReadOrCreateUserID();
  if (id.size() <= kLongestID) identifiers.user = id;
  return id;
}

std::string GetLocalID() {
  Identifiers& identifiers = GetIdentifiers();
  const std::lock_guard lock(identifiers.mutex);
  return identifiers.machine;
}

void CreatePlatformGlobals() {
  Identifiers& identifiers = GetIdentifiers();
  const std::lock_guard lock(identifiers.mutex);
  identifiers.machine = ReadLocalID();
}

void ReleasePlatformGlobals() {
  Identifiers& identifiers = GetIdentifiers();
  const std::lock_guard lock(identifiers.mutex);
  identifiers.user.clear();
  identifiers.machine.clear();
}

std::string HashText(std::string_view text) { return ToShortHex(MD5::Of(platform::AsBytes(text))); }

std::string MessageDigest(std::string_view text) {
  const std::string user = GetUserID();
  return HashText(user + kDigestSeparator + std::string(text) + kDigestSeparator + user);
}

std::string GetSystemLocale() {
  const std::string name = platform::GetUserLanguage();
  return name.empty() || name == "C" || name == "POSIX" ? "en_us" : ToLowerASCII(name);
}

std::string GetLocalHostName() { return "localhost:win" + std::to_string(platform::GetProcessID()); }

}  // namespace Tanager
