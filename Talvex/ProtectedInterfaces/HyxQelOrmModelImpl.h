#pragma once
#include "HyxHashedArray.h"
#include "HyxQelClassPool.h"
#include "HyxQelOrmModel.h"
#include <algorithm>
#include <array>
#include <limits>
#include <optional>

// The mesh that HyxQelOrmModel::Create makes.
class HyxQelOrmModelImpl : public HyxQelOrmModel {
public:
  HyxDeclareClassPool(HyxQelOrmModelImpl, 5, hyxqelPoolTEMP)

  explicit HyxQelOrmModelImpl(short dimension = 3);   // 2 or 3

  size_t GetStaticMemoryBytes() const override { return sizeof(HyxQelOrmModelImpl); }
  size_t GetDynamicMemoryBytes() const override;

  short GetModelDimension() const override { return _dimension; }
  void AddNodes(int count, int start, const float* coordinates, const float* densities) override;
  HRESULT AddElements(int count, QelOrmModelElementType, const int* ids, const int* nodes,
                      const float* densities) override;
  void SetElementsFrozen(const HyxRawCollint& ids) override;
  bool IsFrozenElement(int id) const override;
  void Transform(const HyxMathTransformation&) override;
  bool IsOnlyTetrahedral() const override { return _isOnlyTetrahedral; }
  int GetNbElements() const override { return static_cast<int>(_elements.size()); }
  int GetNbNodes() const override { return _nodes.Size(); }

  int GetElementPosInList(int id) const override;
  int GetIdElementWithNodes(int position, HyxRawCollint& nodes) const override;
  int GetIdElementWithDensity(int position, float& density) const override;
  int GetElementId(int position) const override;
  int GetNodeId(int position) const override;
  int GetNodePosInList(int id) const override;
  HRESULT GetElementNodeCoordinates(int position, HyxListValHyxMathPoint& points) const override;
  HRESULT GetElementCOG(int position, HyxMathPoint& centre) const override;
  HRESULT GetNodeCoordinates(int position, HyxMathPoint&) const override;
  HRESULT GetNodeCoordinatesFromId(int id, HyxMathPoint&) const override;
  HRESULT GetNodeDensity(int position, float& density, bool* hasDensity) const override;
  HRESULT GetNodeDensityFromId(int id, float& density, bool* hasDensity) const override;

  HRESULT SetOriginBody(const HyxRawCollint& bodies) override;
  HRESULT SetElementsOriginCell(int cell, const HyxRawCollint& elements) override;
  HRESULT SetNodesOriginCell(int cell, const HyxRawCollint& nodes) override;
  bool IsOldCodeCalled() const override { return _isOldCodeCalled; }
  HRESULT SetElementFacetsOriginFace(int face, const HyxRawCollint& elements, const HyxRawCollint& facets) override;
  HRESULT SetElementBarsOriginEdge(int edge, const HyxRawCollint& elements, const HyxRawCollint& bars) override;
  HRESULT SetNodesOriginVertex(int vertex, const HyxRawCollint& nodes) override;
  HyxRawCollint GetOriginBodies() const override { return _bodies; }
  HyxRawCollint GetListCellTagsForElements() const override { return _elementsByCell.GetTags(); }
  HyxRawCollint GetListCellTagsForNodes() const override { return _nodesByCell.GetTags(); }
  HyxRawCollint GetListFaceTagsForFacets() const override { return _facetsByFace.GetTags(); }
  HyxRawCollint GetListEdgeTagsForBars() const override { return _barsByEdge.GetTags(); }
  HRESULT GetElementsLinkedToCellTag(int cell, HyxRawCollint& elements) const override;
  HRESULT GetNodesLinkedToCellTag(int cell, HyxRawCollint& nodes) const override;
  HRESULT GetFacetsLinkedToFaceTag(int face, HyxRawCollint& elements, HyxRawCollint& facets) const override;
  HRESULT GetBarsLinkedToEdgeTag(int edge, HyxRawCollint& elements, HyxRawCollint& bars) const override;

  void Stream(HyxMathStream&) const override;
  void UnStream(HyxMathStream&) override;

  // Sets the density of the element at a position. Answers 1, or 0 where there is none.
  int SetDensity(int position, float density);
  static int GetNbNodesPerElement(QelOrmModelElementType);
  // The type that elements with so many nodes have in this mesh, and Tetrahedron where none has.
  QelOrmModelElementType GetElementTypeFromNbNode(int nodeCount) const;

private:
  static constexpr float NoDensity = -1;

  struct Node {
    int id;
    std::optional<float> density;
    HyxMathPoint point;
  };
  // Nodes that were added together: their identifiers follow each other.
  struct NodeGroup {
    int start, count;
  };
  struct Element {
    int id;
    float density;
    bool isFrozen;
    int nodeCount;
    std::array<int, 8> nodes;   // identifiers
  };

  // What of the mesh was made from each face, edge, cell or vertex.
  class Origins {
  public:
    enum Kind {
      Whole,      // nodes or elements
      InElement   // parts of elements: the elements, and the numbers of the parts within them
    };

    explicit Origins(Kind kind) : _kind(kind) {}
    HRESULT Add(int tag, const HyxRawCollint& ids, const HyxRawCollint& numbers = HyxRawCollint());
    HRESULT Get(int tag, HyxRawCollint& ids, HyxRawCollint* numbers = nullptr) const;
    HyxRawCollint GetTags() const;
    size_t GetMemoryBytes() const;
    void Stream(HyxMathStream&) const;
    int UnStream(HyxMathStream&);   // answers how many tags it has read

  private:
    struct Links {
      int tag;
      HyxRawCollint ids, numbers;
    };
    int Find(int tag) const;

    Kind _kind;
    HyxHashedArray<Links> _links;
  };

  // The highest identifier from which so many nodes can be counted on.
  static int HighestStart(int nodeCount) { return std::numeric_limits<int>::max() - (std::max(nodeCount, 1) - 1); }
  void AddNode(int id, const float* coordinates, std::optional<float> density);
  void AddElement(int id, QelOrmModelElementType, const int* nodes, float density);
  bool TakesElements(QelOrmModelElementType) const;
  // These answer null for an unknown identifier or position.
  const Node* FindNode(int id) const;
  const Node* NodeAt(int position) const;
  const Element* ElementAt(int position) const;
  Element* FindElement(int id);
  static HRESULT GiveDensity(const std::optional<float>&, float& density, bool* hasDensity);

  void WriteNodes(HyxMathStream&) const;
  void WriteElements(HyxMathStream&) const;
  void ReadNodes(HyxMathStream&, unsigned version);
  static std::vector<NodeGroup> ReadNodeGroups(HyxMathStream&, int nodeCount);
  void ReadElements(HyxMathStream&);
  void ReadElementGroup(HyxMathStream&, int count, int nodeCount);
  void ReadOrigins(HyxMathStream&, unsigned version);

  short _dimension;
  bool _isOnlyTetrahedral, _isOldCodeCalled = false;
  HyxHashedArray<Node> _nodes;   // found by their identifiers
  std::vector<NodeGroup> _nodeGroups;
  std::vector<Element> _elements;
  HyxHashedArray<int> _elementIndexes;   // in _elements; found by the identifiers
  std::vector<int> _elementGroups;       // sizes of runs of elements that have the same number of nodes
  HyxRawCollint _bodies;
  Origins _elementsByCell{Origins::Whole}, _nodesByCell{Origins::Whole};
  Origins _facetsByFace{Origins::InElement}, _barsByEdge{Origins::InElement};
};
