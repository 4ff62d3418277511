#pragma once
#include "HyxBaseUnknown.h"
#include "HyxQelHashTable.h"
#include <memory>
#include <string>
#include <vector>

// Objects of a model as atoms, for those who save a document.

struct HyxOGMCoreHead {
  static constexpr unsigned char ObjectKind = 1, FactoryKind = 3;
  static constexpr unsigned char ToRemain = 1, ToCreate = 2, ToUpdate = 4, ToDelete = 8;

  unsigned Identifier;   // tag of the object, number of the factory
  unsigned short Type;
  unsigned char Kind;
  unsigned char ToDo;
};

// Counted, made with one reference.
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

// Set of atoms, counted likewise. It keeps the order of insertion, and positions stay valid while atoms are added.
class HyxOGMCoreSet {
public:
  static HyxOGMCoreSet* Create(int room = 0);
  void AddRef() { ++_refCount; }
  void Release();   // the last one releases the atoms

  // 1: takes over the caller's reference. 0: an equal one is there (same head, whatever ToDo), and the caller releases
  // his.
  int Insert(HyxOGMCoreAtom*);
  HyxOGMCoreAtom* Locate(const HyxOGMCoreHead&) const;   // whatever ToDo; null when absent
  HyxOGMCoreAtom* Get(int i) const;                      // from 0; null outside
  int Size() const { return static_cast<int>(_atoms.size()); }

  // What became of this set: copies of its atoms, ToRemain when `later` has them too and else ToDelete, then of those
  // only there, ToCreate. The reference is the caller's.
  HyxOGMCoreSet* CreateDifferential(const HyxOGMCoreSet* later) const;
  void GetStatistics(int& total, int& remain, int& create, int& update, int& toDelete) const;

private:
  explicit HyxOGMCoreSet(int room);
  ~HyxOGMCoreSet();

  std::vector<HyxOGMCoreAtom*> _atoms;
  HyxQelMapHyxULONGPTR _positions;   // by head
  unsigned _refCount = 1;
};

// What a provider is asked for.
struct HyxOGMCoreObjective {
  HyxOGMCoreObjective(int flags, unsigned streamVersion)
      : Flags(static_cast<unsigned char>(flags)), StreamVersion(streamVersion) {}

  unsigned char Flags;   // 0x2 compute the least stream version, 0x4 attach data, 0x10 add what atoms depend on
  unsigned StreamVersion;
};

inline constexpr GUID IID_HyxOGMCoreIContent = HyxNameToGuid("HyxOGMCoreIContent");

// Provider of atoms. E_FAIL when it can't say.
class HyxOGMCoreIContent : public HyxBaseUnknown {
  HyxDeclareInterface(HyxOGMCoreIContent, HyxBaseUnknown)

  virtual HRESULT GetMainstreamChangeSetStamp(unsigned& stamp) = 0;
  // `out` null on entry; S_FALSE = nothing
  virtual HRESULT GetFederators(HyxOGMCoreSet*& out, HyxOGMCoreObjective*, HyxOGMCoreSet* start) = 0;
  virtual HyxOGMCoreAtom* CreateAtom(int kind, void* object, int toDo) = 0;   // null when it has none
  virtual HRESULT Expand(HyxOGMCoreSet*, HyxOGMCoreObjective*) = 0;
  virtual HRESULT Report(HyxOGMCoreSet*, HyxUnicodeString& text, HyxOGMCoreObjective*) = 0;
};

// Names what a history is told of.
struct HyxOGMHistory {
  struct Key {
    unsigned long long First = 0, Second = 0;   // empty: First 0

    // Kind 32: number of an operator run; 64: factory number << 32 | tag.
    static void FindOrCreate(void* /*owner*/, int kind, unsigned long long value, Key& key) {
      key = {static_cast<unsigned long long>(kind), value};
    }
  };
};

typedef std::vector<void*> HyxQelPackedArrayOfPointers;   // object interfaces, passed on as void*
