#pragma once
#include "HyxGuid.h"
#include "HyxMathPoint.h"
#include "HyxQelVirtual.h"
#include "HyxRawColl.h"

class HyxMathStream;
struct HyxMathTransformation;

// A finite-element mesh: nodes in space, elements that join them, and the parts of a model that both were made from.
//
//   HyxQelOrmModel* const mesh = HyxQelOrmModel::Create(3);
//   const float corners[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1};
//   const int element = 0, nodes[] = {0, 1, 2, 3};
//   mesh->AddNodes(4, 0, corners, nullptr);
//   mesh->AddElements(1, HyxQelOrmModel::Tetrahedron, &element, nodes, nullptr);
//   mesh->Stream(stream);
//   HyxQelOrmModel::Remove(mesh);
//
// The caller gives each node and each element an identifier, normally from 0 on. Positions are another numbering: they
// count nodes, and elements, from 1 in the order in which they were added. Nothing is ever taken out of a mesh.
//
// Nodes and elements may have a density, which only their users give a meaning to.
//
// What answers an HRESULT answers S_OK, or E_FAIL for a position or a tag that doesn't exist. Unless a comment says
// otherwise, outputs are then left alone.
class HyxQelOrmModel : public HyxQelVirtual {
public:
  enum QelOrmModelElementType {
    Tetrahedron = 0,
    Pyramid = 1,
    Prism = 2,
    Hexahedron = 3,
    Bar = 4,
    Quadrangle = 5,   // this and the triangle are for plane meshes, all others for those in space
    Triangle = 6,
    WithoutNodes = 7
  };

  // Makes an empty mesh of dimension 2 or 3; for any other it answers null. The caller ends it with Remove, which does
  // nothing for null.
  static HyxQelOrmModel* Create(short dimension);
  static void Remove(HyxQelOrmModel*);

  virtual short GetModelDimension() const = 0;

  // Adds nodes with the identifiers `start`, `start` + 1 and so on, each with three coordinates. `densities` may be
  // null. A node that is there already stays as it is. Identifiers that an int can't hold raise
  // HyxTalvexInputError::InvalidInputValueBeetweenI, and nothing is added.
  virtual void AddNodes(int count, int start, const float* coordinates, const float* densities) = 0;
  // Adds elements of one type. `nodes` has the identifiers of the nodes of the first one, then those of the second, and
  // so on. `densities` may be null, which stands for zeros. Of elements with the same identifier, that finds the first.
  // A type that is not for the dimension of the mesh answers E_FAIL, and then nothing is added.
  virtual HRESULT AddElements(int count, QelOrmModelElementType, const int* ids, const int* nodes,
                              const float* densities) = 0;

  // Marks elements as frozen, for their users. Identifiers that no element has are passed over.
  virtual void SetElementsFrozen(const HyxRawCollint& ids) = 0;
  virtual bool IsFrozenElement(int id) const = 0;

  virtual void Transform(const HyxMathTransformation&) = 0;

  // Whether nothing but tetrahedra has been added. It is always false for a plane mesh.
  virtual bool IsOnlyTetrahedral() const = 0;
  virtual int GetNbElements() const = 0;
  virtual int GetNbNodes() const = 0;

  virtual int GetElementPosInList(int id) const = 0;   // 0 for an unknown element
  // These three answer the identifier of the element at a position, and 0 where there is none. The first one appends
  // the identifiers of its nodes.
  virtual int GetIdElementWithNodes(int position, HyxRawCollint& nodes) const = 0;
  virtual int GetIdElementWithDensity(int position, float& density) const = 0;
  virtual int GetElementId(int position) const = 0;
  virtual int GetNodeId(int position) const = 0;    // -1 where there is none, but 0 while there are no nodes at all
  virtual int GetNodePosInList(int id) const = 0;   // 0 for an unknown node

  // Appends the coordinates of the element's nodes. Here and in the next query, nodes that don't exist are passed over.
  virtual HRESULT GetElementNodeCoordinates(int position, HyxListValHyxMathPoint& points) const = 0;
  // Gives the sum of the coordinates of the element's nodes, divided by their number. It is the origin for an element
  // without nodes, and for a position that doesn't exist.
  virtual HRESULT GetElementCOG(int position, HyxMathPoint& centre) const = 0;
  virtual HRESULT GetNodeCoordinates(int position, HyxMathPoint&) const = 0;
  virtual HRESULT GetNodeCoordinatesFromId(int id, HyxMathPoint&) const = 0;

  // For a node without density these two answer S_FALSE and give -1. `hasDensity` may be null, and is always set. An
  // unknown identifier counts as a node without density, but E_FAIL is the answer while there are no nodes at all.
  virtual HRESULT GetNodeDensity(int position, float& density, bool* hasDensity) const = 0;
  virtual HRESULT GetNodeDensityFromId(int id, float& density, bool* hasDensity) const = 0;

  // What the mesh was made from. Bodies, cells, faces, edges and vertices are told by their persistent tags. What is
  // given for a tag again is added to what it has; the mesh keeps it all as it is, without looking at it.

  // The first list is kept as it is. Later ones add the bodies that are new.
  virtual HRESULT SetOriginBody(const HyxRawCollint& bodies) = 0;
  virtual HRESULT SetElementsOriginCell(int cell, const HyxRawCollint& elements) = 0;
  virtual HRESULT SetNodesOriginCell(int cell, const HyxRawCollint& nodes) = 0;
  virtual bool IsOldCodeCalled() const = 0;   // whether nodes were given by SetNodesOriginCell
  // Facets and bars are given by their elements, and their numbers within these.
  virtual HRESULT SetElementFacetsOriginFace(int face, const HyxRawCollint& elements, const HyxRawCollint& facets) = 0;
  virtual HRESULT SetElementBarsOriginEdge(int edge, const HyxRawCollint& elements, const HyxRawCollint& bars) = 0;
  virtual HRESULT SetNodesOriginVertex(int vertex, const HyxRawCollint& nodes) = 0;

  virtual HyxRawCollint GetOriginBodies() const = 0;
  virtual HyxRawCollint GetListCellTagsForElements() const = 0;
  virtual HyxRawCollint GetListCellTagsForNodes() const = 0;   // those of vertices too
  virtual HyxRawCollint GetListFaceTagsForFacets() const = 0;
  virtual HyxRawCollint GetListEdgeTagsForBars() const = 0;

  // These replace what the lists hold. An unknown tag empties them.
  virtual HRESULT GetElementsLinkedToCellTag(int cell, HyxRawCollint& elements) const = 0;
  virtual HRESULT GetNodesLinkedToCellTag(int cell, HyxRawCollint& nodes) const = 0;
  virtual HRESULT GetFacetsLinkedToFaceTag(int face, HyxRawCollint& elements, HyxRawCollint& facets) const = 0;
  virtual HRESULT GetBarsLinkedToEdgeTag(int edge, HyxRawCollint& elements, HyxRawCollint& bars) const = 0;

  // Writes the whole mesh. Coordinates are stored as floats.
  virtual void Stream(HyxMathStream&) const = 0;
  // Adds what the record holds to this mesh, which is normally empty and takes the dimension of the record. A record
  // that is cut or damaged raises HyxMathStreamError, and one of a later version
  // HyxTalvexInternalError::UnknownVersion. The mesh then stays as it was.
  virtual void UnStream(HyxMathStream&) = 0;
};
