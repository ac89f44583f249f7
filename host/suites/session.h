// The editor's procedures have no argument that says for whom they work: there is one editor, one open document, and
// one plug-in running. This is what they answer for.
#pragma once

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

#include "api/host_interface.h"
#include "host/documents/document.h"
#include "host/suites/save_session.h"
#include "host/suites/window_session.h"

struct VDHandleBody {
  Bytes bytes;
  int locks = 0;
};

// Where a plane of samples lies: `step` bytes from one column to the next, rows one after the other.
struct VDChannelPortBody {
  const uint8_t* samples;
  int step;
};

struct Session {
  Document& document;
  SaveSession* save = nullptr;      // null when no files are to be written
  WindowSession* window = nullptr;  // null in a replay

  // What the properties say.
  bool crop_frames = true;
  bool remove_redundant_pixels = true;
  std::optional<int> convert_to_srgb = 0;  // the editor doesn't know an empty one
  std::optional<int> chosen_loops = {};    // by the user

  std::function<bool()> is_canceled = [] { return false; };
  std::function<void(int64_t done, int64_t total)> show_progress = [](int64_t, int64_t) {};
  std::function<void(int32_t kind, const std::string& text)> show_message = [](int32_t, const std::string&) {};

  // Slices as a plug-in stored them; empty until one does.
  Bytes stored_slices = {};

  // The document's records while plug-ins may change them.
  std::map<VDCode, std::vector<std::unique_ptr<VDHandleBody>>> records = {};

  // Masks that were handed out for reading.
  std::list<VDChannelPortBody> ports = {};
  Mask text_and_vector_mask = {};
};

// Copies the document's records into the session, and moves them back. The document keeps its own meanwhile.
void TakeRecords(Session& session);
void StoreRecords(Session& session);

// The session of the running plug-in. Only valid while a SessionScope lives.
Session& CurrentSession();

class SessionScope {
 public:
  explicit SessionScope(Session& session);
  ~SessionScope();
  SessionScope(const SessionScope&) = delete;
  SessionScope& operator=(const SessionScope&) = delete;
};

// Runs the body of a procedure that plug-ins call, which answers an error or nothing: no exception may reach them.
template <typename Body>
VDError Guard(Body body) noexcept {
  try {
    if constexpr (std::is_void_v<decltype(body())>)
      body();
    else
      return body();
    return kVDNoError;
  } catch (const std::bad_alloc&) {
    return kVDErrorMemoryFull;
  } catch (...) {
    return kVDErrorBadParameter;
  }
}
