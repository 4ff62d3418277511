// What each creator refuses: what is given, which error with which parameters comes back, and that nothing was created.
#include "Client.h"
#include "Kinds.h"
#include <limits>

namespace {

using Input = HyxTalvexInputError;
using Internal = HyxTalvexInternalError;
constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();

// A factory, and the supports that creations may take.
struct Given {
  Creator& creator;
};

struct Row {
  const char* name;
  std::function<void(Given&)> create;
  std::string error;
};

std::string TextOf(const HyxKept<HyxError>& error) {
  return error ? std::string(error->IsA()) + " " + std::to_string(error->GetId()) + ": " + error->GetNLSMessage().CastToCharPtr() : "none";
}

template <class Error = Input, class... T> std::string Raises(const HyxErrorOrigin& key, const T&... parameters) {
  return TextOf(HyxKept<HyxError>(Error::Make(key, parameters...)));
}

std::vector<Row> Rows() {
  return {
      // Points.
      {"point outside the model", [](Given& g) { g.creator.CreateCartesianPoint(0, 1e9, 0); }, Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"point that is not a number", [](Given& g) { g.creator.CreateCartesianPoint(0, 0, notANumber); }, Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},

      // Laws.

      // What the creators check themselves.

      // Lines and conics.

      // NURBS.

      // Bezier curves and splines.

      // Curves on surfaces.

      // Planes.
      {"plane outside the model", [](Given& g) { g.creator.CreatePlane(HyxMathK, 1e9); }, Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},

      // Elementary surfaces.

      // Swept and ruled surfaces.

      // Geometry that follows other geometry.
  };
}

// Each object of the factory, with the references that others hold on it.
std::vector<std::pair<HyxGeometry*, unsigned>> Contents(HyxGeoFactory& factory) {
  std::vector<std::pair<HyxGeometry*, unsigned>> contents;
  HyxGeoFactory& all = *factory.GetImplicitGeoFactory();
  for (HyxGeometry* object = all.Next(nullptr); object; object = all.Next(object)) contents.emplace_back(object, object->GetUseCount(HyxQelInternalReferences));
  return contents;
}

using Refusals = WithFactory;

TEST_F(Refusals, NameWhatIsWrongAndCreateNothing) {
  Given given{*Creator::GetFactoryProtectedInterface(factory)};
  const auto before = Contents(*factory);
  for (const Row& row : Rows()) {
    SCOPED_TRACE(row.name);
    EXPECT_EQ(TextOf(Caught([&] { row.create(given); })), row.error);
    EXPECT_EQ(Contents(*factory), before);
  }
}

}
