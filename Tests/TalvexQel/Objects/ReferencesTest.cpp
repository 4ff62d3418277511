/*
 * Has containers check their own reference counts and expects no complaint. DefectsOf joins the
 * index and the numbers of each reported error into one text, so an empty text means that the
 * counts are right. One test does this for a model of many kinds and again for what is loaded from
 * its saved bytes, the other for an attribute with a null among its links.
 */
#include "HyxQelStreamVersion.h"
#include "HyxVd_CHECKUP.h"
#include "TalvexQel/WholeModel.h"

namespace {

// Answers what the container finds wrong with its counts.
std::string DefectsOf(Model& model) {
  HyxVd_CHECKUP checkup("", 0);
  checkup.InitCheckUp(model.container, HyxVd_CHECKUP::Errors);
  model.container->CheckUp(&checkup);
  std::string defects;
  if (const auto reports = checkup.GetReportOn(model.container, HyxVd_CHECKUP::Errors)) {
    for (const HyxVdReport* report : *reports) {
      defects += report->index;
      for (const int number : report->integers) defects += " " + std::to_string(number);
    }
  }
  return defects;
}

}

TEST(References, OfEveryKindAreAccountedForByLinks) {
  Model model, loaded;
  MakeEveryKind(model.factory);
  model.factory->PutAttribute(new Measure(14, model.factory->GetImplicitGeoFactory()->Next(nullptr)));
  EXPECT_EQ(DefectsOf(model), "");
  Bytes bytes = Save(model, HyxQelStreamVersionOfNQelSaved());
  // Load answers an error or null; without a loaded model the check below would mean nothing.
  ASSERT_FALSE(Load(loaded, bytes));
  EXPECT_EQ(DefectsOf(loaded), "");
}

// It was removed where the attribute was saved, or where it has come to.
TEST(References, OfAnAttributeMayLackAnObject) {
  Model model;
  HyxListPtrHyxIQelObject links;
  links.Append(nullptr);
  links.Append(model.Point(1));
  auto* const measure = new Measure;
  measure->SetLinks(links);
  model.Point(2)->PutAttribute(measure);
  EXPECT_EQ(DefectsOf(model), "");
}
