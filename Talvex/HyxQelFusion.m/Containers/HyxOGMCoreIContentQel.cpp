#include "HyxOGMCoreIContentQel.h"
#include "HyxDebuggerHooks.h"
#include "HyxFillDictionary.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelStreamImpl.h"
#include "HyxRootContainerQel.h"
#include "HyxRootSharedDataQel.h"
#include <algorithm>

namespace {

typedef HyxOGMCoreHead Head;

constexpr int dataVersion = 1130;   // of the stream that the data of atoms is written in

bool Asks(const HyxOGMCoreObjective* objective, int flag) { return objective && (objective->Flags & flag); }

HyxQelObject& ObjectOf(const HyxOGMCoreAtom& atom) { return HyxRequired(HyxOGMCoreIContentQel::GetQelObject(&atom)); }

// Answers false when the set has the object already.
bool Add(HyxOGMCoreSet& set, HyxQelObject& object) {
  return set.Insert(HyxOGMCoreKept<HyxOGMCoreAtom>(HyxRootSharedDataQel::CreateAtom(&object)));
}

// Adds the objects of a factory that others depend on. It goes depth first: what an object's attributes link to comes
// before its own links, and each list is taken from the last link to the first. Chains of links have any length, so
// what is left to do waits on a stack.
class Expansion {
public:
  Expansion(const HyxQelContainer& container, HyxOGMCoreSet& set) : _container(container), _set(set) {}

  void AddDependenciesOf(HyxQelObject& start) {
    PostponeLinksOf(start);
    while (!_next.empty()) {
      HyxQelObject& object = HyxRequired(HyxQelObject::GetImpl(_next.back()));
      _next.pop_back();
      // An attribute may link to another factory, whose objects have the same tags as those of this one.
      const bool isOwn = object.GetContainerImpl() == &_container;
      if (isOwn && Add(_set, object)) PostponeLinksOf(object);
    }
  }

private:
  // What is postponed last is taken first.
  void PostponeLinksOf(HyxQelObject& object) {
    object.GetLinks(_links, HyxQelDirectLinks);
    PostponeLinks();
    const HyxListPtrHyxQelAttribute* const attributes = object.RetrieveFirstAttribute(0);
    for (int position = attributes ? attributes->Size() : 0; position > 0; --position) {
      HyxQelStreamAttribute* attribute;
      CastTo((*attributes)[position], attribute);
      if (!attribute) continue;
      attribute->GetLinks(_links);
      PostponeLinks();
    }
  }

  void PostponeLinks() {
    std::ranges::copy_if(_links, std::back_inserter(_next), [](const HyxIQelObject* link) { return link != nullptr; });
  }

  const HyxQelContainer& _container;
  HyxOGMCoreSet& _set;
  std::vector<HyxIQelObject*> _next;
  HyxListPtrHyxIQelObject _links;
};

std::unique_ptr<std::string> DataOf(HyxQelObject& object) {
  HyxQelStream stream(0ull, HyxQelStreamWrite, 1);
  stream.GetQelImpl().SetVersionNumber(dataVersion);
  stream.PrepareToObjectStreaming();
  stream.PrepareToProcessAnObject(0);
  object.Stream(stream);
  unsigned long long length;
  const void* const bytes = stream.GetQelImpl().GetBuffer(length);
  return std::make_unique<std::string>(static_cast<const char*>(bytes), length);
}

// Answers the least version, from `version` on, in which all objects of the set can be written.
unsigned LeastStreamVersion(const HyxOGMCoreSet& set, unsigned version) {
  int least = static_cast<int>(version);
  for (int i = 0; i < set.Size(); ++i) least = std::max(least, ObjectOf(*set.Get(i)).GetMininalStreamVersion(least));
  return least;
}

// The columns of a report

const char* ToDoColumn(const Head& head) {
  switch (head.ToDo) {
    case Head::ToRemain: return "Remain,";
    case Head::ToCreate: return "ToCreate,";
    case Head::ToUpdate: return "ToUpdate,";
    case Head::ToDelete: return "ToDelete,";
    default: return "ToUNKNOWN,";
  }
}

std::string IdentifierColumns(const Head& head) {
  const std::string identifier = std::to_string(head.Identifier);
  switch (head.Kind) {
    case Head::ObjectKind: return "GEO,(itp=" + std::to_string(head.Type) + " tag=" + identifier + "),";
    case Head::FactoryKind: return "Container,(sessionId=" + identifier + "),";
    default: return "UnknownDOMAIN,UnknownIDENTIFIER,";
  }
}

}

void HyxOGMCoreIContentQel::RegisterInterface() {
  HyxFillDictionary(MetaObject(), HyxOGMCoreIContent::MetaObject(), CreateTIEHyxOGMCoreIContentHyxOGMCoreIContentQel);
}

HyxBaseUnknown* CreateTIEHyxOGMCoreIContentHyxOGMCoreIContentQel(HyxBaseUnknown* container) {
  HyxBaseUnknown* const tied = container->FindTie(IID_HyxOGMCoreIContent);
  return tied ? tied : new HyxOGMCoreIContentQel(container);
}

HRESULT HyxOGMCoreIContentQel::GetMainstreamChangeSetStamp(unsigned& stamp) {
  stamp = 0;
  stamp = HyxRequired(Container().GetDefinition())._PersistencyStamp;
  return S_OK;
}

HRESULT HyxOGMCoreIContentQel::GetFederators(HyxOGMCoreSet*& federators, HyxOGMCoreObjective* objective,
                                             HyxOGMCoreSet* start) {
  if (federators) HyxQelnull();
  HyxRootContainerQel& container = Container();
  const HyxRootSharedDataQel& shared = HyxRequired(container.GetDefinition());
  if (shared._ExtQelGeom)
    return HyxQelExtensionsForPart::GetFederators(shared._ExtQelGeom, federators, objective, start);

  federators = HyxOGMCoreSet::Create();
  hyxvdlistmembers(&container, shared._ObjectCount);
  for (HyxQelObject* object : container.Objects()) {
    if (object->IsRemoved()) HyxQelnull();
    if (object->GetTrueUseCount() == 0) Add(*federators, *object);
  }
  for (int id = HyxGeoFactory::O; id <= HyxGeoFactory::OKI; ++id)
    Add(*federators, HyxRequired(HyxQelObject::GetImpl(container.GetDatum(HyxGeoFactory::HyxDatumId(id)))));
  Add(*federators, container);
  if (Asks(objective, HyxOGMCoreObjective::AddDependencies)) ExpandWithDependancies(*this, *federators);
  return S_OK;
}

HyxOGMCoreAtom* HyxOGMCoreIContentQel::CreateAtom(int, void* object, int toDo) {
  return HyxRootSharedDataQel::CreateAtom(static_cast<HyxQelObject*>(object), toDo);
}

HRESULT HyxOGMCoreIContentQel::Expand(HyxOGMCoreSet* given, HyxOGMCoreObjective* objective) {
  HyxOGMCoreSet& set = HyxRequired(given);
  ExpandWithDependancies(*this, set);
  if (Asks(objective, HyxOGMCoreObjective::AttachData)) {
    for (int i = 0; i < set.Size(); ++i) {
      HyxOGMCoreAtom& atom = *set.Get(i);
      if (atom.Head.ToDo != Head::ToDelete) atom.Data = DataOf(ObjectOf(atom));
    }
  }
  if (Asks(objective, HyxOGMCoreObjective::ComputeLeastStreamVersion))
    objective->StreamVersion = LeastStreamVersion(set, objective->StreamVersion);
  return S_OK;
}

HRESULT HyxOGMCoreIContentQel::Report(HyxOGMCoreSet* set, HyxUnicodeString& text, HyxOGMCoreObjective*) {
  std::string lines = "#,ToDo,Domain,Identifier,Data\n";
  for (int i = 0; i < HyxRequired(set).Size(); ++i) {
    const HyxOGMCoreAtom& atom = *set->Get(i);
    lines += std::to_string(i + 1) + "," + ToDoColumn(atom.Head) + IdentifierColumns(atom.Head);
    if (atom.Data) lines += std::to_string(atom.Data->size());
    lines += ",\n";
  }
  text += HyxUnicodeString(std::move(lines));
  return S_OK;
}

HyxQelObject* HyxOGMCoreIContentQel::GetQelObject(const HyxOGMCoreAtom* atom) {
  return atom ? static_cast<HyxQelObject*>(atom->Object) : nullptr;
}

HRESULT HyxOGMCoreIContentQel::ExpandWithDependancies(HyxOGMCoreIContentQel& content, HyxOGMCoreSet& set) {
  Expansion expansion(content.Container(), set);
  const int given = set.Size();   // what is added to these has been expanded already
  for (int i = 0; i < given; ++i) expansion.AddDependenciesOf(ObjectOf(*set.Get(i)));
  return S_OK;
}

// Answers the container that holds the factory's objects.
HyxRootContainerQel& HyxOGMCoreIContentQel::Container() const {
  return HyxRequired(static_cast<HyxRootContainerQel*>(_Impl)->GetImplicitContainer());
}
