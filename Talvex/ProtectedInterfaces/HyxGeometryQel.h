#pragma once
#include "HyxGeoFactory.h"
#include "HyxQelObject.h"

class HyxCrvLimits;
class HyxCurve;
class HyxError;
class HyxKnotVector;
class HyxMathGridOfPoints;
class HyxMathGridOfVectors;
class HyxMathSetOfPoints;
class HyxMathSetOfVectors;
class HyxSetOfPoints;
class HyxSubdivMesh;
class HyxSubdivMeshGeo;
class HyxSurface;

// Base of every geometric object. A geometry that is defined on another one, its support, subscribes to it: it keeps
// the support alive, and hears when that is modified or trimmed.
class HyxGeometryQel : public HyxQelObject {
  HyxDeclareClass(HyxGeometryQel, HyxQelObject)

  enum HyxSubscription {
    // a reference, and a place in the ring of the support's subscribers; a geometry has one such place
    HyxSubscribe = 0,
    HyxReferenceOnly = 1,   // as is any other value
  };

  // Both tell its subscribers first, in the order in which they subscribed, and those theirs. Chains may have any
  // length.
  void IsModified() override;
  // its limits have changed; the subscribers' notices don't count for the next save
  virtual void IsTrimmed(unsigned char mustBeSaved);

  // Of its container; all are fatal without one.
  virtual HyxGeoFactory* GetFactory() const;   // the explicit one for an explicit geometry
  virtual double GetResolution(HyxResolutionType = HyxResolutionC0) const;
  virtual double GetInfinite() const;
  virtual double GetModelSize() const;

  virtual void ApplyTransformation(const HyxMathTransformation&);   // internal error 0x20001
  virtual void GetBoundingBox(HyxMathBox&) const = 0;

  // Boxes along the axes and oriented ones are made of the bounding box; -1 and 0 for the other types. A geometry whose
  // interface leads to another one answers as that does.
  virtual int GetAdvancedBoundingBox(HyxMathAdvancedBox&) const;
  unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const override;

  // Checks of input, which a NaN fails. Null when all is well; with throwIt 0 the error is handed to the caller, else
  // it is raised. 0x20009 unless 0 <= start <= 2 pi and start < end <= start + 2 pi
  static HyxError* CheckAngles(double start, double end, short throwIt);
  // at its inner knots: "GeoObIntShouldBeA"
  virtual HyxError* CheckContinuity(const HyxKnotVector&, int order, short throwIt) const;
  // below the resolution: "GeoObInInvalidInputValueGreaterThan"
  HyxError* CheckCurveLength(double, short throwIt) const;
  // 0x2000D for a coordinate beyond the model size plus the infinite value
  HyxError* CheckPoint(const HyxMathPoint&, short throwIt) const;

  // The size of an evaluation, from the first table that the request asks for: 1 points, 2 first and 4 second
  // derivatives. That table must be there. Input errors: 0x20006 for the request 8, 0x20005 for a size of 1.
  static int CheckEvalPointsCount(int request, const HyxMathSetOfPoints*, const HyxMathSetOfVectors* first,
                                  const HyxMathSetOfVectors* second);
  static void CheckEvalPointsCount(int request, const HyxMathGridOfPoints*, const HyxMathGridOfVectors* first,
                                   const HyxMathGridOfVectors* second, int& rows, int& columns);
  static void CheckLimits(const HyxCrvLimits&);                          // input error 0x2000F for empty ones
  [[noreturn]] static void ThrowErrorOnArcNumber(int first, int last);   // input error 0x20006

  // The ring of subscribers. A class that subscribes stores its two links, null outside a ring; here all four raise
  // internal error 0x20008. null when none
  HyxGeometryQel* GetFirstSubscriber() const {
    return reinterpret_cast<HyxGeometryQel*>(_firstSubscriber & ~SpareBits);
  }
  void SetFirstSubscriber(HyxGeometryQel* first) {
    _firstSubscriber = (reinterpret_cast<std::uintptr_t>(first) & ~SpareBits) | (_firstSubscriber & SpareBits);
  }
  virtual void NextSubscriber(HyxGeometryQel*);
  virtual HyxGeometryQel* NextSubscriber() const;
  virtual void PreviousSubscriber(HyxGeometryQel*);
  virtual HyxGeometryQel* PreviousSubscriber() const;

  // The ring of the geometries that retain their equations, one for the process and not locked. A class that takes part
  // stores two links, and answers the geometry itself for one that is null.
  void AddRetainingEquationObject();      // as the last one, wherever it stood
  void RemoveRetainingEquationObject();   // before it ends, at the latest
  // which becomes the first when there is none
  static HyxGeometryQel* GetFirstRetainingEquationObject(HyxGeometryQel* candidate);
  virtual void NextRetainingEquationObject(HyxGeometryQel*) {}
  virtual HyxGeometryQel* NextRetainingEquationObject() const { return nullptr; }
  virtual void PreviousRetainingEquationObject(HyxGeometryQel*) {}
  virtual HyxGeometryQel* PreviousRetainingEquationObject() const { return nullptr; }

  // Three flags that derived classes use as they like. Only 1 sets one.
  unsigned char GetQelViciousONE() const { return GetSpareBit(0); }
  unsigned char GetQelViciousTWO() const { return GetSpareBit(1); }
  unsigned char GetQelViciousTHREE() const { return GetSpareBit(2); }
  void SetQelViciousONE(unsigned char value) { SetSpareBit(0, value); }
  void SetQelViciousTWO(unsigned char value) { SetSpareBit(1, value); }
  void SetQelViciousTHREE(unsigned char value) { SetSpareBit(2, value); }

protected:
  HyxGeometryQel() = default;

  // Moves from one support to another; either may be null. The old one may go with its reference (ReleaseReference). A
  // new one that is removed or of another factory raises, and nothing has changed.
  void SubscribeTo(const HyxGeometry* newSupport, const HyxGeometry* oldSupport, HyxSubscription);

  // For UnStream: subscribes to a link that was read, which may be null, and stores it. One of another type than the
  // member raises.
  void UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxCurve*& member, HyxSubscription, const char* name);
  void UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxSurface*& member, HyxSubscription, const char* name);
  void UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxSetOfPoints*& member, HyxSubscription, const char* name);
  void UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxSubdivMesh*& member, HyxSubscription, const char* name);
  void UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxSubdivMeshGeo*& member, HyxSubscription, const char* name);

private:
  static constexpr std::uintptr_t SpareBits = 7;

  unsigned char GetSpareBit(int bit) const { return _firstSubscriber >> bit & 1; }
  void SetSpareBit(int bit, unsigned char value) {
    _firstSubscriber = (_firstSubscriber & ~(std::uintptr_t(1) << bit)) | std::uintptr_t(value == 1) << bit;
  }

  void AddSubscriber(HyxGeometryQel&);
  void RemoveSubscriber(HyxGeometryQel&);
  template <class T> void RestoreSupport(HyxIQelObject* link, T*& member, HyxSubscription);
  const HyxGeometryQel* GetGeometryStoodFor() const;   // null when its interface leads to itself

  std::uintptr_t _firstSubscriber = 0;   // an address, with the three flags in its low bits
};
