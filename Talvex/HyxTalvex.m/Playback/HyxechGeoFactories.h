#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxSysSimpleHashTable.h"
#include "HyxUnicodeString.h"

class HyxGeoFactory;

// Some objects of one factory.
class HyxechGeoFactory : public HyxListPtrHyxIQelObject {
public:
  explicit HyxechGeoFactory(HyxGeoFactory* = nullptr);

  HyxGeoFactory* GetFactory() const { return _factory; }
  // The number of the factory in this session; 0 for null, or when the library of the factories is missing.
  unsigned long long GetIdentifier() const { return _identifier; }
  bool operator==(const HyxechGeoFactory& other) const {
    return _identifier == other._identifier && _factory == other._factory;
  }
  unsigned HashValue() const { return static_cast<unsigned>(_identifier); }

  // Gives the name under which a few frozen objects are recorded once and for all: "Line_1#2.Line_4#2.NQel". Answers
  // false when there are more than three, or when one may still change. Objects that are there twice go from the list.
  bool FrozenName(HyxUnicodeString& name);

private:
  HyxGeoFactory* _factory;   // not referenced
  unsigned long long _identifier;
};

// These two are fatal for null. The comparison answers 1 for equal entries and 0 for different ones.
unsigned HyxechGeoFactories_HashKey(const HyxechGeoFactory*);
int HyxechGeoFactories_Compare(const HyxechGeoFactory*, const HyxechGeoFactory*);

// Objects, grouped by their factories. The table owns its entries.
class HyxechGeoFactories : private HyxSysSimpleHashTable {
public:
  explicit HyxechGeoFactories(int size = 256);
  HyxechGeoFactories(const HyxechGeoFactories&) = delete;
  ~HyxechGeoFactories() { ApplyDelete(); }

  // Takes over an entry. It is fatal when that is null, or when there is an equal one.
  void Insert(HyxechGeoFactory*);
  HyxechGeoFactory* Locate(const HyxechGeoFactory&) const;   // the equal entry, or null
  void ApplyDelete();                                        // deletes all entries
  // Adds an object to the entry of its factory. Null, and an object without a factory, are left out.
  void Add(HyxIQelObject*);
  // Answers the entry after `current`, or the first one for null. It is null at the end.
  HyxechGeoFactory* Next(HyxechGeoFactory* current) const {
    return static_cast<HyxechGeoFactory*>(HyxSysSimpleHashTable::Next(current));
  }
};
