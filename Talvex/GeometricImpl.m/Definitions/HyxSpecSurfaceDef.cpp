#include "HyxSpecSurfaceDef.h"
#include "HyxQelnull.h"
#include <new>

int HyxSpecSurfaceDef::NextLinkObjects() {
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
  _links.assign(objects, objects + count);
  _cursor = -1;
}
