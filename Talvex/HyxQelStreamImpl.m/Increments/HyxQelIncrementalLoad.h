#pragma once
#include "../Loading/HyxQelContentsReader.h"
#include "../Loading/HyxQelOpenRecord.h"
#include "HyxGuards.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxQelIncrementalStreamLocalData.h"
#include <optional>

// Loads a chain of saves into a new factory, as if it were one whole save. Every object is made and read once, from the
// newest stream that has its record, and the factory itself is read from the newest stream of all.
//
// A chain may have many thousands of streams, so nothing here walks through all objects for each of them.
class HyxQelIncrementalLoad {
public:
  // The subscriber, which may be null, hears of the life of factories.
  HyxQelIncrementalLoad(HyxListPtrHyxQelStream& oldestFirst, HyxQelContainer&, HyxIQelUnknown* subscriber);
  HyxQelIncrementalLoad(const HyxQelIncrementalLoad&) = delete;
  ~HyxQelIncrementalLoad();

  // After an error the factory keeps what was read, unless a HyxQelLoadAttempt takes it back.
  void Run();
  // To be called when the factory is complete, for those who measure loads.
  void TellOfSuccess();

private:
  class Reader;

  // One stream of the chain. It gives the engine its old state back.
  struct Increment {
    Increment(HyxQelStream&, HyxQelContainer&, std::shared_ptr<HyxQelIncrementalStreamLocalData::Chain>, int index);
    ~Increment();
    void OpenRecord(unsigned long long formerChecksum);
    // Lets go of the reader, and of the attributes that it has yet to put on objects.
    void StopReading();

    HyxQelStream& stream;
    HyxQelStreamQelImpl& engine;
    HyxQelContainer& container;
    const HyxScopedValue<bool> noUtilities, isIncremental;
    const HyxScopedValue<unsigned char> noCleaning;
    std::optional<HyxQelOpenRecord> record;
    std::optional<HyxQelContents> contents;
    std::unique_ptr<Reader> reader;
  };

  void Load();
  void LinkAll(HyxListPtrHyxQelStream& oldestFirst);
  void OpenAll();
  void OpenRecord(Increment&, unsigned long long formerChecksum);
  void CreateObjects();
  void ReadObjects();
  void ReadAttributes();
  void RestoreOrder();
  void Conclude();
  void CloseAll();
  void Tell(const Increment&, short phase) const;

  HyxQelContainer& _container;
  HyxRootSharedDataQel& _shared;
  HyxIQelUnknown* const _subscriber;
  std::vector<std::unique_ptr<Increment>> _increments;   // the oldest first
  bool _hasSucceeded = false;
};
