#pragma once
#include "HyxBaseUnknown.h"
#include "HyxHashedArray.h"
#include <memory>
#include <string>
#include <vector>

// Objects of a model as atoms, for those who save a document.

// Holds one reference on an atom or a set, and releases it at the end of the scope. Made from a pointer, it takes over
// a reference that the caller has already.
struct HyxOGMCoreReleaser {
  template <class T> void operator()(T* counted) const { counted->Release(); }
};
template <class T> using HyxOGMCoreKept = std::unique_ptr<T, HyxOGMCoreReleaser>;

struct HyxOGMCoreHead {
  static constexpr unsigned char ObjectKind = 1, FactoryKind = 3;
  static constexpr unsigned char ToRemain = 1, ToCreate = 2, ToUpdate = 4, ToDelete = 8;

  unsigned Identifier;   // tag of the object, number of the factory
  unsigned short Type;
  unsigned char Kind;
  unsigned char ToDo;
};

// One object of a model. It is counted, and made with one reference.
class HyxOGMCoreAtom {
public:
  static HyxOGMCoreAtom* Create(void* object, const HyxOGMCoreHead&);
  void AddRef() { ++_refCount; }
  void Release();   // the last one deletes

  HyxOGMCoreHead Head;
  void* Object;                        // not owned; may be bound later
  std::unique_ptr<std::string> Data;   // serialised bytes; null = none

private:
  HyxOGMCoreAtom(void* object, const HyxOGMCoreHead& head) : Head(head), Object(object) {}
  ~HyxOGMCoreAtom() = default;

  unsigned _refCount = 1;
};

// A set of atoms. It is counted, and made with one reference. It keeps the order of insertion, and positions stay valid
// while atoms are added.
class HyxOGMCoreSet {
public:
  static HyxOGMCoreSet* Create(int room = 0);
  void AddRef() { ++_refCount; }
  void Release();   // the last one releases the atoms

  // Answers 1 and takes over the caller's reference. When an atom with the same head is there already, whatever its
  // ToDo, it answers 0 and the reference stays the caller's.
  int Insert(HyxOGMCoreAtom*);
  int Insert(HyxOGMCoreKept<HyxOGMCoreAtom>);            // the same; an atom that isn't taken over is released
  HyxOGMCoreAtom* Locate(const HyxOGMCoreHead&) const;   // whatever ToDo; null when absent
  HyxOGMCoreAtom* Get(int i) const;                      // from 0; null outside
  int Size() const { return _atoms.Size(); }

  // A new set, which the caller releases, that tells what became of this one. First come copies of this set's atoms,
  // marked ToRemain when `later` has them too and else ToDelete. Then come copies of the atoms that only `later` has,
  // marked ToCreate.
  HyxOGMCoreSet* CreateDifferential(const HyxOGMCoreSet* later) const;
  void GetStatistics(int& total, int& remain, int& create, int& update, int& toDelete) const;

private:
  explicit HyxOGMCoreSet(int room) : _atoms(room) {}
  ~HyxOGMCoreSet();

  HyxHashedArray<HyxOGMCoreAtom*> _atoms;   // by head
  unsigned _refCount = 1;
};

// What a provider is asked for.
struct HyxOGMCoreObjective {
  static constexpr int ComputeLeastStreamVersion = 0x2;
  static constexpr int AttachData = 0x4;
  static constexpr int WideClosure = 0x8;
  static constexpr int AddDependencies = 0x10;   // add what the atoms depend on

  HyxOGMCoreObjective(int flags, unsigned streamVersion)
      : Flags(static_cast<unsigned char>(flags)), StreamVersion(streamVersion) {}

  unsigned char Flags;   // a sum of the constants above
  unsigned StreamVersion;
};

inline constexpr GUID IID_HyxOGMCoreIContent = HyxNameToGuid("HyxOGMCoreIContent");

// A provider of atoms. An operation that it can't do answers E_FAIL.
class HyxOGMCoreIContent : public HyxBaseUnknown {
  HyxDeclareInterface(HyxOGMCoreIContent, HyxBaseUnknown)

  virtual HRESULT GetMainstreamChangeSetStamp(unsigned& stamp) = 0;
  // `out` must be null on entry. Answers S_FALSE when there is nothing to give.
  virtual HRESULT GetFederators(HyxOGMCoreSet*& out, HyxOGMCoreObjective*, HyxOGMCoreSet* start) = 0;
  virtual HyxOGMCoreAtom* CreateAtom(int kind, void* object, int toDo) = 0;   // null when it has none
  virtual HRESULT Expand(HyxOGMCoreSet*, HyxOGMCoreObjective*) = 0;
  virtual HRESULT Report(HyxOGMCoreSet*, HyxUnicodeString& text, HyxOGMCoreObjective*) = 0;
};

// Names what a history is told of.
struct HyxOGMHistory {
  struct Key {
    unsigned long long First = 0, Second = 0;   // empty: First 0

    // With the kind 32 the value is the number of an operator's run. With the kind 64 it is the number of a factory in
    // the high 32 bits, and a tag in the low ones.
    static void FindOrCreate(void* /*owner*/, int kind, unsigned long long value, Key& key) {
      key = {static_cast<unsigned long long>(kind), value};
    }
  };
};

typedef std::vector<void*> HyxQelPackedArrayOfPointers;   // object interfaces, passed on as void*
