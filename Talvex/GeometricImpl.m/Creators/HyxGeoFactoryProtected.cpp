/*
 * Gives a geometry factory its default answers and argument checks. Some calls test their pointers
 * and forward to a Basic method, while others print a message and return a neutral result, or
 * raise an error. CreateUserGeometry and GetRootContainer share the root container, which
 * InitRootContainer looks up on first need and keeps in _RootContainer together with _Implicit.
 * Mesh creation goes through GetMeshes, which turns a lack of a mesh factory into an error that
 * names the method.
 */
#include "HyxGeoFactoryProtected.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxRootContainerQel.h"
#include "HyxTalvexError.h"
#include "HyxUserGeometry.h"
#include "HyxUserGeometryQel.h"

// True means that the points differ. Both sides are squared, which spares a root: at resolution
// 0.001, points 0.002 apart give 4e-6 against 1e-6, so true. Points exactly one resolution apart
// still count as the same.
bool HyxGeoFactoryProtected::Compare(const HyxMathPoint& a, const HyxMathPoint& b) const {
  const double resolution = GetResolution();
  return a.SquareDistanceTo(b) > resolution * resolution;
}

void* HyxGeoFactoryProtected::NoDefaultImplemention() const {
  HyxGeoObIntError::Raise({HyxGeoObIntError::NotImplemented, "GeoObIntBadGeometry"}, "4818");
}

// The holder is only checked, not recorded, so the count can't tell who holds a reference.
unsigned long HyxGeoFactoryProtected::HyxAddRefFrom(void* holder, bool) {
  if (!holder) HyxQelnull();
  return AddRef();
}

unsigned long HyxGeoFactoryProtected::HyxReleaseFrom(void* holder, bool) {
  if (!holder) HyxQelnull();
  return Release();
}

double HyxGeoFactoryProtected::GetIdenticalPointTolerance() const {
  HyxQelOutput::GetOut() << "HyxGeoFactory::GetIdenticalPointTolerance() should no longer be called. "
                            "You'd rather use HyxGeoFactory::GetResolution(). Thanks."
                         << std::endl;
  return GetResolution();
}

HyxIQelObject* HyxGeoFactoryProtected::FindObjectFromTag(unsigned, unsigned) {
  HyxQelOutput::GetOut() << "HyxGeoFactory::FindObjectFromTag not implemented on this kind of container." << std::endl;
  return nullptr;
}

// Appends one entry for each tag, null included, so that positions in the list match those in
// tags. A count of zero or less leaves the list empty, and tags may then be null.
void HyxGeoFactoryProtected::FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject& objects) {
  objects.RemoveAll();
  if (count > 0 && !tags) HyxQelnull();
  for (int i = 0; i < count; ++i) objects.Append(FindObjectFromTag(tags[i]));
}

const HyxGeometry* HyxGeoFactoryProtected::GetDatum(HyxGeoFactory::HyxDatumId) { RaiseUnavailableMethod("GetDatum"); }

void HyxGeoFactoryProtected::Tass() {
  HyxQelOutput::GetOut() << "HyxGeoFactory::Tass not implemented on this kind of container." << std::endl;
}

HyxSurface* HyxGeoFactoryProtected::CreateSubdivCellSurface(HyxSubdivMesh* mesh, HyxSobFace* face, int option) {
  if (!mesh || !face) HyxQelnull();
  return CreateSubdivCellSurfaceBasic(mesh, face, option);
}

HyxSurface* HyxGeoFactoryProtected::CreateSubdivGridSurface(HyxSubdivMesh* mesh, int first, int second,
                                                            HyxSobFace* const* faces) {
  // Only the array is checked for null, not the faces in it.
  if (!mesh || !faces) HyxQelnull();
  return CreateSubdivGridSurfaceBasic(mesh, first, second, faces);
}

HyxSurface* HyxGeoFactoryProtected::CreateSubdivGridSurface(HyxSubdivMesh* mesh, int first, int second,
                                                            HyxSobFace* const* faces, double third, double fourth) {
  if (!mesh || !faces) HyxQelnull();
  return CreateSubdivGridSurfaceBasic(mesh, first, second, faces, third, fourth);
}

HyxSubdivMesh* HyxGeoFactoryProtected::CreateSubdivMesh(HyxSubdivMeshGeo* geometry) {
  if (!geometry) HyxQelnull();
  return CreateSubdivMeshBasic(geometry);
}

HyxCldSubPolygon* HyxGeoFactoryProtected::CreateCldSubPolygonBasic(const HyxCldPolygon* polygon) {
  return GetMeshes("CreateCldSubPolygon").CreateCldSubPolygon(polygon);
}

HyxUserGeometry* HyxGeoFactoryProtected::CreateUserGeometry(HyxGeometry* geometry) {
  InitRootContainer();
  HyxRootContainerQel& container = HyxRequired(_RootContainer);
  // Tested before the object is allocated, so a closed container leaves nothing to undo.
  if (container.IsClosedAlready()) HyxGeoObInError::Raise("GeoObInClosedFactory", "CreateUserGeometry");

  auto* const object = new HyxUserGeometryQel(&container);
  auto* const interface = static_cast<HyxUserGeometry*>(object->GetInterface());
  object->SetGeometry(geometry);
  object->File(_Implicit ? HyxQelExplicit : HyxQelImplicit);
  return interface;
}

// Looks only until a container is found. If GetImpl() is no root container, both fields stay as
// they are, and GetRootContainer may return null.
void HyxGeoFactoryProtected::InitRootContainer() {
  if (_RootContainer) return;
  const auto* const own = dynamic_cast<HyxRootContainerQel*>(GetImpl());
  if (!own) return;
  // Despite its name, the flag is true when this container is the explicit one. CreateUserGeometry
  // therefore files as HyxQelExplicit when it is set.
  _Implicit = own->IsExplicit();
  _RootContainer = own->GetImplicitContainer();
}

HyxRootContainerQel* HyxGeoFactoryProtected::GetRootContainer(int& isExplicit) const {
  const_cast<HyxGeoFactoryProtected*>(this)->InitRootContainer();   // which fills what is only kept
  isExplicit = _Implicit;
  return _RootContainer;
}

void HyxGeoFactoryProtected::RaiseUnavailableMethod(const char* method) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, method, IsA());
}

HyxGeoMeshFactory& HyxGeoFactoryProtected::GetMeshes(const char* method) {
  HyxGeoMeshFactory* const meshes = GetGeoMeshFactory();
  // Relies on the raise not returning, since meshes is dereferenced next.
  if (!meshes) RaiseUnavailableMethod(method);
  return *meshes;
}
