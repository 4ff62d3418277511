#pragma once
#include "HyxMathStream.h"
#include "HyxQelClassPool.h"

class HyxCrvLimits;
class HyxCrvParam;
class HyxCurve;
class HyxIQelContainer;
class HyxKnotVector;
class HyxListPtrHyxIQelObject;
class HyxSurface;
class HyxSurLimits;
class HyxSurParam;

// The stream that objects, attributes and journals write themselves to: typed values, and links to the objects of a
// factory.
//
//   stream.OpenFactoryForWrite(factory, position, level, 1);
//   stream.WriteListOfLinkedObjects(objects);
//   stream.CloseFactoryForWrite(position, level, 1);
//
// The operations on typed values are those of HyxMathStream. A link is written as the tag of its object, with 0 for
// null. Most operations here forward to HyxQelStreamImpl, whose header has the details.
class HyxQelStream : public HyxMathStream {
  HyxDeclareClassPool(HyxQelStream, 15, hyxqelPoolTEMP)

  // A stream works on memory of its own, on a file, on the caller's bytes or block, or on a standard stream.
  // HyxMathStreamImpl.h describes each constructor; `flag` has no effect. Without arguments the stream is empty, and
  // can be written and read back.
  //
  // The last argument is normally left out, and the library HyxTalvexQel then makes the implementation. If that library
  // is missing, HyxQelNoMoreMemoryError is raised. If an implementation is given, the stream takes over the caller's
  // reference on it.
  explicit HyxQelStream(HyxQelStreamImpl* = nullptr);
  HyxQelStream(u64 size, HyxQelStreamType, unsigned char flag = 0, HyxQelStreamImpl* = nullptr);
  HyxQelStream(const char* path, HyxQelStreamType, unsigned char flag = 0, HyxQelStreamImpl* = nullptr);
  HyxQelStream(void* bytes, u64 size, HyxQelStreamImpl* = nullptr);
  HyxQelStream(HyxStream&, u64 size, HyxQelStreamImpl* = nullptr);
  HyxQelStream(HyxStream&, HyxQelStreamType, unsigned char flag = 0, HyxQelStreamImpl* = nullptr);
  explicit HyxQelStream(std::istream&, HyxQelStreamImpl* = nullptr);
  HyxQelStream(std::ostream&, u64 size, unsigned char flag = 0, HyxQelStreamImpl* = nullptr);

  HyxQelStreamImpl& GetQelImpl() const;
  // Answers the implementation as a HyxQelStreamQelImpl, and raises HyxFatalError if it is of another class.
  HyxQelStreamQelImpl& GetEngine() const;

  // These four open and close a factory record, which says whose objects the links inside it lead to. Opening sets
  // `position` or `end`, and `level`; hand them to the close unchanged. With an `objectMode` of 1, at both the open and
  // the close, lists of links may stand anywhere in the record.
  void OpenFactoryForWrite(HyxIQelContainer*, u64& position, unsigned short& level, int objectMode = 0);
  void CloseFactoryForWrite(u64 position, unsigned short level, int objectMode = 0);
  void OpenFactoryForRead(HyxIQelContainer*, u64& end, unsigned short& level, int objectMode = 0);
  void CloseFactoryForRead(u64 end, unsigned short level, int objectMode = 0);

  // Answers the container of the open factory record, and null outside any.
  HyxIQelContainer* GetAssociatedContainer() const;

  // These three set what the stream is doing: writing the data of objects, reading it, or handling plain values.
  void PrepareToObjectStreaming();
  void PrepareToObjectUnstreaming();
  void ResetToRawBehaviour();

  // Marks the present place as the start of one object's data. For reading, `length` is its size in bytes.
  void PrepareToProcessAnObject(u64 length);

  // The data of an object begins with the count of its links, and exactly that many links follow. A call out of that
  // order raises HyxTalvexInternalError::InvalidStreamUnstreamOfLinks. A link to a removed object raises HyxFatalError.
  // The labels are not used. An attribute names objects by its links instead (HyxQelStreamAttribute::AddLink): a
  // program that lacks its class doesn't know which objects its data names, and would pass on tags that are wrong by
  // then.
  void WriteLinkedObjectsCount(unsigned count);
  void WriteObject(const HyxIQelObject*, const char* label = "");
  void WriteListOfLinkedObjects(const HyxListPtrHyxIQelObject&, const char* label = "");

  // The links of an object are read either by ReadLinkedObjectsCount and one ReadObject for each, or all at once by
  // ReadListOfLinkedObjects, which reads the count itself and replaces the contents of the list. A tag that no object
  // has gives null. Reading a link outside a factory record raises HyxFatalError.
  void ReadLinkedObjectsCount(unsigned& count);
  void ReadObject(HyxIQelObject*&, const char* label = "");
  void ReadListOfLinkedObjects(HyxListPtrHyxIQelObject&, const char* label = "");

  // Positions and limits are written without the reference that they point to. A read takes that of the given curve or
  // surface, which must not be null. Writing empty limits raises HyxTalvexInternalError::GetLimitsOnEmptyBox. The
  // labels are not used.
  //
  // Surface limits below version 1704 are stored as local parameters, which may change the last bits. What can't be
  // converted on reading gives empty limits.
  void WriteCrvParam(const HyxCrvParam&, const char* label = "");
  void ReadCrvParam(HyxCrvParam&, HyxCurve*, const char* label = "");
  void WriteCrvLimits(const HyxCrvLimits&, const char* label = "");
  void ReadCrvLimits(HyxCrvLimits&, HyxCurve*, const char* label = "");
  void WriteSurParam(const HyxSurParam&, const char* label = "");
  void ReadSurParam(HyxSurParam&, HyxSurface*, const char* label = "");
  void WriteSurLimits(const HyxSurLimits&, const char* label = "");
  void ReadSurLimits(HyxSurLimits&, HyxSurface*, const char* label = "");

  // A knot vector comes back to the last bit, with its index offset and its mark of uniformity, and keeps the tolerance
  // that it has. It may have more knots, or closer ones, than other vectors (HyxKnotVector.h), so assign it. Other
  // faults raise the HyxTalvexInputError that HyxKnotVector names for them. The label heads the record in a dump.
  void WriteKnotVector(const HyxKnotVector&, const char* label = "");
  void ReadKnotVector(HyxKnotVector&, const char* label = "");

  // These two move the read position behind the links, and behind all data, of the object that is being read.
  void SkipRemainingLinkedObjectsToRead();
  void SkipRemainingInformationsToRead();

  // Answers how many bytes are left of the attribute or the object that is being read.
  u64 GetNumberOfBytesToRead() const;

private:
  template <class... Arguments> void RequireImplementation(Arguments&&...);
};
