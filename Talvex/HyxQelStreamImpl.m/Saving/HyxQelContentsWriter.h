#pragma once
#include "HyxGuards.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelChainSave.h"
#include "HyxQelChosenObjects.h"
#include "HyxQelObject.h"
#include "HyxQelStreamHistory.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxRootSharedDataQel.h"
#include <functional>
#include <vector>

// While it lives, a save may change what the factory knows of its origin and of its last save.
class HyxUnchangedHistory {
public:
  explicit HyxUnchangedHistory(HyxQelStreamHistory& history)
      : _origin(history, history), _versionWritten(history._VersionWritten, history._VersionWritten),
        _streamSize(history._LastStreamSize, history._LastStreamSize) {}

private:
  const HyxScopedValue<HyxQelStreamOrigin> _origin;
  const HyxScopedValue<int> _versionWritten;
  const HyxScopedValue<unsigned long long> _streamSize;
};

// Writes the record of a factory: chosen objects with all that they depend on, and their attributes. Every way of
// saving goes through it, and differs only in the objects that it asks for.
//
// Each save has a writer of its own. One may run inside another: for an attribute whose data is a model, and when
// somebody who hears of a save begins one himself.
class HyxQelContentsWriter {
public:
  // Which objects are asked for. Only SerializeFederators has the lists.
  struct Request {
    HyxQelSerializeSelect mode;
    const HyxListPtrHyxIQelObject *objects = nullptr, *light = nullptr;   // the second may be null
    bool hasStreamList = false;   // the record holds the list of the objects, as if the container carried it
    bool isAnnounced = false;     // the caller has written their tags already, so none may be missing
    bool isAside = false;         // the record doesn't count as a save of the factory
    std::function<void()> closeRecord = {};   // that of HyxQelPartialStream
  };

  // A version that isn't registered is fatal. Where a single control holds for the whole stream, its version counts.
  HyxQelContentsWriter(HyxQelStream&, HyxQelContainer&, int version, const HyxQelStreamControl*, const Request&);
  HyxQelContentsWriter(const HyxQelContentsWriter&) = delete;

  // Writes the whole record, and stores it. After an error the stream stores nothing.
  void Serialize_Factory();

private:
  // Refuses a factory that is being loaded, and a partly loaded one whose rest is in the file that the save replaces.
  void CheckLosesNothing() const;
  HyxQelWrite NameOfMode() const;
  // Tells the subscriber how the save has ended, which an error of his can't change any more.
  void TellOfEnd(short phase);
  // Comes before the choice, since whoever hears of it may change the model.
  void PrepareFactory();
  // Chooses the objects, and writes them.
  void Serialize_Contents();
  // Removes what nobody uses, and lets topology prepare itself.
  void Serialize_Tass();
  // Refuses a version that can't hold all objects.
  void Serialize_HyxBack(bool allFit);

  // Chooses the objects, and answers whether the version can hold all of them (HyxQelContentsWriter_Selection.cpp).
  bool Serialize_ComputeDependancies();
  // Takes all objects, and clears the marks that earlier saves have left on them.
  void TakeUnselected();
  void SelectGiven(HyxQelObject::StreamSelector&);
  void SelectChanges(HyxQelObject::StreamSelector&);
  void SelectDatums();
  void AddRoot(HyxQelObject&);
  void MarkLight(const HyxListPtrHyxIQelObject&);
  // Tells quickly whether all these objects are written. It may answer false even so: chosen objects have no marks of
  // their own, and a save that somebody else has begun meanwhile has changed those of the others.
  bool AreWritten(const HyxListPtrHyxIQelObject& linked) const;
  // While objects are written, links may change. This chooses those objects that aren't chosen yet, with what they
  // depend on, and answers the last position of all that.
  size_t ChooseLater(const HyxListPtrHyxIQelObject& linked);

  // The parts of the contents, in their order.
  void Serialize_TrueContents();
  void WriteNumberAndRoots();
  void WriteContainer();
  void WriteChosenObjects();
  void WriteHeardObjects();
  void WriteObject(HyxQelObject&);
  // Is called for an object that somebody has removed before it was written.
  void PassOver(HyxQelObject&) const;

  HyxQelStream& _stream;
  HyxQelStreamQelImpl& _engine;
  HyxQelContainer& _container;
  HyxRootSharedDataQel& _shared;
  const HyxRootSharedDataQel::HeldOpen _open;
  HyxGeoFactory& _factory;
  const HyxQelVersionDefinition& _target;
  const int _version;   // the number of _target
  const HyxQelStreamControl* const _control;
  const Request _request;
  HyxIQelUnknown* _subscriber = nullptr;       // hears of the life of factories; null when nobody does
  HyxIQelUnknown* _sizeSubscriber = nullptr;   // hears how long the records are; null when nobody does

  // The marks on the objects are those of the thread's last save of a whole factory.
  static inline thread_local unsigned lastMarks = 0;
  unsigned _marks = -1;   // none

  HyxQelChosenObjects _objects;
  std::optional<HyxQelChainSave> _chain;   // for a save of a chain, once its objects are chosen
  HyxOGMCoreKept<HyxOGMCoreSet> _roots;    // of persistency; null when the save has none
  std::vector<unsigned> _lightTags;
  unsigned long long _countPosition = 0;   // where the number of objects stands
  unsigned _writtenCount = 0;
  unsigned long long _checksum = 0;   // 0 for a record without one
};
