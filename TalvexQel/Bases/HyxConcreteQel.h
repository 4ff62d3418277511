#pragma once
#include "HyxGeometryQel.h"
#include "HyxPCurve.h"
#include "HyxQelOutput.h"
#include <span>

// First line of the body of a kind: who it is. The kind has a constructor from the container alone, which makes an
// empty one.
#define HyxDeclareKind(Class, Base, typeCode, streamType)                                                              \
  HyxDeclareClass(Class, Base)                                                                                         \
  static constexpr short StreamType = streamType;                                                                      \
  HyxQelObject* NewSameType(HyxQelContainer* container) const override { return new Class(container); }                \
  short GetType() const override { return StreamType; }                                                                \
  unsigned GetVolatileType() const override { return typeCode; }                                                       \
  size_t GetStaticMemoryBytes() const override { return sizeof(Class); }

// What all kinds of geometry in this library share. A kind supplies its type codes (HyxDeclareKind), its links, its
// values to and from a stream and their dump. Its constructor checks the definition, builds the interface
// (EmbedInterface), and only then takes its supports. A change checks first (CheckModifiable, then the values), so that
// a refused one leaves the object as it was, and ends with IsModified.
class HyxConcreteQel : public HyxGeometryQel {
  HyxDeclareClass(HyxConcreteQel, HyxGeometryQel)

  // Ends its creation: it enters its container with the next tag, and the container's subscribers hear of it. When one
  // of them raises, it is removed again; when one removes it, that raises.
  void File(HyxQelMode);

  // It and all that is defined on it first follow the change, supports before what stands on them. Only then do
  // listeners hear of each, once, and of this one last. So no listener finds one that is out of date, nor can it keep
  // the change from one.
  void IsModified() final { Spread(Change::Redefined); }
  void IsTrimmed(unsigned char mustBeSaved) final { Spread(mustBeSaved ? Change::Trimmed : Change::SupportTrimmed); }

  int IsATypeOf(unsigned type) const override;

  void GetLinksQel(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* flags, HyxListValHyxString* names) override;
  void Clear() override;
  void NextSubscriber(HyxGeometryQel* next) override { _nextSubscriber = next; }
  HyxGeometryQel* NextSubscriber() const override { return _nextSubscriber; }
  void PreviousSubscriber(HyxGeometryQel* previous) override { _previousSubscriber = previous; }
  HyxGeometryQel* PreviousSubscriber() const override { return _previousSubscriber; }

  // Locks are counted. One unlock too many raises.
  void LockEquation(void*) override { ++_lockCount; }
  void UnLockEquation(void*) override;
  unsigned char IsLocked(int* count) override;

  unsigned char _IsStreamable(int, unsigned char& mustStream) const override { return mustStream = 1; }
  void Stream(HyxQelStream&) override;   // its links, then its values
  // links or values that don't fit: RaiseCorrupted
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject& links) override;
  // links by tag and values in full precision: factories are compared by their dumps
  void Dump(HyxQelOutput&) override;

protected:
  enum class Change {
    Redefined,        // itself, or a geometry that it is defined on
    Trimmed,          // its own limits
    SupportTrimmed,   // those of a geometry that it is defined on
  };

  // A geometry that it is defined on. Any number of links may subscribe: all but one do it through a HyxSupportQel.
  struct Link {
    HyxGeometricType type;
    HyxSubscription subscription;
    HyxGeometry* support = nullptr;
  };
  // raises once this object is removed, and has let go
  template <class Interface> Interface& SupportOf(const Link& link) const {
    if (!link.support) RaiseRemoved();
    return *static_cast<Interface*>(link.support);
  }

  explicit HyxConcreteQel(HyxQelContainer* container) { _Container = container; }

  virtual void Follow(Change) {}   // brings up to date what it keeps of its definition and of its supports

  virtual std::span<Link> Links() { return {}; }   // in a fixed order
  void SetLink(Link&, HyxGeometry* support);   // null lets go; a support that is removed or of another factory raises
  void SetLinks(std::span<const HyxGeometry* const>);   // one for each link, all checked already (CheckSupport)

  virtual void WriteValues(HyxQelStream&) const;   // here both raise internal error 0x20001
  virtual void ReadValues(HyxQelStream&);          // its links are there already
  virtual void DumpValues(HyxQelOutput&) const = 0;
  virtual void DumpLimits(HyxQelOutput&) const {}
  // internal error 0x20012
  [[noreturn]] static void RaiseCorrupted(const char* file = __builtin_FILE(), int line = __builtin_LINE());

  // Before a geometry is evaluated as a support. It raises for null (InvalidPointer), for what is removed or is no
  // object of a factory, and, with input error 0x20015, for one of another factory and for this object itself or one
  // that is defined on it.
  void CheckSupport(const char* what, const HyxGeometry*) const;
  void CheckModifiable(const char* method);   // raises when it is removed or frozen
  [[noreturn, gnu::cold]] void RaiseRemoved() const;

private:
  void Spread(Change);

  HyxGeometryQel *_nextSubscriber = nullptr, *_previousSubscriber = nullptr;
  int _lockCount = 0;
};

// One line of a dump: " Radius = 2.5".
template <class Value> void HyxDumpValue(HyxQelOutput& output, const char* name, const Value& value) {
  output << " " << name << " = " << value << "\n";
}

// The same with several numbers: " Limits = 0 2.5".
inline void HyxDumpValues(HyxQelOutput& output, const char* name, std::span<const double> values) {
  output << " " << name << " =";
  for (const double value : values) output << " " << value;
  output << "\n";
}
