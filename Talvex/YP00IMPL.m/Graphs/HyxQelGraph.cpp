/*
 * Keeps a directed graph whose nodes stand for objects. Every node is linked into a ring in order
 * of creation, which serves for iteration and destruction, and is also registered for lookup,
 * either as a temporary value in the store of a factory or in a hash table. A node holds its
 * outgoing and incoming arcs in two arrays, made on first use and filled as the options ask.
 * DedicateToFactory has to come before the first node if the store is to be used.
 */
#include "HyxQelGraph.h"
#include "HyxGeoFactory.h"
#include "HyxQelDebug.h"
#include "HyxQelHashTable.h"
#include "HyxQelTempoULONGPTR.h"
#include "HyxQelnull.h"

namespace {

constexpr unsigned AnyKind = 1;

// Different interface pointers may lead to one implementation, so its address identifies the node.
// The pointer itself serves where there is none.
const void* IdentityOf(HyxIQelObject* object) {
  const void* implementation = object ? object->GetImplementQel(AnyKind) : nullptr;
  return implementation ? implementation : object;
}

int SizeOf(const std::unique_ptr<HyxQelArrayOfOrientedObjects>& arcs) { return arcs ? arcs->Size() : 0; }

// Arcs that were never made count as empty. Otherwise the assignment also gives out the management
// and type of the arcs.
void CopyArcs(const HyxQelArrayOfOrientedObjects* arcs, HyxQelArrayOfOrientedObjects& out) {
  if (arcs) out = *arcs;
  else out.Clear();
}

// Spares an array the search for duplicates while it is given objects that are known to differ.
class WithoutDuplicateSearch {
public:
  explicit WithoutDuplicateSearch(HyxQelArrayOfOrientedObjects& array)
      : _array(array), _former(array.SetDuplicationAuthorized(1)) {}
  WithoutDuplicateSearch(const WithoutDuplicateSearch&) = delete;
  // The former setting comes back even if adding throws.
  ~WithoutDuplicateSearch() { _array.SetDuplicationAuthorized(_former); }

private:
  HyxQelArrayOfOrientedObjects& _array;
  unsigned char _former;
};

}

HyxVdGraphNode::HyxVdGraphNode(HyxIQelObject* object) : _object(object), _identity(IdentityOf(object)) {}

// This also runs for nodes never put into the ring, such as the probe in FindNode, so the links
// must be valid from construction on.
HyxVdGraphNode::~HyxVdGraphNode() {
  _previous->_next = _next;
  _next->_previous = _previous;
}

HyxQelGraph* HyxQelGraph::Create(unsigned options, unsigned management, unsigned type) {
  return new HyxQelGraph(options, management, type);
}

HyxQelGraph::HyxQelGraph(unsigned options, unsigned management, unsigned type)
    : _options(options), _management(management), _type(type) {}

// Objects may have been removed meanwhile, so none of them is touched here. When the store is destroyed, it clears the
// temporary values of those that are left.
HyxQelGraph::~HyxQelGraph() {
  while (_ring._next != &_ring) delete _ring._next;
}

void HyxQelGraph::DedicateToFactory(HyxGeoFactory* factory) {
  if (_factory) HyxQelnull();
  if (!factory) return;
  // Once nodes are in the table the store is not made, since FindNode would look only there and
  // miss them.
  if (!_table) _store.reset(HyxQelTempoULONGPTR::Create(factory));
  _factory = HyxKeep(factory);
}

void HyxQelGraph::AddArc(HyxIQelObject* from, HyxIQelObject* to, short orientation) {
  if (!from || !to) HyxQelnull();
  Node& start = RequireNode(from);
  Node& end = RequireNode(to);
  // Only the start is tested: a frozen node gets no new outgoing arcs through AddArc but may still
  // become the end of one.
  if (start._frozen) HyxQelnull();
  // The arcs take the pointer kept in the node, not the one passed in, so that an object reached
  // through two interfaces is the same entry in the arrays.
  if (_options & KeepDirectArcs) RequireArcs(start._direct).Add(end._object, orientation);
  if (_options & KeepReverseArcs) RequireArcs(end._reverse).Add(start._object, orientation);
}

// The node is made if it is missing, even when the count is not positive and nothing is reserved.
void HyxQelGraph::EstimateDirectArcs(HyxIQelObject* object, int count) {
  Node& node = RequireNode(object);
  if (node._frozen) HyxQelnull();
  if (count > 0 && (_options & KeepDirectArcs)) RequireArcs(node._direct).RequireMemory(count);
}

void HyxQelGraph::FreezeNode(HyxIQelObject* object) { RequireNode(object)._frozen = true; }

void HyxQelGraph::BuildGraph(HyxIQelUnknown* object) { HyxQelDebug::BuildGraph(this, object); }

// Removes the nodes and every arc that touches them. With arcs A to B and B to C, deleting B finds
// the neighbours A and C, takes B out of the direct arcs of A and the reverse arcs of C, and then
// deletes the node. Both kinds of arcs are needed, or some neighbours would not be found.
void HyxQelGraph::DelNodes(HyxQelArrayOfOrientedObjects& objects) {
  if ((!_table && !_store) || !objects.Size()) return;
  RequireOptions(KeepDirectArcs | KeepReverseArcs);
  std::vector<Node*> nodes;
  std::unordered_set<HyxIQelObject*> unwanted;
  for (int i = 0; i < objects.Size(); ++i) {
    Node* const node = FindNode(objects[i]);
    // Objects that are no nodes are skipped, and a repeated one is taken once, which prevents a
    // second delete. The set holds the pointers that the arcs hold.
    if (node && unwanted.insert(node->_object).second) nodes.push_back(node);
  }
  // Neighbours are looked up while all nodes are still registered, because the search goes through
  // FindNode.
  const std::unordered_set<Node*> neighbours = FindNeighbours(nodes);

  for (Node* node : nodes) {
    if (_store) _store->Unset(node->_object);
    else _table->Remove(node);
  }
  for (Node* neighbour : neighbours) {
    for (const Node::Arcs* arcs : {&neighbour->_direct, &neighbour->_reverse})
      if (*arcs) (*arcs)->RemoveObjects(unwanted);
  }
  // Deletion comes last, because a node to be deleted can also be a neighbour whose arcs were just
  // changed.
  for (Node* node : nodes) delete node;
}

// Answers 0 for no node, 1 for a node and 2 for a frozen one.
short HyxQelGraph::IsNode(HyxIQelObject* object) const {
  const Node* node = FindNode(object);
  return node ? 1 + node->_frozen : 0;
}

void HyxQelGraph::GetArcsReverse(HyxIQelObject* object, HyxQelArrayOfOrientedObjects& out) const {
  if (!object) HyxQelnull();
  RequireOptions(KeepReverseArcs);
  const Node* node = FindNode(object);
  CopyArcs(node ? node->_reverse.get() : nullptr, out);
}

// Collects the nodes without incoming arcs, in order of creation. With arcs A to B and B to C that
// is A alone; a graph that is one closed cycle gives none.
int HyxQelGraph::GetStartingNodesDirect(HyxQelArrayOfOrientedObjects& out) const {
  RequireOptions(KeepReverseArcs);
  out.Clear();
  const WithoutDuplicateSearch distinct(out);
  for (const Node* node = _ring._next; node != &_ring; node = node->_next)
    if (!SizeOf(node->_reverse)) out.Add(node->_object, 0);
  return out.Size();
}

// A null handle starts the iteration and a null answer ends it. The handle must belong to a node
// that still exists, as its link is read.
void* HyxQelGraph::NextNode(void* node) const {
  Node* next = node ? static_cast<Node*>(node)->_next : _ring._next;
  return next == &_ring ? nullptr : next;
}

int HyxQelGraph::GetNode(void* handle, HyxIQelObject*& object, HyxQelArrayOfOrientedObjects* direct,
                         HyxQelArrayOfOrientedObjects* reverse) const {
  const Node* node = static_cast<Node*>(handle);
  // For a null handle the outputs stay as they were.
  if (!node) return 0;
  object = node->_object;
  if (direct) CopyArcs(node->_direct.get(), *direct);
  if (reverse) CopyArcs(node->_reverse.get(), *reverse);
  return 1;
}

// An arc kept in both directions is counted once in each of the two sums.
void HyxQelGraph::Statistics(int& nodes, int& directArcs, int& reverseArcs) const {
  nodes = 0;
  directArcs = 0;
  reverseArcs = 0;
  for (const Node* node = _ring._next; node != &_ring; node = node->_next) {
    ++nodes;
    directArcs += SizeOf(node->_direct);
    reverseArcs += SizeOf(node->_reverse);
  }
}

HyxHashTabHyxVdGraphNode* HyxQelGraph::RequireNodeArcs() {
  if (_store) HyxQelnull();
  // RequireNode comes here when there is no store, so such a graph cannot get its first node
  // without KeepReverseArcs.
  RequireOptions(KeepReverseArcs);
  const auto hash = [](Node* node) { return HyxQelHashTable::HashKeyFunction(const_cast<void*>(node->_identity)); };
  const auto compare = [](Node* a, Node* b) -> int { return a->_identity != b->_identity; };
  if (!_table) _table = std::make_unique<HyxHashTabHyxVdGraphNode>(hash, compare);
  return _table.get();
}

// The temporary value of an object of another factory belongs to somebody else, and is not a node of this graph.
bool HyxQelGraph::IsOfAnotherFactory(HyxIQelObject* object) const {
  const HyxGeoFactory* factory = object->GetContainer(0, HyxQelImplicit);
  // An object that names no factory is not taken for a foreign one.
  return factory && factory != _store->Factory();
}

HyxQelGraph::Node* HyxQelGraph::FindNode(HyxIQelObject* object) const {
  if (!object) return nullptr;
  if (_store) {
    unsigned long long address = 0;
    return !IsOfAnotherFactory(object) && _store->Get(object, address) ? reinterpret_cast<Node*>(address) : nullptr;
  }
  // The table compares identities only, so a temporary node without arcs is enough to search with.
  Node probe(object);
  return _table ? _table->Locate(&probe) : nullptr;
}

HyxQelGraph::Node& HyxQelGraph::RequireNode(HyxIQelObject* object) {
  if (Node* node = FindNode(object)) return *node;
  if (!object || (_store && IsOfAnotherFactory(object))) HyxQelnull();
  // The node stays owned here until it is registered, so a failure in Set or Insert frees it
  // before it has entered the ring. Afterwards the ring owns it, until DelNodes or the destructor
  // deletes it.
  auto node = std::make_unique<Node>(object);
  if (_store) _store->Set(object, reinterpret_cast<uintptr_t>(node.get()));
  else RequireNodeArcs()->Insert(node.get());
  node->_previous = _ring._previous;
  node->_next = &_ring;
  _ring._previous->_next = node.get();
  _ring._previous = node.get();
  return *node.release();
}

HyxQelArrayOfOrientedObjects& HyxQelGraph::RequireArcs(Node::Arcs& arcs) const {
  if (!arcs) arcs = std::make_unique<HyxQelArrayOfOrientedObjects>(_management, _type);
  return *arcs;
}

void HyxQelGraph::RequireOptions(unsigned options) const {
  if ((_options & options) != options) HyxQelnull();
}

// The nodes to which arcs lead from these, or from which they come. These may be among them.
std::unordered_set<HyxQelGraph::Node*> HyxQelGraph::FindNeighbours(const std::vector<Node*>& nodes) const {
  std::unordered_set<Node*> neighbours;
  for (const Node* node : nodes) {
    for (const Node::Arcs* arcs : {&node->_direct, &node->_reverse}) {
      for (int i = 0; i < SizeOf(*arcs); ++i) {
        Node* const neighbour = FindNode((**arcs)[i]);
        // AddArc makes nodes of both ends, so an arc to an object without a node means that the
        // graph is inconsistent.
        if (!neighbour) HyxQelnull();
        neighbours.insert(neighbour);
      }
    }
  }
  return neighbours;
}
