#include "platform/desktop.h"

#include <cstdio>
#include <utility>

namespace platform {
namespace {

MessageHandler& CurrentHandler() {
  static MessageHandler handler;
  return handler;
}

}  // namespace

MessageHandler SetMessageHandler(MessageHandler handler) { return std::exchange(CurrentHandler(), std::move(handler)); }

void ShowMessage(MessageKind kind, const std::string& title, const std::string& text) {
  if (const MessageHandler handler = CurrentHandler()) {
    handler(kind, title, text);
  } else {
    std::fprintf(stderr, "%s: %s\n", title.c_str(), text.c_str());
  }
}

}  // namespace platform
