#pragma once
#include "HyxHashTab.h"
#include "HyxKept.h"
#include "HyxQelArrayOfOrientedObjects.h"
#include "HyxQelVirtual.h"
#include <vector>

class HyxGeoFactory;
class HyxQelTempoULONGPTR;

// An object of a graph, with its arcs. The nodes of a graph form a ring, which a node leaves when it is destroyed.
class HyxVdGraphNode {
  HyxDeclareClassPool(HyxVdGraphNode, 10, hyxqelPoolTEMP)

  explicit HyxVdGraphNode(HyxIQelObject* object = nullptr);
  ~HyxVdGraphNode();

private:
  friend class HyxQelGraph;
  typedef std::unique_ptr<HyxQelArrayOfOrientedObjects> Arcs;   // null until the first arc comes

  HyxIQelObject* _object;
  const void* _identity;   // the same for all interfaces of the object
  Arcs _direct, _reverse;
  HyxVdGraphNode* _previous = this;
  HyxVdGraphNode* _next = this;
  bool _frozen = false;
};

// A directed graph of objects, whose arcs carry an orientation from -1 to 2. Objects and containers fill it with their
// dependencies: an arc leads from an object to one that it refers to. The direct arcs of a node are those that leave
// it, and its reverse arcs are those that arrive.
//
// A null object raises HyxFatalError, except in IsNode. So does an operation that needs arcs which the graph doesn't
// keep.
class HyxQelGraph : public HyxQelVirtual {
  HyxDeclareClassPool(HyxQelGraph, 10, hyxqelPoolTEMP)

  enum Options : unsigned {
    KeepDirectArcs = 1,
    KeepReverseArcs = 2   // only a graph that is dedicated to a factory can do without
  };

  // Makes an empty graph, which the caller deletes. `options` combines the bits of Options. `management` and `type` are
  // given to each HyxQelArrayOfOrientedObjects that holds arcs: they decide whether a repeated arc is kept twice,
  // whether an arc holds a reference on its objects, and which objects are taken.
  static HyxQelGraph* Create(unsigned options, unsigned management, unsigned type);
  ~HyxQelGraph() override;

  // Ties the graph to a factory, on which it keeps a reference. If the graph has no nodes yet, it takes only objects of
  // that factory from now on, and finds their nodes through the factory's temporary values (HyxQelTempoULONGPTR.h).
  // Nobody else can use those while the graph lives. Null does nothing, and a second dedication raises HyxFatalError.
  void DedicateToFactory(HyxGeoFactory*);
  HyxGeoFactory* IsDedicatedToFactory() const { return _factory.get(); }

  // AddArc, EstimateDirectArcs and FreezeNode first make a node for an object that has none. EstimateDirectArcs
  // reserves room for `count` arcs. A frozen node takes no more direct arcs: adding or estimating one raises
  // HyxFatalError.
  void AddArc(HyxIQelObject* from, HyxIQelObject* to, short orientation);
  void EstimateDirectArcs(HyxIQelObject*, int count);
  void FreezeNode(HyxIQelObject*);

  // Adds an object together with all that it depends on. Given a factory, it adds all objects of the factory.
  void BuildGraph(HyxIQelUnknown*);

  // Removes the nodes of these objects with their arcs, and ignores objects that have no node. The graph must keep both
  // direct and reverse arcs.
  void DelNodes(HyxQelArrayOfOrientedObjects& objects);

  // Answers 0 if the object has no node, 1 if it has one, and 2 if that node is frozen.
  short IsNode(HyxIQelObject*) const;

  // Replaces the contents of `out` by the objects from which an arc leads to this one. If there are any, `out` also
  // takes the management and the type of the graph. The graph must keep reverse arcs.
  void GetArcsReverse(HyxIQelObject*, HyxQelArrayOfOrientedObjects& out) const;

  // Replaces the contents of `out` by the objects to which no arc leads, and answers their number. The graph must keep
  // reverse arcs.
  int GetStartingNodesDirect(HyxQelArrayOfOrientedObjects& out) const;

  // Walks the nodes in the order in which they were made. It answers the first one for null, and null after the last.
  void* NextNode(void* node) const;

  // Gives the object and the arcs of a node that NextNode has answered, and answers 1. Either array may be null. An
  // array has its contents replaced, and with arcs it takes the management and the type of the graph. For a null node
  // it changes nothing and answers 0.
  int GetNode(void* node, HyxIQelObject*& object, HyxQelArrayOfOrientedObjects* direct,
              HyxQelArrayOfOrientedObjects* reverse) const;
  void Statistics(int& nodes, int& directArcs, int& reverseArcs) const;

  // Whether an object that refers to another several times adds an arc each time. In a new graph it doesn't.
  unsigned char IsMultipleSameArc() const { return _multipleSameArc; }
  void SetMultipleSameArc(unsigned char multiple) { _multipleSameArc = multiple; }

protected:
  HyxQelGraph(unsigned options, unsigned management, unsigned type);

  // Answers the table of nodes, which it makes if need be. It raises HyxFatalError if the graph finds its nodes through
  // a factory's temporary values, or keeps no reverse arcs.
  HyxHashTabHyxVdGraphNode* RequireNodeArcs();

private:
  typedef HyxVdGraphNode Node;

  bool IsOfAnotherFactory(HyxIQelObject*) const;
  Node* FindNode(HyxIQelObject*) const;
  Node& RequireNode(HyxIQelObject*);
  HyxQelArrayOfOrientedObjects& RequireArcs(Node::Arcs&) const;
  void RequireOptions(unsigned options) const;
  std::unordered_set<Node*> FindNeighbours(const std::vector<Node*>&) const;

  unsigned _options, _management, _type;
  unsigned char _multipleSameArc = 0;
  HyxKept<HyxGeoFactory> _factory;
  // The two ways from an object to its node. A graph has at most one of them.
  std::unique_ptr<HyxQelTempoULONGPTR> _store;
  std::unique_ptr<HyxHashTabHyxVdGraphNode> _table;
  Node _ring;   // stands for no object, and closes the ring between the last node and the first
};
