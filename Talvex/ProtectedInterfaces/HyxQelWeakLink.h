#pragma once

class HyxQelContainer;
class HyxQelObject;

// The base of the object in which topology keeps the weak links of a factory. It is made with new and belongs to the
// factory from then on.
class HyxQelWeakLink {
public:
  // Is fatal when the factory is closed, or has such an object already.
  explicit HyxQelWeakLink(HyxQelContainer*);
  // A copy knows the factory, but doesn't belong to it.
  HyxQelWeakLink(const HyxQelWeakLink& other) : _Container(other._Container) {}
  HyxQelWeakLink& operator=(const HyxQelWeakLink&) = delete;
  virtual ~HyxQelWeakLink();

  // The factory calls this, with 0 as the number, when a topological object leaves whose IsWeaklyReferenced answers 1.
  virtual void ObjectLeaves(HyxQelObject*, int) = 0;

protected:
  HyxQelContainer* _Container = nullptr;   // the factory's implicit container; not counted

private:
  bool _belongsToFactory = false;
};
