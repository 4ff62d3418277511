#pragma once
#include "HyxHashTab.h"
#include "HyxKept.h"
#include "HyxQelArrayOfOrientedObjects.h"
#include "HyxQelVirtual.h"

class HyxGeoFactory;
class HyxQelTempoULONGPTR;

// An object of a graph, with its arcs. The nodes of a graph form a ring, which a node leaves at its end.
class HyxVdGraphNode {
  HyxDeclareClassPool(HyxVdGraphNode, 10, hyxqelPoolTEMP)

  explicit HyxVdGraphNode(HyxIQelObject* object = nullptr);
  ~HyxVdGraphNode();

private:
  friend class HyxQelGraph;
  typedef std::unique_ptr<HyxQelArrayOfOrientedObjects> Arcs;   // made at first need

  HyxIQelObject* _object;
  const void* _identity;   // the same for all interfaces of the object
  Arcs _direct, _reverse;
  HyxVdGraphNode *_previous = this, *_next = this;
  bool _frozen = false;
};

// Directed graph of objects, whose arcs carry an orientation. Objects and containers fill it with their dependencies:
// an arc leads from an object to one that it refers to. A null object is fatal, except for IsNode.
class HyxQelGraph : public HyxQelVirtual {
  HyxDeclareClassPool(HyxQelGraph, 10, hyxqelPoolTEMP)

  enum Options : unsigned {
    KeepDirectArcs = 1,
    KeepReverseArcs = 2   // only a graph that is dedicated to a factory can do without
  };

  // Management and type are those of the arrays that hold the arcs: they decide whether a repeated arc is kept twice,
  // and whether an arc holds a use count on its objects. The caller deletes the graph.
  static HyxQelGraph* Create(unsigned options, unsigned management, unsigned type);
  ~HyxQelGraph() override;

  // A graph without nodes so far finds them through the factory's temporary values from now on, which nobody else can
  // use while it lives, and takes objects of that factory only. Keeps a reference; null does nothing, a second
  // dedication is fatal.
  void DedicateToFactory(HyxGeoFactory*);
  HyxGeoFactory* IsDedicatedToFactory() const { return _factory.get(); }

  // These make the nodes that are missing. A frozen node takes no more direct arcs: announcing or adding one is fatal.
  void AddArc(HyxIQelObject* from, HyxIQelObject* to, short orientation);
  void EstimateDirectArcs(HyxIQelObject*, int count);
  void FreezeNode(HyxIQelObject*);
  void BuildGraph(HyxIQelUnknown*);   // adds an object with all that it depends on, or all objects of a factory

  void DelNodes(HyxQelArrayOfOrientedObjects&);   // with their arcs; the graph must keep both directions

  // Arrays that receive arcs are refilled, and take the graph's management and type.
  short IsNode(HyxIQelObject*) const;                                         // 0 no, 1 yes, 2 frozen
  void GetArcsReverse(HyxIQelObject*, HyxQelArrayOfOrientedObjects&) const;   // needs reverse arcs
  // those that no arc leads to; their number. Needs reverse arcs
  int GetStartingNodesDirect(HyxQelArrayOfOrientedObjects&) const;
  void* NextNode(void* node) const;   // in order of creation: null gives the first, null ends
  // 0 for null
  int GetNode(void* node, HyxIQelObject*&, HyxQelArrayOfOrientedObjects* direct,
              HyxQelArrayOfOrientedObjects* reverse) const;
  void Statistics(int& nodes, int& directArcs, int& reverseArcs) const;

  // Whether an object that refers to another several times adds an arc for each; 0 at first.
  unsigned char IsMultipleSameArc() const { return _multipleSameArc; }
  void SetMultipleSameArc(unsigned char multiple) { _multipleSameArc = multiple; }

protected:
  HyxQelGraph(unsigned options, unsigned management, unsigned type);
  // the table of nodes; fatal where the factory's temporary values serve, or without reverse arcs
  HyxHashTabHyxVdGraphNode* RequireNodeArcs();

private:
  typedef HyxVdGraphNode Node;

  bool IsOfAnotherFactory(HyxIQelObject*) const;
  Node* FindNode(HyxIQelObject*) const;
  Node& RequireNode(HyxIQelObject*);
  HyxQelArrayOfOrientedObjects& RequireArcs(Node::Arcs&) const;
  void RequireOptions(unsigned options) const;
  void RemoveOppositeArcs(const Node&, Node::Arcs Node::*arcs, Node::Arcs Node::*opposite);

  unsigned _options, _management, _type;
  unsigned char _multipleSameArc = 0;
  HyxKept<HyxGeoFactory> _factory;
  std::unique_ptr<HyxQelTempoULONGPTR> _store;   // object to node; at most one of these two is there
  std::unique_ptr<HyxHashTabHyxVdGraphNode> _table;
  Node _ring;   // stands for no object: before the first node and behind the last
};
