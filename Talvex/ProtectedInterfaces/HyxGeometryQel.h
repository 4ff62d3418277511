#pragma once
#include "HyxGeoFactory.h"
#include "HyxQelObject.h"

class HyxCompareContext;
class HyxCompareResult;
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

// The base of every geometric object. A geometry that is defined on another one, its support, subscribes to it: it
// keeps the support in the model, and hears when the support is modified or trimmed.
class HyxGeometryQel : public HyxQelObject {
  HyxDeclareClass(HyxGeometryQel, HyxQelObject)

  // How a geometry holds a support.
  enum HyxSubscription {
    // It takes an internal reference, and a place in the ring of the support's subscribers. A geometry can stand in
    // only one such ring.
    HyxSubscribe = 0,
    // It takes an internal reference, and hears of no change. Any other value means the same.
    HyxReferenceOnly = 1,
  };

  // IsModified and IsTrimmed are no questions: call the first after a change of the definition, and the second after a
  // change of the limits. Both first tell the geometry's subscribers, in the order in which they subscribed, and these
  // tell theirs, along chains of any length. A trimming marks the geometry as changed for the next save only with
  // `mustBeSaved`, and never the subscribers. An incremental save writes them again all the same, since their limits
  // may have followed.
  void IsModified() override;
  virtual void IsTrimmed(unsigned char mustBeSaved);
  // Grows with each change of the geometry, or of what it is defined on.
  virtual unsigned GetChangeCount() const { return _changeCount; }

  // Answers the factory's explicit interface for an explicit geometry, and its implicit one otherwise. It is fatal for
  // a geometry without a container.
  virtual HyxGeoFactory* GetFactory() const;
  // These three answer the factory's values (HyxGeoFactory.h), and are fatal for a geometry without a container.
  virtual double GetResolution(HyxResolutionType = HyxResolutionC0) const;
  virtual double GetInfinite() const;
  virtual double GetModelSize() const;

  // Moves the geometry in place. One that can't be, since others are defined on it or its kind has no such image,
  // raises HyxTalvexInternalError::InvalidMethodCall, and nothing has changed then.
  virtual void ApplyTransformation(const HyxMathTransformation&);
  virtual void GetBoundingBox(HyxMathBox&) const = 0;

  // Unless a class does better, boxes along the axes and oriented boxes are made from the bounding box, and clouds are
  // not available. A geometry whose interface leads to another object gives the answers of that object.
  virtual int GetAdvancedBoundingBox(HyxMathAdvancedBox&) const;
  unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const override;

  // Finds out whether this geometry and the other one, which may be of another factory, are the same, or one is a part
  // of the other. The context says what counts, and the result what is accepted; the answer tells whether the outcome
  // is (HyxCompareResult.h). For a geometry that is null or removed the outcome is HyxCompareInvalidInput. A class that
  // doesn't override this can't compare two different geometries, and gives HyxCompareUnavailable for them.
  virtual bool CompareGeometry(const HyxGeometry* other, HyxCompareContext&, HyxCompareResult&) const;

  // Checks of input: HyxGeometryQel_Check.cpp
  //
  // A check with the parameter `throwIt` answers null when all is well, and a NaN always fails. When `throwIt` is 0 it
  // answers the error, which the caller must release; otherwise it raises the error.

  // Wants 0 <= start <= 2 pi and start < end <= start + 2 pi, but for rounding. The error is
  // HyxTalvexInputError::InvalidInputValueBeetweenR.
  static HyxError* CheckAngles(double start, double end, short throwIt);
  // Wants continuity of that order at all inner knots. The error is the HyxGeoObIntError "GeoObIntShouldBeA".
  virtual HyxError* CheckContinuity(const HyxKnotVector&, int order, short throwIt) const;
  // Wants a length of at least the resolution. The error is the HyxGeoObInError "GeoObInInvalidInputValueGreaterThan".
  HyxError* CheckCurveLength(double length, short throwIt) const;
  // Wants no coordinate beyond the model size plus the infinite value. The error is
  // HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox.
  HyxError* CheckPoint(const HyxMathPoint&, short throwIt) const;

  // Both forms give the number of points of an evaluation into tables. `request` is a sum of 1 for points, 2 for first
  // and 4 for second derivatives. The first table that it asks for gives the size, and is fatal when it is null; a grid
  // has two columns for each point's first derivatives, and three for its second ones. A request that includes 8 raises
  // HyxTalvexInputError::InvalidInputValueBeetweenI, and a size of 1 HyxTalvexInputError::InvalidInputValueLargerThanI.
  static int CheckEvalPointsCount(int request, const HyxMathSetOfPoints*, const HyxMathSetOfVectors* first,
                                  const HyxMathSetOfVectors* second);
  static void CheckEvalPointsCount(int request, const HyxMathGridOfPoints*, const HyxMathGridOfVectors* first,
                                   const HyxMathGridOfVectors* second, int& rows, int& columns);
  // Raises HyxTalvexInputError::InvalidInputObjectIsEmpty for empty limits.
  static void CheckLimits(const HyxCrvLimits&);
  // Raises HyxTalvexInputError::InvalidInputValueBeetweenI for an arc whose number is not between `first` and `last`.
  [[noreturn]] static void ThrowErrorOnArcNumber(int first, int last);

  // The ring of subscribers.

  // Answers null when nothing subscribes to this geometry.
  HyxGeometryQel* GetFirstSubscriber() const {
    return reinterpret_cast<HyxGeometryQel*>(_firstSubscriber & ~SpareBits);
  }
  void SetFirstSubscriber(HyxGeometryQel* first) {
    _firstSubscriber = (reinterpret_cast<std::uintptr_t>(first) & ~SpareBits) | (_firstSubscriber & SpareBits);
  }
  // A class that subscribes overrides these four to store its two links, which are null outside a ring. Here they raise
  // HyxTalvexInternalError::InvalidMethodCall.
  virtual void NextSubscriber(HyxGeometryQel*);
  virtual HyxGeometryQel* NextSubscriber() const;
  virtual void PreviousSubscriber(HyxGeometryQel*);
  virtual HyxGeometryQel* PreviousSubscriber() const;

  // The ring of the geometries that retain their equations. There is one for the process, and no lock guards it.

  // Makes this geometry the last one of the ring, whether it stood there before or not.
  void AddRetainingEquationObject();
  // A geometry that stands in the ring must call this before it ends.
  void RemoveRetainingEquationObject();
  // When the ring is empty, `candidate` becomes its first geometry. It may be null.
  static HyxGeometryQel* GetFirstRetainingEquationObject(HyxGeometryQel* candidate);
  // A class that takes part overrides these four to store its two links, and answers the geometry itself for a link
  // that is null. Any other class is never entered in the ring.
  virtual void NextRetainingEquationObject(HyxGeometryQel*) {}
  virtual HyxGeometryQel* NextRetainingEquationObject() const { return nullptr; }
  virtual void PreviousRetainingEquationObject(HyxGeometryQel*) {}
  virtual HyxGeometryQel* PreviousRetainingEquationObject() const { return nullptr; }

  // Three flags that derived classes use as they like. The value 1 sets a flag, and any other value clears it.
  unsigned char GetQelViciousONE() const { return GetSpareBit(0); }
  unsigned char GetQelViciousTWO() const { return GetSpareBit(1); }
  unsigned char GetQelViciousTHREE() const { return GetSpareBit(2); }
  void SetQelViciousONE(unsigned char value) { SetSpareBit(0, value); }
  void SetQelViciousTWO(unsigned char value) { SetSpareBit(1, value); }
  void SetQelViciousTHREE(unsigned char value) { SetSpareBit(2, value); }

protected:
  HyxGeometryQel() = default;

  // Tells GetChangeCount of a change. IsModified and IsTrimmed do so, and an override of them must.
  void CountChange() { ++_changeCount; }

  // Moves from one support to another; either may be null. The old support may go when this was its last reference
  // (ReleaseReference). A new support that is removed raises HyxGeoObInError, and one of another factory
  // HyxTalvexInputError::ObjectCannotBeReferredTo; nothing has changed then.
  void SubscribeTo(const HyxGeometry* newSupport, const HyxGeometry* oldSupport, HyxSubscription);

  // These help UnStream: each subscribes to a link that was read, which may be null, and stores it in `member`. A link
  // of the wrong type raises HyxGeoObInError where a curve or a surface is due, and is fatal elsewhere.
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
  // Answers the other object that this geometry's interface leads to, or null when it leads to this one.
  const HyxGeometryQel* GetGeometryStoodFor() const;

  std::uintptr_t _firstSubscriber = 0;   // an address, with the three flags in its low bits
  unsigned _changeCount = 0;
};
