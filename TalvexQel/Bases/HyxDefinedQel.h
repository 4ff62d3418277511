#pragma once
#include "HyxConcreteQel.h"
#include "HyxGeometry.h"
#include "HyxGuards.h"
#include "HyxInputChecks.h"
#include "HyxOwnedPart.h"
#include "HyxTalvexError.h"
#include <functional>
#include <memory>
#include <typeinfo>

// What the kinds that follow a definition add to their base. The definition is the caller's until the creation has
// succeeded. From then on it is the object's, and ends when that is removed.
template <class Base, class Definition> class HyxDefinedQel : public Base, private HyxOwnedPart::Owner {
public:
  void File(HyxQelMode mode) {
    const HyxKept<Base> alive = HyxKeep<Base>(this);
    Definition& definition = *_definition;
    definition.SetOwner(this);
    try {
      Base::File(mode);
    } catch (...) {   // the caller gets no geometry, and so keeps the definition
      definition.SetOwner(nullptr);
      _definition = nullptr;
      throw;
    }
    _owned.reset(&definition);
  }

  Definition* GetDefinition() const { return _definition; }   // null once it is removed

  // The definition goes first, since it may use the supports until it ends.
  void Clear() override {
    _definition = nullptr;
    _owned.reset();
    Base::Clear();
  }
  // A definition of a client's own class could not be made again, so it keeps its geometry out of every stream.
  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override {
    mustStream = 0;
    return this->IsComparable() ? Defined().IsStreamable(version, mustStream) : 0;
  }
  size_t GetDynamicMemoryBytes() const override {
    return Base::GetDynamicMemoryBytes() + (_owned ? _owned->GetEstimatedMemoryBytes() : 0);
  }

  template <class Limits>
  void PropagateQuery(HyxIQelUnknown* origin, const Limits& limits, HyxQelQueryManager& manager) {
    Defined().PropagateQuery(origin, limits, manager);
  }

protected:
  explicit HyxDefinedQel(HyxQelContainer* container, Definition* definition = nullptr)
      : Base(container), _definition(definition) {
    if (!definition) return;
    if (definition->IsOwned())
      HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputObjectCannotBelongToSeveralObjects, "HyxGeometry",
                                 "HyxQelDefGeometry", "HyxGeometry");
    CheckValues(*definition);
  }

  static void CheckValues(const Definition& definition) {
    definition.ForEachValue([](const char* name, std::span<const double> values) { HyxCheckFinite(name, values); });
  }
  void DumpDefinition(HyxQelOutput& output) const {
    Defined().ForEachStoredValue(output.GetVersionNumber(), [&](const char* name, std::span<const double> values) {
      HyxDumpValues(output, name, values);
    });
  }
  // Whether the definition is of exactly that class. One of a derived class may compute something else.
  template <class Known> bool IsDefinedBy() const {
    const Definition& definition = Defined();
    return typeid(definition) == typeid(Known);
  }

  // Copies the definition too, which then still has the supports of the source. A kind replaces these. An object that
  // has been moved in place keeps its definition, to which a client may hold a pointer, and repeats the changes there.
  void TakeValuesOf(const HyxConcreteQel& source) override {
    Base::TakeValuesOf(source);
    const auto& defined = static_cast<const HyxDefinedQel&>(source);
    if (!_definition) Adopt(std::unique_ptr<Definition>(defined.Defined().Duplicate()));
    else if (defined._move) Redefine(defined._move);
  }
  // Moves the definition. The function is called again when a move in place is applied, so it holds all that it needs.
  void MoveBy(std::function<void(Definition&)> move) {
    Redefine(move);
    _move = std::move(move);
  }
  // Calls an action that may give the definition other geometry to refer to, which an owned one refuses.
  template <class Action> void Redefine(const Action& action) {
    Definition& definition = Defined();
    definition.SetOwner(nullptr);
    const HyxAtScopeEnd own([&] { definition.SetOwner(this); });
    action(definition);
  }

  void EndDefinition() override { _move = nullptr; }   // an image that is whole doesn't move another

  // Gives a definition to an object that is read or copied.
  void Adopt(std::unique_ptr<Definition> definition) {
    _owned = std::move(definition);
    _definition = _owned.get();
    _definition->SetOwner(this);
  }

  Definition& Defined() const {   // raises once it is removed
    if (!_definition) this->RaiseRemoved();
    return *_definition;
  }

private:
  void PartHasChanged() override { this->NoteUntoldChange(); }

  Definition* _definition;
  std::unique_ptr<Definition> _owned;
  std::function<void(Definition&)> _move;   // what MoveBy was given
};
