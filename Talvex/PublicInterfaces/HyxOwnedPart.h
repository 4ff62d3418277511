#pragma once
#include "HyxQelVirtual.h"

// A part of an object that clients hold too, and change without asking the object: a definition, or a mapping of an
// edge curve. It tells its owner of every change of what a save writes, so that the next save of changes has it.
class HyxOwnedPart : public HyxQelVirtual {
public:
  class Owner {
  public:
    // Only notes that the object has to be saved again. The change may be a step of a larger one, so the object must
    // not be brought up to date yet, and its listeners hear nothing.
    virtual void PartHasChanged() = 0;

  protected:
    ~Owner() = default;
  };

  HyxOwnedPart() = default;
  HyxOwnedPart(const HyxOwnedPart&) {}   // a copy has no owner
  // Assigning to a part doesn't change who owns it.
  HyxOwnedPart& operator=(const HyxOwnedPart&) {
    NoteChange();
    return *this;
  }

  // Whether the part belongs to an object, which will delete it.
  bool IsOwned() const { return _owner != nullptr; }
  // Only the object that takes the part over calls this. Null lets go of it.
  void SetOwner(Owner* owner) { _owner = owner; }

protected:
  // Call this before the part gets other geometry to refer to. It raises HyxGeoObInError for an owned part, since the
  // owner keeps and saves only its own supports. An owner whose supports change lets go of its part meanwhile.
  void RefuseIfOwned() const {
    if (_owner) RaiseOwned();
  }
  // Call this wherever a value changes that Stream writes.
  void NoteChange() {
    if (_owner) _owner->PartHasChanged();
  }

private:
  [[noreturn]] static void RaiseOwned();

  Owner* _owner = nullptr;
};
