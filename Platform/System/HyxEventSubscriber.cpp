#include "HyxEventSubscriber.h"
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace {

struct Callback {
  HyxBaseUnknown* subscriber;
  HyxBaseUnknown* publisher;
  std::string event;
  HyxEventMethod method;
  void* clientData;
};

struct Table {
  std::mutex mutex;
  std::map<unsigned, std::shared_ptr<const Callback>> callbacks;   // by id, which is the order of registration
  unsigned lastId = 0;
};

Table& GetTable() {
  static auto* const table = new Table;   // outlives every static object
  return *table;
}

template <class F> void RemoveWhere(F matches) {
  std::vector<std::shared_ptr<const Callback>> removed;   // their methods end after the lock is released
  Table& table = GetTable();
  const std::lock_guard lock(table.mutex);
  std::erase_if(table.callbacks, [&](auto& entry) {
    if (!matches(*entry.second)) return false;
    removed.push_back(std::move(entry.second));
    return true;
  });
}

unsigned LastId() {
  Table& table = GetTable();
  const std::lock_guard lock(table.mutex);
  return table.lastId;
}

// The first matching callback with an id above `id` and not above `last`; null when there is none. `id` becomes its id.
std::shared_ptr<const Callback> NextCallback(HyxBaseUnknown* publisher, const char* event, unsigned& id,
                                             unsigned last) {
  Table& table = GetTable();
  const std::lock_guard lock(table.mutex);
  for (auto next = table.callbacks.upper_bound(id); next != table.callbacks.end() && next->first <= last; ++next) {
    if (next->second->publisher == publisher && next->second->event == event) {
      id = next->first;
      return next->second;
    }
  }
  return nullptr;
}

}

HyxCallbackManager& HyxCallbackManager::Get() {
  static HyxCallbackManager manager;
  return manager;
}

unsigned HyxCallbackManager::AddCallback(HyxBaseUnknown* subscriber, HyxBaseUnknown* publisher, const char* event,
                                         HyxEventMethod method, void* clientData) {
  auto callback = std::make_shared<const Callback>(
      Callback{subscriber, publisher, event ? event : "", std::move(method), clientData});
  Table& table = GetTable();
  const std::lock_guard lock(table.mutex);
  ++table.lastId;
  table.callbacks.emplace(table.lastId, std::move(callback));
  return table.lastId;
}

void HyxCallbackManager::RemoveCallback(HyxBaseUnknown* publisher, unsigned id) {
  std::shared_ptr<const Callback> removed;   // its method ends after the lock is released
  Table& table = GetTable();
  const std::lock_guard lock(table.mutex);
  const auto found = table.callbacks.find(id);
  if (found == table.callbacks.end() || found->second->publisher != publisher) return;
  removed = std::move(found->second);
  table.callbacks.erase(found);
}

void HyxCallbackManager::RemoveSubscriberCallbacks(HyxBaseUnknown* subscriber, HyxBaseUnknown* publisher) {
  RemoveWhere([&](const Callback& callback) {
    return callback.subscriber == subscriber && (!publisher || callback.publisher == publisher);
  });
}

void HyxCallbackManager::RemoveAllCallbacks(HyxBaseUnknown* ending) {
  RemoveWhere([&](const Callback& callback) { return callback.subscriber == ending || callback.publisher == ending; });
}

void HyxCallbackManager::DispatchCallbacks(HyxNotification* notification, HyxBaseUnknown* publisher) {
  const char* const event = notification->IsA();
  const unsigned last = LastId();
  unsigned id = 0;
  while (const auto callback = NextCallback(publisher, event, id, last))
    callback->method(event, publisher, notification, callback->clientData, id);
}

HyxEventSubscriber::~HyxEventSubscriber() { GetCallbackManager()->RemoveAllCallbacks(this); }

unsigned HyxEventSubscriber::AddCallback(HyxBaseUnknown* publisher, const char* event, HyxEventMethod method,
                                         void* clientData) {
  return GetCallbackManager()->AddCallback(this, publisher, event, std::move(method), clientData);
}

void HyxEventSubscriber::RemoveCallback(HyxBaseUnknown* publisher, unsigned id) {
  GetCallbackManager()->RemoveCallback(publisher, id);
}
void HyxEventSubscriber::RemoveSubscriberCallbacks(HyxBaseUnknown* publisher) {
  GetCallbackManager()->RemoveSubscriberCallbacks(this, publisher);
}
