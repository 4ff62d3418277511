#pragma once
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelStreamControl.h"
#include <memory>

class HyxExtQelReplay;
class HyxGeoFactory;
class HyxIQelUnknown;
class HyxQelIndexTable;
class HyxQelOutput;
class HyxQelStream;

// Numbers the geometries that a record refers to, so that the data of an operator can name them by small integers. The
// geometries may come from several factories, and the factories themselves can be numbered too. The index travels in
// the record:
//
//   index->InsertGeometryAndGetIndex(curve, number);               // 1 for the first geometry
//   stream.WriteULong(number);
//   index->SaveIndexesIntoBuffer(version, control, replay);
//   stream.WriteULong(index->GetBufferLength());
//   index->WriteBufferIntoStream(stream);
//
// The reader makes an empty index, and gets the geometries in factories of their own. While its stream looks objects up
// in a factory that is there (SetDifferedRead), that one stands for the factory of the first geometry.
//
//   index->AllocatedAndReadBufferFromStream(replay, length, stream, version, control);
//   index->LoadIndexesFromBuffer();
//   index->FromIndexToGeometry(number, curve);
//
// Operations with an HRESULT answer S_OK or E_FAIL. Where damaged data is the cause, HyxQelExplicitErrorLoad tells what
// is wrong with it.
class HyxQelIndex : public HyxBaseUnknown {
  HyxDeclareClass(HyxQelIndex, HyxBaseUnknown)
  HyxDeclareClassPool(HyxQelIndex, 10, hyxqelPoolTEMP)

  HyxQelIndex();
  ~HyxQelIndex() override;

  // Answers the number of a geometry or a factory, which has the same one at each call. Null fails, and so does what
  // lies in no factory; the number is 0 then.
  HRESULT InsertGeometryAndGetIndex(HyxIQelUnknown* geometry, unsigned& index);
  // Fails with a null geometry for a number that was never given, and for a geometry that has been removed.
  HRESULT FromIndexToGeometry(unsigned index, HyxIQelUnknown*& geometry) const;

  // Puts the index into a new buffer, with the geometries and all that they depend on. Their factories stay as they
  // are. A geometry that has been removed leaves a number without one. It fails for an index in which nothing was ever
  // inserted, and when one of the factories is closed. The replay may be null.
  HRESULT SaveIndexesIntoBuffer(int version, const HyxQelStreamControl&, HyxExtQelReplay*);
  // Answers the number of bytes in the buffer; 0 without one.
  unsigned GetBufferLength() const;
  // Fails unless the buffer was saved.
  HRESULT WriteBufferIntoStream(HyxQelStream&) const;

  // Reads a buffer of that length. It brings its own version and control, so those given have no effect. The replay may
  // be null, and must outlive the buffer.
  HRESULT AllocatedAndReadBufferFromStream(HyxExtQelReplay*, unsigned length, HyxQelStream&, int version,
                                           const HyxQelStreamControl&);
  // Replaces the contents of the index by what was read. The replay closes the new factories; without one, the caller
  // does. A damaged buffer fails, leaves the index as it was, and no factory behind.
  HRESULT LoadIndexesFromBuffer();
  // Lists what was read, without loading it.
  HRESULT DumpIndexesFromBuffer(HyxQelOutput&) const;

  // Does nothing, and always answers E_FAIL: the replay closes the factories that a load has attached to it.
  HRESULT CloseFactories() { return E_FAIL; }

private:
  bool HasReadBuffer() const;

  std::unique_ptr<HyxQelIndexTable> _table;   // null until something is inserted or loaded
  std::unique_ptr<HyxQelStream> _buffer;      // its type tells whether it was saved or read
  HyxGeoFactory* _bound = nullptr;            // the factory that the stream of a read buffer looked objects up in
};
