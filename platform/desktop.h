#pragma once

#include <functional>
#include <string>

// Texts for the person in front of the screen. The platform doesn't know where they belong: whoever runs the plug-in
// says so, and until then they go to the standard error stream.
namespace platform {

enum class MessageKind { kNote, kWarning, kError };

using MessageHandler = std::function<void(MessageKind kind, const std::string& title, const std::string& text)>;

// Returns the handler before it, so that it can be put back. An empty one stands for the standard error stream.
MessageHandler SetMessageHandler(MessageHandler handler);

// Texts are UTF-8.
void ShowMessage(MessageKind kind, const std::string& title, const std::string& text);

}  // namespace platform
