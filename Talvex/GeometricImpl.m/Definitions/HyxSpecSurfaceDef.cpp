/*
 * Keeps the surface and the link objects of a surface definition. SetLinkObjects puts the cursor
 * before the first link, so NextLinkObjects has to be called, and answer 1, before GetLinkObjects
 * can give an object.
 */
#include "HyxSpecSurfaceDef.h"
#include "HyxQelnull.h"
#include "HyxSurface.h"
#include <algorithm>
#include <new>

HyxSpecSurfaceDef::HyxSpecSurfaceDef(HyxSurface* surface) : _surface(surface) {}
HyxSpecSurfaceDef::HyxSpecSurfaceDef(const HyxSpecSurfaceDef&) = default;
HyxSpecSurfaceDef::~HyxSpecSurfaceDef() = default;

HyxSpecSurfaceDef& HyxSpecSurfaceDef::operator=(const HyxSpecSurfaceDef& other) {
  // Tested before anything changes, so a refusal leaves the definition as it was.
  if (other._links != _links) RefuseIfOwned();
  HyxQelDefSurface::operator=(other);
  _links = other._links;
  _cursor = other._cursor;
  _surface = other._surface;
  return *this;
}

HyxSurface* HyxSpecSurfaceDef::GetSurface() const { return _surface.Get(); }
void HyxSpecSurfaceDef::SetSurface(HyxSurface* surface) { _surface = HyxShared<HyxSurface>(surface); }

int HyxSpecSurfaceDef::NextLinkObjects() {
  // At the last link the cursor stays, so GetLinkObjects goes on giving that one.
  if (_cursor + 1 >= std::ssize(_links)) return 0;
  ++_cursor;
  return 1;
}

HyxGeometry* HyxSpecSurfaceDef::GetLinkObjects() {
  if (_cursor < 0 || !_links[_cursor]) HyxQelnull();
  return _links[_cursor];
}

void HyxSpecSurfaceDef::SetLinkObjects(HyxGeometry* const* objects, int count) {
  if (count < 0) throw std::bad_array_new_length();
  if (count > 0 && !objects) HyxQelnull();
  // Setting the same links in the same order is not refused even for an owned definition, but
  // still sets the cursor back.
  if (!std::equal(objects, objects + count, _links.begin(), _links.end())) RefuseIfOwned();
  _links.assign(objects, objects + count);
  _cursor = -1;
}
