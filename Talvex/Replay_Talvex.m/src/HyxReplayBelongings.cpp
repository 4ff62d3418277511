#include "HyxReplayBelongings.h"
#include "HyxCrvLimits.h"
#include "HyxCrvParam.h"
#include "HyxExtQelReplay.h"
#include "HyxGeoFactory.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDebug.h"
#include "HyxQelIndex.h"
#include "HyxQelJournal.h"
#include "HyxQelUnknown.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSoftwareConfiguration.h"

// Registration

bool HyxReplayBelongings::Add(Kind kind, const void* thing, std::function<void()> letGo) {
  if (!thing) HyxQelnull();
  Belongings& belongings = _belongings[kind];
  if (!belongings.known.insert(thing).second) return false;
  belongings.inOrder.push_back({thing, std::move(letGo)});
  return true;
}

void HyxReplayBelongings::AddFactoryToClose(HyxGeoFactory* given) {
  HyxGeoFactory* const factory = HyxRequired(given).GetGeoFactory();
  const auto letGo = [this, factory] {
    const HyxKept<HyxGeoFactory> kept(factory);
    CloseFactory(*factory);
  };
  if (Add(FactoriesToClose, factory, letGo)) factory->AddRef();
}

void HyxReplayBelongings::AddFactoryToNotClose(HyxGeoFactory* given) {
  HyxGeoFactory* const factory = HyxRequired(given).GetGeoFactory();
  if (Add(FactoriesNotToClose, factory, [factory] { factory->Release(); })) factory->AddRef();
}

void HyxReplayBelongings::AddHyxQelIndexToClose(HyxQelIndex* index) {
  if (!index) return;
  const auto letGo = [index] {
    index->CloseFactories();
    index->Release();
  };
  if (Add(Indexes, index, letGo)) index->AddRef();
}

void HyxReplayBelongings::AddJournalToDelete(HyxQelJournal* journal) {
  Add(Journals, journal, [journal] { journal->Release(); });
}

void HyxReplayBelongings::AddSoftwareConfigToRelease(HyxSoftwareConfiguration* configuration) {
  Add(Configurations, configuration, [configuration] { configuration->Release(); });
}

void HyxReplayBelongings::AddToolsToDelete(HyxBaseUnknown* tool) {
  Add(ComponentTools, tool, [tool] {
    const HyxKept<HyxBaseUnknown> kept(tool);
    if (tool->IsAKindOf("HyxExtQelReplay")) static_cast<HyxExtQelReplay*>(tool)->Close();
  });
}

void HyxReplayBelongings::AddToolsToDelete(HyxQelUnknown* tool) {
  Add(CountedTools, tool, [this, tool] { tool->Release(this); });
}

void HyxReplayBelongings::AddToolsToDelete(HyxQelVirtual* tool) {
  Add(VirtualTools, tool, [tool] { delete tool; });
}
void HyxReplayBelongings::AddToolsToDelete(HyxCrvLimits* limits) {
  Add(Limits, limits, [limits] { delete limits; });
}
void HyxReplayBelongings::AddToolsToDelete(double* numbers) {
  Add(DoubleArrays, numbers, [numbers] { delete[] numbers; });
}
void HyxReplayBelongings::AddToolsToDelete(int* numbers) {
  Add(IntArrays, numbers, [numbers] { delete[] numbers; });
}
void HyxReplayBelongings::AddArrayToDelete(HyxCrvParam* params) {
  Add(ObjectArrays, params, [params] { delete[] params; });
}
void HyxReplayBelongings::AddArrayToDelete(HyxIQelObject** objects) {
  Add(ObjectArrays, objects, [objects] { delete[] objects; });
}

// The end

void HyxReplayBelongings::LetGo(Kind first, Kind last) {
  for (int kind = first; kind <= last; ++kind) {
    Belongings& belongings = _belongings[kind];
    while (!belongings.inOrder.empty()) {
      const Belonging belonging = std::move(belongings.inOrder.back());
      belongings.inOrder.pop_back();
      belongings.known.erase(belonging.thing);
      HyxIgnoringErrors(belonging.letGo);   // the others go all the same
    }
  }
}

void HyxReplayBelongings::CloseFactory(HyxGeoFactory& factory) const {
  HyxQelDebug::DetachFactoryFromReplay(&factory, &_replay);
  const HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(&factory);
  const bool isOurs = !_belongings[FactoriesNotToClose].known.contains(&factory);
  if (shared && !shared->_ExtQelGeom && isOurs && !factory.IsNull()) HyxCloseQelContainer(&factory);
}

std::optional<int> HyxReplayBelongings::GetLowestLevel() const {
  std::optional<int> lowest;
  for (const Belonging& belonging : _belongings[Configurations].inOrder) {
    const int level = static_cast<const HyxSoftwareConfiguration*>(belonging.thing)->GetLevel();
    lowest = std::min(lowest.value_or(level), level);
  }
  return lowest;
}
