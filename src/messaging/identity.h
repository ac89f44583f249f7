#pragma once

#include <string>
#include <string_view>

// Who we are to the other programs. The identifiers are read once and kept until ReleasePlatformGlobals.
namespace Tanager {

std::string MakeRandomID();  // 16 to 32 hexadecimal digits; empty when the system has no random bytes

// The secret that the programs of one user share; the first to ask makes it. Empty when it can't be kept.
std::string GetUserID();
// The machine's identifier, where an installer has left one. Empty before CreatePlatformGlobals.
std::string GetLocalID();
void CreatePlatformGlobals();
void ReleasePlatformGlobals();

std::string HashText(std::string_view text);       // MD5, each byte in hexadecimal without a leading zero
std::string MessageDigest(std::string_view text);  // the signature: only who knows the user's identifier can make it

std::string GetSystemLocale();   // "en_us", "de"
std::string GetLocalHostName();  // names this process

}  // namespace Tanager
