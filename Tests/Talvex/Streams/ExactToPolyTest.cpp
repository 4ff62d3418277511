// The conversion of bodies belongs to a library that the tests stand in for.
#include "../../../Talvex/HyxQelStreamImpl.m/Services/HyxQelYboExactToPolyManager.h"
#include "HyxGetFunctionAddress.h"
#include "HyxTalvexError.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"
#include <map>

namespace {

using Manager = HyxQelYboExactToPolyManager;

// Makes a body for each body, or fails.
struct Converter : HyxQelConvertMultiBodyToPoly {
  explicit Converter(HyxGeoFactory* factory) : factory(factory) {}
  // Has the form of the library's creating function, so that the manager can reach it by name. The
  // configuration is not used.
  static HyxQelConvertMultiBodyToPoly* New(HyxGeoFactory* factory, HyxSoftwareConfiguration*) {
    return new Converter(factory);
  }

  void SetOption(int value) override { option = value; }
  void SetInput(const HyxListPtrHyxIQelObject& bodies) override { input = bodies; }
  void Run() override {
    // Fails before any image is made, with an error whose text the manager is expected to pass on.
    if (isFailing) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidSurface);
    for (HyxIQelObject* body : input) {
      auto* const image = new Node(HyxBodyType);
      HyxQelContainer::GetContainer(factory, HyxQelImplicit)->Add(image, 1);
      images[body] = image->Interface();
    }
  }
  HyxIQelObject* GetImage(HyxIQelObject* body) const override {
    const auto found = images.find(body);
    // A body that was not part of the input has no image and gives null.
    return found == images.end() ? nullptr : found->second;
  }

  // This and the option are static because the manager makes the converter itself, and a test
  // never holds a pointer to it. The option can still be read after the conversion is over.
  inline static bool isFailing = false;
  inline static int option = 0;
  HyxGeoFactory* const factory;
  HyxListPtrHyxIQelObject input;
  std::map<HyxIQelObject*, HyxIQelObject*> images;
};

// A body on a point, and a point that stands alone.
struct ExactModel : Model {
  Node* const body = Add(HyxBodyType);
  HyxPoint *const part = Point(1), *const alone = Point(2);

  // The link is what makes the first point a part of the body; the other has none and must be
  // copied by itself.
  ExactModel() { body->LinkTo(part); }
};

}

TEST(ExactToPoly, ConvertsBodiesAndCopiesWhatIsNoPartOfThem) {
  // The declared function and the static switch last as long as the process. In a process of its
  // own they cannot reach the test below, which counts on there being no converter.
  InNewProcess({{"QelDebugConvertToPoly", "1"}}, [] {
    HyxDeclareFunction("HyxGMPolyOperators", "HyxCreateConvertMultiBodyToPolyBridge",
                       reinterpret_cast<LibraryFunction>(Converter::New));
    ExactModel exact;
    Model converted;
    Manager(exact.factory, converted.factory).ConvertToPoly();
    EXPECT_EQ(Converter::option, 1);
    // The two objects are the image of the body and the lone point. The point under the body is
    // not copied, since it belongs to what is converted.
    EXPECT_EQ(converted.container->GetObjectsCount(), 2u);
    // Results are looked up by the tags of the exact objects, so a conversion has to carry the
    // tags over.
    const HyxIQelObject* const body = converted.factory->FindObjectFromTag(exact.body->GetPersistentTag());
    ASSERT_TRUE(body);
    EXPECT_TRUE(body->IsATypeOf(HyxBodyType));
    const HyxIQelObject* const point = converted.factory->FindObjectFromTag(exact.alone->GetPersistentTag());
    ASSERT_TRUE(point);
    EXPECT_TRUE(point->IsATypeOf(HyxPointType));

    Converter::isFailing = true;
    Model failed;
    // The converter's own error must arrive as ConversionFailed, with the original reason inside
    // its diagnostic.
    const auto error = Caught([&] { Manager(exact.factory, failed.factory).ConvertToPoly(); });
    EXPECT_EQ(error->GetId(), Manager::ConversionFailed);
    EXPECT_NE(error->GetNLSDiagnostic().SearchSubString("Surfaces with degenerate normal"), -1);   // its reason
  });
}

TEST(ExactToPoly, NeedsAConverterForBodiesOnly) {
  ExactModel exact;
  Model converted;
  // No converter is declared in this process, so the body cannot be converted.
  EXPECT_EQ(KeyOf([&] { Manager(exact.factory, converted.factory).ConvertToPoly(); }), Manager::ConversionFailed);
  // Without the body there is nothing left to convert, and the rest is copied without a converter.
  // The target is the one from the failed attempt, so the equal counts also show that the failure
  // left nothing in it.
  exact.factory->Remove(exact.body->Interface());
  Manager(exact.factory, converted.factory).ConvertToPoly();
  EXPECT_EQ(converted.container->GetObjectsCount(), exact.container->GetObjectsCount());
}
