/*
 * Builds chains of linked nodes for tests, and turns lists of nodes or objects into tags that
 * compare as plain numbers. Nodes become tags by way of ListOf, which keeps nulls in place, so
 * they count as 0.
 */
#include "Linked.h"

HyxImplementAttribute(Bookmark, HyxQelStreamAttribute, "Library", 2)

std::vector<Node*> Chain(Model& model, int count) {
  // The first node is made before the loop, so a count below 1 also gives a chain of one.
  std::vector<Node*> chain{model.Add()};
  for (int i = 1; i < count; ++i) {
    chain.push_back(model.Add());
    chain[i - 1]->LinkTo(chain[i]);
  }
  return chain;
}

Tags TagsOf(const HyxListPtrHyxIQelObject& objects) {
  Tags tags;
  for (const HyxIQelObject* object : objects) tags.push_back(object ? object->GetPersistentTag() : 0);
  return tags;
}

Tags TagsOf(const std::vector<Node*>& nodes) { return TagsOf(ListOf(nodes)); }

HyxListPtrHyxIQelObject ListOf(const std::vector<Node*>& nodes) {
  HyxListPtrHyxIQelObject list;
  for (const Node* node : nodes) list.Append(node ? node->Interface() : nullptr);
  return list;
}
