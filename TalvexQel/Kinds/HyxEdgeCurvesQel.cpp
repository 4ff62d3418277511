/*
 * Ties each of the four edge curve kinds to its interface class by embedding an adapter in the
 * constructor. The constructors that take a definition delegate to these, so the adapter is in
 * place before Define runs.
 */
#include "HyxEdgeCurvesQel.h"
#include "HyxAdapter.h"
#include "HyxContactCurve.h"
#include "HyxIntCurve.h"
#include "HyxMergedCurve.h"

HyxIntCurveQel::HyxIntCurveQel(HyxQelContainer* container) : HyxEdgeCurveQel(container) {
  EmbedInterface<HyxEdgeCurveAdapter<HyxIntCurve, HyxIntCurveQel>>(this);
}

HyxSimCurveQel::HyxSimCurveQel(HyxQelContainer* container) : HyxEdgeCurveQel(container) {
  // This kind has an adapter of its own; it is also the one that adds a method, GetTolerance, to
  // the base.
  EmbedInterface<HyxSimCurveAdapter<HyxSimCurve, HyxSimCurveQel>>(this);
}

HyxMergedCurveQel::HyxMergedCurveQel(HyxQelContainer* container) : HyxEdgeCurveQel(container) {
  EmbedInterface<HyxEdgeCurveAdapter<HyxMergedCurve, HyxMergedCurveQel>>(this);
}

HyxContactCurveQel::HyxContactCurveQel(HyxQelContainer* container) : HyxEdgeCurveQel(container) {
  EmbedInterface<HyxEdgeCurveAdapter<HyxContactCurve, HyxContactCurveQel>>(this);
}
