#pragma once
#include <vector>

class HyxQelOwner;

// Counted working object, made with one reference: its creator's.
class HyxQelUnknown {
public:
  HyxQelUnknown() = default;
  HyxQelUnknown(const HyxQelUnknown&) = delete;
  HyxQelUnknown& operator=(const HyxQelUnknown&) = delete;

  // The holder is not read.
  virtual void AddRef(const void* holder);
  virtual void Release(const void* holder);   // the last one deletes

protected:
  virtual ~HyxQelUnknown() = default;
  bool IsLastReference() const { return _refCount == 1; }

public:
  virtual void* GetMeta();   // key of its class: null

private:
  unsigned _refCount = 1;
};

// Item that one owner holds, found there by its GetMeta().
class HyxQelExclusive : public HyxQelUnknown {
public:
  // The owner takes over the creator's reference. An item that has an owner is a fatal error.
  static void SetOwner(HyxQelExclusive* item, HyxQelOwner* owner);
  HyxQelOwner* GetOwner() const { return _owner; }   // null when none
  ~HyxQelExclusive() override;                       // leaves its owner

private:
  friend HyxQelOwner;
  HyxQelOwner* _owner = nullptr;
};

// Usable as it is: the address of one serves as a key.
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
