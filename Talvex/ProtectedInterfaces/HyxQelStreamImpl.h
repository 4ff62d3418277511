#pragma once
#include "HyxGeometricType.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelInjectionTagMap.h"
#include "HyxQelSafeHashTable.h"
#include "HyxQelStream.h"
#include <functional>
#include <memory>

class HyxExtGeoOperator;
class HyxQelObject;
class HyxQelVersionDefinition;
class HyxRootSharedDataQel;
class HyxStreamedKnotVectors;

// What a stream is restricted to. As a list, it holds the objects that were selected for it, in order.
struct HyxQelPartialStream : HyxListPtrHyxIQelObject {
  // Notes that the object has been met, and answers whether this is the first time.
  bool Visit(HyxIQelUnknown*);

  // Whether the object belongs to the stream. If there are both tables, every object does, and one that is not in
  // `known` is noted in `reached`.
  bool Includes(HyxIQelUnknown*);

  // Looks for an object of that tag and type in both tables, and answers null if there is none.
  HyxIQelObject* Find(unsigned tag, unsigned type = HyxGeometryType) const;

  const HyxListPtrHyxIQelObject* given = nullptr;   // the objects that were asked for; the caller owns the list
  HyxQelSafeHashTable* known = nullptr;             // objects not to be selected again; the caller's, or null
  std::unique_ptr<HyxQelHashTable> reached;         // all other objects met, by tag; null in a strict stream
  // Closes the record that the caller has opened around that of the save, which may store both. The save calls it, so
  // that listeners hear of its end only after that. It is empty when there is no such record.
  std::function<void()> closeRecord;
  // The tags that a load has found in front of the record, which must be those of its roots. It is empty when there are
  // none.
  std::vector<unsigned> announced;
};

// How an operator was recorded that ran several times with other parameters.
struct HyxQelStreamExtendedReplay {
  unsigned char technology = 1;   // there is no other one
  unsigned version = 1, completeness = 0;

  friend bool operator==(const HyxQelStreamExtendedReplay&, const HyxQelStreamExtendedReplay&) = default;
};

enum HyxQelStreamMultipleRun {
  HyxQelVariationWithoutParameters = 0,
  HyxQelVariationWithParameters = 1,
  HyxQelSingleRun = 2
};

// What a stream knows of factories and objects.
//
// The data of an object begins with its links: their count, then a tag for each, 0 for null. Its values follow.
//
//   stream.WriteLinkedObjectsCount(this, 1, 0);
//   stream.WriteObject(this, support);
//   stream.WriteDouble(radius);
//
// A call out of that order raises HyxTalvexInternalError::InvalidStreamUnstreamOfLinks.
class HyxQelStreamImpl : public HyxMathStreamImpl {
  HyxDeclareClassPool(HyxQelStreamImpl, 15, hyxqelPoolTEMP)

  using HyxMathStreamImpl::HyxMathStreamImpl;

  HyxQelStream* CastToHyxQelStream() override;
  HyxQelStreamImpl* CastToHyxQelStreamImpl() override { return this; }
  HyxQelStreamQelImpl* CastToHyxQelStreamQelImpl() override = 0;

  // These two are called for an object whose links are incomplete, and always raise
  // HyxTalvexInternalError::InvalidStreamUnstreamOrder.
  void CheckLinksWrittenError() override;
  void CheckLinksReadError() override;

  // A factory record is a stream header that says whose tags the links inside it are. Records nested in it must name
  // the same container; another one is fatal. With an `objectMode` of 1, at both the open and the close, the processing
  // mode is Factory in between. A model is a factory record with an `objectMode` of OfModel.
  static constexpr int OfModel = 2;
  void OpenFactoryForWrite(HyxIQelContainer*, u64& position, unsigned short& level, int objectMode = 0);
  void CloseFactoryForWrite(u64 position, unsigned short level, int objectMode = 0);
  void OpenFactoryForRead(HyxIQelContainer*, u64& end, unsigned short& level, int objectMode = 0);
  void CloseFactoryForRead(u64 end, unsigned short level, int objectMode = 0);
  HyxIQelContainer* GetAssociatedContainer() const { return _container; }   // null outside a factory record

  enum ProcessingMode {
    Raw = RawMode,
    ObjectWriting = ObjectWritingMode,
    ObjectReading,
    Factory   // lists of links stand anywhere, each with its own count
  };
  ProcessingMode GetProcessingMode() const { return ProcessingMode(_ProcessingMode); }
  void PrepareToObjectStreaming() { _ProcessingMode = ObjectWriting; }
  void PrepareToObjectUnstreaming() { _ProcessingMode = ObjectReading; }
  void ResetToRawBehaviour() { _ProcessingMode = Raw; }

  // Marks the present place as the start of one object's data. For reading, `length` is its size in bytes.
  void PrepareToProcessAnObject(u64 length);

  // Goes on reading an object's data at `start`, and takes its links as read.
  void ResetToObjectStart(u64 start, u64 length);

  // Goes back to read the data of the present object again, links included.
  void ResetToObjectUnstreaming();

  // Goes to the end of the present object's data.
  void SkipRemainingInformationsToRead();

  // Tells whether more has been read than the present object's data.
  bool HasReadBeyondObject() const { return GetReadPosition() > _objectStart + _objectLength; }

  // Answers how many bytes are left of the attribute that is being read, or else of the present object.
  u64 GetNumberOfBytesToRead() const;

  // Writing links. `owner` is the object that is being written. The stream control may say that the owner's type
  // implies the count, which is then not written, and that tags are written relative to the owner's tag. With relative
  // tags a null owner is fatal, unless `ownerMayBeAbsent` is set. A link to a removed object is always fatal.

  // With `isStatic` the count must be 1, and is not written because the reader knows it.
  void WriteLinkedObjectsCount(const HyxQelObject* owner, unsigned count, int isStatic = 0);
  void WriteObject(const HyxQelObject* owner, const HyxIQelObject*, const char* label = "",
                   unsigned char ownerMayBeAbsent = 0);
  void WriteObject(const HyxQelObject* owner, HyxIQelObject* const*, unsigned count, const char* label = "",
                   unsigned char ownerMayBeAbsent = 0);

  // More links than were announced raise HyxTalvexInternalError::InvalidStreamLinksCountExceeded.
  void WriteListOfLinkedObjects(const HyxQelObject* owner, const HyxListPtrHyxIQelObject&, const char* label = "",
                                unsigned char ownerMayBeAbsent = 0);
  void WriteRelativeTag(unsigned reference, unsigned count, const unsigned* tags);

  // Answers 1, unless the setting HyxVdStreamOnlyTopology is 1 and the object is neither topology nor a container. A
  // link to an object that is not allowed is written as null.
  unsigned char IsAllowedToStream(const HyxIQelUnknown*) const;

  // Reading links. Where the caller gives a count above 0, none is read from the stream. A tag that no object has gives
  // null. It is fatal if there is no container in which to look for a tag.

  void ReadLinkedObjectsCount(const HyxQelObject* owner, unsigned& count, int staticCount = 0);

  // Reads one plain tag, and looks for its object in `factory`, or in the associated container if that is null.
  void ReadObject(HyxIQelObject*&, const char* label = "", unsigned char zeroIsContainer = 0,
                  HyxIQelContainer* factory = nullptr);

  // Both forms read the count and that many plain tags, and replace the contents of the list.
  void ReadListOfLinkedObjects(HyxListPtrHyxIQelObject&, const char* label = "", unsigned count = 0);
  void ReadListOfLinkedObjects(HyxIQelContainer*, HyxListPtrHyxIQelObject&, const char* label = "", unsigned count = 0);

  // Reads all tags of the present object at once, plain or relative as the stream control says.
  void ReadListOfLinkedObjectTags(unsigned* tags, unsigned count, unsigned reference, const char* label = "");
  void ReadRelativeTag(unsigned reference, unsigned count, unsigned* tags);

  // The links that are skipped must be plain tags.
  void SkipRemainingLinkedObjectsToRead();

  // Parameters, limits and knot vectors: HyxQelStreamImpl_Values.cpp. HyxQelStream.h explains them.

  void WriteCrvParam(const HyxCrvParam&, const char* label = "");
  void ReadCrvParam(HyxCrvParam&, HyxCurve*, const char* label = "");
  void WriteCrvLimits(const HyxCrvLimits&, const char* label = "");
  void ReadCrvLimits(HyxCrvLimits&, HyxCurve*, const char* label = "");
  void WriteSurParam(const HyxSurParam&, const char* label = "");
  void ReadSurParam(HyxSurParam&, HyxSurface*, const char* label = "");
  void WriteSurLimits(const HyxSurLimits&, const char* label = "");
  void ReadSurLimits(HyxSurLimits&, HyxSurface*, const char* label = "");
  void WriteKnotVector(const HyxKnotVector&, const char* label = "");
  void ReadKnotVector(HyxKnotVector&, const char* label = "");

  // Call this before memory is taken for a number of entries that was read. It raises HyxMathStreamError::Damaged if
  // fewer bytes are left than that many entries need, in the stream or in the data of the object that is being read.
  void CheckCountInRecord(u64 count, unsigned bytesEach) const;

  // Looks for the object in the associated container, and then among the objects of a partial stream.
  HyxIQelObject* ExtFindObjectFromTag(unsigned tag, unsigned type = HyxGeometryType);

  // Raises HyxMathStreamError::InvalidValue inside a model, such as in the data of an attribute. Another one can't
  // stand there, so each save and load calls this before it changes anything.
  void CheckTakesModel() const;
  // To be called when a load has read its whole model, before it tells others: they may then read a message that stands
  // behind the model. An injection or a partial stream still needs the tags of its record, so nothing changes there.
  void LeaveReadModel();

  // Restricts the next save or load to these objects and what they depend on. Objects in `known` are not selected
  // again. A strict stream needs that table, and adds to it every object that it selects. This calls CheckTakesModel.
  void SetPartialStream(const HyxListPtrHyxIQelObject* objects, HyxQelSafeHashTable* known, unsigned char strict);
  void ResetPartialStream() { _partial.reset(); }
  HyxQelPartialStream* GetPartialStream() const { return _partial.get(); }   // null for a whole container

  void AddAnotherObject() { ++_objectCount; }
  unsigned GetExpectedNumberOfObjects() const { return _objectCount; }
  void ResetNumberOfObjects() { _objectCount = 0; }

  // A stream for backward compatibility is one that is written in an older version than the current one.
  void SetDedicatedToBackwardCompatibility(short on) { _isBackward = on; }
  short IsStreamingForBackwardCompatibility() const { return _isBackward; }

  // The version whose functions write the objects: the current one while none is set.
  void SetWrittenVersion(const HyxQelVersionDefinition* version) { _writtenVersion = version; }
  const HyxQelVersionDefinition& GetWrittenVersion() const;

  // The knot vectors in the record of a factory that is being written. Objects may share them.
  HyxStreamedKnotVectors& GetStreamedKnotVectors();
  void ForgetStreamedKnotVectors() { _knotVectors.reset(); }

  // Marks that others set and ask for.

  void SetNoExpliciteWrite() { _isWithoutExplicitWrite = true; }
  bool ExpliciteWrite() const { return !_isWithoutExplicitWrite; }
  void SetHyxQelChain() { _isChain = true; }
  bool IsHyxQelChain() const { return _isChain; }
  void SetPartialLoad() { _isPartialLoad = true; }
  bool IsPartialLoad() const { return _isPartialLoad; }
  void SetComplementaryLoad() { _isComplementaryLoad = true; }
  bool IsComplementaryLoad() const { return _isComplementaryLoad; }
  void ResetLoadMode() { _isPartialLoad = _isComplementaryLoad = false; }
  void SetMProcContext() { _isMultiProcess = true; }
  bool IsMProcContext() const { return _isMultiProcess; }
  // An injection gives the stream its map, on which the stream holds a reference until it gets another one, or null.
  void SetDedicatedToUnstreamByInjection(HyxQelInjectionTagMap* map) { _injectionMap = HyxKeep(map); }
  HyxQelInjectionTagMap* IsDedicatedToUnstreamByInjection() const { return _injectionMap.get(); }

  // What stands beside the objects: HyxQelStreamImpl_Control.cpp

  // The control in force says how records are laid out. Where a single control holds for the whole stream, each of
  // these four puts that one into force, and neither writes nor reads.

  // Gives the control in force and its version.
  void StreamControlGet(int& version, HyxQelStreamControl&);
  // Puts the control into force with that version.
  void StreamControlReset(int version, const HyxQelStreamControl&);
  // Writes the label of the version of model files and a control for it, which comes into force.
  void StreamControlWriteAndSet();
  // Reads what StreamControlWriteAndSet has written. An unknown label raises HyxTalvexInternalError::UnknownVersion.
  void StreamControlReadAndSet();
  // Tells whether records of factories have a checksum.
  bool IsCheckSumActive() const { return !_isMultiProcess && !IsSingleStreamControl(); }

  // A container's authenticated mode tells where its data comes from. The stream has a copy, which counts while no
  // factory record is open. SetAuthenticatedMode changes both.
  unsigned char GetAuthenticatedMode();
  void SetAuthenticatedMode(unsigned char mode);

  // The replay whose record this stream is, or null. Object records then tell too whether their objects are touched,
  // frozen and persistent. No reference is held on it.
  void SetAssociatedQelReplay(HyxExtQelReplay* replay) { _associatedReplay = replay; }
  HyxExtQelReplay* GetAssociatedQelReplay() const { return _associatedReplay; }
  // Answers the number of the build that wrote the factory of the replay. It is fatal unless the stream is read only,
  // and has a replay and a container.
  unsigned GetQelBuildVersion() const;

  // Both also note the block in the stream, which is then under an extended replay. The operator may be null. An
  // unknown technology raises HyxMathStreamError::Damaged.
  void WriteExtendedReplay(HyxExtGeoOperator*, const HyxQelStreamExtendedReplay&, const char* label = "");
  void ReadExtendedReplay(HyxQelStreamExtendedReplay&, const char* label = "");
  void ResetExtendedReplay(HyxExtGeoOperator*) { _extendedReplay.reset(); }
  // Notes that a variation is replayed without its parameters.
  void SetWithoutVariationalParameters(const HyxQelStreamExtendedReplay& variation) { _variation = variation; }
  void ResetWithoutVariationalParameters() { _variation.reset(); }
  // These two leave the block alone when they answer false.
  bool UnderExtendedReplay(HyxQelStreamExtendedReplay&) const;
  bool WithoutVariationalParameters(HyxQelStreamExtendedReplay&) const;
  HyxQelStreamMultipleRun IsMultipleRun(HyxQelStreamExtendedReplay&) const;
  void SetLoadingUnderExtendedRun() { _isLoadingUnderExtendedRun = true; }
  bool IsLoadingUnderExtendedRun() const { return _isLoadingUnderExtendedRun; }
  void ResetLoadingUnderExtendedRun() { _isLoadingUnderExtendedRun = false; }

protected:
  ~HyxQelStreamImpl() override;

private:
  enum LinksState { ExpectingLinksCount = 20, ProcessingLinks = LinksPendingState, LinksComplete = LinksCompleteState };
  static constexpr unsigned short noLevel = 65535;

  bool UseSingleControl();
  HyxRootSharedDataQel* GetSharedData() const;   // of the associated container; null without one

  void EnterFactory(HyxIQelContainer*, unsigned short level, int objectMode);
  void LeaveFactory(unsigned short level, int objectMode);

  void NoteOwner(const HyxQelObject*);
  void RequireState(ProcessingMode, LinksState, const char* method) const;
  [[noreturn]] void RefuseLinks(ProcessingMode, const char* method, const char* condition) const;
  int GetImpliedLinkCount(const HyxQelObject* owner) const;   // -1 if the count stands in the stream
  void ExpectLinks(unsigned count);
  void CountLinks(unsigned count);
  void WriteLink(const HyxQelObject* owner, const HyxIQelObject*, bool ownerMayBeAbsent);
  void ResolveTags(HyxIQelContainer*, unsigned count, const unsigned* tags, HyxListPtrHyxIQelObject&);
  HyxIQelObject* FindInContainer(HyxIQelContainer*, unsigned tag, unsigned type = HyxGeometryType) const;

  HyxIQelContainer* _container = nullptr;   // no reference is held on it
  // The levels of the outermost model, and of the records that have set the container and the mode Factory.
  unsigned short _modelLevel = noLevel, _factoryLevel = noLevel, _factoryModeLevel = noLevel;
  std::unique_ptr<HyxQelPartialStream> _partial;
  unsigned _objectCount = 0;
  const HyxQelVersionDefinition* _writtenVersion = nullptr;   // null for the current one
  // Null until they are asked for. They aren't shared, but a shared pointer needs no definition of the class here.
  std::shared_ptr<HyxStreamedKnotVectors> _knotVectors;
  HyxKeptInjectionTagMap _injectionMap;
  unsigned char _authenticatedMode = 1;
  bool _isBackward = false, _isWithoutExplicitWrite = false, _isChain = false, _isMultiProcess = false;
  bool _isPartialLoad = false, _isComplementaryLoad = false, _isLoadingUnderExtendedRun = false;

  HyxExtQelReplay* _associatedReplay = nullptr;
  std::optional<HyxQelStreamExtendedReplay> _extendedReplay;
  std::optional<HyxQelStreamExtendedReplay> _variation;   // set while its parameters are left out

  // The object at hand.
  u64 _objectStart = 0, _objectLength = 0;
  unsigned _linksExpected = 0, _linksProcessed = 0;
  // The tag and the type serve the texts of errors, and are 0 when they are unknown.
  unsigned _objectTag = 0;
  short _objectType = 0;
};

// Puts all that a stream writes or reads while this guard lives under a comment in the stream's dump.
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
