#include "host/suites/session.h"

namespace {

Session* current = nullptr;

}

Session& CurrentSession() { return *current; }

SessionScope::SessionScope(Session& session) { current = &session; }
SessionScope::~SessionScope() { current = nullptr; }

void TakeRecords(Session& session) {
  for (const auto& [type, records] : session.document.records)
    for (const Bytes& record : records)
      session.records[type].push_back(std::make_unique<VDHandleBody>(VDHandleBody{.bytes = record}));
}

void StoreRecords(Session& session) {
  session.document.records.clear();
  for (auto& [type, records] : session.records)
    for (const std::unique_ptr<VDHandleBody>& record : records)
      session.document.records[type].push_back(std::move(record->bytes));
  session.records.clear();
}
