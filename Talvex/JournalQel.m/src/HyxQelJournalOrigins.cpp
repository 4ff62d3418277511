#include "HyxQelJournalOrigins.h"

void HyxQelJournalOrigins::Resolve(HyxQelJournalNode& node) {
  Origins origins;
  for (int i = node.ConstructedFrom().Size() - 1; i >= 0; --i) {
    HyxQelJournalNode& former = *node.ConstructedFrom()[i];
    const Found found = Search(former);
    if (!node.GetInfo()) node.SetInfo(found.info);
    if (!found.origins) continue;
    node.RemoveConstructedFrom(former);
    Forget(node);   // it may be the next one to search, when it was constructed from itself
    Append(origins, found.origins);
  }
  if (!origins) return;
  for (HyxQelJournalNode* origin : *origins) node.AddConstructedFrom(*origin);
  Forget(node);
}

HyxQelJournalOrigins::Found HyxQelJournalOrigins::Search(HyxQelJournalNode& start) {
  if (start.origins < 0) {
    _graph.Walk(
        start, [this](const auto& node, int i) { return node.origins < 0 ? WayBack(node, i) : nullptr; },
        [this](auto& node) { Keep(node); });
  }
  return start.origins < 0 ? SearchCycles(start) : _found[start.origins];
}

// A search that took every way back, up to where it would cross itself, could take forever. This one visits each node
// once and finds the same: the last information on all those ways is the first one that a search in the opposite order
// leaves behind.
HyxQelJournalOrigins::Found HyxQelJournalOrigins::SearchCycles(HyxQelJournalNode& start) {
  Found found;
  _graph.Walk(
      start, [this](const auto& node, int i) { return WayBack(node, i); },
      [&](auto& node) {
        if (IsOrigin(node)) Append(found.origins, node);
      });
  _graph.Walk(
      start,
      [this](const auto& node, int i) {
        const int last = CountWaysBack(node) - 1;
        return i <= last ? WayBack(node, last - i) : nullptr;
      },
      [&](const auto& node) {
        if (!found.info) found.info = node.GetInfo();
      });
  return found;
}

// Keeps what was found for a node, which later searches take from there. They can't where a circle of creations can be
// reached: what is found there depends on where the search has started.
void HyxQelJournalOrigins::Keep(HyxQelJournalNode& node) {
  if (node.origins >= 0) return;
  Found found{nullptr, node.GetInfo()};
  for (int i = 0; const HyxQelJournalNode* const former = WayBack(node, i); ++i) {
    if (former == &node) continue;
    if (former->origins < 0) return;
    const auto& [origins, info] = _found[former->origins];
    Append(found.origins, origins);
    if (info) found.info = info;
  }
  if (IsOrigin(node)) Append(found.origins, node);
  node.origins = static_cast<int>(_found.size());
  _found.push_back(std::move(found));
}

// Forgets what was found for a node whose links have changed, and for all from which it can be reached.
void HyxQelJournalOrigins::Forget(HyxQelJournalNode& changed) {
  std::vector<HyxQelJournalNode*> nodes = {&changed};
  while (!nodes.empty()) {
    HyxQelJournalNode& node = *nodes.back();
    nodes.pop_back();
    if (node.origins < 0) continue;
    node.origins = -1;
    for (HyxQelJournalNode* result : node.ModifiedInto()) nodes.push_back(result);
    for (HyxQelJournalNode* result : node.ConstructedInto()) nodes.push_back(result);
  }
}

bool HyxQelJournalOrigins::IsRecreatedOrigin(const HyxQelJournalNode& node) const {
  return _recreatedAreOrigins && node.ConstructedFrom().Contains(&node);
}

bool HyxQelJournalOrigins::IsOrigin(const HyxQelJournalNode& node) const {
  return IsRecreatedOrigin(node) || CountWaysBack(node) == 0;
}

int HyxQelJournalOrigins::CountWaysBack(const HyxQelJournalNode& node) const {
  return node.ModifiedFrom().Size() + (IsRecreatedOrigin(node) ? 0 : node.ConstructedFrom().Size());
}

HyxQelJournalNode* HyxQelJournalOrigins::WayBack(const HyxQelJournalNode& node, int i) const {
  return HyxLinkAt(i, node.ModifiedFrom(), IsRecreatedOrigin(node) ? nullptr : &node.ConstructedFrom());
}

void HyxQelJournalOrigins::Append(Origins& all, const Origins& more) {
  if (!all) all = more;
  if (!more || all == more) return;
  for (HyxQelJournalNode* node : *more) Append(all, *node);
}

void HyxQelJournalOrigins::Append(Origins& all, HyxQelJournalNode& node) {
  if (all && all->Contains(&node)) return;
  if (!all || all.use_count() > 1) {
    const Origins shared = std::exchange(all, std::make_shared<HyxQelJournalLinks>());
    if (shared)
      for (HyxQelJournalNode* each : *shared) all->Add(each);
  }
  all->Add(&node);
}
