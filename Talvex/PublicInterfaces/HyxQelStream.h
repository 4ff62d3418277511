#pragma once
#include "HyxMathStream.h"
#include "HyxQelClassPool.h"

class HyxIQelContainer;
class HyxListPtrHyxIQelObject;

// The stream that objects, attributes and journals write themselves to: typed values, and links to the objects of a
// factory.
//
//   stream.OpenFactoryForWrite(factory, position, level, 1);
//   stream.WriteListOfLinkedObjects(objects);
//   stream.CloseFactoryForWrite(position, level, 1);
//
// Its operations are explained with its implementation (HyxQelStreamImpl.h). Links written here are always plain tags.
class HyxQelStream : public HyxMathStream {
  HyxDeclareClassPool(HyxQelStream, 15, hyxqelPoolTEMP)

  // The forms of HyxMathStreamImpl. The stream takes over the reference on an implementation that it is given; else the
  // implementation library makes one, and without that library HyxQelNoMoreMemoryError is raised.
  explicit HyxQelStream(HyxQelStreamImpl* = nullptr);
  HyxQelStream(u64 size, HyxQelStreamType, unsigned char flag = 0, HyxQelStreamImpl* = nullptr);
  HyxQelStream(const char* path, HyxQelStreamType, unsigned char flag = 0, HyxQelStreamImpl* = nullptr);
  HyxQelStream(void* bytes, u64 size, HyxQelStreamImpl* = nullptr);
  HyxQelStream(HyxStream&, u64 size, HyxQelStreamImpl* = nullptr);
  HyxQelStream(HyxStream&, HyxQelStreamType, unsigned char flag = 0, HyxQelStreamImpl* = nullptr);
  explicit HyxQelStream(std::istream&, HyxQelStreamImpl* = nullptr);
  HyxQelStream(std::ostream&, u64 size, unsigned char flag = 0, HyxQelStreamImpl* = nullptr);

  HyxQelStreamImpl& GetQelImpl() const;
  HyxQelStreamQelImpl& GetEngine() const;   // the same; fatal when it is of another class

  void OpenFactoryForWrite(HyxIQelContainer*, u64& position, unsigned short& level, int objectMode = 0);
  void CloseFactoryForWrite(u64 position, unsigned short level, int objectMode = 0);
  void OpenFactoryForRead(HyxIQelContainer*, u64& end, unsigned short& level, int objectMode = 0);
  void CloseFactoryForRead(u64 end, unsigned short level, int objectMode = 0);
  HyxIQelContainer* GetAssociatedContainer() const;

  void PrepareToObjectStreaming();
  void PrepareToObjectUnstreaming();
  void ResetToRawBehaviour();
  void PrepareToProcessAnObject(u64 length);

  void WriteLinkedObjectsCount(unsigned count);
  void WriteObject(const HyxIQelObject*, const char* label = "");
  void WriteListOfLinkedObjects(const HyxListPtrHyxIQelObject&, const char* label = "");
  void ReadLinkedObjectsCount(unsigned& count);
  void ReadObject(HyxIQelObject*&, const char* label = "");
  void ReadListOfLinkedObjects(HyxListPtrHyxIQelObject&, const char* label = "");

  void SkipRemainingLinkedObjectsToRead();
  void SkipRemainingInformationsToRead();
  u64 GetNumberOfBytesToRead() const;

private:
  template <class... Arguments> void RequireImplementation(Arguments&&...);
};
