#pragma once
#include "HyxGeoFactory.h"
#include "HyxKept.h"
#include "HyxListOfHyxQelObjects.h"
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"
#include "HyxQelObject.h"
#include <memory>
#include <optional>
#include <vector>

// Leads from the interface of each object that another one depends on to a HyxQelHashTable of its federators: the
// interfaces of those that refer to it directly. It deletes these tables.
class HyxQelFederatorTable : public HyxQelHashTableWithAssoc {
public:
  using HyxQelHashTableWithAssoc::HyxQelHashTableWithAssoc;
  HyxQelFederatorTable(const HyxQelFederatorTable&) = delete;
  ~HyxQelFederatorTable() override;
};

// Finds all that some objects depend on, with the federators of each. A class that does something with them overrides
// RunObject.
class HyxLinkedObjectsMngt {
  HyxDeclareClassPool(HyxLinkedObjectsMngt, 10, hyxqelPoolTEMP)

  // Holds a reference on the factory, which may be null.
  explicit HyxLinkedObjectsMngt(HyxGeoFactory* factory) : _factory(HyxKeep(factory)) {}
  HyxLinkedObjectsMngt(const HyxLinkedObjectsMngt&) = delete;
  virtual ~HyxLinkedObjectsMngt() = default;

  // Sets the objects to start from, on which it holds references. Nulls are left out.
  void SetListOfQelObject(const HyxListPtrHyxQelObject&);
  // Says whether Run clears the transaction bit of each object that it comes to.
  void SetInitWorkingBit(unsigned char on) { _clearsBits = on; }

  // Answers what RunObject answers, and E_FAIL when no objects have been set.
  HRESULT Run();
  // Here it only says on the standard trace that it does nothing, and answers S_OK.
  virtual HRESULT RunObject();

  // Answers a new table of the federators that the object has in the tables of all given objects, or null if there are
  // none.
  std::unique_ptr<HyxQelHashTable> GetFederators(HyxIQelUnknown*) const;
  // Answers the table of one of the given objects, which holds that object too, and null before Run.
  const HyxQelFederatorTable* GetQelHashTableOfObject(const HyxQelObject*) const;
  // Lets go of the objects and the tables.
  void Clean() { _objects.reset(); }

  // Adds to the table what the object depends on, depth first. Nothing happens when one of the two is null.
  static void GetLinkedObjects(HyxQelObject*, HyxQelFederatorTable*, unsigned char clearsBits);

protected:
  struct Start {
    HyxKept<HyxQelObject> object;
    std::unique_ptr<HyxQelFederatorTable> linked;   // null before Run
  };

  HyxKept<HyxGeoFactory> _factory;
  std::optional<std::vector<Start>> _objects;
  HyxQelHashTable _allReached;   // the interfaces in all tables

private:
  unsigned char _clearsBits = 0;
};
