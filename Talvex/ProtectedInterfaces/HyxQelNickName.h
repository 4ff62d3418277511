#pragma once
#include "HyxBridge.h"
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"
#include "HyxUnicodeString.h"
#include <vector>

class HyxIQelUnknown;
class HyxListPtrHyxIQelUnknown;
class HyxQelOutput;

// A name for objects in traces and dumps that doesn't depend on their tags. It is made with new, and lives as long as
// its holders: sets of nicknames and compound ones. The objects that carry it are no holders: they lose it when it
// ends. A null argument is fatal throughout.
class HyxQelNickName {
  HyxDeclareClassPool(HyxQelNickName, 1, hyxqelPoolTEMP)

  enum Type : unsigned short { Atomic = 1, Compound = 2 };

  HyxQelNickName(const HyxQelNickName&) = delete;
  HyxQelNickName& operator=(const HyxQelNickName&) = delete;

  unsigned IncreaseCounter() { return ++_holderCount; }   // the new number of holders, as the next one
  unsigned DecreaseCounter();                             // deletes it at 0; fatal without holder
  void Delete();                                          // for one that never got a holder; fatal with one

  // It holds one reference on each of these objects.
  void Subscribe(HyxIQelUnknown*);       // one more that carries it; fatal a second time
  void Unsubscribe(HyxIQelUnknown*);     // fatal for one that doesn't
  void AddAssociated(HyxIQelUnknown*);   // one that is only shown with it; nothing a second time
  void GetQelObjects(HyxListPtrHyxIQelUnknown& objects, unsigned char withAssociated) const;   // refills the list

  virtual void Dump(HyxQelOutput&) const;                 // nothing in a dump of persistent data
  virtual void GetName(HyxUnicodeString&) const = 0;      // appends
  virtual unsigned short GetType() const = 0;             // a Type
  virtual int Compare(HyxQelNickName* other) const = 0;   // 0 = EQUAL, else 1

protected:
  explicit HyxQelNickName(HyxIQelUnknown* object);   // the first one to carry it; null allowed
  virtual ~HyxQelNickName();

  bool MayEqual(HyxQelNickName* other) const;   // same type and hash key

  unsigned _hashKey = 0;

private:
  friend class HyxQelNickNameCompound;
  friend unsigned HashKeyHyxQelNickName(HyxQelNickName*);

  unsigned _holderCount = 0;
  std::vector<HyxIQelUnknown*> _objects, _associated;
};

unsigned HashKeyHyxQelNickName(HyxQelNickName*);
int CompareHyxQelNickName(HyxQelNickName*, HyxQelNickName*);   // 0 = EQUAL

// A plain text. Two of the same text are equal.
class HyxQelNickNameAtomic : public HyxQelNickName {
  HyxDeclareClassPool(HyxQelNickNameAtomic, 1, hyxqelPoolTEMP)

  // either may be null; without name it takes the object's
  HyxQelNickNameAtomic(const char* name, HyxIQelUnknown* object);

  void Dump(HyxQelOutput&) const override;
  void GetName(HyxUnicodeString& name) const override { name += _name; }
  unsigned short GetType() const override { return Atomic; }
  int Compare(HyxQelNickName* other) const override;

protected:
  ~HyxQelNickNameAtomic() override = default;

private:
  HyxUnicodeString _name;
};

// A row of nicknames: "( a b ) ". Two are equal when they hold the very same parts in the same order.
class HyxQelNickNameCompound : public HyxQelNickName {
  HyxDeclareClassPool(HyxQelNickNameCompound, 1, hyxqelPoolTEMP)

  HyxQelNickNameCompound(int count, HyxQelNickName* const* parts);   // at least one

  void Dump(HyxQelOutput&) const override;
  void GetName(HyxUnicodeString&) const override;
  unsigned short GetType() const override { return Compound; }
  int Compare(HyxQelNickName* other) const override;

protected:
  ~HyxQelNickNameCompound() override;

private:
  std::vector<HyxQelNickName*> _parts;
};

// Set of nicknames, no two of them equal. It is a holder of each, and so is every copy of it.
class HyxQelNickNames : public HyxQelVirtual {
  HyxDeclareClassPool(HyxQelNickNames, 1, hyxqelPoolTEMP)

  explicit HyxQelNickNames(int size = 0);
  HyxQelNickNames(const HyxQelNickNames&);
  HyxQelNickNames& operator=(HyxQelNickNames);
  ~HyxQelNickNames() override;

  int Insert(HyxQelNickName*);   // 1; 0 when an equal one is there, which stays
  int Remove(HyxQelNickName*);   // the equal one; 1, or 0 when there is none
  // the equal one, or null
  HyxQelNickName* Locate(HyxQelNickName* probe) const { return static_cast<HyxQelNickName*>(_table.Locate(probe)); }
  HyxQelNickName* Get(int i) const { return static_cast<HyxQelNickName*>(_table.Get(i)); }   // from 0; null outside
  HyxQelNickName* Next(int& i, int&) const { return Get(i++); }   // both 0 to start; null ends
  int Size() const { return _table.Size(); }

private:
  HyxQelHashTable _table;
};

// The service that gives objects their nicknames. The library "HyxMorvane" makes it, from the value of the environment
// variable HyxQelNickNaming.
class HyxQelNickNaming {
public:
  // null without the variable or the library, which only the first call looks for
  static HyxQelNickNaming* IsActive() { return _Service.Get(); }

  virtual ~HyxQelNickNaming() = default;
  virtual HyxQelNickName* GetNickName(const HyxIQelUnknown*) = 0;   // null when it has none

private:
  static void Create();
  static HyxBridge<HyxQelNickNaming> _Service;
};
