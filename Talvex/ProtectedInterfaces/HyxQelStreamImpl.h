#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelSafeHashTable.h"
#include "HyxQelStream.h"
#include <memory>

class HyxQelObject;

// What a stream is restricted to. As a list, it holds the objects that were selected for it, in order.
struct HyxQelPartialStream : HyxListPtrHyxIQelObject {
  bool Visit(HyxIQelUnknown*);      // whether it is met for the first time; from now on it is known
  bool Includes(HyxIQelUnknown*);   // with both tables, everything: what the caller's lacks is noted as reached
  HyxIQelObject* Find(unsigned tag, unsigned type = 1) const;

  const HyxListPtrHyxIQelObject* given = nullptr;   // these two are the caller's
  HyxQelSafeHashTable* known = nullptr;             // objects that are not selected again; may be null
  std::unique_ptr<HyxQelHashTable> reached;         // the others, by tag; null when strict
};

// What a stream knows of factories and objects.
//
// The data of an object begins with its links: their count, then a tag for each, 0 for null. Its values follow.
//
//   stream.WriteLinkedObjectsCount(this, 1, 0);
//   stream.WriteObject(this, support);
//   stream.WriteDouble(radius);
//
// A call out of that order raises internal error InvalidStreamUnstreamOfLinks.
class HyxQelStreamImpl : public HyxMathStreamImpl {
  HyxDeclareClassPool(HyxQelStreamImpl, 15, hyxqelPoolTEMP)

  using HyxMathStreamImpl::HyxMathStreamImpl;

  HyxQelStream* CastToHyxQelStream() override;
  HyxQelStreamImpl* CastToHyxQelStreamImpl() override { return this; }
  HyxQelStreamQelImpl* CastToHyxQelStreamQelImpl() override = 0;
  void CheckLinksWrittenError() override;   // both raise internal error InvalidStreamUnstreamOrder
  void CheckLinksReadError() override;

  // A factory record is a stream header that says whose tags the links inside are. Records inside it name the same
  // container; another is fatal. With objectMode 1, at the open and the close, the stream is in factory mode in
  // between.
  void OpenFactoryForWrite(HyxIQelContainer*, u64& position, unsigned short& level, int objectMode = 0);
  void CloseFactoryForWrite(u64 position, unsigned short level, int objectMode = 0);
  void OpenFactoryForRead(HyxIQelContainer*, u64& end, unsigned short& level, int objectMode = 0);
  void CloseFactoryForRead(u64 end, unsigned short level, int objectMode = 0);
  HyxIQelContainer* GetAssociatedContainer() const { return _container; }   // null outside

  enum ProcessingMode {
    Raw = 10,
    ObjectWriting,
    ObjectReading,
    Factory   // lists of links stand anywhere, each with its own count
  };
  ProcessingMode GetProcessingMode() const { return ProcessingMode(_ProcessingMode); }
  void PrepareToObjectStreaming() { _ProcessingMode = ObjectWriting; }
  void PrepareToObjectUnstreaming() { _ProcessingMode = ObjectReading; }
  void ResetToRawBehaviour() { _ProcessingMode = Raw; }

  // The data of one object.
  void PrepareToProcessAnObject(u64 length);        // it begins here
  void ResetToObjectStart(u64 start, u64 length);   // goes on reading there, with its links done
  void ResetToObjectUnstreaming();                  // reads it again, links included
  void SkipRemainingInformationsToRead();           // goes to its end
  u64 GetNumberOfBytesToRead() const;               // up to its end, or to that of the attribute being read

  // Writing links. The owner is the object being written: the control in force may have its type imply the count, and
  // tags stand relative to its own. Where they must, a null owner is fatal unless ownerMayBeAbsent is set; so is a link
  // to an object that is removed. isStatic: it is 1, and the reader knows
  void WriteLinkedObjectsCount(const HyxQelObject* owner, unsigned count, int isStatic = 0);
  void WriteObject(const HyxQelObject* owner, const HyxIQelObject*, const char* label = "",
                   unsigned char ownerMayBeAbsent = 0);
  void WriteObject(const HyxQelObject* owner, HyxIQelObject* const*, unsigned count, const char* label = "",
                   unsigned char ownerMayBeAbsent = 0);
  // More than were announced: internal error InvalidStreamLinksCountExceeded.
  void WriteListOfLinkedObjects(const HyxQelObject* owner, const HyxListPtrHyxIQelObject&, const char* label = "",
                                unsigned char ownerMayBeAbsent = 0);
  void WriteRelativeTag(unsigned reference, unsigned count, const unsigned* tags);
  // under the setting HyxVdStreamOnlyTopology, links to all else are written as null
  unsigned char IsAllowedToStream(const HyxIQelUnknown*) const;

  // Reading links. A count that the caller gives is not read. A tag that nobody has gives null; no container to ask is
  // fatal.
  void ReadLinkedObjectsCount(const HyxQelObject* owner, unsigned& count, int staticCount = 0);
  // a plain tag
  void ReadObject(HyxIQelObject*&, const char* label = "", unsigned char zeroIsContainer = 0,
                  HyxIQelContainer* factory = nullptr);
  // count and plain tags; refills the list
  void ReadListOfLinkedObjects(HyxListPtrHyxIQelObject&, const char* label = "", unsigned count = 0);
  void ReadListOfLinkedObjects(HyxIQelContainer*, HyxListPtrHyxIQelObject&, const char* label = "", unsigned count = 0);
  // all at once, plain or relative
  void ReadListOfLinkedObjectTags(unsigned* tags, unsigned count, unsigned reference, const char* label = "");
  void ReadRelativeTag(unsigned reference, unsigned count, unsigned* tags);
  void SkipRemainingLinkedObjectsToRead();   // plain tags
  // in the container, then among the objects of a partial stream
  HyxIQelObject* ExtFindObjectFromTag(unsigned tag, unsigned type = 1);

  // Restricts the stream to these objects and what they depend on. Strict, which needs the table: all of them go into
  // that.
  void SetPartialStream(const HyxListPtrHyxIQelObject* objects, HyxQelSafeHashTable* known, unsigned char strict);
  HyxQelPartialStream* GetPartialStream() const { return _partial.get(); }   // null for a whole container

  void AddAnotherObject() { ++_objectCount; }
  unsigned GetExpectedNumberOfObjects() const { return _objectCount; }
  void ResetNumberOfObjects() { _objectCount = 0; }

  // It is written in an older version than the current one.
  void SetDedicatedToBackwardCompatibility(short on) { _isBackward = on; }
  short IsStreamingForBackwardCompatibility() const { return _isBackward; }

protected:
  ~HyxQelStreamImpl() override;

private:
  enum LinksState { ExpectingLinksCount = 20, ProcessingLinks, LinksComplete };
  static constexpr unsigned short noLevel = 65535;

  void EnterFactory(HyxIQelContainer*, unsigned short level, int objectMode);
  void LeaveFactory(unsigned short level, int objectMode);

  void NoteOwner(const HyxQelObject*);
  void RequireState(ProcessingMode, LinksState, const char* method) const;
  [[noreturn]] void RefuseLinks(ProcessingMode, const char* method, const char* condition) const;
  int GetImpliedLinkCount(const HyxQelObject* owner) const;   // -1: it stands in the stream
  void ExpectLinks(unsigned count);
  void CountLinks(unsigned count);
  void WriteLink(const HyxQelObject* owner, const HyxIQelObject*, bool ownerMayBeAbsent);
  void ResolveTags(HyxIQelContainer*, unsigned count, const unsigned* tags, HyxListPtrHyxIQelObject&);

  HyxIQelContainer* _container = nullptr;   // not counted
  // of the records that brought the container and the mode
  unsigned short _factoryLevel = noLevel, _factoryModeLevel = noLevel;
  std::unique_ptr<HyxQelPartialStream> _partial;
  unsigned _objectCount = 0;
  bool _isBackward = false;

  // The object at hand.
  u64 _objectStart = 0, _objectLength = 0;
  unsigned _linksExpected = 0, _linksProcessed = 0;
  unsigned _objectTag = 0;   // these two are for errors; 0 when unknown
  short _objectType = 0;
};

// A comment of a stream's dump around all that happens in its scope.
class HyxDumpComment {
public:
  enum Forms { InAllForms, NotInXml };

  HyxDumpComment(HyxQelStream& stream, const char* name, Forms forms = InAllForms)
      : _stream(stream.IsDumping() && !(forms == NotInXml && stream.GetImpl()->DumpXMLFormat()) ? &stream : nullptr) {
    if (_stream) _stream->DumpCommentBegin(name);
  }
  HyxDumpComment(const HyxDumpComment&) = delete;
  ~HyxDumpComment() {
    if (_stream) _stream->DumpCommentEnd();
  }

private:
  HyxQelStream* _stream;
};
