/*
 * Forwards the operations of a stream to an implementation object, which does the reading and
 * writing. A constructor either receives that object or has RequireImplementation create one from
 * its other arguments, and it raises an error if there is still none. The other methods rely on
 * this and use the implementation without testing it. Callers keep the position or end and the
 * level that an opening call gives them, and hand them back to the closing call.
 */
#include "HyxQelStream.h"
#include "HyxQelDebug.h"
#include "HyxQelError.h"
#include "HyxQelStreamImpl.h"

// The types of the arguments select the overload of CreateHyxQelStreamImpl, and the stream itself
// is passed last. If an implementation was given, the arguments are ignored: a path passed along
// with one isn't opened here.
template <class... Arguments> void HyxQelStream::RequireImplementation(Arguments&&... arguments) {
  if (!_Impl) _Impl = HyxQelDebug::CreateHyxQelStreamImpl(arguments..., this);
  // Whatever the reason for a missing implementation, it is reported as a lack of memory, with the
  // size of a HyxQelStreamImpl.
  if (!_Impl) (new HyxQelNoMoreMemoryError(sizeof(HyxQelStreamImpl)))->Throw(__FILE__, __LINE__);
}

// Without a given implementation, one is created from the stream alone, with no path, size or
// type.
HyxQelStream::HyxQelStream(HyxQelStreamImpl* given) : HyxMathStream(given) { RequireImplementation(); }

HyxQelStream::HyxQelStream(u64 size, HyxQelStreamType type, unsigned char flag, HyxQelStreamImpl* given)
    : HyxMathStream(given) {
  RequireImplementation(size, type, flag);
}

HyxQelStream::HyxQelStream(const char* path, HyxQelStreamType type, unsigned char flag, HyxQelStreamImpl* given)
    : HyxMathStream(given) {
  // The cast passes the path on as a char*, and so takes part in selecting the overload.
  RequireImplementation(const_cast<char*>(path), type, flag);
}

HyxQelStream::HyxQelStream(void* bytes, u64 size, HyxQelStreamImpl* given) : HyxMathStream(given) {
  RequireImplementation(bytes, size);
}
HyxQelStream::HyxQelStream(HyxStream& block, u64 size, HyxQelStreamImpl* given) : HyxMathStream(given) {
  RequireImplementation(block, size);
}

HyxQelStream::HyxQelStream(HyxStream& block, HyxQelStreamType type, unsigned char flag, HyxQelStreamImpl* given)
    : HyxMathStream(given) {
  RequireImplementation(block, type, flag);
}

HyxQelStream::HyxQelStream(std::istream& input, HyxQelStreamImpl* given) : HyxMathStream(given) {
  RequireImplementation(input);
}

// The size comes before the flag here, and there is no type: the kind of C++ stream already tells
// the direction, as it does for std::istream above.
HyxQelStream::HyxQelStream(std::ostream& output, u64 size, unsigned char flag, HyxQelStreamImpl* given)
    : HyxMathStream(given) {
  RequireImplementation(output, size, flag);
}

// There always is an implementation: a constructor that gets none raises an error.
HyxQelStreamImpl& HyxQelStream::GetQelImpl() const { return *static_cast<HyxQelStreamImpl*>(_Impl); }

HyxQelStreamQelImpl& HyxQelStream::GetEngine() const {
  // Not every implementation has to be an engine. One that doesn't convert to it raises an error
  // here, so callers can use the reference without a test.
  HyxQelStreamQelImpl* const engine = _Impl->CastToHyxQelStreamQelImpl();
  if (!engine) HyxQelnull();
  return *engine;
}

// Sets position and level for the caller, who passes both to CloseFactoryForWrite after writing
// the contents.
void HyxQelStream::OpenFactoryForWrite(HyxIQelContainer* container, u64& position, unsigned short& level,
                                       int objectMode) {
  GetQelImpl().OpenFactoryForWrite(container, position, level, objectMode);
}

// The counterpart for reading: here the caller receives the end instead of a position, and passes
// it to CloseFactoryForRead with the level.
void HyxQelStream::OpenFactoryForRead(HyxIQelContainer* container, u64& end, unsigned short& level, int objectMode) {
  GetQelImpl().OpenFactoryForRead(container, end, level, objectMode);
}

void HyxQelStream::CloseFactoryForWrite(u64 position, unsigned short level, int objectMode) {
  GetQelImpl().CloseFactoryForWrite(position, level, objectMode);
}
void HyxQelStream::CloseFactoryForRead(u64 end, unsigned short level, int objectMode) {
  GetQelImpl().CloseFactoryForRead(end, level, objectMode);
}
HyxIQelContainer* HyxQelStream::GetAssociatedContainer() const { return GetQelImpl().GetAssociatedContainer(); }

void HyxQelStream::PrepareToObjectStreaming() { GetQelImpl().PrepareToObjectStreaming(); }
void HyxQelStream::PrepareToObjectUnstreaming() { GetQelImpl().PrepareToObjectUnstreaming(); }
void HyxQelStream::ResetToRawBehaviour() { GetQelImpl().ResetToRawBehaviour(); }
void HyxQelStream::PrepareToProcessAnObject(u64 length) { GetQelImpl().PrepareToProcessAnObject(length); }

// The implementation takes one more argument in front, which is null for calls that come through
// this class. The same holds for the other methods here that write linked objects, and for
// ReadLinkedObjectsCount.
void HyxQelStream::WriteLinkedObjectsCount(unsigned count) { GetQelImpl().WriteLinkedObjectsCount(nullptr, count); }
void HyxQelStream::WriteObject(const HyxIQelObject* object, const char* label) {
  GetQelImpl().WriteObject(nullptr, object, label, 1);
}
void HyxQelStream::WriteListOfLinkedObjects(const HyxListPtrHyxIQelObject& objects, const char* label) {
  GetQelImpl().WriteListOfLinkedObjects(nullptr, objects, label, 1);
}
void HyxQelStream::ReadLinkedObjectsCount(unsigned& count) { GetQelImpl().ReadLinkedObjectsCount(nullptr, count); }
// Unlike the count, objects and lists are read without the additional null argument.
void HyxQelStream::ReadObject(HyxIQelObject*& object, const char* label) { GetQelImpl().ReadObject(object, label); }
void HyxQelStream::ReadListOfLinkedObjects(HyxListPtrHyxIQelObject& objects, const char* label) {
  GetQelImpl().ReadListOfLinkedObjects(objects, label);
}

void HyxQelStream::WriteCrvParam(const HyxCrvParam& position, const char* label) {
  GetQelImpl().WriteCrvParam(position, label);
}
// WriteCrvParam passes no curve on, so the reader has to supply the one that the position belongs
// to. It must therefore be known before this call; ReadCrvLimits needs it in the same way.
void HyxQelStream::ReadCrvParam(HyxCrvParam& position, HyxCurve* curve, const char* label) {
  GetQelImpl().ReadCrvParam(position, curve, label);
}
void HyxQelStream::WriteCrvLimits(const HyxCrvLimits& limits, const char* label) {
  GetQelImpl().WriteCrvLimits(limits, label);
}
void HyxQelStream::ReadCrvLimits(HyxCrvLimits& limits, HyxCurve* curve, const char* label) {
  GetQelImpl().ReadCrvLimits(limits, curve, label);
}
void HyxQelStream::WriteSurParam(const HyxSurParam& position, const char* label) {
  GetQelImpl().WriteSurParam(position, label);
}
// As with curves, the surface isn't passed on by the write, and the caller has to supply it for
// positions and limits alike.
void HyxQelStream::ReadSurParam(HyxSurParam& position, HyxSurface* surface, const char* label) {
  GetQelImpl().ReadSurParam(position, surface, label);
}
void HyxQelStream::WriteSurLimits(const HyxSurLimits& limits, const char* label) {
  GetQelImpl().WriteSurLimits(limits, label);
}
void HyxQelStream::ReadSurLimits(HyxSurLimits& limits, HyxSurface* surface, const char* label) {
  GetQelImpl().ReadSurLimits(limits, surface, label);
}
void HyxQelStream::WriteKnotVector(const HyxKnotVector& knots, const char* label) {
  GetQelImpl().WriteKnotVector(knots, label);
}
// A knot vector is read without a curve or surface, so it can be read before either exists.
void HyxQelStream::ReadKnotVector(HyxKnotVector& knots, const char* label) {
  GetQelImpl().ReadKnotVector(knots, label);
}

// Linked objects and other information are skipped by separate calls, so a reader that leaves out
// both needs both.
void HyxQelStream::SkipRemainingLinkedObjectsToRead() { GetQelImpl().SkipRemainingLinkedObjectsToRead(); }
void HyxQelStream::SkipRemainingInformationsToRead() { GetQelImpl().SkipRemainingInformationsToRead(); }
HyxQelStream::u64 HyxQelStream::GetNumberOfBytesToRead() const { return GetQelImpl().GetNumberOfBytesToRead(); }
