/*
 * Holds a mesh of nodes and elements in memory, with links to the cells, faces, edges and vertices
 * its parts came from. Nodes are found by identifier or by position; elements lie in an array,
 * with a hash table beside it that leads from an identifier to an index. Positions start at 1 and
 * 0 means not found, while the arrays start at 0. Elements name their nodes by identifier, so
 * points are looked up at the time of a query. Groups note the runs in which nodes and elements
 * arrived, and the record of the mesh is written by them.
 */
#include "HyxQelOrmModelImpl.h"
#include "HyxMathTransformation.h"
#include "HyxTalvexError.h"

namespace {

// In the tables of this class, what is found by an identifier or a tag has that number as its hash.
unsigned HashOf(int id) { return static_cast<unsigned>(id); }
// The test accepts whatever has the hash, because the conversion from int to unsigned gives
// different identifiers different numbers. The answer is an index from 0, negative when there is
// none.
template <class T> int FindById(const HyxHashedArray<T>& entries, int id) {
  return entries.Find(HashOf(id), [](const T&) { return true; });
}

}

// Gives null for a dimension other than 2 or 3. The caller owns the model and ends it with Remove.
HyxQelOrmModel* HyxQelOrmModel::Create(short dimension) {
  return dimension == 2 || dimension == 3 ? new HyxQelOrmModelImpl(dimension) : nullptr;
}

void HyxQelOrmModel::Remove(HyxQelOrmModel* model) { delete model; }

// A volume mesh counts as only tetrahedral until a group of another type is added, so an empty one
// does too.
HyxQelOrmModelImpl::HyxQelOrmModelImpl(short dimension) : _dimension(dimension), _isOnlyTetrahedral(dimension == 3) {}

// Counts the entries in use, not the spare capacity of the containers.
size_t HyxQelOrmModelImpl::GetDynamicMemoryBytes() const {
  return _nodes.Size() * sizeof(Node) + _nodeGroups.size() * sizeof(NodeGroup) + _elements.size() * sizeof(Element) +
         (_elementIndexes.Size() + _elementGroups.size() + _bodies.Size()) * sizeof(int) +
         _elementsByCell.GetMemoryBytes() + _nodesByCell.GetMemoryBytes() + _facetsByFace.GetMemoryBytes() +
         _barsByEdge.GetMemoryBytes();
}

void HyxQelOrmModelImpl::AddNodes(int count, int start, const float* coordinates, const float* densities) {
  // Checked before anything is changed, so a start too high for the count leaves the mesh as it
  // was.
  if (start > HighestStart(count))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, "Start",
                               std::numeric_limits<int>::min(), HighestStart(count));
  // The group is opened empty because AddNode extends the last group and needs one to be there.
  _nodeGroups.push_back({start, 0});
  for (int i = 0; i < count; ++i) {
    AddNode(start + i, coordinates, densities ? std::optional(densities[i]) : std::nullopt);
    coordinates += 3;
  }
}

// Where a node is missing from its group because it was there before, a new group begins behind it.
void HyxQelOrmModelImpl::AddNode(int id, const float* coordinates, std::optional<float> density) {
  // The first node with an identifier stays; the coordinates and density of a later one are
  // dropped.
  if (FindNode(id)) return;
  _nodes.Add(HashOf(id), {id, density, HyxMathPoint(coordinates[0], coordinates[1], coordinates[2])});
  const NodeGroup& last = _nodeGroups.back();
  // With nodes 1 to 3 present, adding 3 nodes from 2 skips 2 and 3 and leaves the group {2, 0};
  // node 4 isn't 2 + 0, so it goes into a new group {4, 1}. The push may move the groups, so last
  // must not be used after it.
  if (id != last.start + last.count) _nodeGroups.push_back({id, 0});
  ++_nodeGroups.back().count;
}

// A mesh of dimension 2 takes quadrangles and triangles only; one of dimension 3 takes the other
// types, bars and elements without nodes included.
bool HyxQelOrmModelImpl::TakesElements(QelOrmModelElementType type) const {
  const bool isPlane = type == Quadrangle || type == Triangle;
  return isPlane == (_dimension == 2);
}

HRESULT HyxQelOrmModelImpl::AddElements(int count, QelOrmModelElementType type, const int* ids, const int* nodes,
                                        const float* densities) {
  if (!TakesElements(type)) return E_FAIL;
  count = std::max(count, 0);
  const int nodeCount = GetNbNodesPerElement(type);
  // The number of nodes is enough to compare, since among the types that one dimension takes no
  // two share it. An empty group has no type: after 2 tetrahedra, 0 hexahedra and 3 tetrahedra the
  // groups are 2 and 3, the empty one having taken the last three.
  const bool joinsLastGroup = !_elements.empty() && _elements.back().nodeCount == nodeCount;
  if (joinsLastGroup) _elementGroups.back() += count;
  else _elementGroups.push_back(count);
  if (type != Tetrahedron) _isOnlyTetrahedral = false;
  for (int i = 0; i < count; ++i) {
    AddElement(ids[i], type, nodes, densities ? densities[i] : 0);
    nodes += nodeCount;
  }
  return S_OK;
}

void HyxQelOrmModelImpl::AddElement(int id, QelOrmModelElementType type, const int* nodes, float density) {
  Element element{id, density, false, GetNbNodesPerElement(type), {}};
  // Only the first nodeCount places are filled, so readers must stop there.
  std::copy_n(nodes, element.nodeCount, element.nodes.begin());
  // A repeated identifier still adds an element, unlike a repeated node, but the table keeps
  // leading to the first one. The index is taken before the push, so the third element gets 2.
  if (!FindElement(id)) _elementIndexes.Add(HashOf(id), GetNbElements());
  _elements.push_back(element);
}

void HyxQelOrmModelImpl::SetElementsFrozen(const HyxRawCollint& ids) {
  // The list counts from 1. Identifiers that aren't found are passed over.
  for (int i = 1; i <= ids.Size(); ++i)
    if (Element* const element = FindElement(ids[i])) element->isFrozen = true;
}

bool HyxQelOrmModelImpl::IsFrozenElement(int id) const {
  // An unknown identifier has position 0, for which ElementAt gives null, so it counts as not
  // frozen.
  const Element* const element = ElementAt(GetElementPosInList(id));
  return element && element->isFrozen;
}

void HyxQelOrmModelImpl::Transform(const HyxMathTransformation& transformation) {
  // Elements need no update, as they hold identifiers and not points.
  for (int i = 0; i < _nodes.Size(); ++i) _nodes[i].point = transformation * _nodes[i].point;
}

const HyxQelOrmModelImpl::Node* HyxQelOrmModelImpl::NodeAt(int position) const {
  return position >= 1 && position <= _nodes.Size() ? &_nodes[position - 1] : nullptr;
}
// The pointer holds only until the next element is added, which may move the array.
const HyxQelOrmModelImpl::Element* HyxQelOrmModelImpl::ElementAt(int position) const {
  return position >= 1 && position <= GetNbElements() ? &_elements[position - 1] : nullptr;
}

const HyxQelOrmModelImpl::Node* HyxQelOrmModelImpl::FindNode(int id) const { return NodeAt(GetNodePosInList(id)); }
HyxQelOrmModelImpl::Element* HyxQelOrmModelImpl::FindElement(int id) {
  return const_cast<Element*>(ElementAt(GetElementPosInList(id)));
}

int HyxQelOrmModelImpl::GetNodePosInList(int id) const { return FindById(_nodes, id) + 1; }
// The place in the table and the place in the array differ once an identifier was repeated. With
// elements 7, 7 and 9 the table has two entries; 9 is found at 1, which holds index 2, so its
// position is 3.
int HyxQelOrmModelImpl::GetElementPosInList(int id) const {
  const int found = FindById(_elementIndexes, id);
  return found < 0 ? 0 : _elementIndexes[found] + 1;
}

int HyxQelOrmModelImpl::GetIdElementWithNodes(int position, HyxRawCollint& nodes) const {
  const Element* const element = ElementAt(position);
  if (!element) return 0;
  // Appends, so what the list held before stays in front.
  nodes.Append(HyxRawCollint(element->nodes.data(), element->nodeCount));
  return element->id;
}

int HyxQelOrmModelImpl::GetIdElementWithDensity(int position, float& density) const {
  const Element* const element = ElementAt(position);
  if (!element) return 0;
  density = element->density;
  return element->id;
}

int HyxQelOrmModelImpl::GetElementId(int position) const {
  const Element* const element = ElementAt(position);
  return element ? element->id : 0;
}

int HyxQelOrmModelImpl::GetNodeId(int position) const {
  // An empty mesh answers 0 for whatever position, a filled one -1 for a position out of range.
  // The record of an empty mesh thus gets 0 as its first identifier.
  if (GetNbNodes() == 0) return 0;
  const Node* const node = NodeAt(position);
  return node ? node->id : -1;
}

HRESULT HyxQelOrmModelImpl::GetElementNodeCoordinates(int position, HyxListValHyxMathPoint& points) const {
  const Element* const element = ElementAt(position);
  if (!element) return E_FAIL;
  // Identifiers without a node in the mesh are left out, so there may be fewer points than
  // nodeCount though the answer is S_OK.
  for (int i = 0; i < element->nodeCount; ++i)
    if (const Node* const node = FindNode(element->nodes[i])) points.Append(node->point);
  return S_OK;
}

HRESULT HyxQelOrmModelImpl::GetElementCOG(int position, HyxMathPoint& centre) const {
  // Set first, so that the centre is the origin when there is no such element, or when it has no
  // nodes and the division is left out.
  centre = HyxMathO;
  const Element* const element = ElementAt(position);
  if (!element) return E_FAIL;
  HyxMathVector sum;
  for (int i = 0; i < element->nodeCount; ++i)
    if (const Node* const node = FindNode(element->nodes[i])) sum += node->point - HyxMathO;
  if (element->nodeCount > 0) centre = HyxMathO + sum / element->nodeCount;
  return S_OK;
}

HRESULT HyxQelOrmModelImpl::GetNodeCoordinates(int position, HyxMathPoint& point) const {
  const Node* const node = NodeAt(position);
  if (!node) return E_FAIL;
  point = node->point;
  return S_OK;
}

HRESULT HyxQelOrmModelImpl::GetNodeCoordinatesFromId(int id, HyxMathPoint& point) const {
  return GetNodeCoordinates(GetNodePosInList(id), point);
}

// S_FALSE says that there is no density, and density is then NoDensity. It is a success code, so
// callers must compare with S_OK or ask for hasDensity.
HRESULT HyxQelOrmModelImpl::GiveDensity(const std::optional<float>& found, float& density, bool* hasDensity) {
  density = found.value_or(NoDensity);
  if (hasDensity) *hasDensity = found.has_value();
  return found ? S_OK : S_FALSE;
}

HRESULT HyxQelOrmModelImpl::GetNodeDensity(int position, float& density, bool* hasDensity) const {
  if (hasDensity) *hasDensity = false;
  const Node* const node = NodeAt(position);
  return node ? GiveDensity(node->density, density, hasDensity) : E_FAIL;
}

// In a mesh with nodes an unknown identifier gives S_FALSE and NoDensity, where GetNodeDensity
// gives E_FAIL for an unknown position and leaves density untouched.
HRESULT HyxQelOrmModelImpl::GetNodeDensityFromId(int id, float& density, bool* hasDensity) const {
  if (hasDensity) *hasDensity = false;
  if (GetNbNodes() == 0) return E_FAIL;
  const Node* const node = FindNode(id);
  return GiveDensity(node ? node->density : std::nullopt, density, hasDensity);
}

HRESULT HyxQelOrmModelImpl::SetOriginBody(const HyxRawCollint& bodies) {
  const bool isFirst = _bodies.Size() == 0;
  _bodies.Append(bodies);
  // Duplicates go only when a list joins an earlier one; the first is kept as given.
  if (!isFirst) _bodies.RemoveDuplicates();
  return S_OK;
}

HRESULT HyxQelOrmModelImpl::SetElementsOriginCell(int cell, const HyxRawCollint& elements) {
  return _elementsByCell.Add(cell, elements);
}

HRESULT HyxQelOrmModelImpl::SetNodesOriginCell(int cell, const HyxRawCollint& nodes) {
  // SetNodesOriginVertex fills the same table without this flag, so the flag alone tells that this
  // method was used.
  _isOldCodeCalled = true;
  return _nodesByCell.Add(cell, nodes);
}

HRESULT HyxQelOrmModelImpl::SetElementFacetsOriginFace(int face, const HyxRawCollint& elements,
                                                       const HyxRawCollint& facets) {
  return _facetsByFace.Add(face, elements, facets);
}

HRESULT HyxQelOrmModelImpl::SetElementBarsOriginEdge(int edge, const HyxRawCollint& elements,
                                                     const HyxRawCollint& bars) {
  return _barsByEdge.Add(edge, elements, bars);
}

HRESULT HyxQelOrmModelImpl::SetNodesOriginVertex(int vertex, const HyxRawCollint& nodes) {
  // Cells and vertices share one table, so the nodes of a cell and a vertex with the same tag end
  // up in one list.
  return _nodesByCell.Add(vertex, nodes);
}

HRESULT HyxQelOrmModelImpl::GetElementsLinkedToCellTag(int cell, HyxRawCollint& elements) const {
  return _elementsByCell.Get(cell, elements);
}
HRESULT HyxQelOrmModelImpl::GetNodesLinkedToCellTag(int cell, HyxRawCollint& nodes) const {
  return _nodesByCell.Get(cell, nodes);
}
HRESULT HyxQelOrmModelImpl::GetFacetsLinkedToFaceTag(int face, HyxRawCollint& elements, HyxRawCollint& facets) const {
  return _facetsByFace.Get(face, elements, &facets);
}
HRESULT HyxQelOrmModelImpl::GetBarsLinkedToEdgeTag(int edge, HyxRawCollint& elements, HyxRawCollint& bars) const {
  return _barsByEdge.Get(edge, elements, &bars);
}

int HyxQelOrmModelImpl::SetDensity(int position, float density) {
  if (!ElementAt(position)) return 0;
  _elements[position - 1].density = density;
  return 1;
}

int HyxQelOrmModelImpl::GetNbNodesPerElement(QelOrmModelElementType type) {
  switch (type) {
    case Bar: return 2;
    case Triangle: return 3;
    case Tetrahedron:
    case Quadrangle: return 4;
    case Pyramid: return 5;
    case Prism: return 6;
    case Hexahedron: return 8;
    case WithoutNodes: break;
  }
  return 0;
}

// Reverses GetNbNodesPerElement, with the dimension deciding between the two types of 4 nodes. An
// unknown count gives Tetrahedron, so a caller that must notice it turns the type back into a
// count: 7 comes back as 4.
HyxQelOrmModel::QelOrmModelElementType HyxQelOrmModelImpl::GetElementTypeFromNbNode(int nodeCount) const {
  switch (nodeCount) {
    case 2: return Bar;
    case 3: return Triangle;
    case 4: return _dimension == 3 ? Tetrahedron : Quadrangle;
    case 5: return Pyramid;
    case 6: return Prism;
    case 8: return Hexahedron;
    default: return Tetrahedron;
  }
}

int HyxQelOrmModelImpl::Origins::Find(int tag) const { return FindById(_links, tag); }

HRESULT HyxQelOrmModelImpl::Origins::Add(int tag, const HyxRawCollint& ids, const HyxRawCollint& numbers) {
  const int known = Find(tag);
  if (known < 0) {
    _links.Add(HashOf(tag), {tag, ids, numbers});
    return S_OK;
  }
  // Both lists grow in the same call, so an element and its number stay at the same place as long
  // as the caller gives lists of equal length.
  _links[known].ids.Append(ids);
  _links[known].numbers.Append(numbers);
  return S_OK;
}

HRESULT HyxQelOrmModelImpl::Origins::Get(int tag, HyxRawCollint& ids, HyxRawCollint* numbers) const {
  // Emptied before the search, so a tag that isn't found leaves no results of an earlier call.
  ids.RemoveAll();
  if (numbers) numbers->RemoveAll();
  const int found = Find(tag);
  if (found < 0) return E_FAIL;
  ids = _links[found].ids;
  if (numbers) *numbers = _links[found].numbers;
  return S_OK;
}

// The tags have the order of the entries, which Stream needs, as it writes the lists of the tags
// in that order behind them.
HyxRawCollint HyxQelOrmModelImpl::Origins::GetTags() const {
  HyxRawCollint tags(_links.Size());
  for (int i = 0; i < _links.Size(); ++i) tags.Append(_links[i].tag);
  return tags;
}

size_t HyxQelOrmModelImpl::Origins::GetMemoryBytes() const {
  size_t bytes = _links.Size() * sizeof(Links);
  for (int i = 0; i < _links.Size(); ++i) bytes += (_links[i].ids.Size() + _links[i].numbers.Size()) * sizeof(int);
  return bytes;
}
