// The record of a mesh: columns of numbers, in the order of their labels here.
#include "HyxMathStream.h"
#include "HyxMathStreamError.h"
#include "HyxQelOrmModelImpl.h"
#include "HyxTalvexError.h"
#include <span>

namespace {

// What each version of the record has brought.
enum RecordVersion : unsigned {
  WithDensities = 1,
  WithOrigins = 2,
  WithDimension = 3,
  WithListOfDensities = 4,
  WithFacetsAndBars = 5,
  WithOldCodeFlag = 6,
  // Stream writes this version, and UnStream refuses a higher one. The reading steps compare with
  // >=, so a new member needs a higher number and must become Current.
  Current = WithOldCodeFlag
};

// Writes no count, so the reader must know it from an earlier column; WriteList puts the count in
// front.
void WriteNumbers(HyxMathStream& stream, const std::vector<int>& numbers, const char* label) {
  stream.WriteLong(numbers.data(), static_cast<int>(numbers.size()), label);
}

// The count comes from the record, so it is checked before it sizes the vector.
std::vector<int> ReadNumbers(HyxMathStream& stream, int count) {
  stream.CheckCount(count, sizeof(int));   // a negative one counts as too large
  std::vector<int> numbers(count);
  stream.ReadLong(numbers.data(), count);
  return numbers;
}

std::vector<float> ReadFloats(HyxMathStream& stream, size_t count) {
  stream.CheckCount(count, sizeof(float));
  std::vector<float> floats(count);
  for (float& value : floats) stream.ReadFloat(value);
  return floats;
}

int ReadNumber(HyxMathStream& stream) {
  int number;
  stream.ReadLong(number);
  return number;
}

void WriteList(HyxMathStream& stream, const HyxRawCollint& list, const char* countLabel, const char* label) {
  stream.WriteLong(list.Size(), countLabel);
  for (int i = 1; i <= list.Size(); ++i) stream.WriteLong(list[i], label);
}

HyxRawCollint ReadList(HyxMathStream& stream) {
  const std::vector<int> numbers = ReadNumbers(stream, ReadNumber(stream));
  return {numbers.data(), static_cast<int>(numbers.size())};
}

}

// The order of these calls is the format, and UnStream must read in the same order. The dimension
// goes ahead of the elements because only their numbers of nodes are written, and 4 nodes mean a
// tetrahedron or a quadrangle depending on it.
void HyxQelOrmModelImpl::Stream(HyxMathStream& stream) const {
  stream.WriteULong(Current, "iVersion");
  stream.WriteShort(_dimension, "Dimension");
  WriteNodes(stream);
  WriteElements(stream);
  WriteList(stream, _bodies, "NbOriginBodies", "OriginBodies");
  _elementsByCell.Stream(stream);
  _nodesByCell.Stream(stream);
  _facetsByFace.Stream(stream);
  _barsByEdge.Stream(stream);
  stream.WriteBoolean(_isOldCodeCalled, "OldCodeIsCalled");
}

// The list of nodes with densities has their identifiers plus 1.
void HyxQelOrmModelImpl::WriteNodes(HyxMathStream& stream) const {
  HyxRawCollint withDensity;
  // The sum is unsigned because the highest int would overflow: 2147483647 becomes -2147483648 in
  // the record, and ReadNodes takes the 1 off in the same way.
  for (int i = 0; i < GetNbNodes(); ++i)
    if (_nodes[i].density) withDensity.Append(static_cast<int>(_nodes[i].id + 1u));
  WriteList(stream, withDensity, "NbNodesWithDensity", "NodesWithDensity");

  stream.WriteLong(GetNbNodes(), "NbNode");
  stream.WriteLong(GetNodeId(1), "StartIndex");
  stream.WriteLong(static_cast<int>(_nodeGroups.size()), "NbNodeGroup");
  // Starts and counts are two columns, not pairs, as ReadNodeGroups reads one whole column after
  // the other.
  for (const NodeGroup& group : _nodeGroups) stream.WriteLong(group.start, "NodeGroup");
  for (const NodeGroup& group : _nodeGroups) stream.WriteLong(group.count, "NbNodePerGroup");
  // Coordinates from AddNode were floats and come back unchanged; those that Transform has
  // computed are rounded to float here.
  for (int i = 0; i < GetNbNodes(); ++i) {
    const HyxMathPoint& point = _nodes[i].point;
    for (const double coordinate : {point.x, point.y, point.z})
      stream.WriteFloat(static_cast<float>(coordinate), "Coordinates");
  }
  // A node without a density gets NoDensity here, and only the list written above tells it from a
  // node whose density is that very number.
  for (int i = 0; i < GetNbNodes(); ++i) stream.WriteFloat(_nodes[i].density.value_or(NoDensity), "Densities");
}

void HyxQelOrmModelImpl::WriteElements(HyxMathStream& stream) const {
  // Collected ahead, because their number is written before the groups and their identifiers after
  // the last element.
  std::vector<int> frozen;
  for (const Element& element : _elements)
    if (element.isFrozen) frozen.push_back(element.id);

  stream.WriteLong(GetNbElements(), "NbElement");
  stream.WriteLong(static_cast<int>(frozen.size()), "NbFrozen");
  stream.WriteLong(static_cast<int>(_elementGroups.size()), "NbElementGroup");
  WriteNumbers(stream, _elementGroups, "ElementGroup");
  const Element* first = _elements.data();
  for (const int count : _elementGroups) {
    // The elements lie in the order of their groups, so first moves on by the count. An empty
    // group has no element to ask, and first may then be the end of the array, so 0 is written.
    stream.WriteLong(count > 0 ? first->nodeCount : 0, "ElementGroupType");
    first += count;
  }

  first = _elements.data();
  // A group writes its columns one after the other: for 2 tetrahedra 2 identifiers, 8 nodes and 2
  // densities. Its elements have equal numbers of nodes, so the reader can split the middle
  // column.
  for (const int count : _elementGroups) {
    const std::span group(first, count);
    for (const Element& element : group) stream.WriteLong(element.id, "ElementIds");
    for (const Element& element : group) stream.WriteLong(element.nodes.data(), element.nodeCount, "ElementNode");
    for (const Element& element : group) stream.WriteFloat(element.density, "ElementDensity");
    first += count;
  }
  WriteNumbers(stream, frozen, "ElementFrozen");
}

// The record doesn't tell whether there are second lists, so the object that reads it must have
// the same _kind.
void HyxQelOrmModelImpl::Origins::Stream(HyxMathStream& stream) const {
  WriteList(stream, GetTags(), "NbTags", "Tags");
  for (int i = 0; i < _links.Size(); ++i) {
    WriteList(stream, _links[i].ids, "", "");
    if (_kind == InElement) WriteList(stream, _links[i].numbers, "", "");
  }
}

// What the record holds is added to what the mesh has already: a node whose identifier is known is
// passed over, and lists of a known tag grow.
void HyxQelOrmModelImpl::UnStream(HyxMathStream& stream) {
  unsigned version;
  stream.ReadULong(version);
  if (version > Current)
    HyxTalvexInternalError::Raise({HyxTalvexInternalError::UnknownVersion, "GeoObIntNewerData"},
                                  std::to_string(version).c_str());

  HyxQelOrmModelImpl result = *this;   // so that an error leaves this mesh as it is
  // A record without a dimension is of a volume mesh. The copy has brought the dimension of this
  // mesh, which must not decide here.
  result._dimension = 3;
  if (version >= WithDimension) stream.ReadShort(result._dimension);
  // Must come before the elements, whose types are worked out from the dimension.
  if (result._dimension != 2 && result._dimension != 3) HyxRaiseDamaged("dimension of a mesh", stream);
  result.ReadNodes(stream, version);
  result.ReadElements(stream);
  if (version >= WithOrigins) result.ReadOrigins(stream, version);
  *this = std::move(result);
}

void HyxQelOrmModelImpl::ReadNodes(HyxMathStream& stream, unsigned version) {
  std::vector<int> withDensity;
  // The list stands ahead of the nodes in the record, but can be applied only once they have been
  // added, at the end of this method.
  if (version >= WithListOfDensities) withDensity = ReadNumbers(stream, ReadNumber(stream));
  const int nodeCount = ReadNumber(stream);
  ReadNumber(stream);   // the first identifier, which the groups tell too
  // This also proves that nodeCount isn't negative, which the sizes below rely on.
  const std::vector<NodeGroup> groups = ReadNodeGroups(stream, nodeCount);
  // Multiplied as size_t, since three times a count above 715827882 doesn't fit into an int.
  const std::vector<float> coordinates = ReadFloats(stream, 3 * static_cast<size_t>(nodeCount));
  std::vector<float> densities(nodeCount, NoDensity);
  if (version >= WithDensities) densities = ReadFloats(stream, nodeCount);

  size_t next = 0;
  for (const NodeGroup& group : groups) {
    // Opens a group as AddNodes does, since AddNode extends the last one.
    _nodeGroups.push_back({group.start, 0});
    for (int i = 0; i < group.count; ++i, ++next) {
      const bool hasDensity = densities[next] != NoDensity;
      AddNode(group.start + i, &coordinates[3 * next], hasDensity ? std::optional(densities[next]) : std::nullopt);
    }
  }
  // The list also has those nodes whose density is just the number that stands for none.
  for (const int listed : withDensity) {
    const int position = GetNodePosInList(static_cast<int>(listed - 1u));
    if (position == 0) HyxRaiseDamaged("node with a density", stream);
    std::optional<float>& density = _nodes[position - 1].density;
    // A density that came with the column stays; only nodes that seemed to have none are changed.
    if (!density) density = NoDensity;
  }
}

// Checks that the groups have so many nodes in all, and identifiers that an int can hold.
std::vector<HyxQelOrmModelImpl::NodeGroup> HyxQelOrmModelImpl::ReadNodeGroups(HyxMathStream& stream, int nodeCount) {
  const int groupCount = ReadNumber(stream);
  const std::vector<int> starts = ReadNumbers(stream, groupCount);
  const std::vector<int> counts = ReadNumbers(stream, groupCount);
  std::vector<NodeGroup> groups;
  // Counts down instead of adding up, so no sum can overflow. With 5 nodes, counts of 3 and 2
  // leave 2 and then 0; counts of 3 and 4 stop at the second, as 4 is more than the 2 left.
  int missing = nodeCount;
  for (int i = 0; i < groupCount; ++i) {
    const bool isPossible = counts[i] >= 0 && counts[i] <= missing;
    if (!isPossible || starts[i] > HighestStart(counts[i])) HyxRaiseDamaged("group of nodes", stream);
    missing -= counts[i];
    groups.push_back({starts[i], counts[i]});
  }
  if (missing != 0) HyxRaiseDamaged("number of nodes", stream);
  return groups;
}

void HyxQelOrmModelImpl::ReadElements(HyxMathStream& stream) {
  ReadNumber(stream);   // the number of elements, which the groups tell too
  const int frozenCount = ReadNumber(stream);
  const int groupCount = ReadNumber(stream);
  const std::vector<int> counts = ReadNumbers(stream, groupCount);
  const std::vector<int> nodeCounts = ReadNumbers(stream, groupCount);
  for (int group = 0; group < groupCount; ++group) {
    _elementGroups.push_back(counts[group]);
    // An empty group was written with 0 nodes per element, which says nothing of its type, so it
    // isn't checked. A negative count passes here and is refused when the identifiers are read.
    if (counts[group] != 0) ReadElementGroup(stream, counts[group], nodeCounts[group]);
  }
  const std::vector<int> frozen = ReadNumbers(stream, frozenCount);
  // Has to wait until the elements are there to be found.
  SetElementsFrozen({frozen.data(), frozenCount});
}

void HyxQelOrmModelImpl::ReadElementGroup(HyxMathStream& stream, int count, int nodeCount) {
  // 0 is sorted out first, as GetElementTypeFromNbNode would take it for a tetrahedron. A count of
  // 7 does come back as one and fails the comparison with 4; 2 nodes in a mesh of dimension 2 give
  // a bar, which TakesElements refuses.
  const QelOrmModelElementType type = nodeCount == 0 ? WithoutNodes : GetElementTypeFromNbNode(nodeCount);
  if (GetNbNodesPerElement(type) != nodeCount || !TakesElements(type)) HyxRaiseDamaged("type of elements", stream);
  // AddElement leaves this flag alone, so it is set here as in AddElements.
  if (type != Tetrahedron) _isOnlyTetrahedral = false;
  const std::vector<int> ids = ReadNumbers(stream, count);
  stream.CheckCount(count, nodeCount * sizeof(int));
  std::vector<int> nodes(static_cast<size_t>(count) * nodeCount);
  for (int& node : nodes) stream.ReadLong(node);
  const std::vector<float> densities = ReadFloats(stream, count);
  // AddElements would count the group a second time, as ReadElements has noted it already.
  for (size_t i = 0; i < ids.size(); ++i) AddElement(ids[i], type, nodes.data() + i * nodeCount, densities[i]);
}

void HyxQelOrmModelImpl::ReadOrigins(HyxMathStream& stream, unsigned version) {
  SetOriginBody(ReadList(stream));
  _elementsByCell.UnStream(stream);
  const int tagCount = _nodesByCell.UnStream(stream);
  if (tagCount > 0) _isOldCodeCalled = true;   // what a record says of it counts more
  if (version >= WithFacetsAndBars) {
    _facetsByFace.UnStream(stream);
    _barsByEdge.UnStream(stream);
  }
  // Older records lack the flag, so nodes with tags are taken as a sign of it. Here the stored
  // value replaces that guess, since such nodes may also come from SetNodesOriginVertex.
  if (version >= WithOldCodeFlag) {
    unsigned char isOldCodeCalled;
    stream.ReadBoolean(isOldCodeCalled);
    _isOldCodeCalled = isOldCodeCalled;
  }
}

int HyxQelOrmModelImpl::Origins::UnStream(HyxMathStream& stream) {
  const HyxRawCollint tags = ReadList(stream);
  for (int i = 1; i <= tags.Size(); ++i) {
    // Read in a statement of its own: the order in which arguments are evaluated isn't fixed, and
    // the identifiers stand before the numbers.
    const HyxRawCollint ids = ReadList(stream);
    Add(tags[i], ids, _kind == InElement ? ReadList(stream) : HyxRawCollint());
  }
  return tags.Size();
}
