#include "HyxQelJournalGraph.h"
#include "HyxQelJournalList.h"
#include "HyxQelJournalOrigins.h"
#include "HyxQelJournalTrees.h"
#include "HyxSettings.h"

namespace {

typedef HyxQelJournalNode Node;
typedef HyxHashedArray<Node*> Nodes;

// Calls detaches(node) for each node, and then removes those for which it has answered true.
template <class Detaches> void RemoveWhere(Nodes& nodes, Detaches detaches) {
  std::vector<int> detached;
  for (int i = 0; i < nodes.Size(); ++i) {
    if (detaches(*nodes[i])) detached.push_back(i);
  }
  for (auto i = detached.rbegin(); i != detached.rend(); ++i) nodes.Remove(*i);
}

bool IsConstructedFromItself(const Node& node) { return node.ConstructedFrom().Contains(&node); }

// Whether a node has so many more links than the one which it comes from that it had better go on as that one.
bool ShouldGoOnAsFormer(const Node& node) {
  constexpr int few = 4;   // moving these is quicker
  if (node.ModifiedFrom().Size() > 1) return false;
  const Node& former = *node.ModifiedFrom()[0];
  const int formerLinks = former.ModifiedFrom().Size() + former.ModifiedInto().Size() + former.ConstructedInto().Size();
  if (node.ModifiedInto().Size() + node.ConstructedInto().Size() <= formerLinks + few) return false;
  if (!node.ConstructedFrom().IsEmpty() || !former.ConstructedFrom().IsEmpty()) return false;
  if (node.ModifiedInto().Contains(&former)) return false;
  for (const Node* result : former.ModifiedInto()) {
    if (node.ModifiedInto().Contains(result)) return false;
  }
  return true;
}

// Takes a step out of a chain of modifications: A to B to C becomes A to C.
bool BypassModification(Nodes& nodes, Node& node) {
  if (node.isBypassed) return true;
  const HyxQelJournalLinks& results = node.ModifiedInto();
  if (node.ModifiedFrom().IsEmpty() || results.IsEmpty()) return false;
  if (ShouldGoOnAsFormer(node)) {
    std::swap(nodes[node.place], nodes[node.ModifiedFrom()[0]->place]);
    node.BypassAsFormer();
    return true;
  }
  for (Node* former : node.ModifiedFrom()) {
    for (int i = node.ConstructedInto().Size() - 1; i >= 0; --i) node.ConstructedInto()[i]->AddConstructedFrom(*former);
    for (Node* result : results) former->AddModifiedInto(*result);
  }
  for (Node* result : results) {
    if (!result->GetInfo()) result->SetInfo(node.GetInfo());
  }
  node.Detach();
  return true;
}

// What a created object was modified into is created in its place.
bool BypassCreation(Node& node, bool keepsRecreated) {
  if (!node.isCreated || node.ModifiedInto().IsEmpty()) return false;
  if (keepsRecreated && node.ConstructedFrom().Size() == 1 && IsConstructedFromItself(node)) {
    node.ClearCreation();
    return false;
  }
  for (Node* result : node.ModifiedInto()) {
    result->SetCreationInfo(node.GetInfo() ? node.GetInfo() : result->GetInfo());
    for (Node* origin : node.ConstructedFrom()) result->AddConstructedFrom(*origin);
  }
  node.Detach();
  return true;
}

// An object whose last result was deleted is deleted itself. A result leaves no trace then.
bool BypassDeletion(Node& node) {
  if (!node.isDeleted) return false;
  for (Node* former : node.ModifiedFrom()) {
    if (former->ModifiedInto().Size() == 1) former->isDeleted = true;
  }
  if (!node.isCreated && node.ModifiedFrom().IsEmpty()) return false;
  node.Detach();
  return true;
}

// Calls the action for each object that was created again, from itself among others.
template <class Action> void ForEachRecreated(const Nodes& nodes, Action action) {
  for (int i = 0; i < nodes.Size(); ++i) {
    const Node& node = *nodes[i];
    if (node.isCreated && IsConstructedFromItself(node)) action(node);
  }
}

// What was constructed from an object that was created again, and from all that this one was constructed from, keeps
// only its link to that object.
void ShortenConstructionsFrom(const Node& recreated) {
  const HyxQelJournalLinks& origins = recreated.ConstructedFrom();
  for (Node* created : recreated.ConstructedInto()) {
    if (created == &recreated || !created->ConstructedFrom().ContainsAll(origins)) continue;
    for (Node* origin : origins) {
      if (origin != &recreated) created->RemoveConstructedFrom(*origin);
    }
  }
}

// What was constructed only from an object that was created again was also constructed from the other objects that this
// one was constructed from.
void ExtendConstructionsFrom(const Node& recreated) {
  for (Node* created : recreated.ConstructedInto()) {
    if (created == &recreated || created->ConstructedFrom().Size() != 1) continue;
    for (Node* origin : recreated.ConstructedFrom()) created->AddConstructedFrom(*origin);
  }
}

}

void HyxQelJournalGraph::Simplify() {
  const bool knowsRecreated = _level >= HyxQelVersionLevel_QelJournal_Tass_A_Creation_A;
  const bool extendsRecreated = _level >= HyxQelVersionLevel_QelJournal_Tass_A_B_Cr_A_and_A_Cr_C ||
                                HyxSettings::Get().HyxQelJournalTass_A_B_Cr_A_Cr_C;
  for (int i = 0; i < _order.Size(); ++i) _order[i]->place = i;
  HyxQelJournalTrees(_order).Bypass();
  RemoveWhere(_order, [this](Node& node) { return BypassModification(_order, node); });
  RemoveWhere(_order, [&](Node& node) { return BypassCreation(node, knowsRecreated); });
  ResolveOrigins(knowsRecreated);
  RemoveWhere(_order, BypassDeletion);
  if (knowsRecreated) ForEachRecreated(_order, ShortenConstructionsFrom);
  if (extendsRecreated) ForEachRecreated(_order, ExtendConstructionsFrom);
  if (_internalJournals.Size() > 0) SimplifyInternalJournals();
}

void HyxQelJournalGraph::ResolveOrigins(bool recreatedAreOrigins) {
  HyxQelJournalOrigins origins(*this, recreatedAreOrigins);
  for (int i = 0; i < _order.Size(); ++i) {
    if (_order[i]->isCreated) origins.Resolve(*_order[i]);
  }
}

void HyxQelJournalGraph::SimplifyInternalJournals() {
  _internalGraph.reset(new HyxQelJournalGraph(_level));
  for (const HyxQelJournalList* journal : _internalJournals) _internalGraph->Add(*journal);
  _internalGraph->Simplify();
}
