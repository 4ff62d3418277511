#pragma once

class HyxQelContainer;
class HyxQelObject;

// Base of the object in which topology keeps the weak links of a factory. It is made with new and belongs to the
// factory from then on.
class HyxQelWeakLink {
public:
  explicit HyxQelWeakLink(HyxQelContainer*);   // fatal when the factory is closed, or has one already
  HyxQelWeakLink(const HyxQelWeakLink& other) : _Container(other._Container) {}   // the copy belongs to nobody
  HyxQelWeakLink& operator=(const HyxQelWeakLink&) = delete;
  virtual ~HyxQelWeakLink();

  virtual void ObjectLeaves(HyxQelObject*, int) = 0;   // a topological one that IsWeaklyReferenced

protected:
  HyxQelContainer* _Container = nullptr;   // the implicit one; not counted

private:
  bool _belongsToFactory = false;
};
