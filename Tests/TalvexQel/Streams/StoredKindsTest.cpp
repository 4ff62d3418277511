// How every kind of geometry writes itself into a stream, and is read back.
#include "HyxAdjustedMapX.h"
#include "HyxGuards.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMathFunctionMapX.h"
#include "HyxMathPolynomX.h"
#include "HyxOGMCoreSet.h"
#include "HyxProjectCrvSurMapX.h"
#include "HyxProjectInDirectionCrvSurMapX.h"
#include "HyxQelContainer.h"
#include "HyxQelPeriodicityInfo.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelVersionDefinition.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include "TalvexQel/StateOf.h"
#include "TalvexQel/StoredData.h"
#include <array>
#include <bit>
#include <cstring>

namespace {

using Bytes = std::vector<unsigned char>;
using Object = HyxKept<HyxGeometry>;

// Stores single geometries as raw data and reads them into new objects on the same supports,
// without saving a whole model. StoredDataOf gives the bytes, and Read makes an object from them,
// the way a load does. ForEachKind supplies the geometry, and ExpectSameAfterReading compares
// definition, values and the bytes stored again in each version that can hold the object. The
// other half of the tests spoils the bytes or the links on their way through Read, and expects a
// proper error or an object that can still be used.
const int versions[] = {1003, 1112, 1120, 1131, 1668, 1700, CurrentVersion};
const auto corrupted = InternalError(HyxTalvexInternalError::CorruptedContainer);

// Originals and copies live in one factory, so the tags in the stored data lead back to the very
// supports of the original.
class StoredKinds : public WithFactory {
protected:
  // Foreign geometry has its shape from an attribute, which a load gives to it.
  static void GiveForeignData(const HyxGeometry& original, HyxGeometry& read) {
    // Null for geometry that isn't foreign, which then needs nothing more.
    auto* const data =
        static_cast<const HyxForeignGeometryData*>(original.IsQelKb()->GetAttribute(HyxForeignGeometryData::GetId()));
    if (!data) return;
    auto* const copy = static_cast<HyxForeignGeometryData*>(HyxQelAttribute::CreateAttribute(data->GetQelAttrId()));
    HyxQelStream stream;
    data->Stream(stream);
    // Goes back to the start of the stream, so that the copy reads what the original has just
    // written.
    stream.Reset();
    copy->UnStream(stream);
    read.PutAttribute(copy);
  }

  // Makes an object like the original of that data, on the same supports. `change` may spoil the links.
  HyxGeometry* Read(
      const HyxGeometry& original, Bytes bytes, int version = CurrentVersion,
      const std::function<void(HyxListPtrHyxIQelObject&, HyxGeometry*)>& change = [](auto&, auto*) {}) {
    HyxQelVersionDefinition::Creator create = nullptr;
    HyxQelVersionDefinition::GetCurrent()->GetConstructor(original.IsQelKb()->GetType(), create);
    auto* const geometry = static_cast<HyxGeometry*>(create(container));
    // The object belongs to the container before it has any data, so a failed read has to remove
    // it again.
    container->Add(geometry->IsQelKb(), 1);
    // Has to come before UnStream, as foreign geometry without its attribute has no shape.
    GiveForeignData(original, *geometry);
    HyxQelStream stream(bytes.data(), bytes.size());
    // The version decides how the bytes are laid out, so it is set before anything is read.
    SetVersion(stream, version);
    stream.PrepareToObjectUnstreaming();
    stream.PrepareToProcessAnObject(bytes.size());
    HyxListPtrHyxIQelObject links;
    try {
      // The links stand in front of all other data. Their tags are looked up in the factory, and
      // only the resulting objects go to UnStream.
      stream.GetQelImpl().ReadListOfLinkedObjects(factory, links);
      change(links, geometry);
      geometry->IsQelKb()->UnStream(stream, links);
    } catch (...) {
      // Whoever hears of the removal may still ask it.
      Caught([&] { ValuesOf(*geometry); });
      Caught([&] { DumpOf(*geometry); });
      factory->Remove(geometry);
      // The caller still gets the original error, while the factory is rid of the half-read
      // object.
      throw;
    }
    return geometry;
  }

  // Positions in these lists count from 1. The list needs at least one link.
  static void ReplaceFirst(HyxListPtrHyxIQelObject& links, HyxIQelObject* link) {
    links.RemovePosition(1);
    links.InsertAt(1, link);
  }

  void ExpectSameAfterReading(const HyxGeometry& geometry) {
    for (const int version : versions) {
      if (!IsStreamable(geometry, version)) continue;   // a version may have no room for one of its values
      SCOPED_TRACE(version);
      const Bytes bytes = StoredDataOf(geometry, version);
      const HyxGeometry* const read = Read(geometry, bytes, version);
      EXPECT_EQ(DefinitionOf(*read), DefinitionOf(geometry));
      EXPECT_EQ(ValuesOf(*read), ValuesOf(geometry));
      // Storing the copy again also shows what neither the definition nor the values tell.
      EXPECT_EQ(StoredDataOf(*read, version), bytes);
    }
  }

  static bool IsStreamable(const HyxGeometry& geometry, int version = CurrentVersion) {
    // Neither 0 nor 1, so the comparison below fails if the call leaves it unset.
    unsigned char mustStream = 7;
    const bool isStreamable = geometry.IsQelKb()->_IsStreamable(version, mustStream);
    EXPECT_EQ(mustStream, isStreamable);
    return isStreamable;
  }

  template <class Check> void ForEachKind(Check check) {
    const auto checkNamed = [&](const char* name, HyxGeometry* geometry) {
      SCOPED_TRACE(name);
      // Kinds that the current version can't store are made, but not checked.
      if (IsStreamable(*geometry)) check(*geometry);
    };
    for (const CurveKind& kind : CurveKinds()) checkNamed(kind.name, kind.make(creator));
    for (const SurfaceKind& kind : SurfaceKinds()) checkNamed(kind.name, kind.make(creator));
    for (const OtherKind& kind : OtherKinds()) checkNamed(kind.name, kind.make(creator));
  }

  // The factory comes from the base class, which is built first, so these members can be
  // initialised from it.
  HyxQelContainer* const container = HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

}

TEST_F(StoredKinds, ComeBackToTheLastBitInEveryLayout) {
  ForEachKind([&](HyxGeometry& geometry) { ExpectSameAfterReading(geometry); });
}

TEST_F(StoredKinds, KeepTheirLimitsAndMarks) {
  ForEachKind([&](HyxGeometry& geometry) {
    if (const HyxKept<HyxCurve> curve{HyxQuery<HyxCurve>(&geometry)}) {
      const HyxCrvLimits limits = curve->GetLimits();
      // Trimming and marking come before the data is stored, so that limits and marks differ from
      // those the object was created with.
      curve->SetLimits({HyxCrvParam(0.21, limits), HyxCrvParam(0.67, limits), HyxVerificationOn});
      HyxQelPeriodicityManager::SetInfo(curve.get(), {HyxQelPeriodicityInfo::Numerically, 1});
    } else if (const HyxKept<HyxSurface> surface{HyxQuery<HyxSurface>(&geometry)}) {
      const HyxSurLimits limits = surface->GetLimits();
      surface->SetLimits({HyxSurParam(0.21, 0.1, limits), HyxSurParam(0.67, 0.9, limits), HyxVerificationOn});
      surface->SetOrientation(-1);
      HyxQelPeriodicityManager::SetInfo(surface.get(), /*inU=*/false, {HyxQelPeriodicityInfo::Numerically, 2});
    } else {
      // Neither a curve nor a surface, so there is nothing here to trim or mark.
      return;
    }
    ExpectSameAfterReading(geometry);
  });
}

TEST_F(StoredKinds, FollowTheirSupportsAsBefore) {
  const auto change = [](HyxIQelObject* support) {
    // These conditions don't exclude each other: a circle gets a radius of 1.25 times the old one,
    // and then new limits as well, because it is also a curve.
    if (const HyxKept<HyxCircle> circle{HyxQuery<HyxCircle>(support)}) circle->SetRadius(1.25 * circle->GetRadius());
    if (const HyxKept<HyxCylinder> pipe{HyxQuery<HyxCylinder>(support)}) pipe->SetRadius(1.25 * pipe->GetRadius());
    if (const HyxKept<HyxNurbsCurve> curve{HyxQuery<HyxNurbsCurve>(support)}) curve->SetOneControlPoint(2, {1, 2, 3});
    if (const HyxKept<HyxCurve> curve{HyxQuery<HyxCurve>(support)}) {
      const HyxCrvLimits limits = curve->GetLimits();
      curve->SetLimits({HyxCrvParam(0.05, limits), HyxCrvParam(0.9, limits), HyxVerificationOn});
    }
  };
  ForEachKind([&](HyxGeometry& geometry) {
    HyxListPtrHyxIQelObject supports;
    geometry.IsQelKb()->GetLinks(supports, HyxQelDirectLinks);
    if (supports.Size() == 0) return;
    // Read before the supports change. Original and copy then stand on the same supports, so one
    // change reaches both and they have to react alike.
    const HyxGeometry* const read = Read(geometry, StoredDataOf(geometry));
    for (HyxIQelObject* support : supports) change(support);
    EXPECT_EQ(DefinitionOf(*read), DefinitionOf(geometry));
    std::vector<std::uint64_t> expected, found;
    // The change may leave the original impossible to compute. The copy then has to fail with the
    // same error.
    const std::string error = ErrorOf([&] { expected = ValuesOf(geometry); });
    EXPECT_EQ(ErrorOf([&] { found = ValuesOf(*read); }), error);
    EXPECT_EQ(found, expected);
  });
}

TEST_F(StoredKinds, AreReadFromTheDataThatADocumentGets) {
  const HyxKept<HyxOGMCoreIContent> content{HyxQuery<HyxOGMCoreIContent>(factory)};
  const auto dataOf = [&](HyxQelObject* object) {
    // An atom is put into a set, and Expand attaches the object's data to it. That data is copied,
    // because the set is released at the end of this function.
    const HyxOGMCoreKept<HyxOGMCoreSet> set(HyxOGMCoreSet::Create());
    set->Insert(content->CreateAtom(HyxOGMCoreHead::ObjectKind, object, HyxOGMCoreHead::ToCreate));
    HyxOGMCoreObjective objective(HyxOGMCoreObjective::AttachData, 999);
    EXPECT_EQ(content->Expand(set.get(), &objective), S_OK);
    const std::string& data = *set->Get(0)->Data;
    return Bytes(data.begin(), data.end());
  };
  // The data has the layout of this version, so the stream that reads it must be told so, and
  // kinds that don't fit into it are passed over.
  constexpr int versionOfData = 1130;
  ForEachKind([&](HyxGeometry& geometry) {
    if (!IsStreamable(geometry, versionOfData)) return;
    const HyxGeometry* const read = Read(geometry, dataOf(geometry.IsQelKb()), versionOfData);
    EXPECT_EQ(DefinitionOf(*read), DefinitionOf(geometry));
    EXPECT_EQ(ValuesOf(*read), ValuesOf(geometry));
  });

  // The container's data are the datums and the size of the model.
  const HyxGeometry* const datum = creator.GetDatum(HyxGeoFactory::OJK);
  container->AdaptScale(1e6);
  Bytes bytes = dataOf(container);
  // The size goes back after the data was taken at 1e6. So the 1e6 expected below can only come
  // from the data.
  container->AdaptScale(1e5);
  HyxQelStream stream(bytes.data(), bytes.size());
  SetVersion(stream, versionOfData);
  stream.PrepareToObjectUnstreaming();
  stream.PrepareToProcessAnObject(bytes.size());
  HyxListPtrHyxIQelObject datums;
  stream.GetQelImpl().ReadListOfLinkedObjects(factory, datums);
  container->UnStream(stream, datums);
  EXPECT_EQ(factory->GetModelSize(), 1e6);
  // The container has to take up the datum it already has, not a second one of the same shape.
  EXPECT_EQ(creator.GetDatum(HyxGeoFactory::OJK), datum);
}

TEST_F(StoredKinds, KeepTheRefinementOfProjections) {
  HyxCurve* const wave = Wave.MakeCurve(creator);
  HyxCurve* const image = creator.CreateProcCurve(new HyxProcLinearTransfoDef(wave, {HyxMathPoint(), 1.01}));
  // The middle pair, 4 and 4.3, keeps the mapping from being the plain identity that 2 to 2 and 9
  // to 9 would suggest.
  const double params[] = {2, 4, 9}, onImage[] = {2, 4.3, 9};
  const HyxMathVector direction(0, 0.6, 0.8);
  const HyxKept<HyxSoftwareConfiguration> oldLevel(GetQelSoftwareConfiguration(5900));
  const HyxKept<HyxSoftwareConfiguration> open(HyxCreateSoftwareConfiguration(HyxNewestRules));
  // Each mapping is tried under an older level and under the newest rules, since the configuration
  // is part of what it is made with.
  for (HyxSoftwareConfiguration* const configuration : {oldLevel.get(), open.get()}) {
    HyxProjectCrvSurMapX onSurface(wave, 2, 9, image, 2, 9, 0, 3, params, onImage, /*copy=*/1, configuration);
    HyxProjectInDirectionCrvSurMapX inDirection(wave, 2, 9, image, 2, 9, &direction, 0, 3, params, onImage, /*copy=*/1,
                                                configuration);
    for (const HyxMapX* mapping :
         {static_cast<const HyxMapX*>(&onSurface), static_cast<const HyxMapX*>(&inDirection)}) {
      HyxEdgeCurve* const edge = creator.CreateSimCurve(1, &mapping, 0.5);
      ExpectSameAfterReading(*edge);
      auto* const read = static_cast<HyxEdgeCurve*>(Read(*edge, StoredDataOf(*edge)));
      HyxCrvParam expected, found;
      // The parameter 5.3 lies between the given points 4 and 9, so the answer can't be read off
      // the pairs but depends on how the mapping refines them. The copy has to give exactly the
      // same number.
      edge->GetEquivalentParam(wave->CreateParam(5.3), wave, image, expected);
      read->GetEquivalentParam(wave->CreateParam(5.3), wave, image, found);
      EXPECT_EQ(found.GetParam(), expected.GetParam());
    }
  }
}

TEST_F(StoredKinds, OfAClientsOwnDefinitionOrFunctionAreKeptOutOfStreams) {
  HyxCurve* const circle = creator.CreateCircle(2);
  struct OwnDefinition : HyxProcLinearTransfoDef {
    using HyxProcLinearTransfoDef::HyxProcLinearTransfoDef;
    // Without this, a copy made by the library would be of the known base class, and would count
    // as storable.
    HyxProcCurveDef* Duplicate() const override { return new OwnDefinition(*this); }
  };
  struct OwnFunction : HyxMathFunctionX {
    using HyxMathFunctionX::Eval;
    // Reports a name of its own, as a client's class would, so it can't pass for a function of the
    // library.
    const char* IsA() const override { return "OwnFunction"; }
    double Eval(const double& t) const override { return t; }
    HyxMathFunctionX* Duplicate() const override { return new OwnFunction(*this); }
  };
  const OwnFunction own;
  HyxMathLinearX known(0, 1);
  // The own function stands second, behind a known one, so looking only at the first function is
  // not enough.
  const HyxMathFunctionX *both[] = {&known, &own}, *knownOnly[] = {&known, &known};
  const double bounds[] = {0, 1, 2};
  HyxSurface* const plane = creator.CreatePlane();
  HyxCurve* const copy = creator.CreateCircle(2);
  const auto edgeWith = [&](const HyxMathFunctionX& function) {
    // The constructor takes a pointer that isn't const. As duplicates are asked for, the mapping
    // doesn't hold on to the function itself.
    const HyxMathFunctionMapX mapping(circle, 0, 1, copy, 0, 1, 0.5, const_cast<HyxMathFunctionX*>(&function), 0, 1,
                                      &known, 0, 1, /*duplicate=*/1);
    const HyxMapX* only = &mapping;
    return creator.CreateSimCurve(1, &only, 0.5);
  };
  // The two objects of a case differ only in the definition or function, so that alone decides
  // whether they can be stored.
  const struct {
    const char* name;
    HyxGeometry *known, *own;
  } cases[] = {
      {"procedural curve", creator.CreateProcCurve(new HyxProcLinearTransfoDef(circle)),
       creator.CreateProcCurve(new OwnDefinition(circle))},
      {"law", creator.CreateCompositeLaw(2, bounds, knownOnly), creator.CreateCompositeLaw(2, bounds, both)},
      {"curve of equations", creator.CreatePCurveEquation(&known, &known, 0, 1, 0, 1, plane),
       creator.CreatePCurveEquation(&known, &own, 0, 1, 0, 1, plane)},
      {"edge curve", edgeWith(known), edgeWith(own)},
  };
  for (const auto& [name, streamable, hidden] : cases) {
    SCOPED_TRACE(name);
    EXPECT_TRUE(IsStreamable(*streamable));
    for (const int version : {1000, 1003, CurrentVersion}) EXPECT_FALSE(IsStreamable(*hidden, version));
  }
  EXPECT_FALSE(IsStreamable(*cases[0].known, 1001));   // which holds no definitions
}

TEST_F(StoredKinds, RefuseLinksThatDontFit) {
  HyxCurve* const curve = Wave.MakeCurve(creator);
  // Applied after the links have been read, so the bytes themselves are sound and the refusal has
  // to come from UnStream. The last damage closes a circle: the object would stand on something
  // that is defined on the object itself.
  const std::pair<const char*, std::function<void(HyxListPtrHyxIQelObject&, HyxGeometry*)>> damages[] = {
      {"null", [](auto& links, auto*) { ReplaceFirst(links, nullptr); }},
      {"wrong type", [&](auto& links, auto*) { ReplaceFirst(links, factory); }},
      {"itself", [](auto& links, auto* self) { ReplaceFirst(links, self); }},
      {"too many",
       [&](auto& links, auto*) {
         links.Append(curve);
         links.Append(curve);
       }},
      {"none", [](auto& links, auto*) { links.RemoveAll(); }},
      {"defined on it", [&](auto& links, auto* self) { ReplaceFirst(links, creator.CreateOrientable(self, 1)); }},
  };
  // Each of these has at least one link, which ReplaceFirst needs.
  const HyxGeometry* const kinds[] = {creator.CreateOrientable(curve, 1),
                                      creator.CreatePointOnCurve(curve->CreateParam(3), curve),
                                      creator.CreateTabulatedCylinder(curve, HyxMathK, 0, 1),
                                      creator.CreateProcCurve(new HyxProcLinearTransfoDef(curve)),
                                      creator.CreateRuledSurfaceBasic(curve, 0, 0, creator.CreateCircle(2), 1, 1)};
  for (const HyxGeometry* kind : kinds) {
    for (const auto& [name, damage] : damages) {
      SCOPED_TRACE(testing::Message() << kind->IsQelKb()->IsA() << ", " << name);
      // `damage` is a structured binding and is captured by name, which also works with compilers
      // whose [&] doesn't take one. All 30 pairs of kind and damage have to end in the same error.
      EXPECT_EQ(Refusal([&, &damage = damage] { Read(*kind, StoredDataOf(*kind), CurrentVersion, damage); }),
                corrupted);
    }
  }
}

TEST_F(StoredKinds, RefuseDeeperNestsThanTheStackHasRoomFor) {
  HyxCurve* curve = Wave.MakeCurve(creator);
  // Building 2000 levels one by one is accepted. Read then sets the copy on the topmost curve
  // instead of on that curve's own support, which makes one level more, and that has to be
  // refused.
  for (int i = 0; i < 2000; ++i) curve = creator.CreateProcCurve(new HyxProcLinearTransfoDef(curve));
  const auto readOverIt = [&] {
    Read(*curve, StoredDataOf(*curve), CurrentVersion, [&](auto& links, auto*) { ReplaceFirst(links, curve); });
  };
  EXPECT_EQ(Refusal(readOverIt), InputError(HyxTalvexInputError::InvalidInputValueBeetweenI));
}

// Numbers of any size are refused, or give an object that can be computed and saved again.
TEST_F(StoredKinds, SurviveNumbersOfAnySize) {
  const auto isFinite = [](std::uint64_t bits) { return std::isfinite(std::bit_cast<double>(bits)); };
  ForEachKind([&](HyxGeometry& geometry) {
    const Bytes sound = StoredDataOf(geometry);
    // Starts behind the number of links, 4 bytes, and a tag of 4 bytes for each: with two links at
    // byte 12. Only the lowest byte of the number is read, which is enough below 256 links. The
    // steps are single bytes, so numbers are also written across the borders of fields.
    for (size_t i = 4 + 4 * sound[0]; i + sizeof(double) <= sound.size(); ++i) {
      // 5e-324 is the smallest double above 0, the square of 1e-225 is rounded to 0, and twice
      // 1.7e308 is infinite.
      for (const double number : {5e-324, 1e-225, -1e60, 1.7e308}) {
        SCOPED_TRACE(testing::Message() << number << " at byte " << i);
        Bytes bytes = sound;
        // Copied bytewise, as byte i need not be aligned for a double.
        std::memcpy(&bytes[i], &number, sizeof(double));
        HyxGeometry* read = nullptr;
        if (HyxKept<HyxError>(Caught([&] { read = Read(geometry, bytes); }))) continue;
        std::vector<std::uint64_t> values;
        // An error is allowed here and leaves the list empty. What is not allowed is a result that
        // is infinite or not a number.
        Caught([&] { values = ValuesOf(*read); });
        EXPECT_TRUE(std::ranges::all_of(values, isFinite));
        const Bytes again = StoredDataOf(*read);
        // An object that was accepted once has to be accepted again from its own data, or a model
        // could be saved that no longer loads.
        EXPECT_EQ(ErrorOf([&] { factory->Remove(Read(geometry, again)); }), "none");
        factory->Remove(read);
      }
    }
  });
}

TEST_F(StoredKinds, OfPointsWithoutTheirArcAreRefused) {
  auto* const curve = static_cast<HyxNurbsCurve*>(Wave.MakeCurve(creator));
  HyxSurface* const dome = Dome.MakeSurface(creator);
  HyxGeometry* const onCurve = creator.CreatePointOnCurve(curve->GetLimits().GetEndParam(), curve);
  for (HyxGeometry* point :
       {onCurve, static_cast<HyxGeometry*>(creator.CreatePointOnSurface(dome->GetLimits().GetStartParam(), dome))}) {
    Bytes bytes = StoredDataOf(*point);
    // 4 + 4 + 8 makes byte 16, the lowest byte of the arc's number.
    bytes[4 + 4 + sizeof(double)] = 100;   // the number of the arc, behind one link and the local parameter
    EXPECT_EQ(Refusal([&] { Read(*point, bytes); }), corrupted);
  }
}

TEST_F(StoredKinds, OfRoundSurfacesWithAnotherProfileAreRefused) {
  // The order is that of the numbers in the stored profile, since an enumerator serves as the
  // index of the double to replace.
  enum ProfileNumber { FromAxis, Radius, DirectionX, DirectionZ };
  const struct {
    const char* name;
    HyxGeometry* surface;
    ProfileNumber number;
    // The change can be small: the cone has the angle 0.5, whose sine is about 0.4794, and gets
    // about 0.4803 instead.
    double value;
  } cases[] = {
      {"cone that leans by another angle than its own", creator.CreateCone(HyxMathOIJK, 0.5, 3, 0, 2, 0, 5), DirectionX,
       std::sin(0.501)},
      {"cylinder that leans", creator.CreateCylinder(HyxMathOIJK, 3, 0, 2, 0, 5), DirectionX, 0.1},
      {"cylinder with another speed", creator.CreateCylinder(HyxMathOIJK, 3, 0, 2, 0, 5), DirectionZ, 0.9},
      {"sphere with a radius below 0", creator.CreateSphere(HyxMathOIJK, 3), Radius, -3},
      {"torus around a point", creator.CreateTorus(HyxMathOIJK, 5, 0, 2, 2, 0, 1), FromAxis, 0},
  };
  for (const auto& [name, surface, number, value] : cases) {
    Bytes bytes = StoredDataOf(*surface);
    // These surfaces have no links, so the frame begins at byte 4 and the profile at byte 100.
    // DirectionX is then at byte 116 and DirectionZ at 124.
    const size_t profile = 4 + 12 * sizeof(double);   // behind the number of links and the frame
    std::memcpy(&bytes[profile + number * sizeof(double)], &value, sizeof(double));
    EXPECT_EQ(Refusal([&] { Read(*surface, bytes); }), corrupted) << name;
  }
}

TEST_F(StoredKinds, OfPeriodicNurbsAreRefusedWhenTheirDegreeMakesThemSlow) {
  HyxCurve* const loop = Loop.MakeCurve(creator);
  Bytes bytes = StoredDataOf(*loop);
  const int degree = 30000;
  // The loop has no links, so its degree follows directly at byte 4.
  std::memcpy(&bytes[4], &degree, sizeof(int));   // behind the number of links
  EXPECT_EQ(Refusal([&] { Read(*loop, bytes); }), InputError(HyxTalvexInputError::InvalidInputValueBeetweenI));
}

// Whatever the data says, it is refused with an error, or gives an object that can be used.
TEST_F(StoredKinds, SurviveDamage) {
  const auto readAndUse = [&](const HyxGeometry& original, const Bytes& bytes) {
    const std::string error = ErrorOf([&] {
      HyxGeometry* const read = Read(original, bytes);
      // Removes the object even if one of the uses below throws. If Read itself throws, it has
      // already removed what it made.
      const HyxAtScopeEnd remove([&] { factory->Remove(read); });
      ValuesOf(*read);
      read->GetBoundingBox();
      StoredDataOf(*read);
    });
    // Any other error is a proper refusal, and "none" is fine too. The caller decides whether
    // damage may go unnoticed.
    EXPECT_NE(error, "HyxFatalError");
    return error;
  };
  ForEachKind([&](HyxGeometry& geometry) {
    const Bytes sound = StoredDataOf(geometry);
    // Data that is cut off at any length, even to nothing, has to be refused. The full length is
    // left out, as that is the sound data.
    for (size_t length = 0; length < sound.size(); ++length)
      EXPECT_NE(readAndUse(geometry, {sound.begin(), sound.begin() + length}), "none") << length;
    // The tags of the links stay as they are, since wrong links have a test of their own.
    const size_t links = 4 + 4 * sound[0];
    for (size_t i = links; i < sound.size(); ++i) {
      // 0x80 flips only the highest bit of a byte, 0xFF flips all of them: 0x01 becomes 0x81 or
      // 0xFE. The result may still be valid data, so here the returned error is not looked at.
      for (const int change : {0x80, 0xFF}) {
        SCOPED_TRACE(testing::Message() << "byte " << i << " ^ " << change);
        Bytes damaged = sound;
        damaged[i] ^= change;
        readAndUse(geometry, damaged);
      }
    }
  });
}
