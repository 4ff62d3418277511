#pragma once
#include <vector>

class HyxQelOwner;

// A counted working object. It is made with one reference, which belongs to its creator.
class HyxQelUnknown {
public:
  HyxQelUnknown() = default;
  HyxQelUnknown(const HyxQelUnknown&) = delete;
  HyxQelUnknown& operator=(const HyxQelUnknown&) = delete;

  // `holder` says who takes or gives back the reference; it is not used here. The last Release deletes the object.
  virtual void AddRef(const void* holder);
  virtual void Release(const void* holder);

protected:
  virtual ~HyxQelUnknown() = default;
  bool IsLastReference() const { return _refCount == 1; }

public:
  // The key by which an owner finds objects of this class. It is null unless a derived class gives one.
  virtual void* GetMeta();

private:
  unsigned _refCount = 1;
};

// An item that belongs to one owner, which finds it by its GetMeta().
class HyxQelExclusive : public HyxQelUnknown {
public:
  // The owner takes over the creator's reference. An item that has an owner already raises HyxFatalError.
  static void SetOwner(HyxQelExclusive* item, HyxQelOwner* owner);
  HyxQelOwner* GetOwner() const { return _owner; }   // null when none
  ~HyxQelExclusive() override;                       // leaves its owner

private:
  friend HyxQelOwner;
  HyxQelOwner* _owner = nullptr;
};

// Holds exclusive items. It need not be derived from: the address of a plain one can serve as a key.
class HyxQelOwner : public HyxQelUnknown {
public:
  HyxQelExclusive* SearchByMeta(void* meta) const;   // the first one with that key; null when none
  int IsEmpty() const { return _items.empty(); }
  ~HyxQelOwner() override;   // releases each item, the last one first

protected:
  void LetGo(HyxQelExclusive* item);   // releases one of its items, which has no owner from then on

private:
  friend HyxQelExclusive;
  std::vector<HyxQelExclusive*> _items;
};
