// Each library that may be missing is asked something, without it and with a stand-in. The stand-ins answer what they
// are handed.
#include "HyxGeoSubFactories.h"
#include "HyxJorDebugPart.h"
#include "HyxMathTransformation.h"
#include "HyxQelConvertMultiBodyToPoly.h"
#include "HyxQelDebugNeutral.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelFeatureMonitor.h"
#include "HyxQelFeatureName.h"
#include "HyxQelMorvaneBridge.h"
#include "HyxTopSpecsQuery.h"
#include "Hyxqeldev.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"
#include <sstream>

namespace {

template <class T> T* AsPointer(std::uintptr_t address) { return reinterpret_cast<T*>(address); }
std::uintptr_t AddressOf(const void* pointer) { return reinterpret_cast<std::uintptr_t>(pointer); }

struct IdleDocuments : HyxQelExtensionsForPart {
  HYX_PART_SERVICES(HYX_BRIDGE_NEUTRAL)
};
struct Documents : IdleDocuments {
  HRESULT DoCreate(HyxSoftwareConfiguration*, HyxBaseUnknown*, HyxGeometry*, const HyxMathTransformation&,
                   HyxGeoTemporary*& created, unsigned char option) override {
    created = AsPointer<HyxGeoTemporary>(16);
    return option;
  }
  void DoGetDocumentName(HyxGeoFactory* factory, HyxUnicodeString& name) override {
    name = HyxUnicodeString::Format("part %d", static_cast<int>(AddressOf(factory)));
  }
};

struct TopologicalObjects : HyxQelMorvaneBridge {
  HyxQelOperatorRunTransaction* DoHyxQelCreateRunOperatorTransaction(HyxGeoFactory*,
                                                                     unsigned char (*interrupt)(int, int)) override {
    return AsPointer<HyxQelOperatorRunTransaction>(interrupt(3, 2));
  }
  HyxQelOperatorRunTransaction* DoHyxQelCreateRunOperatorTransaction(HyxGeoFactory* factory) override {
    return AsPointer<HyxQelOperatorRunTransaction>(AddressOf(factory));
  }
  unsigned char DoBodyHasInfiniteGeometry(HyxIQelObject* body) override { return body != nullptr; }
  unsigned char DoHasImprintCellAttribute(HyxGeoFactory* factory) override { return factory != nullptr; }
};

std::uintptr_t flushed = 0;
struct Monitor : HyxQelFeatureMonitor {
  void DoHyxWobMeasureFlush(HyxDocument* document) override { flushed = AddressOf(document); }
};

struct Commands : Hyxqeldev {
  int Doqeldev(std::istream& commands, std::ostream& output, std::ostream&) override {
    output << commands.rdbuf();
    return 1;
  }
  int Dolimits(HyxGeoFactory*, std::ostream&) override { return 0; }
  void DoDumpQueryManager(unsigned, HyxQelQueryManager*, std::ostream&) override {}
};

struct IdlePartDebugging : HyxJorDebugPart {
  HYX_PART_DEBUGGING_SERVICES(HYX_BRIDGE_NEUTRAL, HYX_BRIDGE_NEUTRAL)
};
struct PartDebugging : IdlePartDebugging {
  HRESULT DoUpdate(HyxDocument*, std::ostream& output, unsigned option) override {
    output << "updated ";
    return option;
  }
  HyxQelItfNames* DoDicoFeature(HyxDocument*, unsigned option, HyxGeoFactory*&, short*) override {
    return AsPointer<HyxQelItfNames>(option);
  }
  using IdlePartDebugging::DoCreateNewPart;
  HRESULT DoCreateNewPart(HyxCldPolygon* polygon, HyxDocument*& document) override {
    document = AsPointer<HyxDocument>(AddressOf(polygon));
    return 2;
  }
};

struct IdleSpecifications : HyxTopSpecsQuery {
  HYX_SPECIFICATION_SERVICES(HYX_BRIDGE_NEUTRAL, HYX_BRIDGE_NEUTRAL)
};
struct Specifications : IdleSpecifications {
  HRESULT DoForceGeoFactoryLoad(HyxDocument* document, HyxGeoFactory*& loaded) override {
    loaded = AsPointer<HyxGeoFactory>(AddressOf(document));
    return S_OK;
  }
  HRESULT DoPartialLoadIsNeeded(HyxIContainer*, bool& isNeeded) override {
    isNeeded = true;
    return S_OK;
  }
};

struct Converter : HyxQelConvertMultiBodyToPoly {
  static HyxQelConvertMultiBodyToPoly* New(HyxGeoFactory* factory, HyxSoftwareConfiguration*) {
    auto* const converter = new Converter;
    converter->factory = factory;
    return converter;
  }
  void SetOption(int) override {}
  void SetInput(const HyxListPtrHyxIQelObject&) override {}
  void Run() override {}
  HyxIQelObject* GetImage(HyxIQelObject* input) const override { return factory ? input : nullptr; }
  HyxGeoFactory* factory;
};

// Each offers a function that answers its last argument.
template <class Made> void OfferForContainer(const char* library, const char* entry) {
  const auto create =
      +[](HyxGeoFactoryProtected&, HyxQelContainer& container) { return AsPointer<Made>(AddressOf(&container)); };
  HyxDeclareFunction(library, entry, reinterpret_cast<LibraryFunction>(create));
}
template <class Made> void OfferForStream(const char* entry) {
  const auto create = +[](HyxQelStream& stream) { return AsPointer<Made>(AddressOf(&stream)); };
  HyxDeclareFunction("HyxGMPolyObjects", entry, reinterpret_cast<LibraryFunction>(create));
}

template <class Made> std::string AskFor(Made* (*create)(HyxGeoFactoryProtected&, HyxQelContainer&)) {
  return std::to_string(AddressOf(create(*AsPointer<HyxGeoFactoryProtected>(8), *AsPointer<HyxQelContainer>(16))));
}
template <class Made> std::string AskFor(Made* (*create)(HyxQelStream&)) {
  return std::to_string(AddressOf(create(*AsPointer<HyxQelStream>(32))));
}

unsigned char NameFeature(HyxIQelObject* object, HyxUnicodeString& name) {
  if (!object) (new HyxError(1u))->Throw();
  name = "Pad.1";
  return 1;
}
unsigned char TypeFeature(HyxIQelObject*, HyxUnicodeString& type, HyxUnicodeString& subtype) {
  type = "Pad";
  subtype = "Prism";
  return 1;
}
// Says that a feature uses every object.
struct InFeatures : HyxQelDebugNeutral {
  HyxQelUnknown_UsageContext DoGetUsageContext(HyxIQelUnknown*) override { return HyxQelFeatureContext; }
};

void OfferStandIns() {
  HyxQelDynamic::Declare(HyxQelDynamic::ExtHyxPart, [] { new Documents; });
  HyxQelDynamic::Declare(HyxQelDynamic::FeatureMonitor, [] { new Monitor; });
  HyxQelDynamic::Declare(HyxQelDynamic::qeldev, [] { new Commands; });
  HyxQelDynamic::Declare(HyxQelDynamic::JorDebugPart, [] { new PartDebugging; });
  HyxQelDynamic::Declare(HyxQelDynamic::SpecsQuery, [] { new Specifications; });
  HyxDeclareFunction("HyxMorvane", "INIT_HyxQelMorvaneBridge", [] { new TopologicalObjects; });
  HyxDeclareFunction("HyxGMPolyOperators", "HyxCreateConvertMultiBodyToPolyBridge",
                     reinterpret_cast<LibraryFunction>(Converter::New));
  HyxDeclareFunction("kov_GeoFactoryContainer", "HyxQelFeatureNaming", reinterpret_cast<LibraryFunction>(NameFeature));
  HyxDeclareFunction("kov_GeoFactoryContainer", "HyxQelFeatureTyping", reinterpret_cast<LibraryFunction>(TypeFeature));
  OfferForContainer<HyxGeoImplicitFactory>("Korvath", "HyxCreateGeoImplicitFactoryBridge");
  OfferForContainer<HyxGeoPolyFactory>("HyxGMPolyObjects", "HyxCreateGeoPolyFactoryBridge");
  OfferForStream<HyxGeoPolyObjectsStreamManager>("HyxCreateGeoPolyStreamManagerBridge");
  OfferForStream<HyxGeoPolyObjectsUnstreamManager>("HyxCreateGeoPolyUnstreamManagerBridge");
}

HyxGeoFactory* const factory = AsPointer<HyxGeoFactory>(8);
HyxIQelObject* const object = AsPointer<HyxIQelObject>(8);

const struct {
  const char* question;
  std::string (*ask)();
  const char *alone, *withLibrary;
} cases[] = {
    {"temporary geometry",
     [] {
       HyxGeoTemporary* created = nullptr;
       const HRESULT result =
           HyxQelExtensionsForPart::Create(nullptr, nullptr, nullptr, HyxMathTransformation(), created, 5);
       return std::to_string(result) + " " + std::to_string(AddressOf(created));
     },
     "-2147467259 0", "5 16"},
    {"name of a document",
     [] {
       HyxUnicodeString name = "former";
       HyxQelExtensionsForPart::GetDocumentName(factory, name);
       return std::string(name.CastToCharPtr());
     },
     "", "part 8"},
    {"transaction",
     [] { return std::to_string(AddressOf(HyxQelMorvaneBridge::HyxQelCreateRunOperatorTransaction(factory))); }, "0",
     "8"},
    {"transaction that can be interrupted",
     [] {
       const auto interrupt = [](int a, int b) -> unsigned char { return 10 * a + b; };
       return std::to_string(AddressOf(HyxQelMorvaneBridge::HyxQelCreateRunOperatorTransaction(factory, interrupt)));
     },
     "0", "32"},
    {"infinite body", [] { return std::to_string(HyxQelMorvaneBridge::BodyHasInfiniteGeometry(object)); }, "0", "1"},
    {"flush",
     [] {
       HyxQelFeatureMonitor::HyxWobMeasureFlush(AsPointer<HyxDocument>(24));
       return std::to_string(flushed);
     },
     "0", "24"},
    {"developer's command",
     [] {
       std::istringstream commands("help");
       std::ostringstream output;
       const int result = Hyxqeldev::qeldev(commands, output, output);
       return output.str() + std::to_string(result) + std::to_string(Hyxqeldev::IsAvailable());
     },
     "00", "help11"},
    {"update of a part",
     [] {
       std::ostringstream output;
       const HRESULT result = HyxJorDebugPart::Update(nullptr, output, 3);
       return output.str() + std::to_string(result) + std::to_string(HyxJorDebugPart::IsAvailable());
     },
     "-21474672590", "updated 31"},
    {"dictionary of a feature",
     [] {
       HyxGeoFactory* former = factory;
       const HyxQelItfNames* const names = HyxJorDebugPart::DicoFeature(nullptr, 5, former, nullptr);
       return std::to_string(AddressOf(names)) + " " + std::to_string(AddressOf(former));
     },
     "0 0", "5 0"},
    {"part made of a polygon",
     [] {
       auto* document = AsPointer<HyxDocument>(8);
       const HRESULT result = HyxJorDebugPart::CreateNewPart(AsPointer<HyxCldPolygon>(16), document);
       return std::to_string(result) + " " + std::to_string(AddressOf(document));
     },
     "-2147467259 0", "2 16"},
    {"factory of a document",
     [] {
       HyxGeoFactory* loaded = factory;
       const HRESULT result = HyxJorDebugPart::ForceGeoFactoryLoad(AsPointer<HyxDocument>(24), loaded);
       return std::to_string(result) + " " + std::to_string(AddressOf(loaded));
     },
     "-2147467259 0", "0 24"},
    {"need of a partial load",
     [] {
       bool isNeeded = false;
       const HRESULT result = HyxTopSpecsQuery::PartialLoadIsNeeded(nullptr, isNeeded);
       return std::to_string(result) + std::to_string(isNeeded) + std::to_string(HyxTopSpecsQuery::IsAvailable());
     },
     "-214746725900", "011"},
    {"polyhedral body",
     [] {
       const std::unique_ptr<HyxQelConvertMultiBodyToPoly> converter(
           HyxQelConvertMultiBodyToPoly::Create(factory, nullptr));
       return std::to_string(converter ? AddressOf(converter->GetImage(object)) : 0);
     },
     "0", "8"},
    {"surfaces of scalar fields", [] { return AskFor(HyxCreateGeoImplicitFactory); }, "0", "16"},
    {"polyhedral geometry", [] { return AskFor(HyxCreateGeoPolyFactory); }, "0", "16"},
    {"polyhedral geometry to write", [] { return AskFor(HyxCreateGeoPolyObjectsStreamManager); }, "0", "32"},
    {"polyhedral geometry to read", [] { return AskFor(HyxCreateGeoPolyObjectsUnstreamManager); }, "0", "32"},
    {"name of a feature",
     [] {
       HyxUnicodeString name = "former";
       const int isKnown = HyxQelFeatureName(object, name);
       return name.CastToCharPtr() + std::to_string(isKnown);
     },
     "0", "Pad.11"},
    {"name of a feature, which raises",
     [] {
       HyxUnicodeString name = "former";
       const int isKnown = HyxQelFeatureName(nullptr, name);
       return name.CastToCharPtr() + std::to_string(isKnown);
     },
     "0", "0"},
    {"type of a feature",
     [] {
       HyxUnicodeString type = "former", subtype = "former";
       const int isKnown = HyxQelFeatureTypeName(object, type, subtype);
       return std::string(type.CastToCharPtr()) + subtype.CastToCharPtr() + std::to_string(isKnown);
     },
     "0", "PadPrism1"},
};

}

TEST(AbsentLibraries, AreNeutralAndServeOnceTheyAreThere) {
  for (const bool areThere : {false, true}) {
    InNewProcess({{"HyxQelDebug", "1"}}, [&] {
      if (areThere) OfferStandIns();
      const InFeatures services;
      for (const auto& test : cases) EXPECT_EQ(test.ask(), areThere ? test.withLibrary : test.alone) << test.question;
    });
  }
}

TEST(Features, AreNotLookedForUnlessOneUsesTheObject) {
  HyxDeclareFunction("kov_GeoFactoryContainer", "HyxQelFeatureNaming", reinterpret_cast<LibraryFunction>(NameFeature));
  Model model;
  HyxUnicodeString name;
  EXPECT_EQ(HyxQelFeatureName(model.Point(), name), 0);
  HyxDeclareFunction("kov_GeoFactoryContainer", "HyxQelFeatureNaming", nullptr);
}

TEST(LoadStatus, OfAFactoryFollowsItsLoad) {
  typedef HyxQelExtensionsForPart Part;
  Model model;
  EXPECT_EQ(model.container->GetHowToLoadMode(), HyxQelFullyLoaded);
  for (const HyxQelLoadStatus status : {HyxQelPartlyLoaded, HyxQelFullyLoaded}) {
    Part::SetQelContainerToLoadStatus(model.factory, status);
    EXPECT_EQ(model.container->GetHowToLoadMode(), status);
  }
  EXPECT_EQ(ErrorOf([&] { Part::SetQelContainerToLoadStatus(model.factory, HyxQelNotLoaded); }), "HyxFatalError");
  EXPECT_EQ(Part::GetQelContainerLoadStatus(model.factory), HyxQelNotLoaded);
  Part::MakeSureFullLoad(model.factory);

  constexpr unsigned loaded = 0x100, partly = 0x400;
  model.shared->_Status |= loaded;
  EXPECT_EQ(Part::GetQelContainerLoadStatus(model.factory), HyxQelFullyLoaded);
  EXPECT_EQ(ErrorOf([&] { Part::SetQelContainerToLoadStatus(model.factory, HyxQelFullyLoaded); }), "HyxFatalError");
  model.shared->_Status |= partly;
  EXPECT_EQ(Part::GetQelContainerLoadStatus(model.factory), HyxQelPartlyLoaded);
  EXPECT_FALSE(Part::IsFullLoaded(model.factory));
  const Capture trace(HyxQelOutput::GetOut());
  EXPECT_EQ(KeyOf([&] { Part::MakeSureFullLoad(model.factory); }), 0x20015u);

  const auto closed = HyxKeep(model.factory);
  model.Close();
  for (HyxGeoFactory* const none : {static_cast<HyxGeoFactory*>(nullptr), closed.get()})
    EXPECT_EQ(ErrorOf([&] { Part::GetQelContainerLoadStatus(none); }), "HyxFatalError");
}
