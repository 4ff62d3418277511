#include "HyxSupportQel.h"
#include "HyxGeometry.h"
#include "HyxQelUnknown.h"
#include <algorithm>

// The stand-ins of one owner. One without support is free for the next.
struct HyxSupportQel::Set : HyxQelExclusive {
  static void* Key() {
    static char key;
    return &key;
  }
  void* GetMeta() override { return Key(); }

  std::vector<HyxKept<HyxSupportQel>> standIns;
};

bool HyxSupportQel::Move(HyxGeometryQel& owner, const HyxGeometry* from, const HyxGeometry* to) {
  auto* set = static_cast<Set*>(owner.ExtensionSearchByMeta(Set::Key()));
  if (!set && from) return false;
  if (!set) {
    auto made = std::make_unique<Set>();
    owner.ExtensionAdd(made.get());
    set = made.release();
  }

  auto found = std::ranges::find(set->standIns, from, [](const auto& standIn) { return standIn->_support; });
  if (found == set->standIns.end()) {
    if (from) return false;
    found = set->standIns.insert(found, HyxKept<HyxSupportQel>(new HyxSupportQel(owner)));
  }
  // Whoever hears that `from` goes may remove the owner, and its stand-ins with it.
  const HyxKept<HyxSupportQel> standIn = HyxKeep(found->get());
  if (!to) standIn->_support = nullptr;   // first, since whoever hears may raise too
  standIn->SubscribeTo(to, from, HyxSubscribe);
  standIn->_support = to;
  return true;
}

HyxGeometryQel& HyxSupportQel::Behind(HyxGeometryQel& subscriber) {
  const auto* const standIn = dynamic_cast<HyxSupportQel*>(&subscriber);
  return standIn ? standIn->_owner : subscriber;
}
