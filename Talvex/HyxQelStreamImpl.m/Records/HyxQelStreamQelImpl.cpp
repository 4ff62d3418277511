#include "HyxQelStreamQelImpl.h"
#include "HyxQelContainer.h"
#include "HyxQelDynObject.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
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

void HyxQelStreamQelImpl::CleanTemporary(HyxQelContainer* container, short withLyingOn, short keepTables) {
  HyxRequired(HyxRequired(container).GetSharedData())._LyingOn.reset();
  if (keepTables) return;
  if (withLyingOn == 1) _lyingOn.reset();
  _sharpness.reset();
  delete std::exchange(_sharpnessLoadTable, nullptr);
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

void HyxQelStreamQelImpl::Slow_FindObjectFromTag() {
  HyxQelOutput::GetYbo()
      << "<?? PCS Warning from IR Qab and HyxQelStreamQelImpl::Slow_FindObjectFromTag()."
      << " \n<?? PCS Warning : Solution, have a look on Mathematics/PublicInterfaces/HyxGeometricModelTransaction ."
      << std::endl;
}
