// Factory records, the place of an object's data, and partial streams. Links are in HyxQelStreamImpl_Links.cpp.
#include "HyxQelStreamImpl.h"
#include "HyxQelObject.h"
#include "HyxQelStreamVersion.h"
#include "HyxStreamedKnotVectors.h"
#include "HyxTalvexError.h"

namespace {

// The `objectMode` that puts the stream into the mode Factory for the length of a factory record.
constexpr int withFactoryMode = 1;

}

// Without a reached table the object goes into known, which must then be set; SetPartialStream
// sees to that by refusing strict without known. With both tables, an object that is already known
// is not inserted into reached.
bool HyxQelPartialStream::Visit(HyxIQelUnknown* object) {
  if (!reached) return known->Insert(object) > 0;
  return !(known && known->Locate(object)) && reached->Insert(object) > 0;
}

// With both tables this is more than a question: the object is noted by Visit and the answer is
// true. With only one table it is a plain lookup that changes nothing.
bool HyxQelPartialStream::Includes(HyxIQelUnknown* object) {
  if (!known) return object && reached->Locate(object);
  if (!reached) return known->Locate(object);
  Visit(object);
  return true;
}

// Tag 0 stands for no object. The known table goes first, but an object of an unwanted type there
// does not end the search: reached may still hold one that fits.
HyxIQelObject* HyxQelPartialStream::Find(unsigned tag, unsigned type) const {
  const auto fits = [type](HyxIQelObject* object) {
    return object && (type == HyxQelFusion::AnyType || object->IsATypeOf(type));
  };
  if (tag == 0) return nullptr;
  if (HyxIQelObject* const object = known ? known->KeyLocate(tag) : nullptr; fits(object)) return object;
  HyxIQelObject* const object = reached ? static_cast<HyxIQelObject*>(reached->KeyLocate(tag)) : nullptr;
  return fits(object) ? object : nullptr;
}

HyxQelStreamImpl::~HyxQelStreamImpl() = default;

HyxQelStream* HyxQelStreamImpl::CastToHyxQelStream() { return dynamic_cast<HyxQelStream*>(GetOwner()); }

void HyxQelStreamImpl::OpenFactoryForWrite(HyxIQelContainer* container, u64& position, unsigned short& level,
                                           int objectMode) {
  if (DumpXMLFormat()) DumpCommentBegin("NQel");
  // The header comes before EnterFactory, which keeps the level that this call receives by
  // reference.
  OpenWriteStreamHeader(position, level, 1);
  EnterFactory(container, level, objectMode);
}

void HyxQelStreamImpl::CloseFactoryForWrite(u64 position, unsigned short level, int objectMode) {
  LeaveFactory(level, objectMode);   // comes first, for closing the header may store a file, which may fail
  if (DumpXMLFormat()) DumpCommentEnd();
  CloseWriteStreamHeader(position, level);
}

void HyxQelStreamImpl::OpenFactoryForRead(HyxIQelContainer* container, u64& end, unsigned short& level,
                                          int objectMode) {
  OpenReadStreamHeader(end, level, 1);
  EnterFactory(container, level, objectMode);
}

void HyxQelStreamImpl::CloseFactoryForRead(u64 end, unsigned short level, int objectMode) {
  LeaveFactory(level, objectMode);
  CloseReadStreamHeader(end, level);
}

// Only the outermost record sets each level, and LeaveFactory undoes it when that same level
// closes. If a record at level 1 holds one at level 2 for the same container, _factoryLevel stays
// 1 and closing level 2 leaves the container in place.
void HyxQelStreamImpl::EnterFactory(HyxIQelContainer* container, unsigned short level, int objectMode) {
  if (container && _factoryLevel == noLevel) {
    _container = container;
    _factoryLevel = level;
  }
  // A nested record must name the container already held; null passes only while none is held.
  if (container != _container) HyxQelnull();
  if (objectMode == OfModel) {
    NoteModel();
    if (_modelLevel == noLevel) _modelLevel = level;
  }
  if (objectMode == withFactoryMode && _factoryModeLevel == noLevel) {
    _ProcessingMode = Factory;
    _factoryModeLevel = level;
  }
}

// Takes the level of the record being closed and ends just what was begun at that level. The
// processing mode becomes Raw, whatever it was before the factory record.
void HyxQelStreamImpl::LeaveFactory(unsigned short level, int objectMode) {
  if (level == _modelLevel) _modelLevel = noLevel;
  if (level == _factoryLevel) {
    _container = nullptr;
    _factoryLevel = noLevel;
  }
  if (objectMode == withFactoryMode && level == _factoryModeLevel) {
    _ProcessingMode = Raw;
    _factoryModeLevel = noLevel;
  }
}

void HyxQelStreamImpl::PrepareToProcessAnObject(u64 length) {
  // A written object starts at the present end of the stream, a read one at the read position.
  _objectStart = GetStreamType() == HyxQelStreamWrite ? GetLength() : GetReadPosition();
  _objectLength = length;
  _linksExpected = 0;
  _linksProcessed = 0;
  _LinksState = ExpectingLinksCount;
  // Cleared so that an error raised before NoteOwner runs does not name the object processed
  // before.
  _objectTag = 0;
  _objectType = 0;
}

void HyxQelStreamImpl::ResetToObjectStart(u64 start, u64 length) {
  if (GetStreamType() == HyxQelStreamWrite) HyxQelnull();
  SetReadPosition(start);
  _objectStart = start;
  _objectLength = length;
  // The given start is taken to lie behind the links, so RequireState will refuse a further link
  // or count.
  if (_ProcessingMode == ObjectReading) _LinksState = LinksComplete;
}

// Reads the same object again from its start, links included. The position must be set back first,
// because PrepareToProcessAnObject takes _objectStart from it.
void HyxQelStreamImpl::ResetToObjectUnstreaming() {
  if (GetStreamType() == HyxQelStreamWrite) InvalidForStreamWriteOnly();
  SetReadPosition(_objectStart);
  PrepareToObjectUnstreaming();
  PrepareToProcessAnObject(_objectLength);
}

void HyxQelStreamImpl::SkipRemainingInformationsToRead() {
  if (GetStreamType() == HyxQelStreamWrite) InvalidForStreamWriteOnly();
  // Going back to the start before advancing makes the end position independent of how much was
  // read.
  SetReadPosition(_objectStart);
  Advance(_objectLength);
}

// An open attribute limits the reading before the object does. For an attribute that starts at 100
// with length 20, position 110 gives 10, while positions 95 and 125 both give 0.
HyxQelStreamImpl::u64 HyxQelStreamImpl::GetNumberOfBytesToRead() const {
  const u64 position = GetReadPosition();
  const auto bytesUpTo = [position](u64 end) { return end > position ? end - position : 0; };
  if (_CurrentAttribute) {
    if (position < _CurrentAttributeStartPosition) return 0;
    return bytesUpTo(_CurrentAttributeStartPosition + _CurrentAttributeLength);
  }

  const u64 end = _objectStart + _objectLength;
  // Only versions from WithCheckedLengths up to, but not including, WithStreamControl hand the end
  // to ThrowOnReadingTooFar; the others get 0 once the end is passed.
  const bool isChecked = GetVersionNumber() >= HyxQelStreamVersion::WithCheckedLengths &&
                         GetVersionNumber() < HyxQelStreamVersion::WithStreamControl;
  return isChecked ? ThrowOnReadingTooFar(end) : bytesUpTo(end);
}

void HyxQelStreamImpl::CheckTakesModel() const {
  if (_modelLevel != noLevel) InvalidValue("a model inside another one");
}

void HyxQelStreamImpl::LeaveReadModel() {
  // With an injection map or a partial stream the level stays set, so CheckTakesModel goes on
  // refusing another model until LeaveFactory closes that level.
  if (!_injectionMap && !_partial) _modelLevel = noLevel;
}

// The list and the known table are kept as pointers, so the caller must keep both alive while the
// partial stream is in use.
void HyxQelStreamImpl::SetPartialStream(const HyxListPtrHyxIQelObject* objects, HyxQelSafeHashTable* known,
                                        unsigned char strict) {
  if (!objects) HyxQelnull();
  CheckTakesModel();
  if (strict && !known) {
    HyxTalvexInternalError::Raise({HyxTalvexInternalError::ObjectCreationFailed, "GeoObIntStrictWithoutTable"},
                                  "SetPartialStream", "Incompatible options");
  }
  auto partial = std::make_unique<HyxQelPartialStream>();
  partial->given = objects;
  partial->known = known;
  // A missing reached table is what marks the stream as strict for Visit, Includes and
  // FindInContainer.
  if (!strict) partial->reached = std::make_unique<HyxQelHashTable>(HyxQelSafeHashTable::HashKeyTag);
  _partial = std::move(partial);   // only now: memory may have run out before
}

HyxStreamedKnotVectors& HyxQelStreamImpl::GetStreamedKnotVectors() {
  if (!_knotVectors) _knotVectors = std::make_shared<HyxStreamedKnotVectors>();
  return *_knotVectors;
}
