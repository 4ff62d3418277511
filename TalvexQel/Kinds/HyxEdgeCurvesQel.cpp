#include "HyxEdgeCurvesQel.h"
#include "HyxAdapter.h"
#include "HyxIntCurve.h"

HyxIntCurveQel::HyxIntCurveQel(HyxQelContainer* container) : HyxEdgeCurveQel(container) {
  EmbedInterface<HyxEdgeCurveAdapter<HyxIntCurve, HyxIntCurveQel>>(this);
}

HyxSimCurveQel::HyxSimCurveQel(HyxQelContainer* container) : HyxEdgeCurveQel(container) {
  EmbedInterface<HyxSimCurveAdapter<HyxSimCurve, HyxSimCurveQel>>(this);
}
