/*
 * Walks the curves below an edge curve, whose elements may be edge curves themselves. The plain
 * walk keeps a path of positions and gives just the leaves. Once orientations, inner nodes or
 * conditions are asked for, UseTree flattens the structure into _nodes, parents before children,
 * and Next searches that list; this lasts until BackToDefault. _current ties Next to NextPCurveOn
 * and MakeSimplifiedPoec, which start from the node that Next reached.
 */
#include "HyxEdgeCurveIterator.h"
#include "../Creators/HyxCreatorSteps.h"
#include "../Forms/HyxRefuseInput.h"
#include "HyxCrvParam.h"
#include "HyxEdgeCurve.h"
#include "HyxGeometricType.h"
#include "HyxPCurve.h"
#include "HyxPointOnEdgeCurve.h"

namespace {

HyxSurface* SurfaceOf(const HyxCurve* curve) {
  return curve->IsATypeOf(HyxPCurveType) ? static_cast<const HyxPCurve*>(curve)->GetSurface() : nullptr;
}

template <class List, class T> short AppendNew(List& list, T* element) {
  return !element || list.Locate(element) ? 0 : static_cast<short>(list.Append(element));
}

// Numbers start at 1; 0, negative and too large ones give null.
template <class List> auto ElementAt(const List& list, int number) {
  return number > 0 && number <= list.Size() ? list[number] : nullptr;
}

}

HyxEdgeCurveIterator::HyxEdgeCurveIterator(const HyxEdgeCurve* edgeCurve) { Set(edgeCurve); }

HyxEdgeCurveIterator::HyxEdgeCurveIterator(const HyxEdgeCurveIterator& other) : HyxQelVirtual(other) { *this = other; }

HyxEdgeCurveIterator& HyxEdgeCurveIterator::operator=(const HyxEdgeCurveIterator& other) {
  _settings = other._settings;
  _nodes = other._nodes;
  _isTreeBuilt = other._isTreeBuilt;
  _path = other._path;
  _path.Truncate(2);
  _given.RemoveAll();
  LocalReset();
  if (_usesTree) UseTree();
  return *this;
}

void HyxEdgeCurveIterator::Set(const HyxEdgeCurve* edgeCurve) {
  _path.Resize(2);
  _path[0] = const_cast<HyxEdgeCurve*>(edgeCurve);
  // Without this UseTree would take the tree as built and keep the curves of the former edge
  // curve.
  _isTreeBuilt = false;
  Reset();
  if (_usesTree) UseTree();
}

const HyxEdgeCurve* HyxEdgeCurveIterator::GetElement() const { return HyxAsEdgeCurve(_path[0]); }

void HyxEdgeCurveIterator::UseTree() {
  _usesTree = true;
  if (_isTreeBuilt) return;
  _nodes.Truncate(0);
  if (_path[0]) AppendNode(_path[0], 1);
  _isTreeBuilt = true;
}

void HyxEdgeCurveIterator::AppendNode(HyxCurve* curve, short orientation) {
  // Kept as an index, since appending the descendants may move the list.
  const int index = _nodes.Size();
  _nodes.Append({.curve = curve, .surface = SurfaceOf(curve), .orientation = orientation});
  const HyxEdgeCurve* const edgeCurve = HyxAsEdgeCurve(curve);
  if (!edgeCurve) return;
  // Orientations multiply on the way down: a curve reversed within a reversed edge curve gets -1 *
  // -1 = 1.
  for (HyxCurve* next = edgeCurve->Next(nullptr); next; next = edgeCurve->Next(next))
    AppendNode(next, orientation * edgeCurve->GetRelativeOrientation(next));
  // A node and its descendants lie side by side. An edge curve that holds A and a second edge
  // curve with B in it gives four nodes, of sizes 4, 1, 2 and 1.
  _nodes[index].size = _nodes.Size() - index;
}

HyxCurve* HyxEdgeCurveIterator::Next(short* orientation, int* pCurveCount, int* surfaceCount) {
  if (orientation) *orientation = 0;
  if (pCurveCount) *pCurveCount = 0;
  if (surfaceCount) *surfaceCount = 0;
  // The plain walk does not track orientations. Asking for counts alone does not switch to the
  // tree, and they stay 0 in a plain walk.
  if (orientation) UseTree();
  if (!_usesTree) return NextOfPlainWalk();

  LocalReset();
  const Node* const node = NextNode();
  if (!node) return nullptr;
  if (orientation) *orientation = node->orientation;
  if (pCurveCount) *pCurveCount = CountDifferent(Subtree(*node), &Node::curve);
  if (surfaceCount) *surfaceCount = CountDifferent(Subtree(*node), &Node::surface);
  return node->curve;
}

HyxCurve* HyxEdgeCurveIterator::NextOfPlainWalk() {
  while (true) {
    const int depth = _path.Size() - 1;
    const HyxEdgeCurve* const parent = HyxAsEdgeCurve(_path[depth - 1]);
    HyxCurve* const next = parent ? parent->Next(_path[depth]) : nullptr;
    _path[depth] = next;
    // The null now in the path puts the walk back at its start. A further call begins with the
    // first curve again, but without repetitions it passes over those in _given.
    if (!next && depth == 1) return nullptr;
    if (!next) {
      // The level above still holds the edge curve just finished, so the loop goes on with its
      // successor.
      _path.Truncate(depth);
    } else if (HyxAsEdgeCurve(next)) {
      // Null stands for the place before the first element, so the next turn enters this edge
      // curve.
      _path.Append(nullptr);
    } else if (_settings.hasRepetitions) {
      return next;
    } else if (!_given.Locate(next)) {
      _given.Append(next);
      return next;
    }
  }
}

const HyxEdgeCurveIterator::Node* HyxEdgeCurveIterator::NextNode() {
  for (int i = _current; i < _nodes.Size(); ++i) {
    const Node& node = _nodes[i];
    const bool isLeaf = node.size == 1;
    if (_settings.isLeafScan && !isLeaf) continue;
    if (!_settings.hasRepetitions && node.isGiven) continue;
    if (_settings.isLeafScan) _current = i + 1;   // also when it is not wanted, and no other one follows
    if (!IsWanted(node)) continue;

    _current = i + 1;
    if (!_settings.hasRepetitions) {
      // The same curve can stand at several places in the tree, so its other nodes are marked too.
      for (Node& same : _nodes) same.isGiven |= same.curve == node.curve;
    }
    return &node;
  }
  // A full scan starts anew on the next call, while a leaf scan stays at its end.
  if (!_settings.isLeafScan) _current = 0;
  return nullptr;
}

bool HyxEdgeCurveIterator::IsWanted(const Node& node) const {
  const Nodes subtree = Subtree(node);
  const auto holds = [&](auto Node::*what, const auto* wanted) {
    return std::ranges::any_of(subtree, [&](const Node& below) { return below.*what == wanted; });
  };
  // The type is asked of the node itself, while a mandatory curve or surface may lie anywhere in
  // its subtree. Empty lists ask for nothing.
  return (!_settings.targetType || node.curve->IsATypeOf(_settings.targetType)) &&
         std::ranges::all_of(_settings.pCurves, [&](HyxPCurve* pCurve) { return holds(&Node::curve, pCurve); }) &&
         std::ranges::all_of(_settings.surfaces, [&](HyxSurface* surface) { return holds(&Node::surface, surface); }) &&
         _settings.pCurveCount.Allow(CountDifferent(subtree, &Node::curve)) &&
         _settings.surfaceCount.Allow(CountDifferent(subtree, &Node::surface));
}

template <class T> int HyxEdgeCurveIterator::CountDifferent(Nodes nodes, T* Node::*what) {
  int count = 0;
  for (size_t i = 0; i < nodes.size(); ++i) {
    const auto isSame = [&](const Node& earlier) { return earlier.*what == nodes[i].*what; };
    // Nodes without a surface are left out of both counts. Curves A, B and A again, all on one
    // surface, give 2 curves and 1 surface.
    if (nodes[i].surface && std::ranges::none_of(nodes.first(i), isSame)) ++count;
  }
  return count;
}

void HyxEdgeCurveIterator::SetLeafScan(short isOn) {
  _settings.isLeafScan = isOn;
  // The plain walk gives nothing but leaves, so inner nodes need the tree.
  if (!isOn) UseTree();
}

void HyxEdgeCurveIterator::SetRepetitions(short isOn) { _settings.hasRepetitions = isOn; }

void HyxEdgeCurveIterator::SetTargetType(unsigned type) {
  _settings.targetType = type;
  // A node of another type can be an inner one, which a leaf scan would pass over. Setting type 0
  // later does not bring the leaf scan back.
  if (type && type != HyxPCurveType) _settings.isLeafScan = false;
  if (type && type != HyxCurveType) UseTree();
}

void HyxEdgeCurveIterator::SetNbPCurves(int min, int max) {
  _settings.pCurveCount = {min, max};
  if (min >= 0 || max >= 0) UseTree();
}

void HyxEdgeCurveIterator::SetNbSurfaces(int min, int max) {
  _settings.surfaceCount = {min, max};
  if (min >= 0 || max >= 0) UseTree();
}

short HyxEdgeCurveIterator::AppendMandatoryPCurve(HyxPCurve* pCurve) {
  UseTree();
  return AppendNew(_settings.pCurves, pCurve);
}

short HyxEdgeCurveIterator::AppendMandatorySurface(HyxSurface* surface) {
  UseTree();
  return AppendNew(_settings.surfaces, surface);
}

short HyxEdgeCurveIterator::RemoveMandatoryPCurve(HyxPCurve* pCurve) {
  return _settings.pCurves.RemoveValue(pCurve) != 0;
}
short HyxEdgeCurveIterator::RemoveMandatorySurface(HyxSurface* surface) {
  return _settings.surfaces.RemoveValue(surface) != 0;
}
HyxPCurve* HyxEdgeCurveIterator::GetPCurve(short number) const { return ElementAt(_settings.pCurves, number); }
HyxSurface* HyxEdgeCurveIterator::GetSurface(short number) const { return ElementAt(_settings.surfaces, number); }
short HyxEdgeCurveIterator::GetPCurveNumber(const HyxPCurve* pCurve) const { return _settings.pCurves.Locate(pCurve); }
short HyxEdgeCurveIterator::GetSurfaceNumber(const HyxSurface* surface) const {
  return _settings.surfaces.Locate(surface);
}

const HyxEdgeCurveIterator::Node* HyxEdgeCurveIterator::Current() const {
  return _current > 0 && _current <= _nodes.Size() ? &_nodes[_current - 1] : nullptr;
}

HyxPCurve* HyxEdgeCurveIterator::NextPCurveOn(short surfaceNumber, short* orientation) {
  if (orientation) *orientation = 0;
  const Node* const current = Current();
  const HyxSurface* const surface = GetSurface(surfaceNumber);
  if (!current || !surface) return nullptr;

  // _current is one more than the index. For index 2 and size 2 the end is 3 - 1 + 2 = 4, and the
  // search covers indices 2 and 3.
  const int end = _current - 1 + current->size;
  for (int i = std::max(_nextPCurve, _current - 1); i < end; ++i) {
    if (_nodes[i].surface != surface) continue;
    // One position serves all surface numbers: asking for another surface goes on from here and
    // does not go back.
    _nextPCurve = i + 1;
    if (orientation) *orientation = _nodes[i].orientation;
    return static_cast<HyxPCurve*>(_nodes[i].curve);
  }
  _nextPCurve = end;
  return nullptr;
}

void HyxEdgeCurveIterator::Reset() {
  _path.Truncate(2);
  _path[1] = nullptr;
  _given.RemoveAll();
  _current = 0;
  for (Node& node : _nodes) node.isGiven = false;
  LocalReset();
}

void HyxEdgeCurveIterator::BackToDefault() {
  // The nodes stay built, so a later UseTree takes them as they are.
  _settings = {};
  _usesTree = false;
}

void HyxEdgeCurveIterator::MakeSimplifiedPoec(HyxPointOnEdgeCurve* point, HyxPointOnEdgeCurve*& result,
                                              HyxEdgeCurve* subEdgeCurve) const {
  result = nullptr;
  if (!_isTreeBuilt) {
    // A const method cannot build the tree in place, so a copy does it. The copy has its tree when
    // it is called, so the recursion ends there.
    HyxEdgeCurveIterator withTree(*this);
    withTree.UseTree();
    return withTree.MakeSimplifiedPoec(point, result, subEdgeCurve);
  }
  const Node* node = Current();
  if (subEdgeCurve) {
    const auto found = std::ranges::find(_nodes, subEdgeCurve, &Node::curve);
    node = found == _nodes.end() ? nullptr : found;
  }
  // A leaf has nothing below it to place a point on, so result stays null.
  if (!point || !node || node->size == 1) return;

  const HyxQelMode mode = point->IsExplicit() || node->curve->IsExplicit() ? HyxQelExplicit : HyxQelImplicit;
  HyxGeoFactory* const factory = point->GetContainer(/*throwIfNone*/ 0, mode);
  if (!factory) HyxRefuseUnsuited("HyxEdgeCurveIterator");

  HyxCrvParam param;
  point->GetParam(node->curve, param);
  HyxPositionsOnCurves positions;
  positions.Add(node->curve, param);
  // subspan(1) leaves out the node itself, whose position has just been added.
  positions.AddFrom(*point, [&](const HyxCurve* curve) {   // those below it
    return std::ranges::count(Subtree(*node).subspan(1), curve, &Node::curve) > 0;
  });
  result = positions.CreatePoint(*HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory),
                                 HyxAsEdgeCurve(node->curve));
}
