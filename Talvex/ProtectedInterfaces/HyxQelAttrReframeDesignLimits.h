#pragma once
#include "HyxQelAttribute.h"
#include "HyxQelClassPool.h"
#include "HyxRing.h"
#include <utility>

class HyxQelObject;

// What is kept for one object while the design range is reframed: a block of data, called its association. The
// attributes of one reframe are called links, and form a ring.
class HyxQelAttrReframeDesignLimits : public HyxQelAttribute, public HyxRingMember<HyxQelAttrReframeDesignLimits> {
  HyxDeclareAttribute(HyxQelAttrReframeDesignLimits)
  HyxDeclareClassPool(HyxQelAttrReframeDesignLimits, 10, hyxqelPoolTEMP)

  HyxQelAttrReframeDesignLimits() = default;
  ~HyxQelAttrReframeDesignLimits() override;

  // Makes a link, puts it on the object in place of any other, and inserts it before `link` in the ring of that one. It
  // takes over the association, which must come from malloc. Each argument may be null.
  static HyxQelAttrReframeDesignLimits* CreateReframeLink(HyxQelObject*, void* association,
                                                          HyxQelAttrReframeDesignLimits* link);

  // GetReframeLink and ReadReframeAssoc answer null if the object is null or has no link.
  static HyxQelAttrReframeDesignLimits* GetReframeLink(HyxQelObject*);
  static void* ReadReframeAssoc(HyxQelObject*);

  // Each form of DeleteReframeLink does nothing for null.
  static void DeleteReframeLink(HyxQelAttrReframeDesignLimits*);
  static void DeleteReframeLink(HyxQelObject*);
  static void DeleteReframeLink(HyxIQelObject*);

  // Deletes all links of a ring, going backwards from `first`.
  static void FlushReframeLinks(HyxQelAttrReframeDesignLimits* first);

  HyxQelObject* GetReframeOwner() const { return _owner; }
  void* GetReframeAssoc() const { return _association; }

  // GetNextReframeLink and GetPrevReframeLink answer null for a link that is alone.
  HyxQelAttrReframeDesignLimits* GetNextReframeLink() const { return IsAlone() ? nullptr : Next(); }
  HyxQelAttrReframeDesignLimits* GetPrevReframeLink() const { return IsAlone() ? nullptr : Previous(); }

private:
  HyxQelAttrReframeDesignLimits(HyxQelObject* owner, void* association) : _owner(owner), _association(association) {}

  HyxQelObject* _owner = nullptr;
  void* _association = nullptr;
};

// Holds one link, which has no object of its own, as the anchor of a ring. At its end the whole ring goes, unless
// somebody else holds the anchor too.
class HyxReframeAnchor {
public:
  HyxReframeAnchor() = default;
  explicit HyxReframeAnchor(HyxQelAttrReframeDesignLimits* link) : _link(link) {   // null is allowed
    if (link) link->AddAttrRef();
  }
  HyxReframeAnchor(HyxReframeAnchor&& other) noexcept : _link(std::exchange(other._link, nullptr)) {}
  HyxReframeAnchor& operator=(HyxReframeAnchor other) {
    std::swap(_link, other._link);
    return *this;
  }
  ~HyxReframeAnchor();

  HyxQelAttrReframeDesignLimits* Get() const { return _link; }

private:
  HyxQelAttrReframeDesignLimits* _link = nullptr;
};
