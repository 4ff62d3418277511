#pragma once
#include "HyxQelStreamStatus.h"
#include <memory>
#include <vector>

class HyxGeoFactory;
class HyxIQelObject;
class HyxListPtrHyxIQelObject;
class HyxQelHashTableWithAssoc;
class HyxQelStream;

// Tools for those who test saves and loads, and what the engine has to remember of a factory between two of its
// streams.
//
// The tools keep the streams of a chain of saves (HyxQelStreamQelImpl::Serialize_Incremental), load them as one model,
// and save that as an ordinary one. They also store streams in the folder that the setting QelStreamDebugSavePath
// names, or at the root without it. Where nothing else is said, their answer is 0, and 1 for a failure.
class HyxQelStreamDebug : public HyxQelStreamStatus {
public:
  HyxQelStreamDebug();
  HyxQelStreamDebug(const HyxQelStreamDebug&) = delete;
  virtual ~HyxQelStreamDebug();   // closes the factory that was loaded

  // The instance that is shared by all is made when it is first asked for.
  static HyxQelStreamDebug* GetQelStreamDebug();
  static void CleanQelStreamDebug();

  // Tests of the file at that path, for a derived class to do.
  virtual int FeatureUpdateAndIncrementalSave(char* /*path*/) { return 1; }
  virtual int StandardSaveOpen(char* /*path*/) { return 1; }

  // Keeps a copy of the stream, which is the next one of the chain.
  int AppendIncrementalStreamBuffer(HyxQelStream*);
  // Loads the chain into a new factory, in place of the one that was loaded before.
  int ReadIncrementalStreamBuffer();
  // Saves that factory as Increment_<number of streams>.NQel in the directory, and closes it.
  int WriteIncrementalStreamBuffer(const char* directory);

  // Adds one stream to the file IncrementalSave.INCSTR. The calls give the streams of a chain in their order, with the
  // index from 1 to the count. The file is complete after the last one.
  static int SaveIncrementalStreamBufferAsINCSTR(char* buffer, int length, int index, int count);
  // Tells whether such a file can be loaded. The shared instance must keep no streams, and ends.
  static int OpenINCSTRFile(const char* path);
  // Stores one stream as StandardSave<number>.NQel. The numbers count from 1.
  static int SaveStandardStreamBufferAsNQel(char* buffer, unsigned long long length);

  // The objects that saves to older versions have refused, from StartHyxBackTrace to EndHyxBackTrace. `cause` is the
  // object that the version can't hold: the refused one itself, or another that it needs. The refused ones are kept in
  // memory.
  static void StartHyxBackTrace();
  static void AddIncompatibleObject(HyxIQelObject*& refused, HyxIQelObject*& cause);
  // Appends the refused objects, and gives the number of causes. Outside a trace it does nothing.
  static void GetIncompatibleObject(HyxListPtrHyxIQelObject& refused, int& causeCount);
  static void EndHyxBackTrace();

  // What the engine remembers of a container: the bits of the geometry utilities, and which of them belong to which
  // object. Only one thread at a time may work on one container.

  // Keeps `data`, made with new[], in place of what was kept for the container. Does nothing for a null or empty one.
  static void WriteBuffer(void* container, unsigned long long length, unsigned char* data);
  // Gives what is kept, which stays owned by the table; 0 and null if there is nothing.
  static void ReadBuffer(void* container, unsigned long long& length, unsigned char*& data);

  // The same for the mapping, made with new. Without one, ReadMapping leaves its argument alone.
  static void WriteMapping(void* container, HyxQelHashTableWithAssoc*);
  static void ReadMapping(void* container, HyxQelHashTableWithAssoc*&);

  // Forgets all that is kept for the container, as the container does when it ends.
  static void Clean(void* container);

private:
  void CloseLoaded();

  std::vector<std::unique_ptr<HyxQelStream>> _streams;   // of the chain, the oldest first
  HyxGeoFactory* _loaded = nullptr;                      // null while there is none
};
