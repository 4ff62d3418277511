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
// it has holders, which are sets of nicknames and compound nicknames. The objects that carry it are not holders: they
// lose it when it is deleted. A null argument is fatal in this whole header, unless a comment allows it.
class HyxQelNickName {
  HyxDeclareClassPool(HyxQelNickName, 1, hyxqelPoolTEMP)

  enum Type : unsigned short { Atomic = 1, Compound = 2 };

  HyxQelNickName(const HyxQelNickName&) = delete;
  HyxQelNickName& operator=(const HyxQelNickName&) = delete;

  // These two count a holder more or less, and answer the new number. DecreaseCounter deletes the nickname with its
  // last holder, and is fatal if there is none.
  unsigned IncreaseCounter() { return ++_holderCount; }
  unsigned DecreaseCounter();

  // Deletes a nickname that never got a holder. It is fatal if there is one.
  void Delete();

  // Subscribe adds an object that carries the nickname, and takes a reference on it; Unsubscribe undoes that.
  // Subscribing an object twice is fatal, and so is unsubscribing one that is not subscribed.
  void Subscribe(HyxIQelUnknown*);
  void Unsubscribe(HyxIQelUnknown*);

  // Adds an object that is only shown with the nickname, and takes a reference on it. A second time it does nothing.
  void AddAssociated(HyxIQelUnknown*);

  // Replaces the contents of the list by the objects that carry the nickname, followed by the associated ones if asked.
  void GetQelObjects(HyxListPtrHyxIQelUnknown& objects, unsigned char withAssociated) const;

  // Writes nothing on an output that is dedicated to persistent data.
  virtual void Dump(HyxQelOutput&) const;

  // Appends the name to the string.
  virtual void GetName(HyxUnicodeString&) const = 0;

  // Answers a value of Type.
  virtual unsigned short GetType() const = 0;

  // Answers 0 if the two are EQUAL, and 1 if not.
  virtual int Compare(HyxQelNickName* other) const = 0;

protected:
  // `object` is the first one to carry the nickname, and may be null.
  explicit HyxQelNickName(HyxIQelUnknown* object);
  virtual ~HyxQelNickName();

  // Whether the other one has the same type and the same hash key.
  bool MayEqual(HyxQelNickName* other) const;

  unsigned _hashKey = 0;

private:
  friend class HyxQelNickNameCompound;
  friend unsigned HashKeyHyxQelNickName(HyxQelNickName*);

  unsigned _holderCount = 0;
  HyxQelHashTableWithAssoc _objects, _associated;   // with a reference on each, and numbered as they come
  uintptr_t _lastNumber = 0;
};

unsigned HashKeyHyxQelNickName(HyxQelNickName*);
int CompareHyxQelNickName(HyxQelNickName*, HyxQelNickName*);   // answers 0 if the two are EQUAL

// A nickname that is a plain text. Two of the same text are equal.
class HyxQelNickNameAtomic : public HyxQelNickName {
  HyxDeclareClassPool(HyxQelNickNameAtomic, 1, hyxqelPoolTEMP)

  // One of the two arguments may be null. Without a name, the nickname takes the short name of the object.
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

// A nickname that is a row of others, and reads "( a b ) ". Two are equal if they hold the very same parts in the same
// order.
class HyxQelNickNameCompound : public HyxQelNickName {
  HyxDeclareClassPool(HyxQelNickNameCompound, 1, hyxqelPoolTEMP)

  HyxQelNickNameCompound(int count, HyxQelNickName* const* parts);   // needs at least one part

  void Dump(HyxQelOutput&) const override;
  void GetName(HyxUnicodeString&) const override;
  unsigned short GetType() const override { return Compound; }
  int Compare(HyxQelNickName* other) const override;

protected:
  ~HyxQelNickNameCompound() override;

private:
  std::vector<HyxQelNickName*> _parts;
};

// A set of nicknames, no two of them equal. It is a holder of each, and so is every copy of it.
class HyxQelNickNames : public HyxQelVirtual {
  HyxDeclareClassPool(HyxQelNickNames, 1, hyxqelPoolTEMP)

  explicit HyxQelNickNames(int size = 0);
  HyxQelNickNames(const HyxQelNickNames&);
  HyxQelNickNames& operator=(HyxQelNickNames);
  ~HyxQelNickNames() override;

  // Answers 1 if it has added the nickname, and 0 if an equal one is there, which then stays.
  int Insert(HyxQelNickName*);

  // Removes the nickname that equals this one. Answers 1, or 0 if there is none.
  int Remove(HyxQelNickName*);

  // Answers the nickname that equals the probe, and null if there is none.
  HyxQelNickName* Locate(HyxQelNickName* probe) const { return static_cast<HyxQelNickName*>(_table.Locate(probe)); }

  // The index counts from 0. Outside the set the answer is null.
  HyxQelNickName* Get(int i) const { return static_cast<HyxQelNickName*>(_table.Get(i)); }

  // Walks the set with a cursor of two numbers, both of which start at 0. Answers null after the last nickname.
  HyxQelNickName* Next(int& i, int&) const {
    HyxQelNickName* const next = Get(i);
    ++i;
    return next;
  }
  int Size() const { return _table.Size(); }

private:
  HyxQelHashTable _table;
};

// The service that gives objects their nicknames. The library "HyxMorvane" makes it, from the value of the environment
// variable HyxQelNickNaming.
class HyxQelNickNaming {
public:
  // Answers the service, and null if the variable or the library is missing. Only the first call looks for them.
  static HyxQelNickNaming* IsActive() { return _Service.Get(); }

  virtual ~HyxQelNickNaming() = default;
  virtual HyxQelNickName* GetNickName(const HyxIQelUnknown*) = 0;   // answers null for an object without one

private:
  static void Create();
  static HyxBridge<HyxQelNickNaming> _Service;
};
