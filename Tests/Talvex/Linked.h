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

constexpr int longChain = 100000;   // links: more than a stack has room for calls

// New nodes, each of which links to the next.
std::vector<Node*> Chain(Model&, int count);

// To compare lists of objects: null has the tag 0.
typedef std::vector<unsigned> Tags;
Tags TagsOf(const HyxListPtrHyxIQelObject&);
Tags TagsOf(const std::vector<Node*>&);

HyxListPtrHyxIQelObject ListOf(const std::vector<Node*>&);
