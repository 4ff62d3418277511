#pragma once
#include "HyxBaseUnknown.h"
#include "HyxQelClassPool.h"
#include "HyxRing.h"

class HyxGeometry;
class HyxSoftwareConfiguration;
struct HyxMathTransformation;

// Base of geometry that lives for a while outside every factory. The library of part documents derives its classes from
// it and makes the objects; here they are numbered, kept in one ring, and purged once they are out of use. All of this
// is for one thread at a time.
class HyxGeoTemporary : public HyxBaseUnknown {
  HyxDeclareClass(HyxGeoTemporary, HyxBaseUnknown)
  HyxDeclareClassPool(HyxGeoTemporary, 10, hyxqelPoolTEMP)
  // Always answers null: the class can't be made by name.
  static HyxBaseUnknown* CreateItself() { return nullptr; }

  // Has the library of part documents put a geometry, as the transformation shows it, into `result`. It answers that
  // library's status, or E_FAIL and a null `result` without that library. A null configuration or geometry is fatal.
  //
  // The caller releases `result`. Only while the setting NEW_TEMPORARYGEO is 0 does it get no reference of its own.
  static HRESULT Create(HyxSoftwareConfiguration*, HyxBaseUnknown* context, HyxGeometry*, const HyxMathTransformation&,
                        HyxGeoTemporary*& result, unsigned char option);
  static unsigned char NEW_TEMPORARYGEO();

  // Takes all objects that are unused out of the ring, and releases the reference that each has had from its creation.
  // The ones that end meanwhile are passed over.
  static void RemoveAllUnusedGeoTemporary();

  // Both answer the number of the object. The first one of the process has the number 1, and none is given twice.
  unsigned long long GetTempoTag() const { return _TempoTag; }
  unsigned long long GetTemporaryTag() const { return _TempoTag; }

protected:
  HyxGeoTemporary() { Insert(); }
  // A copy has a number and a place in the ring of its own, and an assignment changes neither.
  HyxGeoTemporary(const HyxGeoTemporary& other) : HyxBaseUnknown(other) { Insert(); }
  HyxGeoTemporary& operator=(const HyxGeoTemporary&) { return *this; }
  ~HyxGeoTemporary() override;

  // Whether the next purge may release the object.
  virtual unsigned char IsUnused() = 0;

private:
  void Insert();
  void Remove();

  unsigned long long _TempoTag;
  HyxRingLinks<HyxGeoTemporary> _links;

  static unsigned long long _TempoTagCounter;   // the last number given
  static HyxRing<HyxGeoTemporary, &HyxGeoTemporary::_links> _ChainTemporary;
  static HyxGeoTemporary* _NextInDeletionTemporary;   // where a running purge goes on
};
