// Identifiers, starting programs, and bringing their windows to the front.
#include <fcntl.h>
#include <sys/wait.h>
#include <xcb/xcb.h>

#include "messaging/command_line.h"
#include "messaging/identity.h"
#include "platform/descriptor.h"
#include "platform/programs/window_activation.h"
#include "tests/messaging/messaging_fixture.h"

namespace Tanager {
namespace {

using System = MessagingTest;

TEST_F(System, TheUsersIdentifierIsMadeOnceAndKeptPrivate) {
  const std::string id = GetUserID();
  // 16 to 32 digits suit sixteen bytes of which each may lack its leading zero.
  EXPECT_THAT(id, testing::MatchesRegex("[0-9A-F]{16,32}"));
  ReleasePlatformGlobals();
  EXPECT_EQ(GetUserID(), id);
  const Path file = root_ / "user/Orvane/IAC/UserID";
  // Owner may read and write, others nothing. The folder holds no other file, so making the
  // identifier leaves no temporary one behind.
  EXPECT_EQ(int(status(file).permissions()), 0600);
  EXPECT_THAT(ListFolder(file.parent_path()), testing::ElementsAre(file));
}

TEST_F(System, TheDigestIsMD5WithoutLeadingZeros) {
  // The line break isn't part of the secret, as the command below shows. Of the sum's sixteen
  // bytes only 09 has a leading zero; it becomes 9, which leaves 31 digits.
  Put(root_ / "user/Orvane/IAC/UserID", "SECRET\n");
  // printf 'SECRET|text|SECRET' | md5sum: b35127462fb5cef409b23f1246ff1baf
  EXPECT_EQ(MessageDigest("text"), "B35127462FB5CEF49B23F1246FF1BAF");
}

TEST_F(System, MessagesCarryTheMachinesIdentifier) {
  Put(root_ / "system/Orvane/IAC/Local-ID", "M1");
  // Comes after the file is written, so that the new globals can find it.
  CreatePlatformGlobals();
  EXPECT_EQ(Message().GetHeader("Local-ID"), "M1");
}

TEST_F(System, AProgramGetsItsArgumentsAndNothingElse) {
  const Path script = root_ / "a folder/tool";
  PutScript(script);
  // F_DUPFD gives a number from 20 up without close-on-exec, so a plain exec would hand it on.
  const platform::Descriptor inheritable(fcntl(STDERR_FILENO, F_DUPFD, 20));
  ASSERT_TRUE(StartProcess('"' + script.native() + '"', R"(-a  "two words" $HOME;x "")"));
  // No shell has touched $HOME;x, the empty argument survives, and the program runs in its own
  // folder. Descriptor 3 is the one ls itself opens to read the list.
  EXPECT_EQ(AwaitOutputOf(script), "[-a][two words][$HOME;x][]\n" + script.parent_path().native() + "\n0\n1\n2\n3\n");
  EXPECT_EQ(waitpid(-1, nullptr, WNOHANG), -1);  // no child, dead or alive

  EXPECT_FALSE(StartProcess(root_.native() + "/missing", ""));
  EXPECT_FALSE(StartProcess("", ""));
}

TEST_F(System, TheWindowManagerIsAskedForTheWindowOfTheClass) {
  const Path number = root_ / "display";
  // The server writes its display number to descriptor 3, here a file in the script's folder. It
  // ends with its last client, or after 60 seconds if the test dies.
  Put(root_ / "x", "#!/bin/sh\nexec timeout 60 Xvfb -terminate -nolisten tcp -displayfd 3 3>display\n");
  permissions(root_ / "x", std::filesystem::perms::owner_all);
  ASSERT_TRUE(StartProcess((root_ / "x").native(), ""));
  // The line break comes last, so the number before it is complete.
  ASSERT_TRUE(Eventually([&] { return ReadTextFile(number).value_or("").ends_with('\n'); }));
  const ScopedVariable display("DISPLAY", ':' + std::to_string(std::stoi(*ReadTextFile(number))));

  xcb_connection_t* const x = xcb_connect(nullptr, nullptr);
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(x)).data->root;
  const auto make_window = [&](const std::string& names) {
    const xcb_window_t window = xcb_generate_id(x);
    xcb_create_window(x, 0, window, root, 0, 0, 9, 9, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, 0, 0, nullptr);
    // WM_CLASS is two strings, instance and class, each with a closing zero; the + 1 adds the
    // second one.
    xcb_change_property(x, 0, window, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8, names.size() + 1, names.c_str());
    return window;
  };
  // Pocketlab2 merely begins with the wanted name and must not be taken for it.
  const xcb_window_t owner = make_window(std::string("other\0Pocketlab2", 16));
  const xcb_window_t wanted = make_window(std::string("pocketlab\0Pocketlab", 19));
  xcb_change_property(x, 0, wanted, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, 32, 1, &owner);
  // A request to activate a window goes to the root window, and this mask, which one client at a
  // time may hold, lets the test receive it in the window manager's place.
  const uint32_t events = XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT;
  // Waits for the server, so both windows exist before another connection looks for them. Without
  // an error the result is null, which free accepts.
  free(xcb_request_check(x, xcb_change_window_attributes_checked(x, root, XCB_CW_EVENT_MASK, &events)));
  const auto requested_window = [&] {
    xcb_generic_event_t* event = nullptr;
    if (!Eventually([&] { return event = xcb_poll_for_event(x); })) return xcb_window_t();
    const xcb_window_t window = reinterpret_cast<xcb_client_message_event_t*>(event)->window;
    free(event);
    return window;
  };

  EXPECT_FALSE(platform::ActivateWindowByClass("Pocket"));
  EXPECT_TRUE(platform::ActivateWindowByClass("Pocketlab"));
  EXPECT_EQ(requested_window(), wanted);
  // The same window is found, but the request names the one it is transient for.
  EXPECT_TRUE(platform::ActivateWindowByClass("pocketlab", platform::ActivatedWindow::kOwner));
  EXPECT_EQ(requested_window(), owner);
  xcb_disconnect(x);
}

}  // namespace
}  // namespace Tanager
