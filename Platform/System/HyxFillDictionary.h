#pragma once
#include "HyxBaseUnknown.h"

// Makes a new adapter or extension tied to the object and adds no reference; null when it can't be made. The object is
// null for a late type. Creators have unmangled names, CreateTIE<Interface><Class>:
//
//   extern "C" HyxBaseUnknown* CreateTIEHyxCurveHyxCurveImpl(HyxBaseUnknown* object) { return new
//   TIEHyxCurveHyxCurveImpl(object); } static HyxFillDictionary entry(HyxCurveImpl::MetaObject(),
//   HyxCurve::MetaObject(), CreateTIEHyxCurveHyxCurveImpl);
typedef HyxBaseUnknown* (*HyxTieCreator)(HyxBaseUnknown* object);

// The dictionary of classes and their interfaces. A static object is one entry, made when its library is loaded; of two
// for one pair the first counts.
class HyxFillDictionary {
public:
  // An extension counts for the class or late type that it extends. Without creator the class derives from the
  // interface itself.
  HyxFillDictionary(HyxMetaClass* implementationOrExtension, HyxMetaClass* interface, HyxTieCreator);

  // That library enters the pair when it is loaded, which a query for the pair brings about. className: the class or
  // late type extended.
  static void DeclareLibrary(const char* interfaceName, const char* className, const char* library);

  // The creator entered for that very class, not for its bases; null when none. An interface answers for its bases too.
  static HyxTieCreator Find(const GUID& classId, const GUID& interfaceId);
};
