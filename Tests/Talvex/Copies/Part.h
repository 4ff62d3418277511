#pragma once
#include "HyxCloneManager.h"
#include "HyxTalvexError.h"
#include "Talvex/Model.h"

// An object of any type that stands on others and can be copied. Some links can be made to follow it.
class Part : public Node {
public:
  static inline int copiesUntilError = -1;   // the copy that comes after so many raises; -1: none does

  using Node::Node;

  void StandOn(Part* support, bool mustFollow = false) {
    LinkTo(support);
    _flags.Append(mustFollow);
  }
  std::vector<HyxIQelObject*> Supports() {
    HyxListPtrHyxIQelObject links;
    GetLinksQel(links, HyxQelDirectLinks, nullptr, nullptr);
    return {links.begin(), links.end()};
  }

  void GetLinksQel(HyxListPtrHyxIQelObject& links, HyxQelLinkType type, HyxRawCollint* flags,
                   HyxListValHyxString* names) override {
    Node::GetLinksQel(links, type, flags, names);
    if (flags) *flags = _flags;
  }

  HyxIQelObject* Clone(HyxCloneManager& manager) const override {
    if (copiesUntilError >= 0 && copiesUntilError-- == 0) HyxGeoObInError::Raise("GeoObInClosedFactory", "Clone");
    auto* const copy = new Part(GetVolatileType());
    HyxQelContainer::GetContainer(manager.GetFactory(), HyxQelImplicit)->Add(copy, 1);
    for (HyxIQelObject* const support : const_cast<Part*>(this)->Supports())
      copy->StandOn(static_cast<Part*>(manager.ComputeImage(support)->IsQelKb()));
    return copy->Interface();
  }

  // How the operator has completed it.
  std::string completion;
  void Completed(unsigned char, const char* callerName, const HyxTopData*) override { completion = callerName; }
  void CompletedFreeze(HyxQelOperator*) override { completion = "frozen"; }

private:
  HyxRawCollint _flags;
};

inline Part* PartOf(HyxIQelObject* object) { return object ? static_cast<Part*>(object->IsQelKb()) : nullptr; }
