#pragma once
#include "HyxQelStreamAttribute.h"
#include "Model.h"

// An attribute that is saved with its object, and links to others.
class Bookmark : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Bookmark)

  Bookmark(std::initializer_list<const Node*> marked = {}) {
    for (const Node* node : marked) AddLink(node->Interface());
  }
  void Stream(HyxQelStream&) const override {}
  void UnStream(HyxQelStream&) override {}
};

// A chain of this many links would overflow the stack if it were walked by recursion.
constexpr int longChain = 100000;

// New nodes, each of which links to the next.
std::vector<Node*> Chain(Model&, int count);

// Lists of objects are compared by their tags, with 0 for null.
typedef std::vector<unsigned> Tags;
Tags TagsOf(const HyxListPtrHyxIQelObject&);
Tags TagsOf(const std::vector<Node*>&);

HyxListPtrHyxIQelObject ListOf(const std::vector<Node*>&);
