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
  owner.GetImplQel(to);   // the reference of a stand-in has no holder whose factory could be compared
  if (!set) owner.ExtensionAdd(set = new Set);

  auto found = std::ranges::find(set->standIns, from, [](const auto& standIn) { return standIn->_support; });
  if (found == set->standIns.end()) {
    if (from) return false;
    found = set->standIns.insert(found, HyxKept<HyxSupportQel>(new HyxSupportQel(owner)));
  }
  HyxSupportQel& standIn = **found;
  standIn.SubscribeTo(to, from, HyxSubscribe);
  standIn._support = to;
  return true;
}
