// Plays the device emulator for the tests. It notes its start and every script in the file $DEVICE_PEER_LOG, a line
// each, and answers a script with itself. Some scripts are orders:
//   quit   it ends, as it also does by itself after a minute
//   hang   it pumps no more
//   log    it switches its log on
// With $DEVICE_PEER_GATE it doesn't listen before that file exists.
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <thread>

#include "messaging/command_line.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/messaging.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"
#include "messaging/shared_files.h"

namespace {

using namespace Tanager;
using namespace std::chrono_literals;

constexpr char kName[] = "pocketlab-1.0";

void Note(std::string line) {
  std::ranges::replace(line, '\n', '|');
  std::ofstream(std::getenv("DEVICE_PEER_LOG"), std::ios::app) << line + '\n';
}

class Emulator : public MsgHandler {
 public:
  int32_t Handle(MessageKind kind, Message& message, std::string& reply) override {
    if (kind != MessageKind::kRequest) return 0;
    if (message.body == "log") GetGlobalContext()->SetLogging(true);
    Note(reply = last_script = message.body);
    return 0;
  }

  std::string last_script;
};

}  // namespace

int main() {
  constexpr unsigned kLifeSeconds = 60;
  alarm(kLifeSeconds);
  Note(std::to_string(getpid()) + ' ' + GetCommandLineTail());
  const char* const gate = std::getenv("DEVICE_PEER_GATE");
  while (gate && !FileExists(gate)) std::this_thread::sleep_for(10ms);

  Initialize(kName);
  {
    const auto emulator = std::make_shared<Emulator>();
    const StEndpoint endpoint(kName, emulator, Hubline::Role::kMain);
    for (; emulator->last_script != "quit"; std::this_thread::sleep_for(20ms)) {
      if (emulator->last_script != "hang") Pump();
    }
  }
  Terminate();
}
