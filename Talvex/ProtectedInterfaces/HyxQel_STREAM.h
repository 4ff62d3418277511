#pragma once
#include "HyxOGMCoreSet.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxWobMeasure.h"
#include "HyxechSet.h"

class HyxExtGeoOperator;
class HyxGeoFactory;
class HyxIQelUnknown;

// A record of packed objects that lies in a set of recorded data, beside the stream that they were written to.
class HyxQelPackedObjectsAttribute : public HyxechAttribute {
  HyxDeclareClass(HyxQelPackedObjectsAttribute, HyxechAttribute);
  using HyxechAttribute::HyxechAttribute;
};

// The model that holds those objects.
class HyxQelPackedObjectsData : public HyxechDataHyxMathStream {
  HyxDeclareClass(HyxQelPackedObjectsData, HyxechDataHyxMathStream);
  using HyxechDataHyxMathStream::HyxechDataHyxMathStream;
};

// What the streams of the lower libraries need of this one, in two parts: how objects cross a stream that isn't the
// record of their factory, and what a measure is told of factories.
class HyxQel_STREAM : public HyxOGM_STREAM {
public:
  // HyxMathStreamImpl::WriteGeometryKb and ReadGeometryKb, which clients call, come here.

  // The stream must be a HyxQelStream, and the objects must belong to one factory, which stays as it was; all else is
  // fatal. The version is that of the objects' record, where NotSet stands for the one of model files.
  int WritePackedObjects(void* packedArray, HyxMathStream&, int version) override;
  // The objects' factory goes with the replay that the stream is dedicated to, or with the set that its model lies in.
  // Otherwise the caller closes it. Damaged data raises an error, and leaves no factory behind.
  int ReadPackedObjects(HyxMathStream&, void*& packedArray, int expectedCount = AnyCount) override;

  // With the kind 1 it makes a HyxQelPackedObjectsAttribute of that name. With -1 it releases the attribute, which may
  // be null, and clears the pointer. Any other kind does nothing.
  void ExtendByAttribute(int kind, const HyxUnicodeString& name, HyxechAttribute*&) override;

  // The hook while something is measured, else null.
  static HyxQel_STREAM* IsActive() {
    return HyxWobMeasure::_Monitored ? static_cast<HyxQel_STREAM*>(HyxOGM_STREAM::IsActive()) : nullptr;
  }

  // The measure is told when a factory has been made, and of each step of its saves, its loads and its closing. For a
  // load, `start` is the place of the record in the stream.
  virtual void AfterCreate(HyxQelContainer&) = 0;
  virtual void BeginEndWriteFile(HyxQelStep, HyxQelContainer&, HyxQelStream&, const HyxQelVersionDefinition*,
                                 HyxQelWrite) = 0;
  virtual void BeginEndReadFile(HyxQelStep, HyxQelUnserialize, HyxQelContainer&, HyxQelStream&,
                                const HyxQelVersionDefinition*, unsigned long long start) = 0;
  virtual void AfterBeforeClose(HyxQelStep, HyxQelContainer&) = 0;
  // To be called by a host before it closes a document. It keeps the factory's objects in a file when the measure keeps
  // snapshots (HyxWobMeasureGlobal::Snapshots).
  virtual void ClosingHyxPart(HyxGeoFactory*) = 0;

  // The key that a history has for an operator, and for an object. A null argument, and a tag of 0, are fatal.
  static void HyxOGMHistory_GetKey(HyxExtGeoOperator*, HyxOGMHistory::Key&);
  static void HyxOGMHistory_GetKey(HyxGeoFactory*, unsigned tag, HyxOGMHistory::Key&);
  static void HyxOGMHistory_GetKey(HyxIQelUnknown* object, HyxOGMHistory::Key&);
};
