#pragma once
#include "HyxBridge.h"
#include "HyxGuid.h"
#include <iosfwd>

class HyxBody;
class HyxCldPolygon;
class HyxDlgEditor;
class HyxDlgMultiList;
class HyxDocument;
class HyxGeoFactory;
class HyxIQelObject;
class HyxListPtrHyxBody;
class HyxListPtrHyxDocument;
class HyxQelItfNames;
class HyxSubdivMesh;
class HyxUnicodeString;

// What a library that debugs part documents does for this one. HyxBridge.h tells how to read a row. No such library
// comes with this one. Unless the program has one, every operation does nothing and answers E_FAIL, 0 or null.
// clang-format off
#define HYX_PART_DEBUGGING_SERVICES(operation, byHand)                                                                \
  operation(void,            Dump,                                                                                    \
                             (unsigned, HyxDocument*, HyxDlgMultiList*, std::ostream&, HyxDlgEditor*, int*))          \
  operation(HRESULT,         Update, (HyxDocument*, std::ostream&, unsigned), E_FAIL)                                 \
  operation(HRESULT,         FeatureUpdateSave, (HyxDocument*, std::ostream&, unsigned), E_FAIL)                      \
  operation(HRESULT,         PrepareLightDesignMode, (HyxDocument*), E_FAIL)                                          \
  byHand   (HyxQelItfNames*, DicoFeature, (HyxDocument*, unsigned, HyxGeoFactory*&, short*))                          \
  operation(HRESULT,         GetHyxParts, (HyxListPtrHyxDocument&), E_FAIL)                                           \
  byHand   (HRESULT,         CreateNewPart, (HyxSubdivMesh*, HyxDocument*&))                                          \
  byHand   (HRESULT,         CreateNewPart, (HyxCldPolygon*, HyxDocument*&))                                          \
  byHand   (HRESULT,         CreateNewPart, (HyxListPtrHyxBody&, HyxDocument*&))                                      \
  operation(HRESULT,         MakeAsDatum, (HyxListPtrHyxBody&), E_FAIL)                                               \
  operation(HRESULT,         GetMechanicalPartSolid, (HyxDocument*, HyxBody*&, HyxUnicodeString& name), E_FAIL)       \
  operation(int,             SetAllSharpness, (HyxGeoFactory*, unsigned, unsigned&))
// clang-format on

// The bridge to a library that debugs part documents (HyxQelDynamic::JorDebugPart).
class HyxJorDebugPart {
public:
  HYX_PART_DEBUGGING_SERVICES(HYX_BRIDGE_FORWARDER, HYX_BRIDGE_NOTHING)

  // Answers null, and gives a null factory, if there is no such library.
  static HyxQelItfNames* DicoFeature(HyxDocument*, unsigned, HyxGeoFactory*& factory, short*);

  // Each makes a document with a part of what it is given. The document is null if that fails, and the answer E_FAIL if
  // there is no such library.
  static HRESULT CreateNewPart(HyxSubdivMesh*, HyxDocument*&);
  static HRESULT CreateNewPart(HyxCldPolygon*, HyxDocument*&);
  static HRESULT CreateNewPart(HyxListPtrHyxBody&, HyxDocument*&);

  static short IsAvailable() { return GetDebugOnly() != nullptr; }

  // These three need no such library. They are those of HyxQelFeatureName.h, HyxTopSpecsQuery and
  // HyxQelStreamVersionTools.
  static bool FeatureName(HyxIQelObject*, HyxUnicodeString& name);
  static HRESULT ForceGeoFactoryLoad(HyxDocument*, HyxGeoFactory*&);
  static const char* ShowType(short type);

protected:
  // The service installs itself when it is made, in place of any earlier one.
  HyxJorDebugPart();
  virtual ~HyxJorDebugPart();
  HYX_PART_DEBUGGING_SERVICES(HYX_BRIDGE_VIRTUAL, HYX_BRIDGE_VIRTUAL)

  static HyxJorDebugPart* GetDebugOnly() { return _Debug.Get(); }   // null if there is no such library

private:
  static HyxJorDebugPart* GetQelImplement() { return GetDebugOnly(); }
  template <class Source> static HRESULT CreatePartOf(Source&, HyxDocument*&);

  static HyxBridge<HyxJorDebugPart> _Debug;
};
