/*
 * Follows the direct links from each start object and notes, for each object reached, its
 * federators: the objects that link to it. SetListOfQelObject() must come before Run(), which
 * builds one table per start, gathers everything reached and then calls RunObject(). The tables
 * can be queried afterwards.
 */
#include "HyxLinkedObjectsMngt.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"

HyxQelFederatorTable::~HyxQelFederatorTable() {
  // The table owns its federator sets, which GetLinkedObjects() releases into it.
  for (int i = 0; i < Size(); ++i) delete static_cast<HyxQelHashTable*>(GetAssoc(i));
}

void HyxLinkedObjectsMngt::SetListOfQelObject(const HyxListPtrHyxQelObject& objects) {
  // Drops the former starts and their tables. An empty list still counts as set, so Run() doesn't
  // fail on it.
  _objects.emplace();
  for (HyxQelObject* object : objects)
    if (object) _objects->push_back({HyxKeep(object), nullptr});
}

HRESULT HyxLinkedObjectsMngt::Run() {
  if (!_objects) return E_FAIL;
  _allReached.RemoveAll();
  for (auto& [object, linked] : *_objects) {
    linked = std::make_unique<HyxQelFederatorTable>();
    if (_clearsBits) object->ResetOfCurrentTransaction();
    GetLinkedObjects(object.get(), linked.get(), _clearsBits);
    // The start is added after the walk, so it is in its table even if nothing links back to it.
    linked->Insert(object->GetInterface());
    for (int i = 0; i < linked->Size(); ++i) _allReached.Insert(linked->Get(i));
  }
  return RunObject();
}

HRESULT HyxLinkedObjectsMngt::RunObject() {
  HyxQelOutput::GetOut() << "HyxLinkedObjectsMngt::RunObject(...) : Generic Run => Nothing is done" << std::endl;
  return S_OK;
}

std::unique_ptr<HyxQelHashTable> HyxLinkedObjectsMngt::GetFederators(HyxIQelUnknown* object) const {
  std::unique_ptr<HyxQelHashTable> all;
  if (!_objects) return all;
  for (const auto& [start, linked] : *_objects) {
    // `linked` is null until Run() has come to this start.
    const auto* const federators = linked ? static_cast<HyxQelHashTable*>(linked->LocateAssoc(object)) : nullptr;
    if (!federators) continue;
    if (!all) all = std::make_unique<HyxQelHashTable>();
    for (int i = 0; i < federators->Size(); ++i) all->Insert(federators->Get(i));
  }
  return all;
}

const HyxQelFederatorTable* HyxLinkedObjectsMngt::GetQelHashTableOfObject(const HyxQelObject* object) const {
  if (!_objects) return nullptr;
  for (const auto& [start, linked] : *_objects)
    if (start.get() == object) return linked.get();
  return nullptr;
}

// Chains of links have any length, so the objects whose links are being followed wait on a stack.
void HyxLinkedObjectsMngt::GetLinkedObjects(HyxQelObject* object, HyxQelFederatorTable* table,
                                            unsigned char clearsBits) {
  struct Step {
    HyxIQelUnknown* federator;
    HyxListPtrHyxIQelObject links;
    int left;   // they are followed from the last to the first
  };
  std::vector<Step> path;
  const auto enter = [&](HyxQelObject& next) {
    Step step = {next.GetInterface(), {}, 0};
    next.GetLinks(step.links, HyxQelDirectLinks);
    step.left = step.links.Size();
    path.push_back(std::move(step));
  };
  if (!table || !object || !object->GetInterface()) return;
  enter(*object);
  // The start isn't in the table yet, so a cycle enters it once more. With A linking to B and B to
  // A, B is noted with federator A, then A with federator B; A's links are followed again, B is
  // found and the walk ends.
  while (!path.empty()) {
    Step& step = path.back();
    if (step.left == 0) {
      path.pop_back();
      continue;
    }
    // The list counts from 1: three links are taken as 3, 2, 1, and 0 means done.
    HyxIQelObject* const link = step.links[step.left];
    --step.left;
    HyxQelObject* const linked = HyxQelObject::GetImpl(link);
    if (!linked || linked->IsRemoved()) continue;
    if (table->Locate(link)) {
      if (auto* const federators = static_cast<HyxQelHashTable*>(table->LocateAssoc(link)))
        federators->Insert(step.federator);
      continue;
    }
    auto federators = std::make_unique<HyxQelHashTable>();
    federators->Insert(step.federator);
    table->Insert(link, federators.release());
    if (clearsBits) linked->ResetOfCurrentTransaction();
    // Must stay last: it may move the steps in `path`, which leaves `step` dangling.
    enter(*linked);
  }
}
