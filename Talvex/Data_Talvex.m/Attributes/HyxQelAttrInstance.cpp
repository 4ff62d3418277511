/*
 * Links an object to the one it is an instance of, with attributes that stand together in a ring.
 * Create puts a link on the owner, and Set ties it to a reference, which gets a link of its own if
 * it has none. A link without a reference marks an original. When a link goes, the instances of
 * its owner are undone before it.
 */
#include "HyxQelAttrInstance.h"
#include "HyxQelInstance.h"
#include "HyxQelOutput.h"
#include <memory>

HyxDefineAttribute(HyxQelAttrInstance, HyxQelAttribute, "HyxQelDefAttrInstance", 1)

namespace {

void DumpObject(HyxQelOutput& out, const HyxIQelObject& object) {
  out << object.IsA() << "_" << object.GetPersistentTag();
}

void DumpObjects(HyxQelOutput& out, const HyxQelAttrInstance& link) {
  if (link.GetOwner()) DumpObject(out << "     Owner ", *link.GetOwner());
  else out << "     Owner is NULL ";
  if (link.GetReference()) DumpObject(out << "     Reference ", *link.GetReference());
  else out << "     Original ";
}

}

HyxQelAttrInstance::~HyxQelAttrInstance() {
  // Set cleans up just for a link with a reference, so an original needs this call of its own.
  CleanUp();
  Set(nullptr, nullptr);
}

HyxQelAttrInstance* HyxQelAttrInstance::Create(HyxIQelObject* owner, HyxIQelObject* reference,
                                               HyxQelInstance* instance) {
  if (!owner || GetInstanceLink(owner)) return nullptr;
  HyxQelAttrInstance* const created = PutNewOn(*owner);
  // With neither reference nor instance the bare link is the result. With one of the two missing,
  // Set fails and the new link is taken off again.
  if (!created || (!reference && !instance) || created->Set(reference, instance) == S_OK) return created;
  owner->ReleaseAttribute(created);
  return nullptr;
}

HyxQelAttrInstance* HyxQelAttrInstance::GetInstanceLink(HyxIQelObject* object) {
  if (!object || !object->IsATypeOf(HyxCellType)) return nullptr;
  return static_cast<HyxQelAttrInstance*>(object->GetAttribute(GetId()));
}

void HyxQelAttrInstance::DumpChain() const {
  HyxQelOutput& out = HyxQelOutput::GetOut();
  out << " Dump Chain for AttrInstance " << static_cast<const void*>(this);
  DumpObjects(out, *this);
  out << "\n";

  const HyxQelAttrInstance* head = this;
  // Looks for the link on the reference, to start the dump there. It stops after one turn if there
  // is none.
  if (_reference)
    while (head->GetOwner() != _reference && head->Next() != this) head = head->Next();
  const HyxQelAttrInstance* link = head;
  do {
    DumpObjects(out, *link);
    if (link->_instance) out << "     Instance " << static_cast<const void*>(link->_instance);
    out << "\n";
    link = link->Next();
  } while (link != head);
}

HRESULT HyxQelAttrInstance::Set(HyxIQelObject* reference, HyxQelInstance* instance) {
  if (!reference && !instance) {
    // The member is cleared before the release, so code that comes back here during it finds no
    // instance.
    if (_instance) std::exchange(_instance, nullptr)->Release(_owner.get());
    if (_reference) {
      // Must come before the removal, because it finds the instances as neighbours in the ring.
      CleanUp();
      RemoveFromChain();
      _reference = nullptr;
    }
    return S_OK;
  }
  // A link is set once, with both values. To change it, undo it with two nulls first.
  if (!reference || !instance || _reference || _instance) return E_FAIL;

  HyxQelAttrInstance* const existing = GetInstanceLink(reference);
  HyxQelAttrInstance* const head = existing ? existing : PutNewOn(*reference);
  // Nothing has been changed on this link so far, so a failure leaves it as it was.
  if (!head) return E_FAIL;
  instance->AddRef(_owner.get());
  _instance = instance;
  _reference = reference;
  InsertInChain(head);
  return S_OK;
}

HyxQelAttrInstance* HyxQelAttrInstance::PutNewOn(HyxIQelObject& owner) {
  std::unique_ptr<HyxQelAttrInstance> created(new HyxQelAttrInstance(&owner));
  owner.PutAttribute(created.get());
  // An attribute that the object didn't take has no holder and is deleted here.
  return created->GetNbAttrRef() ? created.release() : nullptr;
}

// An instance may have instances of its own, which stand before it in the same ring, and those theirs. So the last
// instance of the owner is always its neighbour.
void HyxQelAttrInstance::CleanUp() {
  // In a ring where B is an instance of A and D one of B, cleaning A undoes B, whose own Set
  // undoes D first.
  while (!IsAlone() && Previous()->_reference == GetOwner()) {
    HyxQelAttrInstance* const instance = Previous();
    instance->Set(nullptr, nullptr);   // also when another holder keeps it alive
    instance->_owner->ReleaseAttribute(instance);
  }
}
