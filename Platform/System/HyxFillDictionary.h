#pragma once
#include "HyxBaseUnknown.h"

// Makes a new adapter or extension tied to the object and adds no reference; null when it can't be made. The object is
// null for a late type. Creators have unmangled names, CreateTIE<Interface><Class>:
//
//   extern "C" HyxBaseUnknown* CreateTIEHyxCurveHyxCurveImpl(HyxBaseUnknown* object) {
//     return new TIEHyxCurveHyxCurveImpl(object);
//   }
//   static HyxFillDictionary entry(HyxCurveImpl::MetaObject(), HyxCurve::MetaObject(), CreateTIEHyxCurveHyxCurveImpl);
typedef HyxBaseUnknown* (*HyxTieCreator)(HyxBaseUnknown* object);

// The dictionary of classes and their interfaces. Each static object of this class is one entry, made when its library
// is loaded. Of two entries for the same class and interface the first counts.
class HyxFillDictionary {
public:
  // An extension counts for the class or late type that it extends. A null creator says that the class derives from the
  // interface itself.
  HyxFillDictionary(HyxMetaClass* implementationOrExtension, HyxMetaClass* interface, HyxTieCreator);

  // Says which library enters that interface for the class or late type `className`. A query for the two loads it.
  static void DeclareLibrary(const char* interfaceName, const char* className, const char* library);

  // The creator entered for that very class, not for its bases; null when there is none. The entry of an interface
  // serves for the bases of that interface too.
  static HyxTieCreator Find(const GUID& classId, const GUID& interfaceId);
};
