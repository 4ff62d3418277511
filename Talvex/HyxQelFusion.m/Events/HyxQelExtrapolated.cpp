/*
 * Records how far curves and surfaces of a factory were extrapolated, as one entry per geometry
 * with its limits before the first and after the last change. The two Extrapolation methods
 * receive the events and pass them to Note, which looks the geometry up in a hash table keyed by
 * its address. The GetCompactLog methods first drop geometries that no longer have a container and
 * then read the table. The table owns its entries through bare pointers.
 */
#include "HyxQelExtrapolated.h"
#include "HyxCurve.h"
#include "HyxKept.h"
#include "HyxListOfHyxCurves.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxListOfHyxSurfaces.h"
#include "HyxQelnull.h"
#include "HyxSurface.h"

// What is known of one geometry.
class HyxQelEvolutions {
  HyxDeclareClassPool(HyxQelEvolutions, 10, hyxqelPoolTEMP)

  explicit HyxQelEvolutions(HyxIQelObject* geometry) : geometry(HyxKeep(geometry)) {}
  // Has to be virtual, as entries are deleted through this base class; it also makes the
  // dynamic_cast in Extract possible.
  virtual ~HyxQelEvolutions() = default;

  // The reference keeps the object in memory, so its address, which is the key, can't pass to
  // another geometry meanwhile.
  const HyxKept<HyxIQelObject> geometry;
};

namespace {

class HyxCrvEvolution : public HyxQelEvolutions {
  HyxDeclareClassPool(HyxCrvEvolution, 10, hyxqelPoolTEMP)
  using Geometry = HyxCurve;
  using HyxQelEvolutions::HyxQelEvolutions;

  HyxCrvLimits initial, last;
};

class HyxSurEvolution : public HyxQelEvolutions {
  HyxDeclareClassPool(HyxSurEvolution, 10, hyxqelPoolTEMP)
  using Geometry = HyxSurface;
  using HyxQelEvolutions::HyxQelEvolutions;

  HyxSurLimits initial, last;
};

unsigned HashKeyHyxQelEvolutions(HyxQelEvolutions* evolutions) {
  // Drops the two lowest bits, which tell little for aligned addresses: 0x1000 becomes 0x400.
  return static_cast<unsigned>(reinterpret_cast<uintptr_t>(HyxRequired(evolutions).geometry.get()) >> 2);
}

int CompareHyxQelEvolutions(HyxQelEvolutions* a, HyxQelEvolutions* b) {
  // Zero means equal; the result gives no order.
  return HyxRequired(a).geometry != HyxRequired(b).geometry;
}

template <class Evolution, class Limits>
void Note(HyxHashTabHyxQelEvolutions& table, typename Evolution::Geometry* geometry, const Limits& before,
          const Limits& after) {
  if (!geometry || !geometry->IsQelKb() || !geometry->GetContainer(0, HyxQelExplicit)) HyxQelnull();
  if (!before.GetReference() || !after.GetReference()) HyxQelnull();
  // An entry with nothing but the geometry is enough to search with, since the hash and the
  // comparison look at nothing else.
  HyxQelEvolutions probe(geometry);
  auto* evolution = static_cast<Evolution*>(table.Locate(&probe));
  if (!evolution) {
    auto created = std::make_unique<Evolution>(geometry);
    // Set once, while `last` is overwritten by each event: limits that go from 0..1 to 0..2 and
    // later to 0..5 leave 0..1 and 0..5.
    created->initial = before;
    table.Insert(created.get());
    // Released only after Insert, so that the entry is freed if Insert raises an error.
    evolution = created.release();
  }
  evolution->last = after;
}

template <class Evolution, class List, class Limits>
void Extract(const HyxHashTabHyxQelEvolutions& table, List& geometries, Limits*& initial, Limits*& last) {
  geometries.RemoveAll();
  initial = nullptr;
  last = nullptr;
  for (HyxHashCodeIter i = table.CreateIterator(); i <= table.Size(); ++i) {
    const auto* const evolution = dynamic_cast<const Evolution*>(table[i]);
    if (!evolution) continue;
    if (!initial) {
      // The table size is an upper bound, as the table holds both kinds: with 2 curves and 3
      // surfaces the curve arrays get 5 elements, of which 2 are filled. The caller has to free
      // them with delete[]; if there is no match both stay null.
      initial = new Limits[table.Size()];
      last = new Limits[table.Size()];
    }
    // Size is the index of the geometry appended below, so the append must come last.
    initial[geometries.Size()] = evolution->initial;
    last[geometries.Size()] = evolution->last;
    geometries.Append(static_cast<typename Evolution::Geometry*>(evolution->geometry.get()));
  }
}

}

HyxQelExtrapolated::HyxQelExtrapolated(HyxGeoFactory* factory)
    : HyxQelEventExtrapolation(factory), _evolutions(HashKeyHyxQelEvolutions, CompareHyxQelEvolutions) {}

HyxQelExtrapolated::~HyxQelExtrapolated() { _evolutions.ApplyDelete(); }

void HyxQelExtrapolated::Extrapolation(HyxSurface* surface, const HyxSurLimits& before, const HyxSurLimits& after) {
  Note<HyxSurEvolution>(_evolutions, surface, before, after);
}

void HyxQelExtrapolated::Extrapolation(HyxCurve* curve, const HyxCrvLimits& before, const HyxCrvLimits& after) {
  Note<HyxCrvEvolution>(_evolutions, curve, before, after);
}

void HyxQelExtrapolated::GetCompactLog(HyxListPtrHyxCurve& curves, HyxCrvLimits*& curveInitial,
                                       HyxCrvLimits*& curveFinal, HyxListPtrHyxSurface& surfaces,
                                       HyxSurLimits*& surfaceInitial, HyxSurLimits*& surfaceFinal) {
  CleanHashTabFromDeadObjects();
  Extract<HyxCrvEvolution>(_evolutions, curves, curveInitial, curveFinal);
  Extract<HyxSurEvolution>(_evolutions, surfaces, surfaceInitial, surfaceFinal);
}

void HyxQelExtrapolated::GetCompactLog(HyxListPtrHyxIQelUnknown& geometries) {
  CleanHashTabFromDeadObjects();
  geometries.RemoveAll();
  for (HyxHashCodeIter i = _evolutions.CreateIterator(); i <= _evolutions.Size(); ++i)
    geometries.Append(_evolutions[i]->geometry.get());
}

// The table is filled anew, since taking single elements out would change the order of the others.
void HyxQelExtrapolated::CleanHashTabFromDeadObjects() {
  // Owns the entries while the table is filled again. Those not inserted anew are deleted on
  // return, which also lets go of their geometries.
  std::vector<std::unique_ptr<HyxQelEvolutions>> all;
  for (HyxHashCodeIter i = _evolutions.CreateIterator(); i <= _evolutions.Size(); ++i) all.emplace_back(_evolutions[i]);
  _evolutions.RemoveAll();
  for (auto& evolutions : all)
    if (evolutions->geometry->GetContainer(0, HyxQelExplicit)) _evolutions.Insert(evolutions.release());
}
