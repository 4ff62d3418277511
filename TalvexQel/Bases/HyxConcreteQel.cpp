#include "HyxConcreteQel.h"
#include "HyxGeometrySubdType.h"
#include "HyxGuards.h"
#include "HyxInputChecks.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelContainer.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelValidObject.h"
#include "HyxString.h"
#include "HyxSupportQel.h"
#include "HyxTalvexError.h"
#include "HyxVd_FREEZE.h"
#include <algorithm>
#include <limits>

void HyxConcreteQel::File(HyxQelMode mode) {
  _Container->Add(this, 1);
  if (mode == HyxQelExplicit) SetExplicit();   // which tells the subscribers
  else IsCreated();
}

int HyxConcreteQel::IsATypeOf(unsigned type) const { return HyxGeometrySubdType(GetVolatileType(), type); }

void HyxConcreteQel::GetLinksQel(HyxListPtrHyxIQelObject& links, HyxQelLinkType type, HyxRawCollint* flags, HyxListValHyxString* names) {
  constexpr int mustFollow = 1;
  HyxGeometryQel::GetLinksQel(links, type, flags, names);   // empties the three
  for (const Link& link : Links()) {
    if (!link.support) continue;
    links.Append(link.support);
    if (flags) flags->Append(mustFollow);
    if (names) names->Append("Support");
  }
}

void HyxConcreteQel::Clear() {
  for (Link& link : Links()) SetLink(link, nullptr);
  HyxGeometryQel::Clear();
}

void HyxConcreteQel::UnLockEquation(void*) {
  if (_lockCount == 0) HyxVdEquationError(this, "UnLockEquation", __FILE__, __LINE__);
  --_lockCount;
}

unsigned char HyxConcreteQel::IsLocked(int* count) {
  if (count) *count = _lockCount;
  return _lockCount > 0;
}

void HyxConcreteQel::Stream(HyxQelStream& stream) {
  HyxQelStreamImpl& writer = stream.GetQelImpl();
  const std::span<Link> links = Links();
  writer.WriteLinkedObjectsCount(this, links.size());
  for (const Link& link : links) writer.WriteObject(this, link.support);
  WriteValues(stream);
}

void HyxConcreteQel::UnStream(HyxQelStream& stream, HyxListPtrHyxIQelObject& supports) {
  const auto fits = [](const Link& link, const HyxIQelObject* support) { return support && support->IsATypeOf(link.type); };
  if (!std::ranges::equal(Links(), supports, fits)) RaiseCorrupted();
  int position = 0;
  for (Link& link : Links()) SetLink(link, static_cast<HyxGeometry*>(supports[++position]));
  ReadValues(stream);
}

void HyxConcreteQel::Dump(HyxQelOutput& output) {
  for (const Link& link : Links())
    if (link.support) HyxDumpValue(output, "Support", link.support->GetPersistentTag());

  const int precision = output.precision(std::numeric_limits<double>::max_digits10);
  const HyxAtScopeEnd restore([&] { output.precision(precision); });
  DumpValues(output);
  DumpLimits(output);
}

void HyxConcreteQel::SetLink(Link& link, HyxGeometry* support) {
  if (support == link.support) return;
  const bool mayNeedStandIn = link.subscription == HyxSubscribe && (link.support || _nextSubscriber);   // else its own place is free
  if (!mayNeedStandIn || !HyxSupportQel::Move(*this, link.support, support)) SubscribeTo(support, link.support, link.subscription);
  link.support = support;
}

void HyxConcreteQel::SetLinks(std::span<const HyxGeometry* const> supports) {
  const std::span<Link> links = Links();
  for (size_t i = 0; i < supports.size(); ++i) SetLink(links[i], const_cast<HyxGeometry*>(supports[i]));
}

void HyxConcreteQel::WriteValues(HyxQelStream&) const { HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Stream", IsA()); }
void HyxConcreteQel::ReadValues(HyxQelStream&) { HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "UnStream", IsA()); }

void HyxConcreteQel::RaiseCorrupted(const char* file, int line) {
  HyxTalvexInternalError::Raise({HyxTalvexInternalError::CorruptedContainer, nullptr, file, line});
}

void HyxConcreteQel::CheckSupport(const char* what, const HyxGeometry* support) const {
  HyxQelValidObject(const_cast<HyxGeometry*>(&HyxCheckPointer(what, support)));
  HyxQelObject* const object = GetImplQel(support);
  HyxListPtrHyxIQelObject below;
  if (GetTrueUseCount() > 0) object->GetLinks(below, HyxQelAllLinks);   // else nothing is defined on this one
  if (object == this || below.Locate(GetEmbeddedInterface())) HyxTalvexInputError::Raise(HyxTalvexInputError::ObjectCannotBeReferredTo);
}

void HyxConcreteQel::CheckModifiable(const char* method) {
  HyxQelValidObjectKbQel(this);
  if (!IsModifiable()) HyxVd_FREEZE::Error(this, method, 1, 0);
}

void HyxConcreteQel::RaiseWithoutSupport() const { HyxQelValidObject_RemovedObject(GetEmbeddedInterface()); }
