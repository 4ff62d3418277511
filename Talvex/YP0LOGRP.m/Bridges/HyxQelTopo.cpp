/*
 * Passes topology work to an implementation that is reached through the _Topology bridge and may
 * be absent. Functions such as StreamLyingOnData fetch it and call its Do counterpart, or else do
 * nothing or give a neutral answer. The streaming functions also open a HyxDumpComment first,
 * whether or not there is an implementation. The HyxMathFunctionGeneral functions and GetBestPoint
 * don't ask for the implementation and forward elsewhere.
 */
#include "HyxQelTopo.h"
#include "HyxMathFunctionGeneral.h"
#include "HyxQelDebug.h"
#include "HyxQelStreamImpl.h"

constinit HyxBridge<HyxQelTopo> HyxQelTopo::_Topology([] {
  // An implementation that has installed itself meanwhile is kept, and nothing is loaded.
  return _Topology.GetInstalled() ? nullptr : HyxQelDynamic::Load(HyxQelDynamic::QelTopo);
});

void HyxQelTopo::BetweenStreamAndMemory(HyxQelContainer* container, HyxQelObject* object, HyxQelStream& stream,
                                        HyxQelEventType event) {
  HyxQelTopo* const topology = GetQelImplement();
  // Without a container there is nothing to do, even with an implementation.
  if (topology && container) topology->DoBetweenStreamAndMemory(container, object, stream, event);
}

short HyxQelTopo::IsOutsideAnySubdSession() {
  // Asks for an installed implementation and not for GetQelImplement, so a mere question doesn't
  // load the library. With nothing installed the answer is 1.
  HyxQelTopo* const topology = _Topology.GetInstalled();
  return topology ? topology->DoIsOutsideAnySubdSession() : 1;
}

HyxQelSharpnessData* HyxQelTopo::GetStaticSharpnessData(HyxCell* cell, int& first, int& second, HyxQelOutput* output) {
  // Both are set before the lookup, so the caller reads 0 and not stale values when there is no
  // implementation.
  first = 0;
  second = 0;
  HyxQelTopo* const topology = GetQelImplement();
  return topology ? topology->DoGetStaticSharpnessData(cell, first, second, output) : nullptr;
}

void HyxQelTopo::StreamLyingOnData(HyxRootContainerQel* container, HyxQelObjectHashTable* objects,
                                   HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxQelTopo::StreamLyingOnData", HyxDumpComment::NotInXml);
  if (HyxQelTopo* const topology = GetQelImplement()) topology->DoStreamLyingOnData(container, objects, stream);
}

void HyxQelTopo::UnStreamLyingOnData(HyxRootContainerQel* container, HyxQelObjectHashTable* objects,
                                     HyxQelStream& stream, unsigned count, unsigned char isLight) {
  const HyxDumpComment scope(stream, "HyxQelTopo::UnStreamLyingOnData");
  if (HyxQelTopo* const topology = GetQelImplement())
    topology->DoUnStreamLyingOnData(container, objects, stream, count, isLight);
}

void HyxQelTopo::StreamSharpnessData(HyxRootContainerQel* container, HyxQelObjectHashTable* objects,
                                     HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxQelTopo::StreamSharpnessData", HyxDumpComment::NotInXml);
  if (HyxQelTopo* const topology = GetQelImplement()) topology->DoStreamSharpnessData(container, objects, stream);
}

void HyxQelTopo::UnStreamSharpnessData(HyxRootContainerQel* container, HyxQelObjectHashTable* objects,
                                       HyxQelHashTable** loaded, HyxQelStream& stream, unsigned count,
                                       unsigned char isLight) {
  const HyxDumpComment scope(stream, "HyxQelTopo::UnStreamSharpnessData");
  if (HyxQelTopo* const topology = GetQelImplement())
    topology->DoUnStreamSharpnessData(container, objects, loaded, stream, count, isLight);
}

void HyxQelTopo::HyxMathFunctionGeneral_Stream(HyxMathStream& stream, HyxMathFunctionGeneral* function,
                                               const char* label) {
  HyxMathFunctionGeneral::Stream(stream, function, label);
}

void HyxQelTopo::HyxMathFunctionGeneral_UnStream(HyxMathStream& stream, HyxMathFunctionX*& function,
                                                 const HyxTolerance& tolerance, const char* label) {
  HyxMathFunctionGeneral::UnStream(stream, function, tolerance, label);
}

void HyxQelTopo::HyxMathFunctionGeneral_UnStream(HyxMathStream& stream, HyxMathFunctionXY*& function,
                                                 const HyxTolerance& tolerance, const char* label) {
  HyxMathFunctionGeneral::UnStream(stream, function, tolerance, label);
}

HyxPoint* HyxQelTopo::GetBestPoint(HyxMacroPoint* point) { return HyxQelDebug::GetBestPoint(point); }

int HyxQelTopo::TopologyIsNeeded() {
  // Read before GetQelImplement, whose lookup would change the flag. With an implementation the
  // answer is 1 if nobody had looked it up yet and 0 after that; -1 means that there is none.
  const bool firstNeed = !_Topology.WasLookedUp();
  return GetQelImplement() ? firstNeed : -1;
}

HyxQelTopo::HyxQelTopo() { _Topology.Install(this); }
HyxQelTopo::~HyxQelTopo() { _Topology.Withdraw(this); }
