/*
 * Copies parts from a source model into a target model with several clone managers at once, while
 * one multi copy-paste transaction is open, and checks what they share. The managers are never
 * handed the transaction: a test constructs its Paste first, then runs managers through
 * CopyPaste::Copy, and ends the common work with Clean. Results are mostly read from the number of
 * objects in the target's container and from the completion text that a Part records. The
 * fixture's two parts stand on one support, so a copy of both has an image that they may have in
 * common.
 */
#include "HyxExtCloneManager.h"
#include "HyxGetFunctionAddress.h"
#include "HyxMathConstants.h"
#include "HyxQelMultiCopyPasteTransaction.h"
#include "Part.h"
#include "Talvex/Capture.h"
#include <gtest/gtest.h>
#include <optional>

namespace {

class Paste : public HyxQelMultiCopyPasteTransaction {
public:
  using HyxQelMultiCopyPasteTransaction::AddBodyForCompleted;
  using HyxQelMultiCopyPasteTransaction::HyxQelMultiCopyPasteTransaction;
  using HyxQelMultiCopyPasteTransaction::IsMultiCopyPasteProtected;

  // Whether a manager of that kind may join.
  int Accepts(HyxGeoFactory* source, HyxGeoFactory* target, const HyxMathTransformation* transformation = nullptr,
              HyxCloneManagerType type = HyxCloneAll) {
    short mode = 1;
    HyxMapGeoToAssoc* map;
    int isAccepted;
    // Neither map nor isAccepted has a value before this call; the transaction fills them in. The
    // source always goes in as its implicit factory, whichever of its interfaces the caller holds.
    InitTransaction(source->GetImplicitGeoFactory(), target, nullptr, transformation, type, mode, map, isAccepted);
    return isAccepted;
  }
};

unsigned CountOf(const Model& model) { return model.container->GetObjectsCount(); }

struct CopyPaste : testing::Test {
  CopyPaste() {
    first->StandOn(support);
    second->StandOn(support);
  }
  // Copies the part with a manager of its own.
  HyxIQelObject* Copy(std::optional<HyxCloneManager>& manager, Part* part) {
    // emplace ends a former manager in the same slot before it makes the new one. The caller owns
    // the manager and so decides whether it ends before or after the transaction.
    manager.emplace(target.factory->GetImplicitGeoFactory(), HyxCloneAll, nullptr);
    manager->Add(part->Interface());
    manager->Run();
    return manager->ReadImage(part->Interface());
  }

  // The models must stay declared before the parts, because members are initialised in the order
  // of declaration and the parts are made by source.
  Model source, target;
  Part* const support = source.Add<Part>();
  Part* const first = source.Add<Part>();
  Part* const second = source.Add<Part>();
};

TEST_F(CopyPaste, CopiesWhatIsCommonOnceWhicheverEndsFirst) {
  for (const bool managersEndFirst : {true, false}) {
    const unsigned before = CountOf(target);
    // Declared before paste and therefore destroyed after it: in the second round the managers
    // outlive the transaction.
    std::optional<HyxCloneManager> managers[2];
    Paste paste(source.factory, target.factory);
    HyxIQelObject* const images[] = {Copy(managers[0], first), Copy(managers[1], second)};
    EXPECT_EQ(PartOf(images[0])->Supports(), PartOf(images[1])->Supports());
    // Three objects are the images of first, of second and of their one support. Without sharing,
    // the support would be copied twice and the count would be before + 4.
    EXPECT_EQ(CountOf(target), before + 3);
    if (managersEndFirst)
      for (auto& manager : managers) manager.reset();
    paste.Clean();
    // After Clean, a manager that is still there no longer gives out its images, though the
    // objects themselves stay in the target.
    if (!managersEndFirst) { EXPECT_FALSE(managers[0]->ReadImage(first->Interface())); }
    EXPECT_EQ(CountOf(target), before + 3);

    // The common support goes with the last of the two.
    for (HyxIQelObject* const image : images) target.container->RemovingObject(image);
    EXPECT_EQ(CountOf(target), before);
  }
}

TEST_F(CopyPaste, KeepsImagesUntilItsEnd) {
  std::optional<HyxCloneManager> managers[3];
  Paste paste;
  const unsigned before = CountOf(target);
  // Each image is removed as soon as it is made. The count below still contains all three, since
  // the transaction holds on to them until Clean.
  for (const auto& [part, manager] : {std::pair(first, &managers[0]), std::pair(second, &managers[1])})
    target.container->RemovingObject(Copy(*manager, part));
  EXPECT_EQ(CountOf(target), before + 3);
  Copy(managers[2], second);   // is wanted again
  paste.Clean();
  // What stays is an image of second and one of the support it needs. The image of first, which no
  // manager asked for again, has gone.
  EXPECT_EQ(CountOf(target), before + 2);
}

TEST_F(CopyPaste, CompletesTheBodiesThatAreLeft) {
  Part* const bodies[] = {source.Add<Part>(HyxBodyType), source.Add<Part>(HyxBodyType)};
  std::optional<HyxCloneManager> managers[2];
  Paste paste;
  Part* const kept = PartOf(Copy(managers[0], bodies[0]));
  Part* const removed = PartOf(Copy(managers[1], bodies[1]));
  // Keeps the memory of the removed body alive, because its completion and its state are still
  // read after the container has let it go.
  const HyxKept<Part> removedToo = HyxKeep(removed);
  const auto add = [&](Part* part) { return paste.AddBodyForCompleted(part->Interface()); };
  EXPECT_FALSE(add(bodies[0])) << "of the source";
  EXPECT_FALSE(add(first)) << "no body";
  // The call returns the former mode: 0 here, and 1 when the freeze is taken back below.
  EXPECT_EQ(paste.ChangeTemporaryFreezeMode(1), 0);
  EXPECT_FALSE(add(kept)) << "while frozen";
  EXPECT_EQ(paste.ChangeTemporaryFreezeMode(0), 1);
  // Both texts are reset after copying, so that whatever is found later was written by the
  // completion in Clean.
  kept->completion = removed->completion = "";
  EXPECT_TRUE(add(kept));
  EXPECT_TRUE(add(removed));
  target.container->RemovingObject(removed->Interface());
  paste.Clean();
  // The text is the caller's name that the transaction passes to Part::Completed. The body removed
  // before Clean has been accepted too, but is passed over.
  EXPECT_EQ(kept->completion, "HyxVdBody::Clone()");
  EXPECT_EQ(removed->completion, "");
  EXPECT_TRUE(removed->IsRemoved());
}

TEST_F(CopyPaste, TakesManagersOfOneKindOnly) {
  const auto turn = [](double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    return HyxMathTransformation({{{c, -s, 0}, {s, c, 0}, {0, 0, 1}}}, {});
  };
  // The first accepted manager settles the transformation, and later ones are compared with it
  // within a tolerance. An angle that is off by 1e-13 still counts as equal, while 1.57 differs
  // from pi / 2 by about 0.0008 and is refused.
  const HyxMathTransformation quarter = turn(HyxPI / 2), almost = turn(HyxPI / 2 + 1e-13), other = turn(1.57);
  const HyxMathTransformation twice(HyxMathO, 2);
  HyxGeoFactory* const from = source.factory;
  HyxGeoFactory* const to = target.factory;
  {
    Paste paste;
    // Asked first, while no transformation is settled yet, so the refusal is due to the scaling
    // itself and not to a difference from another manager.
    EXPECT_FALSE(paste.Accepts(from, to, &twice));
    EXPECT_TRUE(paste.Accepts(from, to, &quarter));
    EXPECT_TRUE(paste.Accepts(from, to, &almost));
    EXPECT_FALSE(paste.Accepts(from, to, &other));
    EXPECT_FALSE(paste.Accepts(from, to));
    EXPECT_EQ(MessageIdOf([&] { paste.Accepts(to, to, &quarter); }), "GeoObIntPasteElsewhere");
  }
  {
    Paste within;
    EXPECT_TRUE(within.Accepts(from, from, nullptr, HyxCloneSharing));
    EXPECT_FALSE(within.Accepts(from, from, nullptr, HyxCloneAll));
  }
  // Here the constructor names the factories in advance. A manager for the opposite direction is
  // refused, and that does not keep the right one from joining afterwards.
  Paste expecting(from, to);
  EXPECT_FALSE(expecting.Accepts(to, from));
  EXPECT_TRUE(expecting.Accepts(from, to));
}

TEST_F(CopyPaste, HasTheCleanerWorkOnNewTopologyOnly) {
  struct Cell : Part {
    Cell() : Part(HyxFaceType) {}
    HyxIQelObject* Clone(HyxCloneManager& manager) const override {
      auto* const copy = new Cell;
      HyxQelContainer::GetContainer(manager.GetFactory(), HyxQelImplicit)->Add(copy, 1);
      return copy->Interface();
    }
    // The address of the Cell itself is reinterpreted, so the result tells that there is a
    // topology and is not meant for calls on it.
    HyxVdTopology* CastToHyxVdTopology() const override {
      return reinterpret_cast<HyxVdTopology*>(const_cast<Cell*>(this));
    }
  };
  // These are static because the recording function below has to be a plain function pointer,
  // which cannot capture, and a local class cannot use automatic variables either. They are reset
  // below, since they would keep their values if the test ran again in the same process.
  static std::vector<HyxIQelObject*> scope;
  static int runs;
  struct Cleaner : HyxQelOperator {
    int RunOperator() override { return ++runs; }
  };
  scope.clear();
  runs = 0;
  using Restrict = void (*)(HyxQelOperator*, const HyxListPtrHyxIQelObject&);
  const Restrict restrict = [](HyxQelOperator*, const HyxListPtrHyxIQelObject& cells) {
    scope = {cells.begin(), cells.end()};
  };
  // Registers the recorder under the names of the library and the function through which the
  // transaction limits the cleaner. It has to be there before Clean.
  HyxDeclareFunction("HyxMorvaneQel", "HyxVdBodyCleanerDefinedLimitedScope",
                     reinterpret_cast<LibraryFunction>(restrict));

  // This cell was in the target before the copying and so must not appear in the scope. Neither
  // may the image of first, which is new but no topology.
  target.Add<Cell>();
  std::optional<HyxCloneManager> managers[2];
  Paste paste(source.factory, target.factory);
  paste.SetBodyCleaner(std::make_unique<Cleaner>());
  HyxIQelObject* const cell = Copy(managers[0], source.Add<Cell>());
  Copy(managers[1], first);
  paste.Clean();
  EXPECT_EQ(runs, 1);
  EXPECT_EQ(scope, std::vector{cell});
}

TEST_F(CopyPaste, FinishesItsWorkWhenABodyRefusesCompletion) {
  struct Stubborn : Part {
    Stubborn() : Part(HyxBodyType) {}
    void Completed(unsigned char, const char*, const HyxTopData*) override {
      HyxGeoObInError::Raise("GeoObInClosedFactory", "Completed");
    }
  };
  std::optional<HyxCloneManager> manager;
  Paste paste;
  Copy(manager, first);
  paste.AddBodyForCompleted(target.Add<Stubborn>()->Interface());
  Part* const body = target.Add<Part>(HyxBodyType);
  paste.AddBodyForCompleted(body->Interface());
  // The error of the first body reaches the caller only after the rest is done: the other body is
  // completed, and the search no longer finds an open transaction although paste still exists.
  EXPECT_EQ(MessageIdOf([&] { paste.Clean(); }), "GeoObInClosedFactory");
  EXPECT_EQ(body->completion, "HyxVdBody::Clone()");
  EXPECT_EQ(HyxQelTransaction::TrueSearch(HyxQelTransaction::SeveralCopyPastes), nullptr);
}

TEST_F(CopyPaste, MayOutliveItsFactories) {
  std::optional<HyxCloneManager> manager;
  Paste paste;
  Copy(manager, first);
  source.Close();
  // Listens only while the target closes, with the transaction and a manager still alive; nothing
  // may be reported then. Clean must also cope with both factories being gone.
  Capture report(HyxQelOutput::GetErr());
  target.Close();
  EXPECT_EQ(report.Take(), "");
  paste.Clean();
}

TEST_F(CopyPaste, IsNoPlainTransactionOfItsKind) {
  // Has the kind of a multi copy-paste transaction without being an object of that class, so a
  // manager that finds it must not take it for one and still has to copy.
  const std::unique_ptr<HyxQelTransaction> plain(HyxQelTransaction::Create(HyxQelTransaction::SeveralCopyPastes));
  std::optional<HyxCloneManager> manager;
  EXPECT_TRUE(Copy(manager, first));
}

}
