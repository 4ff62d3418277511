#pragma once
#include "HyxInlineArray.h"
#include "HyxListOfHyxCurves.h"
#include "HyxListOfHyxPCurves.h"
#include "HyxListOfHyxSurfaces.h"
#include "HyxQelClassPool.h"
#include "HyxQelVirtual.h"
#include <span>

class HyxEdgeCurve;
class HyxPointOnEdgeCurve;

// Walks the curves under an edge curve, those of nested edge curves too.
//
//   HyxEdgeCurveIterator curves(edge);
//   while (HyxCurve* curve = curves.Next()) Use(curve);
//
// There are two walks. The plain one gives, depth first, all curves that are no edge curves themselves. The selective
// one gives those curves of the whole tree that fulfil the conditions set here; each edge curve comes before its own
// curves. It begins with the edge curve itself, unless the leaf scan is on: then it gives only curves without others
// under them.
//
// The walk is plain at first. A condition, or asking for an orientation, makes it selective, from the start of the
// tree. It stays so until BackToDefault, also when the condition is taken back.
//
// The iterator holds no references. It doesn't notice changes of the edge curves: give it the changed one with Set.
class HyxEdgeCurveIterator : public HyxQelVirtual {
public:
  HyxDeclareClassPool(HyxEdgeCurveIterator, 5, hyxqelPoolTEMP)

  // Null is allowed, and has no curves.
  explicit HyxEdgeCurveIterator(const HyxEdgeCurve*);
  // A copy has the settings of its source, and a plain walk that goes on behind the curve or nested edge curve at which
  // the source stands. Assigning keeps the kind of walk, and the place of a selective one.
  HyxEdgeCurveIterator(const HyxEdgeCurveIterator&);
  HyxEdgeCurveIterator& operator=(const HyxEdgeCurveIterator&);

  // Goes to the start of another edge curve. The settings stay.
  void Set(const HyxEdgeCurve*);
  const HyxEdgeCurve* GetElement() const;

  // The next curve, or null behind the last one. The orientation is 1 when the curve runs the same way as the whole
  // edge curve, and -1 when it runs against it. The counts are those of the different p-curves at and under it, and of
  // their surfaces; a plain walk doesn't count, and answers 0.
  HyxCurve* Next(short* orientation = nullptr, int* pCurveCount = nullptr, int* surfaceCount = nullptr);

  // The settings. Both of these are 1 at first.
  void SetLeafScan(short);
  void SetRepetitions(short);   // 0: a curve that occurs several times is given once
  // Only curves of this HyxGeometricType are given; 0 allows all. Any type but HyxPCurveType turns the leaf scan off.
  void SetTargetType(unsigned type);
  // Only curves with so many p-curves, or surfaces, are given. Both bounds count as they stand, so that (2, -1) allows
  // none; (-1, -1) allows all.
  void SetNbPCurves(int min, int max);
  void SetNbSurfaces(int min, int max);

  // Only curves at or under which all mandatory p-curves are, and p-curves on all mandatory surfaces, are given. They
  // are numbered from 1. Append answers the new number, and 0 for one that is there already. Remove answers 1, or 0 for
  // one that isn't there; the numbers behind it move up.
  short AppendMandatoryPCurve(HyxPCurve*);
  short AppendMandatorySurface(HyxSurface*);
  short RemoveMandatoryPCurve(HyxPCurve*);
  short RemoveMandatorySurface(HyxSurface*);
  void CancelAllMandatoryPCurves() { _settings.pCurves.RemoveAll(); }
  void CancelAllMandatorySurfaces() { _settings.surfaces.RemoveAll(); }
  // The mandatory one of this number, or null.
  HyxPCurve* GetPCurve(short number) const;
  HyxSurface* GetSurface(short number) const;
  // Its number, or 0.
  short GetPCurveNumber(const HyxPCurve*) const;
  short GetSurfaceNumber(const HyxSurface*) const;

  // Goes through the p-curves on one of the mandatory surfaces, at and under the curve that a selective walk gave last.
  // Call LocalReset before you ask for another surface.
  HyxPCurve* NextPCurveOn(short surfaceNumber, short* orientation);
  void LocalReset() { _nextPCurve = 0; }

  // Goes back to the start. The settings and the kind of walk stay.
  void Reset();
  // Takes back all settings and returns to the plain walk, from where that stood.
  void BackToDefault();

  // Creates, in the point's factory, the same point on an edge curve of the tree. It carries those of the point's
  // positions that belong to curves under this edge curve. Null stands for the curve that a selective walk gave last.
  // The result is explicit, unless the point and that edge curve are both implicit. It is null when there is no such
  // edge curve in the tree.
  void MakeSimplifiedPoec(HyxPointOnEdgeCurve* point, HyxPointOnEdgeCurve*& result, HyxEdgeCurve* subEdgeCurve) const;

private:
  struct Node {
    HyxCurve* curve = nullptr;
    HyxSurface* surface = nullptr;   // of a p-curve
    int size = 1;                    // counts the node itself and all nodes under it, which follow it
    short orientation = 1;           // relative to the whole edge curve
    bool isGiven = false;            // noted while repetitions are off
  };
  using Nodes = std::span<const Node>;

  struct Bounds {
    bool Allow(int count) const { return (min < 0 && max < 0) || (min <= count && count <= max); }
    int min = -1, max = -1;
  };

  struct Settings {
    bool isLeafScan = true, hasRepetitions = true;
    unsigned targetType = 0;
    Bounds pCurveCount, surfaceCount;
    HyxListPtrHyxPCurve pCurves;
    HyxListPtrHyxSurface surfaces;
  };

  void UseTree();
  void AppendNode(HyxCurve*, short orientation);
  HyxCurve* NextOfPlainWalk();
  const Node* NextNode();
  bool IsWanted(const Node&) const;
  const Node* Current() const;   // null when there is none
  static Nodes Subtree(const Node& node) { return {&node, static_cast<size_t>(node.size)}; }
  template <class T> static int CountDifferent(Nodes, T* Node::*what);

  Settings _settings;

  // The selective walk.
  bool _usesTree = false, _isTreeBuilt = false;
  HyxInlineArray<Node, 12> _nodes;
  int _current = 0;      // the number of the node that was given last, from 1
  int _nextPCurve = 0;   // the index at which NextPCurveOn goes on

  // The plain walk: the edge curve, and then the curve at which the walk stands on each level.
  HyxInlineArray<HyxCurve*, 5> _path;
  HyxListPtrHyxCurve _given;   // noted while repetitions are off
};
