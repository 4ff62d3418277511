#pragma once
#include "HyxGuid.h"
#include "HyxIQelObject.h"
#include "HyxKept.h"
#include "HyxQelAttribute.h"
#include "HyxQelClassPool.h"
#include "HyxRing.h"

class HyxQelInstance;

// Links a cell to the cell of which it is an instance, the reference object. The attribute of the reference object and
// those of its instances form a ring: going forward from the former, one meets the instances in the order in which they
// were linked. When the reference object loses its attribute, its instances lose theirs.
class HyxQelAttrInstance : public HyxQelAttribute, HyxRingMember<HyxQelAttrInstance> {
  HyxDeclareAttribute(HyxQelAttrInstance)
  HyxDeclareClassPool(HyxQelAttrInstance, 10, hyxqelPoolTEMP)

  ~HyxQelAttrInstance() override;

  // Puts an attribute on the owner, and links that to the reference object, which gets an attribute too if it has none.
  // `instance` tells where the owner stands; the owner is its holder from now on. With neither a reference object nor
  // an instance, the attribute stays unlinked.
  //
  // The answer is null, and the owner as before, if the owner is null, is a cell that has such an attribute already, or
  // keeps no attributes, and if only one of the other two arguments is null.
  static HyxQelAttrInstance* Create(HyxIQelObject* owner, HyxIQelObject* reference, HyxQelInstance* instance);

  // Answers the attribute of the object, or null if that is null, no cell, or has none.
  static HyxQelAttrInstance* GetInstanceLink(HyxIQelObject*);

  // The owner may have been removed, if somebody else holds the attribute.
  HyxIQelObject* GetOwner() const { return _owner.get(); }
  // GetReference and GetInstance answer null for the attribute of a reference object.
  HyxIQelObject* GetReference() const { return _reference; }
  HyxQelInstance* GetInstance() const { return _instance; }
  // Answers the next attribute of the ring, which is this one if it is alone.
  HyxQelAttrInstance* Get_Reference_Next() const { return Next(); }

  // Writes the ring on HyxQelOutput::GetOut.
  void DumpChain() const;

protected:
  explicit HyxQelAttrInstance(HyxIQelObject* owner = nullptr) : _owner(HyxKeep(owner)) {}

  // Links an attribute that is not linked yet, or unlinks it if both arguments are null. Anything else answers E_FAIL
  // and changes nothing.
  HRESULT Set(HyxIQelObject* reference, HyxQelInstance* instance);

private:
  friend HyxRingMember;

  // Answers null if the object keeps no attributes.
  static HyxQelAttrInstance* PutNewOn(HyxIQelObject& owner);
  // Takes their attributes from all instances of the owner.
  void CleanUp();

  const HyxKept<HyxIQelObject> _owner;
  HyxIQelObject* _reference = nullptr;   // held by the attribute at the head of the ring
  HyxQelInstance* _instance = nullptr;   // held by AddRef
};
