#pragma once
#include "HyxPoint.h"
#include "HyxQelFactories.h"
#include "HyxQelQuerySession.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>
#include <thread>

namespace containers {

using Tags = std::vector<unsigned>;
using Log = std::vector<std::string>;

inline bool Contains(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }

inline Tags TagsIn(const Model& model) {
  Tags tags;
  for (const HyxQelObject* object : model.container->Objects()) tags.push_back(object->GetPersistentTag());
  return tags;
}

// Each node refers to the one made before it, or with `forwards` to the one after it. Answers the one that nothing
// refers to.
inline Node* AddChain(Model& model, int length, bool forwards = false) {
  Node* const first = model.Add();
  Node* last = first;
  for (int i = 1; i < length; ++i) {
    Node* const node = model.Add();
    if (forwards) last->LinkTo(node);
    else node->LinkTo(last);
    last = node;
  }
  return forwards ? first : last;
}

[[noreturn]] inline void RaiseOwnError() { HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidPointer, "test"); }
[[noreturn]] inline void RaiseForeignError() { throw std::runtime_error("foreign"); }

// Stands for a cell of the topology library.
struct Cell : Node {
  HyxVdTopology* CastToHyxVdTopology() const override { return reinterpret_cast<HyxVdTopology*>(IsQelKb()); }
  unsigned char IsWeaklyReferenced() const override { return isWeaklyReferenced; }
  bool isWeaklyReferenced = false;
};

// Calls the function for each object that is about to leave while it lives.
struct Departures : HyxQelEventRemoveComponent {
  Departures(Model& model, std::function<void(HyxQelObject&)> onLeaving)
      : HyxQelEventRemoveComponent(model.factory, HyxOrientableType), onLeaving(onLeaving) {}
  void ComponentLife(HyxIQelUnknown* object) override { onLeaving(*object->IsQelKb()); }
  std::function<void(HyxQelObject&)> onLeaving;
};

// Calls the function for each notice of the tracker of factories while it lives.
class Tracking {
public:
  explicit Tracking(std::function<void(const HyxQelFactoriesNotif&)> hear) {
    const auto callback = [hear](const char*, HyxBaseUnknown*, HyxNotification* notice, void*, unsigned) {
      hear(*static_cast<HyxQelFactoriesNotif*>(notice));
    };
    HyxQelFactories::AddRefFromSubscriber(&_subscriber, callback);
  }
  ~Tracking() { HyxQelFactories::ReleaseFromSubscriber(&_subscriber); }

private:
  HyxEventSubscriber _subscriber;
};

struct SeveralThreads {
  SeveralThreads() { HyxQelThreadManager::SetMode(1); }
  ~SeveralThreads() { HyxQelThreadManager::SetMode(0); }

  static void Run(int count, const std::function<void(int)>& work) {
    std::vector<std::jthread> threads;
    for (int i = 0; i < count; ++i) threads.emplace_back(work, i);
  }
};

}
