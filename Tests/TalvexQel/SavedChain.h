// A chain of saves: the first one holds the whole model, and each later one what has changed since the one before.
#pragma once
#include "HyxListOfHyxQelStreams.h"
#include "HyxQelDebug.h"
#include "WholeModel.h"

// The streams of a chain, as somebody keeps them in files.
typedef std::vector<Bytes> Files;

// The list and the streams that it names.
struct Streams : HyxListPtrHyxQelStream {
  explicit Streams(Files&);
  std::vector<std::unique_ptr<HyxQelStream>> all;
};

// A factory that is saved again and again.
struct SavedModel : Model {
  void SaveNext(int version = HyxQelDebug::DefaultVersion);
  Files files;
};

// Answers the error of the load, or null.
HyxKept<HyxError> LoadChain(Model&, Files&);

// Puts the objects and their attributes into an order of their own, and answers the bytes of a save.
Bytes SaveInOrder(Model&);

// Expects that the chain loads as the same model as an ordinary save of that moment.
void ExpectSame(Files chain, Bytes& ordinary);
