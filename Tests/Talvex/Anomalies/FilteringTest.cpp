#include "../Operators/Probe.h"
#include "../WithSetting.h"
#include "Anomalies.h"
#include "HyxVd_AuthorizedAnomaliesForQelOperator.h"
#include "HyxVd_SetOfAnomalies_DynamicFiltering.h"
#include <gtest/gtest.h>

namespace {

typedef HyxVd_AuthorizedAnomaliesForQelOperator Parameters;

// An operator that tells the parameters it is run with.
class Parametrised : public HyxQelOperator {
public:
  Parametrised(const char* name, void (*parameters)(Parameters&))
      : HyxQelOperator(nullptr, new Extension(this, parameters)) {
    SetOperatorId(name);
  }

private:
  struct Extension : HyxExtGeoOperator {
    Extension(HyxQelOperator* op, void (*parameters)(Parameters&)) : HyxExtGeoOperator(op), parameters(parameters) {}
    void GetParametersForDynFilteringOfAnomalies(Parameters* all) override { parameters(*all); }
    void (*parameters)(Parameters&);
  };
};

void Tolerance(Parameters& parameters) {
  parameters.Activate_ToleranceG0Parameter(1);
  parameters.Set_ToleranceG0Parameter(0.1);
}
template <int value> void Preview(Parameters& parameters) {
  parameters.Activate_PreviewParameter(1);
  parameters.Set_PreviewParameter(value);
}
template <int value> void DoAssembly(Parameters& parameters) {
  parameters.Activate_DoAssemblyParameter(1);
  parameters.Set_DoAssemblyParameter(value);
}
void AllButActive(Parameters& parameters) {
  parameters.Set_PreviewParameter(1);
  parameters.Set_ToleranceG0Parameter(1);
}

TEST(DynamicFiltering, AuthorisesWhatTheParametersOfTheOperatorExplain) {
  Model model;
  Node* const node = model.Add();
  const auto gap = [&](std::vector<const char*> values) { return Anomaly("Geometry", "Gap", node, {}, values); };
  const auto confusion = [&](const char* family) { return Anomaly(family, "ConfusionOnGeometry", node); };
  const struct {
    const char* name;
    const char* operatorId;
    void (*parameters)(Parameters&);
    HyxKeptAnomaly anomaly;
    bool isAuthorized;
  } cases[] = {
      {"gap of the tolerance", "TopSewSkin", Tolerance, gap({"1e-1 mm"}), true},
      {"wider gap", "TopSewSkin", Tolerance, gap({"0.11", "0.01"}), false},
      {"gap that was not measured", "TopSewSkin", Tolerance, gap({}), false},
      {"gap that is no number", "TopSewSkin", Tolerance, gap({"nan"}), false},
      {"gap of another operator", "SewSkin", Tolerance, gap({"0.01"}), false},
      {"gap where only a parameter of another name allows it", "ManifoldEditor", Tolerance, gap({"0.01"}), false},
      {"confusion in a preview", "ManifoldEditor", Preview<1>, confusion("Edge"), true},
      {"confusion without preview", "ManifoldEditor", Preview<0>, confusion("Edge"), false},
      {"confusion without assembly", "TopExtractEdge", DoAssembly<0>, confusion("Vertex"), true},
      {"confusion with assembly", "TopExtractEdge", DoAssembly<1>, confusion("Vertex"), false},
      {"confusion that the parameter doesn't cause", "TopExtractEdge", DoAssembly<0>, confusion("Edge"), false},
      {"parameters that are not active", "ManifoldEditor", AllButActive, confusion("Edge"), false},
      {"no anomaly", "ManifoldEditor", Preview<1>, nullptr, false},
  };
  for (const auto& c : cases) {
    Parametrised op(c.operatorId, c.parameters);
    const std::unique_ptr<HyxVd_SetOfAnomalies_DynamicFiltering> filtering(
        HyxVd_SetOfAnomalies_DynamicFiltering::HyxCreate_SetOfAnomalies_DynamicFiltering(&op));
    EXPECT_EQ(filtering->IsDynamicFilteringAuthorized(c.anomaly.get()), c.isAuthorized) << c.name;
  }
}

TEST(DynamicFiltering, ConsidersTheSharpnessOfFilletsOnlyWhenAsked) {
  Model model;
  const HyxKeptAnomaly sharp = Anomaly("LogicalSharpness", "AmbigousSharpness", model.Add(), {}, {"0.04"});
  for (const bool isAsked : {false, true}) {
    const WithSetting sharpness(&HyxSettings::HyxVd_SetOfAnomalies_DynamicFiltering_Sharpness, isAsked);
    Probe fillet([] { return 0; }, "DynSolidFillet");
    const std::unique_ptr<HyxVd_SetOfAnomalies_DynamicFiltering> filtering(
        HyxVd_SetOfAnomalies_DynamicFiltering::HyxCreate_SetOfAnomalies_DynamicFiltering(&fillet));
    EXPECT_EQ(filtering->IsDynamicFilteringAuthorized(sharp.get()), isAsked);
  }
}

}
