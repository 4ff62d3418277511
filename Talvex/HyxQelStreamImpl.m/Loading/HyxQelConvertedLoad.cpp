#include "../Services/HyxQelYboExactToPolyManager.h"
#include "HyxGeoClean.h"
#include "HyxQelContainer.h"
#include "HyxQelContentsReader.h"
#include "HyxQelLoads.h"
#include "HyxQelOutput.h"
#include "HyxRootSharedDataQel.h"

namespace {

// Takes the objects from another factory, and all else from the record: their states and attributes, and what belongs
// to the factory.
class ConvertedLoad : HyxQelContentsReader {
public:
  using HyxQelContentsReader::HyxQelContentsReader;
  void Run(const HyxRootSharedDataQel& exact);

private:
  void Convert(const HyxRootSharedDataQel& exact);
  void TakeSizes(const HyxQelModelSizes& exact) { static_cast<HyxQelModelSizes&>(_shared) = exact; }
  void TakeObjects();
};

void ConvertedLoad::Run(const HyxRootSharedDataQel& exact) {
  Convert(exact);
  OpenTable(_shared._ObjectCount);
  EnterObjects();
  Open();
  TakeContainer();
  TakeObjects();
  ReadContainer();
  _engine.ResetToRawBehaviour();
  TakeSizes(exact);   // which its load may have corrected
  ReadForeignGeometry();
  ReadAttributes();
  FindRoots();
  TakeRoots();
  EndReading();
  RestoreStates();
  HyxGeoClean::RunAt(HyxQelEvent_Open, _container.GetExplicitFactory());
  Conclude();
  Freeze();
}

void ConvertedLoad::Convert(const HyxRootSharedDataQel& exact) {
  TakeSizes(exact);   // or the copies would be fitted to another size
  try {
    HyxQelYboExactToPolyManager(exact.GetFactory(HyxQelExplicit), _container.GetExplicitFactory()).ConvertToPoly();
  } catch (...) {
    HyxQelOutput::GetOut() << "PolyToExact Conversion Failed\n";
    throw;
  }
}

// The parts of bodies are gone.
void ConvertedLoad::TakeObjects() {
  ForEachRecord([&](const Header& header, u64 position) {
    HyxQelObject* const object = Find(header.tag).object;
    if (!object) return;
    object->TakeStreamHeader(header);
    object->SetStartUnstream();
    object->SetFinishUnstream();
    NoteMade(header.tag, position);
  });
}

}

void HyxQelLoads::LoadConverted(HyxQelContents& contents, HyxRootSharedDataQel& shared,
                                const HyxRootSharedDataQel& exact, HyxIQelUnknown* subscriber) {
  ConvertedLoad(contents, shared, subscriber).Run(exact);
}
