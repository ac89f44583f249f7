#include "ui/context/preview_queue.h"

#include "foundation/exceptions.h"
#include "framework/core/progress_scope.h"

PreviewClient::~PreviewClient() {
  if (queue_) queue_->Remove(*this);
}

void PreviewQueue::Add(PreviewClient& client) {
  if (client.queue_) return;
  waiting_.push_back(&client);
  client.queue_ = this;
}

void PreviewQueue::Remove(PreviewClient& client) {
  if (std::erase(waiting_, &client) > 0) client.queue_ = nullptr;
}

PreviewClient* PreviewQueue::TakeFirst() {
  if (IsEmpty()) return nullptr;
  PreviewClient* first = waiting_.front();
  Remove(*first);
  return first;
}

void PreviewQueue::Clear() {
  while (TakeFirst()) {
  }
}

void PreviewQueue::GenerateNext(LProgressScope& progress) {
  PreviewClient* client = TakeFirst();
  if (!client) return;
  try {
    client->GenerateTarget(progress);
  } catch (const GiveWayException&) {
    Remove(*client);  // it may have asked again by itself
    waiting_.push_front(client);
    client->queue_ = this;
    throw;
  } catch (const CancelException&) {
    for (; client; client = TakeFirst()) client->TargetDropped();
    throw;
  } catch (...) {
    client->TargetDropped();
    throw;
  }
}

void PreviewQueue::GenerateAll(LProgressScope& progress) {
  const size_t count = waiting_.size();
  for (size_t done = 0; done < count; ++done) {
    LProgressScope share(&progress, double(done + 1) / double(count));
    GenerateNext(share);
  }
}
