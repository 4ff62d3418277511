/*
 * Loads a whole record into a factory: makes all objects empty, fills them, then reads the
 * attributes and settles roots, states and corrections before the load is concluded.
 */
#include "HyxDebuggerHooks.h"
#include "HyxGeoClean.h"
#include "HyxQelContainer.h"
#include "HyxQelContentsReader.h"
#include "HyxQelLoads.h"
#include "HyxQelTopo.h"
#include "HyxRootSharedDataQel.h"

namespace {

class FullLoad : HyxQelContentsReader {
public:
  using HyxQelContentsReader::HyxQelContentsReader;
  void Run(bool keepsSizes);
};

void FullLoad::Run(bool keepsSizes) {
  OpenTable(_contents.objectCount);
  Open();
  // Comes before TakeContainer, so that a mismatch raises before the record's head is applied to
  // the factory.
  if (keepsSizes) CheckSizes();
  TakeContainer();
  CreateObjects();
  ReadForeignGeometry();
  ReadContainer();
  ReadObjects();
  ReadAttributes();
  // Needs the attributes, and must precede TakeRoots, which hands over the roots found here.
  FindRoots();
  TakeRoots();
  EndReading();
  RestoreStates();
  Correct();

  if (_container.GetTopologyCount() > 0 && !_keepsStates && _engine.IsCleanAuthorized())
    HyxQelTopo::BetweenStreamAndMemory(&_container, _container.GetFirstInternal(), _stream, HyxQelEvent_Open);
  Unserialize_UnExtrapolate();
  HyxGeoClean::RunAt(HyxQelEvent_Open, _container.GetExplicitFactory());
  Unserialize_BigScaleRattrap();

  Conclude();
  // Must follow Conclude, whose moment decides which objects count as the factory's.
  Freeze();
  hyxvdnqel();
}

}

void HyxQelLoads::LoadAll(HyxQelContents& contents, HyxRootSharedDataQel& shared, HyxIQelUnknown* subscriber,
                          bool keepsSizes) {
  FullLoad(contents, shared, subscriber).Run(keepsSizes);
}
