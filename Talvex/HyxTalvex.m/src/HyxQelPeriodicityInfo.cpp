#include "HyxQelPeriodicityInfo.h"
#include "HyxCurve.h"
#include "HyxQelDebug.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxSurface.h"
#include <algorithm>

namespace {

constexpr HyxGeometricType markedTypes[] = {HyxNurbsSurfaceType, HyxPSplineType, HyxSplineCurveType, HyxPNurbsType,
                                            HyxNurbsCurveType};

bool IsSurface(const HyxGeometry* geometry) { return geometry && geometry->IsATypeOf(HyxSurfaceType); }
bool IsCurve(const HyxGeometry* geometry) { return geometry && geometry->IsATypeOf(HyxCurveType); }

constexpr short notSpecifiedInStream = -2;   // any other mark is stored as its continuity

// The mark of a curve, or that of a surface in one direction. Other geometry gives the default mark.
HyxQelPeriodicityInfo MarkOf(const HyxGeometry* geometry, bool inU = true) {
  HyxQelPeriodicityInfo info;
  if (IsSurface(geometry)) HyxQelPeriodicityManager::GetInfo(static_cast<const HyxSurface*>(geometry), inU, info);
  else if (IsCurve(geometry)) HyxQelPeriodicityManager::GetInfo(static_cast<const HyxCurve*>(geometry), info);
  return info;
}

}

void HyxQelPeriodicityInfo::Stream(HyxQelStream& stream) const {
  if (_kind != NotSpecified && _kind != Numerically) HyxQelnull();
  stream.WriteShort(_kind == NotSpecified ? notSpecifiedInStream : _continuity);
}

void HyxQelPeriodicityInfo::UnStream(HyxQelStream& stream) {
  short value;
  stream.ReadShort(value);
  if (value < notSpecifiedInStream) stream.GetQelImpl().InvalidValue("periodicity mark");
  *this = {value == notSpecifiedInStream ? NotSpecified : Numerically, value};
}

void HyxQelPeriodicityInfo::Dump(HyxQelOutput& output) const {
  if (_kind == NotSpecified) output << " Info=NotSpecified ";
  else if (_kind == Numerically) output << " Info=Numerically ";
  else output << " Info=??? ";
  output << " Continuity=";
  if (_continuity == UndefinedContinuity) output << "Undefined ";
  else if (_continuity <= 2) output << "C" << _continuity << " ";
  else output << _continuity;
}

bool HyxQelPeriodicityManager::GetInfo(const HyxCurve* curve, HyxQelPeriodicityInfo& info) {
  info = {};
  return curve && HyxQelDebug::HyxQelPeriodicityManager_GetInfo(const_cast<HyxCurve*>(curve), info);
}

bool HyxQelPeriodicityManager::GetInfo(const HyxSurface* surface, bool inU, HyxQelPeriodicityInfo& info) {
  info = {};
  return surface && HyxQelDebug::HyxQelPeriodicityManager_GetInfo(const_cast<HyxSurface*>(surface), inU, info);
}

void HyxQelPeriodicityManager::SetInfo(HyxCurve* curve, const HyxQelPeriodicityInfo& info) {
  HyxQelPeriodicityInfo copy = info;
  if (IsSetPeriodicityEnabled(curve)) HyxQelDebug::HyxQelPeriodicityManager_SetInfo(curve, copy);
}

void HyxQelPeriodicityManager::SetInfo(HyxSurface* surface, bool inU, const HyxQelPeriodicityInfo& info) {
  HyxQelPeriodicityInfo copy = info;
  if (IsSetPeriodicityEnabled(surface)) HyxQelDebug::HyxQelPeriodicityManager_SetInfo(surface, inU, copy);
}

void HyxQelPeriodicityManager::ResetInfo(HyxGeometry* geometry) {
  if (IsSurface(geometry)) {
    for (const bool inU : {true, false}) SetInfo(static_cast<HyxSurface*>(geometry), inU, {});
  } else if (IsCurve(geometry)) {
    SetInfo(static_cast<HyxCurve*>(geometry), {});
  }
}

bool HyxQelPeriodicityManager::HasInfo(const HyxGeometry* geometry) {
  return MarkOf(geometry).IsSpecified() || (IsSurface(geometry) && MarkOf(geometry, false).IsSpecified());
}

bool HyxQelPeriodicityManager::IsSetPeriodicityEnabled(const HyxGeometry* geometry) {
  return geometry && geometry->IsQelKb() &&
         std::ranges::any_of(markedTypes, [&](HyxGeometricType type) { return geometry->IsATypeOf(type); });
}

void HyxQelPeriodicityManager::Dump(const HyxGeometry* geometry, HyxQelOutput& output) {
  if (!HasInfo(geometry)) return;
  const auto dumpLine = [&](const char* title, bool inU) {
    output << title;
    MarkOf(geometry, inU).Dump(output);
    output << "\n";
  };
  if (IsSurface(geometry)) {
    dumpLine(" IsQelPeriodicManaged \n  Periodic U :  ", true);
    dumpLine("  Periodic V :  ", false);
  } else {
    dumpLine(" IsQelPeriodicManaged : \n", true);
  }
}
