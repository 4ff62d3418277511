// What a program has when memory runs out in the midst of one of its steps: the model that it had before. The step can
// be repeated once there is memory again.
#include "HyxAddressSanitizer.h"
#include "HyxCloneManager.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxIQelDeltaLoad.h"
#include "HyxIQelDeltaSave.h"
#include "HyxIQelObjectsSave.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxQelDebug.h"
#include "HyxQelSafeHashTable.h"
#include "HyxQelStreamOperator.h"
#include "HyxQelStreamVersion.h"
#include "HyxTransfoManager.h"
#include "HyxVd_CHECKUP.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/Changes.h"
#include "TalvexQel/Definitions.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include "TalvexQel/SavedChain.h"
#include "TalvexQel/ScarceMemory.h"
#include <sys/resource.h>

namespace {

using Action = std::function<void()>;

// An operation that is tried under shortage. Variants are asked for by rank, from 0 until prepare
// answers null. It is called for many fresh models, and the results are compared by tag, so it has
// to make the same objects in the same order each time.
struct Step {
  std::string name;
  // Makes in the model what the step needs, and answers the step: that of number `rank`, from 0, or null.
  std::function<Action(Model&, int rank)> prepare;
  bool isOneOperation = true;   // which leaves nothing behind; of several, those before a shortage have been done
};

void PrintTo(const Step& step, std::ostream* stream) { *stream << step.name; }

// Gathers the objects before anything is done with them, so callers may create and change objects
// while they go through the list. The walk starts from null and ends with null.
std::vector<HyxGeometry*> AllOf(Model& model) {
  std::vector<HyxGeometry*> all;
  HyxGeoFactory* const implicit = model.factory->GetImplicitGeoFactory();
  for (HyxGeometry* geometry = nullptr; (geometry = implicit->Next(geometry));) all.push_back(geometry);
  return all;
}

// What defines each object, by its tag, and how often others refer to it.
typedef std::map<unsigned, std::string> Contents;
Contents ContentsOf(Model& model) {
  Contents contents;
  for (const HyxGeometry* geometry : AllOf(model)) {
    const HyxQelObject& object = *geometry->IsQelKb();
    // With the count in the text, a reference that was lost or is left over shows even where the
    // definition is the same.
    contents[object.GetPersistentTag()] =
        DumpOf(*geometry) + " References = " + std::to_string(object.GetTrueUseCount()) + "\n";
  }
  return contents;
}

// What a step adds stands behind what was there before.
void ExpectInOrder(const Model& model, const std::vector<unsigned>& expected) {
  std::vector<unsigned> found = TagsOf(model);
  // Cuts off what has been added: with 1, 2, 3 expected, 1, 2, 3, 4 passes. If something is
  // missing, the shorter list differs and the check fails.
  found.resize(std::min(found.size(), expected.size()));
  EXPECT_EQ(found, expected);
}

void ExpectIn(Model& model, const Contents& expected) {
  Contents found = ContentsOf(model);
  // A missing object gets an empty text from the map, which then differs. Objects that aren't
  // expected are passed over.
  for (const auto& [tag, text] : expected) EXPECT_EQ(found[tag], text) << "object " << tag;
}

// Answers what the container finds wrong with its counts.
std::string DefectsOf(Model& model) {
  HyxVd_CHECKUP checkup("", 0);
  checkup.InitCheckUp(model.container, HyxVd_CHECKUP::Errors);
  model.container->CheckUp(&checkup);
  std::string defects;
  if (const auto reports = checkup.GetReportOn(model.container, HyxVd_CHECKUP::Errors))
    for (const HyxVdReport* report : *reports) defects += report->index;
  return defects;
}

// The model can still be changed everywhere, saved and loaded.
void ExpectUsable(Model& model) {
  EXPECT_EQ(DefectsOf(model), "");
  bool isStreamable = true;
  for (HyxGeometry* geometry : AllOf(model)) {
    HyxQelObject& object = *geometry->IsQelKb();
    object.IsModified();
    isStreamable &= CanBeSaved(*geometry);
  }
  if (!isStreamable) return;
  Bytes bytes = Save(model, HyxQelStreamVersionOfNQelSaved());
  Model loaded;
  const HyxKept<HyxError> error = Load(loaded, bytes);
  EXPECT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
}

// What has changed is in the next save of changes. Some kinds can't be saved.
void ExpectInNextSave(SavedModel& model) {
  // Returns quietly if there was no first save to build on, or if the changed model can't be
  // saved.
  if (model.files.empty() || Caught([&] { model.SaveNext(); })) return;
  Bytes bytes = Save(model, HyxQelStreamVersionOfNQelSaved());
  Model expected, found;
  ASSERT_FALSE(Load(expected, bytes));
  // The same model by two ways: one whole save, and the first save with the changes on top. A
  // change that wasn't noted would be missing from the second.
  ASSERT_FALSE(LoadChain(found, model.files));
  found.container->CleanNewerUnused(HyxQelObject::CleanImplicit);   // as an ordinary save does
  EXPECT_EQ(ContentsOf(found), ContentsOf(expected));
}

// An error of the library fails the test here, whereas std::bad_alloc passes through to RunsOut,
// which waits for it.
void Run(const Action& action) {
  const HyxKept<HyxError> error = Caught(action);
  EXPECT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
}

// Lets memory run out after so many allocations of a step. Answers false when the step doesn't need any more.
bool RunsOut(int allocations, ScarceMemory::Shortage shortage, const Step& step, int rank, const Contents& result) {
  SavedModel model;
  const Action action = step.prepare(model, rank);
  // Gives the later save of changes something to build on. It may fail for kinds that can't be
  // saved; a model that has incremental data from its preparation is left as it is.
  if (!model.shared->_IncrementalData) Caught([&] { model.SaveNext(); });
  const Contents before = ContentsOf(model);
  const std::vector<unsigned> order = TagsOf(model);
  bool hasEnded = true;
  try {
    // Ends with the try block, before the handler runs, so memory is there again for the checks
    // and the second run.
    const ScarceMemory scarce(allocations, shortage);
    Run(action);
  } catch (const std::bad_alloc&) { hasEnded = false; }
  // No allocation has failed, so the step needs no more than were granted and the caller can stop
  // counting up.
  if (!ScarceMemory::HasFailed()) return false;
  // A step may also overcome the shortage itself; then it has ended, and just the checks after
  // this block apply.
  if (!hasEnded) {
    ExpectIn(model, before);
    ExpectInOrder(model, order);
    if (step.isOneOperation) { EXPECT_EQ(ContentsOf(model).size(), before.size()) << "objects are left behind"; }
    // The same action on the same model. So an action must leave what it uses fit for a second
    // run, or set it back at its start, as those do that read a stream.
    Run(action);
  }
  // Where the undisturbed run changed the number of objects, the texts aren't compared with its
  // result; the two checks below apply in either case.
  const bool hasMadeNone = before.size() == result.size();
  if (hasMadeNone) ExpectIn(model, result);
  ExpectInNextSave(model);
  ExpectUsable(model);
  return true;
}

void ForEachChangeIn(Model& model, auto apply) {
  for (HyxGeometry* geometry : AllOf(model)) ForEachChangeOf(*geometry, apply);
}

// A model with the most common kinds of links between its objects.
void MakePart(Model& model) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(model.factory);
  // Chosen by name, so these have to match the names in the tables of kinds; another name would
  // leave the kind out without a message.
  for (const CurveKind& kind : CurveKinds())
    if (std::string_view(kind.name) == "PNurbs" || std::string_view(kind.name) == "ArcOnPipe") kind.make(creator);
  for (const SurfaceKind& kind : SurfaceKinds())
    if (std::string_view(kind.name) == "OffsetOfOffset" || std::string_view(kind.name) == "Plane") kind.make(creator);
  model.Point(1)->IsQelKb()->PutColor(1, 2, 3, 0);
  model.Point(2)->PutAttribute(new Measure(3));
}

void SaveIncrement(Model& model, HyxQelStream& stream) {
  HyxQelDebug::QelIncrementalSaveContainer(model.factory, stream, HyxQelDebug::DefaultVersion);
}

// A turn that also doubles all lengths.
const HyxMathTransformation& Similitude() {
  // The three directions have length 1 and are at right angles, for example 0.6 * -0.48 + 0.8 *
  // 0.36 = 0, so the turn leaves lengths alone and just the factor 2 changes them.
  static const HyxMathTransformation similitude =
      HyxMathTransformation(HyxMathO, 2) *
      HyxMathTransformation({}, HyxMathAxis({3, 1, -2}, {0.6, 0.8, 0}, {-0.48, 0.36, 0.8}, {0.64, -0.48, 0.6}));
  return similitude;
}

std::vector<Step> Steps() {
  std::vector<Step> steps;
  const auto add = [&](std::string name, auto prepare) {
    // For a step with a single variant: rank 0 gives the action, rank 1 already null.
    const auto prepareOnly = [=](Model& model, int rank) { return rank == 0 ? Action(prepare(model)) : nullptr; };
    steps.push_back({std::move(name), prepareOnly});
  };
  const auto addForKinds = [&](const auto& kinds) {
    for (const auto& kind : kinds) {
      const std::string name = kind.name;
      // Refers to the entry in the table of kinds, so the table has to outlive the steps.
      const auto make = [&kind](Model& model) -> HyxGeometry* {
        return kind.make(*Creator::GetFactoryProtectedInterface(model.factory));
      };
      add("Create" + name, [=](Model& model) { return [=, &model] { make(model); }; });
      // A kind may create its supports first, and these stay when memory runs out later.
      steps.back().isOneOperation = false;
      add("Move" + name, [=](Model& model) {
        HyxGeometry* const geometry = make(model);
        // Some kinds may refuse the transformation; that is an accepted outcome, while a shortage
        // still gets through to RunsOut.
        return [=] { Caught([&] { geometry->ApplyTransformation(Similitude()); }); };
      });
      steps.push_back({"Change" + name,
                       [=](Model& model, int rank) -> Action {
                         make(model);
                         int count = 0;
                         ForEachChangeIn(model, [&](const auto&) { ++count; });
                         if (rank >= count) return nullptr;
                         return [&model, rank] {
                           // Goes through the changes again and makes the one of number rank, so
                           // this walk has to meet them in the same order in each model.
                           int i = 0;
                           ForEachChangeIn(model, [&](const auto& change) {
                             if (i++ == rank) Caught(change);
                           });
                         };
                       },
                       /*isOneOperation=*/false});
    }
  };
  addForKinds(OtherKinds());
  addForKinds(CurveKinds());
  addForKinds(SurfaceKinds());

  steps.push_back({"ExtractIsoParametricCurve", [](Model& model, int rank) -> Action {
                     // Two ranks for each kind of surface, one for each direction: rank 5 is the
                     // kind with index 2 and HyxIsoU.
                     if (rank >= 2 * std::ssize(SurfaceKinds())) return nullptr;
                     const SurfaceKind& kind = SurfaceKinds()[rank / 2];
                     HyxSurface* const surface = kind.make(*Creator::GetFactoryProtectedInterface(model.factory));
                     return [=, &model] {
                       const HyxSurParam centre(0.5, 0.5, surface->GetLimits());
                       const HyxIsoParameter iso = rank % 2 ? HyxIsoU : HyxIsoV;
                       Caught([&] { surface->ExtractIsoParametricCurve(iso, centre, model.factory); });
                     };
                   }});
  add("ComputeSurface", [](Model& model) {
    // An Action must be copyable, which a unique_ptr isn't, hence the shared_ptr around it.
    const auto definition = std::make_shared<std::unique_ptr<MadeDefinition>>(
        new MadeDefinition([&] { return model.factory->CreatePlane(HyxMathOIJ); }, {model.Point(1)}));
    return [=, &model] {
      Creator::GetFactoryProtectedInterface(model.factory)->CreateSpecSurface(definition->get());
      // Reached only if the creation has succeeded: then the surface has the definition. After a
      // shortage it is still here for the second run.
      definition->release();
    };
  });

  add("Scale", [](Model& model) {
    MakePart(model);
    return [&] { model.container->AdaptScale(1e6); };
  });
  add("Copy", [](Model& model) {
    MakePart(model);
    return [&] {
      HyxCloneManager copies(model.factory, HyxCloneAll, nullptr);
      for (HyxGeometry* geometry : AllOf(model)) copies.Add(geometry);
      copies.Run();
    };
  });
  add("MoveAll", [](Model& model) {
    MakePart(model);
    const auto moved =
        std::make_shared<HyxTransfoManager>(Similitude(), model.factory, HyxTransfoManager::Replace, nullptr);
    for (HyxGeometry* geometry : AllOf(model)) moved->Add(geometry);
    return [=] { moved->Run(); };   // the second time, the same manager runs again
  });
  add("Save", [](Model& model) {
    MakePart(model);
    return [&] { Save(model, HyxQelStreamVersionOfNQelSaved()); };
  });
  add("SaveWholeIfChosenFails", [](Model& model) {
    MakePart(model);
    return [&] {
      HyxQelStream stream;
      // After a passing shortage, the whole model has to go into the same stream in spite of what
      // the first attempt left there. Under a lasting one the second save can fail too, and its
      // std::bad_alloc reaches RunsOut.
      try {
        HyxIQelObjectsSave(stream).Save(ExplicitObjectsOf(model.factory));
      } catch (const std::bad_alloc&) { HyxQelDebug::HyxSaveQelContainer(model.factory, stream); }
    };
  });
  add("SaveIncrement", [](Model& model) {
    MakePart(model);
    HyxQelStream whole;
    SaveIncrement(model, whole);
    model.Point(5);
    return [&] {
      HyxQelStream changes;
      SaveIncrement(model, changes);
    };
  });
  add("Remove", [](Model& model) {
    MakePart(model);
    const unsigned tag = model.Point(5)->GetPersistentTag();
    return [&, tag] { model.factory->Remove(model.factory->FindObjectFromTag(tag)); };
  });
  // Among many objects, a table leads from the tags to them. It is full here, and has to grow.
  add("CreateAmongMany", [](Model& model) {
    // The preparation adds points until the count of objects has reached this number, so what the
    // action creates goes beyond it.
    constexpr unsigned sizeOfTable = 131;
    HyxLine* const line = model.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
    while (model.shared->_ObjectCount < sizeOfTable) model.Point();
    model.factory->FindObjectFromTag(1);
    return [=, &model] {
      Creator::GetFactoryProtectedInterface(model.factory)->CreatePointOnCurve(line->CreateParam(1), line);
    };
  });
  add("Load", [](Model& model) {
    MakePart(model);
    return [&, bytes = Save(model, HyxQelStreamVersionOfNQelSaved())]() mutable {
      HyxQelStream stream(bytes.data(), bytes.size());
      // Closed at once: the loaded container is another one, and model has to stay as it was.
      HyxCloseQelContainer(HyxQelDebug::QelLoadRootContainer(stream, nullptr, 0));
    };
  });
  add("LoadIncrements", [](Model& model) {
    MakePart(model);
    const auto whole = std::make_shared<HyxQelStream>(), changes = std::make_shared<HyxQelStream>();
    SaveIncrement(model, *whole);
    model.factory->Remove(model.Point(5));
    SaveIncrement(model, *changes);
    return [=] {
      HyxListPtrHyxQelStream saves;
      for (HyxQelStream* save : {whole.get(), changes.get()}) {
        // A second run has to read from the start again.
        save->Reset();
        saves.Append(save);
      }
      HyxCloseQelContainer(HyxQelDebug::QelIncrementalLoadRootContainer(saves, nullptr, 0));
    };
  });
  add("Link", [](Model& model) {
    HyxGeometry *const first = model.Point(1), *const second = model.Point(2);
    auto* const measure = new Measure;
    first->PutAttribute(measure);
    return [=] { measure->AddLink(second); };
  });
  // What comes into a model that the user works on.
  const auto addLoad = [&](const char* name, auto save, auto load) {
    add(name, [=](Model& model) {
      // Ends with the preparation, so the stream is what remains of it for the action.
      Model source;
      MakePart(source);
      const auto stream = std::make_shared<HyxQelStream>();
      save(source, model, *stream);
      for (int i = 0; i < 20; ++i) model.Point(i)->PutAttribute(new Measure(i));
      return [=, &model] {
        stream->Reset();
        load(*stream, model);
      };
    });
  };
  addLoad(
      "Paste",
      [](Model& source, Model&, HyxQelStream& stream) {
        std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(nullptr))
            ->Save(stream, nullptr, ExplicitObjectsOf(source.factory), /*strict*/ 0);
      },
      [](HyxQelStream& stream, Model& model) {
        HyxListPtrHyxIQelObject received;
        std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(model.factory))
            ->Load(stream, nullptr, received, /*strict*/ 0);
        EXPECT_GT(received.Size(), 0);
      });
  add("PasteAmongKnown", [](Model& model) {
    Model source;
    MakePart(source);
    const auto stream = std::make_shared<HyxQelStream>();
    HyxQelSafeHashTable none;
    std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(nullptr))
        ->Save(*stream, &none, ExplicitObjectsOf(source.factory), /*strict*/ 1);
    none.RemoveAll();
    model.shared->_MaxTag = source.shared->_MaxTag;
    // The table outlasts a failed run, so the second load meets the entries of the first. The
    // objects received must then be those in the table, not others under the same tags.
    return [=, &model, known = std::make_shared<HyxQelSafeHashTable>()] {
      stream->Reset();
      HyxListPtrHyxIQelObject received;
      std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(model.factory))
          ->Load(*stream, known.get(), received, /*strict*/ 1);
      for (HyxIQelObject* object : received)
        EXPECT_EQ(known->KeyLocate(object->IsQelKb()->GetPersistentTag()), object) << "known from the first try";
      known->RemoveAll();
    };
  });
  addLoad(
      "LoadDelta",
      [](Model& source, Model& model, HyxQelStream& stream) {
        HyxIQelDeltaSave save(stream);
        const HyxListPtrHyxIQelObject sent = ExplicitObjectsOf(source.factory), context;
        save.SetObjectsToSave(sent);
        save.SetContext(context);
        save.Run();
        model.shared->_MaxTag = source.shared->_MaxTag;   // the tags of the delta are free
      },
      [](HyxQelStream& stream, Model& model) {
        HyxIQelDeltaLoad load(stream);
        load.SetContext(model.factory);
        load.Run();
      });
  addLoad(
      "LoadRest",
      [](Model& source, Model& model, HyxQelStream& stream) {
        const HyxListPtrHyxIQelObject all = ExplicitObjectsOf(source.factory);
        HyxListPtrHyxIQelObject light;
        light.Append(all[1]);
        HyxIQelObjectsSave(stream).Save(all, &light);
        stream.Reset();
        // The first half of the load belongs to the preparation; the action is the complementary
        // one, from the same stream into the same model.
        stream.GetEngine().Unserialize_QelGeom(stream, Partial, model.shared);
      },
      [](HyxQelStream& stream, Model& model) {
        stream.GetEngine().Unserialize_QelGeom(stream, Complementary, model.shared);
      });
  add("MakeAndCloseModel", [](Model&) { return [] { HyxCloseQelContainer(HyxCreateQelContainer()); }; });
  add("Report", [](Model& model) {
    HyxGeometry *const first = model.Point(1), *const second = model.Point(2);
    return [=] {
      const HyxKeptJournal<HyxQelJournalList> journal(HyxQelCreateDefaultJournalList());
      journal->ReportCreation(HyxListPtrHyxGeometry(&first, 1), second);
      HyxListPtrHyxGeometry left;
      journal->FindLasts(first, left, HyxQelJournalEnds);
      journal->ReportDeletion(HyxListPtrHyxGeometry(&second, 1));
      journal->Tass();
    };
  });
  add("Cut", [](Model& model) {
    const CurveKind& nurbs = *std::ranges::find(CurveKinds(), HyxNurbsCurveType, &CurveKind::type);
    HyxCurve* const curve = nurbs.make(*Creator::GetFactoryProtectedInterface(model.factory));
    return [=, &model] {
      const HyxFrFNurbsMultiForm form(static_cast<HyxNurbsCurve*>(curve), nullptr, curve->GetToleranceObject());
      int count = 0;
      // The array is handed over to the caller, who gives it back with free, not delete.
      std::free(form.ConvertToC2NurbsCurves(model.factory, count, 0));
    };
  });
  add("Equate", [](Model& model) {
    const HyxCurve* const curve = RationalWave.MakeCurve(*Creator::GetFactoryProtectedInterface(model.factory));
    return [form = std::make_shared<HyxFrFNurbsMultiForm>(curve, nullptr, curve->GetToleranceObject())] {
      HyxMathFunctionX* coordinates[3];
      form->GetGlobalEquation(0, coordinates[0], coordinates[1], coordinates[2]);
      for (const HyxMathFunctionX* coordinate : coordinates) delete coordinate;
    };
  });
  add("Thin", [](Model& model) {
    HyxMathSetOfPointsND points(3, 10);
    for (int i = 0; i < 10; ++i) {
      const double point[] = {20 * std::cos(0.1 * i), 20 * std::sin(0.1 * i), 0};
      points.AddPoint(point);
    }
    const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
    const auto form = std::make_shared<HyxFrFNurbsMultiForm>(
        HyxMathNurbsMultiForm(newest.get(), &points, /*parameters*/ nullptr, model.factory->GetToleranceObject()));
    HyxNurbsCurve* const curve = form->ConvertToNurbsCurve(model.factory);
    return [=] {
      // Both calls work on the form made in the preparation, so a second run starts with what the
      // first has left of it.
      form->OptimiseContinuities(0.01, 0, 0, nullptr, 0);
      form->SetGlobalNurbsCurve(curve, HyxParameterizationNew);
    };
  });
  return steps;
}

}

class ShortageIn : public testing::TestWithParam<Step> {};

// The undisturbed run gives the result to compare with. Then memory runs out after 0, 1, 2 and so
// on allocations, on a new model each time. A step with 3 allocations takes 4 runs for a kind of
// shortage: three in which one fails, and one, with 3 granted, in which none fails and RunsOut
// answers false.
TEST_P(ShortageIn, CostsOneStep) {
  const Step& step = GetParam();
  for (int rank = 0;; ++rank) {
    Model whole;
    const Action action = step.prepare(whole, rank);
    if (!action) break;
    Caught(action);
    const Contents result = ContentsOf(whole);
    for (const auto shortage : {ScarceMemory::Passing, ScarceMemory::Lasting}) {
      for (int allocations = 0;; ++allocations) {
        SCOPED_TRACE("step " + std::to_string(rank) + (shortage == ScarceMemory::Lasting ? ", lasting" : ", passing") +
                     " shortage after " + std::to_string(allocations));
        // A failed check ends the loop as well, or it could be reported for one count after
        // another.
        if (!RunsOut(allocations, shortage, step, rank, result) || HasFailure()) break;
      }
    }
  }
}

// GoogleTest takes letters, digits and underscores in these names and needs them to differ, which
// binds the names of the kinds as well.
INSTANTIATE_TEST_SUITE_P(, ShortageIn, testing::ValuesIn(Steps()),
                         [](const auto& parameter) { return parameter.param.name; });

// What the library does once in a process, it does later if it couldn't at first.
TEST(Shortage, InTheFirstModelOfAProcessPasses) {
  InNewProcess({}, [] {
    HyxGeoFactory* factory = nullptr;
    // Grants one allocation more each time until a container is made. A null answer without
    // std::bad_alloc ends the test, as it would hide the shortage.
    for (int allocations = 0; !factory; ++allocations) {
      try {
        const ScarceMemory scarce(allocations, ScarceMemory::Passing);
        factory = HyxCreateQelContainer();
        ASSERT_TRUE(factory) << "after " << allocations << " allocations";
      } catch (const std::bad_alloc&) {}
    }
    HyxCloseQelContainer(factory);
  });
}

#ifndef HYX_ADDRESS_SANITIZER   // the sanitizers need file handles themselves
TEST(Shortage, OfFileHandlesPasses) {
  InNewProcess({}, [] {
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    // Sets just the soft limit to 0. The hard one stays, so the process may raise the soft one
    // again without special rights.
    const rlimit none = {0, limit.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    const HyxKept<HyxError> error = Caught([] { HyxCreateQelContainer(); });
    EXPECT_TRUE(error);
    setrlimit(RLIMIT_NOFILE, &limit);
    // The second creation in the same process has to succeed, so the failed one must leave nothing
    // that stands in its way.
    HyxGeoFactory* const factory = HyxCreateQelContainer();
    EXPECT_TRUE(factory);
    HyxCloseQelContainer(factory);
  });
}
#endif

TEST(Shortage, DoesNotKeepTheFirstModelOfAProcessFromClosing) {
  InNewProcess({}, [] {
    Model model;
    MakePart(model);
    // From here on no allocation is granted, so Close has to manage without new memory. The
    // shortage ends before model is destroyed, as it was declared later.
    const ScarceMemory scarce(0, ScarceMemory::Lasting);
    model.Close();
  });
}
