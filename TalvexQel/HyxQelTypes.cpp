#include "HyxQelTypes.h"
#include "HyxConicQel.h"
#include "HyxHelixQel.h"
#include "HyxLineQel.h"
#include "HyxPlaneQel.h"
#include "HyxPointQel.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootContainerQel.h"

namespace {

constexpr short rootContainerType = 1;

void RegisterRootContainer(HyxQelVersionDefinition& oldest) {
  oldest.RegisterConstructor(rootContainerType, [](HyxQelContainer* container) -> HyxBaseUnknown* { return HyxRootContainerQel::CreationQel(container); });
  oldest.RegisterStreaming(rootContainerType, HyxRootContainerQel::StreamEra01);
  oldest.RegisterUnstreaming(rootContainerType, HyxRootContainerQel::UnStreamEra01);
}

// They write and read themselves in every version.
template <class... Kinds> void RegisterKinds(HyxQelVersionDefinition& oldest) {
  (oldest.RegisterConstructor(Kinds::StreamType, [](HyxQelContainer* container) -> HyxBaseUnknown* { return (new Kinds(container))->GetInterface(); }), ...);
}

}

void HyxQelRegisterTypes() {
  HyxQelVersionDefinition& oldest = *HyxQelVersionDefinition::CreateIfNecessary(HyxQelVersionDefinition::Oldest);
  RegisterRootContainer(oldest);
  RegisterKinds<HyxCartesianPointQel>(oldest);
  RegisterKinds<HyxLineQel, HyxCircleQel, HyxEllipseQel, HyxParabolaQel, HyxHyperbolaQel, HyxHelixQel>(oldest);
  RegisterKinds<HyxPlaneQel>(oldest);
}
