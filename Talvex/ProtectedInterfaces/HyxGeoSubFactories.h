#pragma once
#include "HyxBaseUnknown.h"
#include "HyxGeometricType.h"

class HyxGeoFactoryProtected;
class HyxIQelContainer;
class HyxQelContainer;
class HyxQelStream;

// What two optional libraries add to a factory: polyhedral geometry, and the surfaces of scalar fields. Each has a
// factory of its own for them. The operations of these factories are those libraries' own.
//
// A sub-factory belongs to the factory that it is asked of: don't release it. The explicit and the implicit factory of
// a model each have their own.

class HyxGeoPolyFactory : public HyxBaseUnknown {
public:
  // Answers the sub-factory of this factory, which may be null. Without `create` the answer is null until somebody has
  // asked for it with `create`, and it is always null without the library.
  static HyxGeoPolyFactory* GetPolyFactory(HyxGeoFactory*, bool create);
  // Answers the sub-factory that the container has already, or else the one of its explicit factory. It is null when
  // neither has one, and for a container that is null or no factory. `fromExplicit`, which may be null, tells whether
  // the explicit factory has answered; if that is the container itself, it becomes true in any case.
  static HyxGeoPolyFactory* RetrieveGeoPolyFactoryFromContainer(HyxIQelContainer*, bool* fromExplicit);
};

// The two operations are those of HyxGeoPolyFactory, for the surfaces of scalar fields.
class HyxGeoImplicitFactory : public HyxBaseUnknown {
public:
  static HyxGeoImplicitFactory* GetImplicitFactory(HyxGeoFactory*, bool create);
  static HyxGeoImplicitFactory* RetrieveGeoImplicitFactoryFromContainer(HyxIQelContainer*, bool* fromExplicit);
};

// The type of all polyhedral geometry (see HyxGeometricType.h).
inline constexpr unsigned HyxPolyhedralGeometryType = 0x9000002;

// Writes the data that polyhedral geometries share, in front of the objects of a saved factory.
class HyxGeoPolyObjectsStreamManager : public HyxBaseUnknown {
public:
  // Is called for each polyhedral geometry that the save has chosen.
  virtual void AddPolyGeometry(HyxGeometry*) = 0;
  // Is called once all of them are known.
  virtual void StreamPolyObjects() = 0;
};

// Reads what a HyxGeoPolyObjectsStreamManager has written.
class HyxGeoPolyObjectsUnstreamManager : public HyxBaseUnknown {
public:
  virtual void UnstreamPolyObjects() = 0;
};

// Each of these has the library create what its name says, and answers it with one reference, the caller's. Without
// that library the answer is null, and the next call looks for the library again.
HyxGeoPolyFactory* HyxCreateGeoPolyFactory(HyxGeoFactoryProtected&, HyxQelContainer&);
HyxGeoImplicitFactory* HyxCreateGeoImplicitFactory(HyxGeoFactoryProtected&, HyxQelContainer&);
HyxGeoPolyObjectsStreamManager* HyxCreateGeoPolyObjectsStreamManager(HyxQelStream&);
HyxGeoPolyObjectsUnstreamManager* HyxCreateGeoPolyObjectsUnstreamManager(HyxQelStream&);
