#include "HyxQelJournalTrees.h"

typedef HyxQelJournalNode Node;

namespace {

void RemoveResults(Node& node) {
  while (!node.ModifiedInto().IsEmpty()) node.RemoveModifiedInto(*node.ModifiedInto().Last());
}

// What was constructed from the node was constructed from the root then. The information may be null.
void HandOverCreations(Node& node, Node& root, HyxQelJournalInfo* info) {
  while (!node.ConstructedInto().IsEmpty()) {
    Node& created = *node.ConstructedInto().Last();
    if (info) created.SetCreationInfo(info);
    created.RemoveConstructedFrom(node);
    created.AddConstructedFrom(root);
  }
}

}

HyxQelJournalTrees::HyxQelJournalTrees(const Nodes& nodes) : _nodes(nodes) {}

void HyxQelJournalTrees::Bypass() {
  if (!HaveBranches()) return;
  _places.resize(_nodes.Size());
  _ends.resize(_nodes.Size());
  // A result that stands behind the node is bypassed after it, and not yet known to be a step here.
  for (int i = 0; i < _nodes.Size(); ++i) {
    const Node& node = *_nodes[i];
    if (node.ModifiedInto().IsEmpty() || !OwnsResults(node)) continue;
    CollectEnds(node);
    _places[i].isRoot = true;
    _places[i].isStep = node.ModifiedFrom().Size() == 1 && node.ConstructedFrom().IsEmpty() && OwnsCreations(node);
  }
  for (int i = 0; i < _nodes.Size(); ++i) {
    Node& node = *_nodes[i];
    if (_places[i].isRoot && !IsPartOfLarger(node)) BypassSteps(node);
  }
}

// Without them, the single steps are the quickest way.
bool HyxQelJournalTrees::HaveBranches() const {
  for (int i = 0; i < _nodes.Size(); ++i) {
    const Node& node = *_nodes[i];
    const int branches = node.ModifiedInto().Size() + node.ConstructedInto().Size();
    if (branches > 1 && !node.ModifiedInto().IsEmpty() && !node.ModifiedFrom().IsEmpty()) return true;
  }
  return false;
}

bool HyxQelJournalTrees::IsPartOfLarger(const Node& node) const {
  return IsStep(node) && _places[node.ModifiedFrom()[0]->place].isRoot;
}

bool HyxQelJournalTrees::OwnsResults(const Node& node) const {
  for (const Node* result : node.ModifiedInto()) {
    if (result->ModifiedFrom().Size() > 1) return false;
    if (!result->ModifiedInto().IsEmpty() && !IsStep(*result)) return false;
  }
  return true;
}

bool HyxQelJournalTrees::OwnsCreations(const Node& node) const {
  for (const Node* created : node.ConstructedInto()) {
    if (created->ConstructedFrom().Size() > 1 || !created->ModifiedFrom().IsEmpty()) return false;
  }
  return true;
}

// The last end of a step takes its place, and the others follow at the end, as when the step alone is bypassed.
void HyxQelJournalTrees::CollectEnds(const Node& root) {
  Results& ends = _ends[root.place];
  std::vector<std::pair<int, Results::iterator>> steps;
  for (Node* result : root.ModifiedInto()) {
    ends.push_back(result);
    if (IsStep(*result)) steps.emplace_back(result->place, std::prev(ends.end()));
  }
  std::sort(steps.begin(), steps.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  for (const auto& [place, position] : steps) {
    Results& more = _ends[place];
    *position = more.back();
    more.pop_back();
    ends.splice(ends.end(), more);
  }
}

// An end without information takes the first one on the way up to the root. What was created on the way gets the last
// one.
void HyxQelJournalTrees::BypassSteps(Node& root) {
  struct Step {
    Node* node;
    HyxQelJournalInfo* first;   // on the way from what the node comes from up to the root
    HyxQelJournalInfo* last;
  };
  std::vector<Step> steps;
  const auto addStepsOf = [&](const Node& node, HyxQelJournalInfo* first, HyxQelJournalInfo* last) {
    for (Node* result : node.ModifiedInto()) {
      if (IsStep(*result)) steps.push_back({result, first, last});
      else if (!result->GetInfo()) result->SetInfo(first);
    }
  };
  addStepsOf(root, nullptr, nullptr);
  if (steps.empty()) return;
  while (!steps.empty()) {
    auto [node, first, last] = steps.back();
    steps.pop_back();
    if (node->GetInfo()) first = node->GetInfo();
    if (!last) last = node->GetInfo();
    addStepsOf(*node, first, last);
    HandOverCreations(*node, root, last);
    RemoveResults(*node);
    node->isBypassed = true;
  }
  RemoveResults(root);
  for (Node* end : _ends[root.place]) root.AddModifiedInto(*end);
}
