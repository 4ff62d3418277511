#pragma once
#include "HyxQelAttribute.h"
#include "HyxQelClassPool.h"

class HyxQelObject;

// What a reframe of the design range keeps for one object: a block of data, its association. The attributes of one
// reframe form a ring.
class HyxQelAttrReframeDesignLimits : public HyxQelAttribute {
  HyxDeclareAttribute(HyxQelAttrReframeDesignLimits)
  HyxDeclareClassPool(HyxQelAttrReframeDesignLimits, 10, hyxqelPoolTEMP)

  HyxQelAttrReframeDesignLimits() = default;
  HyxQelAttrReframeDesignLimits(const HyxQelAttrReframeDesignLimits&) = delete;
  HyxQelAttrReframeDesignLimits& operator=(const HyxQelAttrReframeDesignLimits&) = delete;
  ~HyxQelAttrReframeDesignLimits() override;

  // A new one that replaces the object's own and stands before `link` in its ring. It takes over the association, a
  // block from malloc. Each argument may be null.
  static HyxQelAttrReframeDesignLimits* CreateReframeLink(HyxQelObject*, void* association,
                                                          HyxQelAttrReframeDesignLimits* link);
  static HyxQelAttrReframeDesignLimits* GetReframeLink(HyxQelObject*);   // null without one, as the next
  static void* ReadReframeAssoc(HyxQelObject*);

  // Null allowed.
  static void DeleteReframeLink(HyxQelAttrReframeDesignLimits*);
  static void DeleteReframeLink(HyxQelObject*);
  static void DeleteReframeLink(HyxIQelObject*);
  // deletes the whole ring, backwards from that one
  static void FlushReframeLinks(HyxQelAttrReframeDesignLimits* first);

  // leaves its ring and stands before the other; alone for null
  void InsertInChain(HyxQelAttrReframeDesignLimits* other);
  void RemoveFromChain();

  HyxQelObject* GetReframeOwner() const { return _owner; }
  void* GetReframeAssoc() const { return _association; }
  // null when it is alone, as the next
  HyxQelAttrReframeDesignLimits* GetNextReframeLink() const { return _next == this ? nullptr : _next; }
  HyxQelAttrReframeDesignLimits* GetPrevReframeLink() const { return _previous == this ? nullptr : _previous; }

private:
  HyxQelAttrReframeDesignLimits(HyxQelObject* owner, void* association) : _owner(owner), _association(association) {}

  HyxQelObject* _owner = nullptr;
  void* _association = nullptr;
  HyxQelAttrReframeDesignLimits *_previous = this, *_next = this;
};
