/*
 * Numbers the associations in the order in which they are met, and spreads a selection both ways:
 * from an object to its users, and along some links to their targets.
 */
#include "HyxLinkGraph.h"
#include <algorithm>

int HyxLinkGraph::NumberOf(HyxAssociation& association) {
  if (association._number == HyxAssociation::NoNumber) {
    _nodes.push_back({&association});   // first, as only what stands here loses its number again
    association._number = Size() - 1;
  }
  return association._number;
}

bool HyxLinkGraph::IsComplete() const {
  return std::ranges::none_of(_nodes, [](const Node& node) { return node.hadImage && !node.association->GetOut(); });
}

void HyxLinkGraph::SpreadNeed(std::vector<char>& selected) const {
  // The users of each object that need an image with it, as ranges of one array.
  std::vector<int> firstUser(_nodes.size() + 1, 0);
  // The count for target t goes to entry t + 1, so the sums turn entry t into the start of its
  // users: with links from 1 and 2 to 0, 0 2 0 0 becomes 0 2 2 2.
  for (const Link& link : _links) firstUser[link.target + 1] += !link.isLoose;
  for (size_t i = 1; i < firstUser.size(); ++i) firstUser[i] += firstUser[i - 1];
  std::vector<int> users(_links.size());
  std::vector<int> next(firstUser.begin(), firstUser.end() - 1);
  for (const int user : _order)
    for (const Link& link : LinksOf(user))
      if (!link.isLoose) users[next[link.target]++] = user;

  std::vector<int> waiting;
  for (const int i : _order)
    if (selected[i]) waiting.push_back(i);
  const auto select = [&](int i) {
    if (selected[i]) return;
    // Marking before queueing lets each object wait only once, so the loop ends.
    selected[i] = true;
    waiting.push_back(i);
  };
  while (!waiting.empty()) {
    const int i = waiting.back();
    waiting.pop_back();
    for (int k = firstUser[i]; k < firstUser[i + 1]; ++k) select(users[k]);
    for (const Link& link : LinksOf(i))
      if (link.mustFollow) select(link.target);
  }
}
