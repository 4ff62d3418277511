#include "HyxQelStreamQelImpl.h"
#include "../Attributes/HyxQelAttributeReader.h"
#include "HyxGeoClean.h"
#include "HyxQelContainer.h"
#include "HyxQelDynObject.h"
#include "HyxQelEvents.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"

namespace {

// Adds the object to the table, and answers its dynamic data. Answers null if it was in the table already.
HyxQelDynObject* Enter(std::unique_ptr<HyxQelObjectHashTable>& table, HyxQelObject* object) {
  if (!object || object->IsRemoved()) HyxQelnull();
  if (!table) table = std::make_unique<HyxQelObjectHashTable>(16);
  if (table->Insert(object) <= 0) return nullptr;
  return object->RetrieveDynObject() ? object->RetrieveDynObject() : object->CreateDynObject();
}

}

HyxQelStreamQelImpl::~HyxQelStreamQelImpl() { delete _sharpnessLoadTable; }

void HyxQelStreamQelImpl::ObjectWithLyingOnStream(HyxQelObject* object) {
  if (HyxQelDynObject* const data = Enter(_lyingOn, object)) data->_HasLyingOnInStream = true;
}

void HyxQelStreamQelImpl::ObjectWithSharpnessData(HyxQelObject* object) {
  if (HyxQelDynObject* const data = Enter(_sharpness, object)) data->_HasSharpnessInStream = true;
}

void HyxQelStreamQelImpl::CorruptedContainerThrow() {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::CorruptedContainer);
}

void HyxQelStreamQelImpl::RegisterExceptionalRattrap(HyxQelObject* object) {
  if (!object) return;
  if (!_exceptionalCorrections) _exceptionalCorrections = std::make_unique<HyxQelObjectHashTable>(16);
  _exceptionalCorrections->Insert(object);
}

void HyxQelStreamQelImpl::TryExceptionalRattrap(HyxQelStream& stream) {
  const auto objects = std::exchange(_exceptionalCorrections, nullptr);
  for (int i = 0; objects && i < objects->Size(); ++i) objects->Get(i)->ExceptionalRattrap(stream);
}

void HyxQelStreamQelImpl::Serialize_Debug(HyxQelStream& stream, HyxQelSavePhase phase, HyxQelContainer* container,
                                          HyxIQelUnknown*& factoryLifeSubscriber) {
  using Life = HyxQelEventImplicitFactoryLife;
  const HyxRootSharedDataQel& shared = HyxRequired(HyxRequired(container).GetSharedData());
  if (phase == SaveBegins) {
    if (stream.IsDumping() && DumpXMLFormat()) DumpComment("<?xml version=\"1.0\" encoding=\"UTF-8\" ?>");
    else if (stream.IsDumping()) DumpCommentBegin("HyxQelContainer::WriteFile");
    HyxGeoFactory* const factory = container->GetExplicitFactory();
    HyxGeoClean::RunAt(HyxQelEvent_Save, factory);
    HyxIQelUnknown* const session = container->IsExplicit() ? nullptr : HyxQelContainer::GetFactoryLifeObserved();
    if (session) factoryLifeSubscriber = session;
    if (factoryLifeSubscriber) Life::Streaming(factoryLifeSubscriber, factory, &stream, Life::Before);
    return;
  }
  if (phase == SaveHasEnded && (shared._Status & HyxRootSharedDataQel::StreamCheckMode))
    container->CheckStream(HyxQelVersionDefinition::GetCurrent());
  if (stream.IsDumping() && !DumpXMLFormat()) DumpCommentEnd();
}

void HyxQelStreamQelImpl::Slow_FindObjectFromTag() {
  HyxQelOutput::GetYbo()
      << "<?? PCS Warning from IR Qab and HyxQelStreamQelImpl::Slow_FindObjectFromTag()."
      << " \n<?? PCS Warning : Solution, have a look on Mathematics/PublicInterfaces/HyxGeometricModelTransaction ."
      << std::endl;
}
