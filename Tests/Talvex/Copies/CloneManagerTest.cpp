/*
 * Checks that a clone manager copies networks of parts that stand on each other. The usual path is
 * Add for each input, Run, and then ReadImage, which gives the copy, the part itself where it is
 * shared, or null. Random networks are compared with a plain calculation of what must be copied,
 * and errors are forced at one copy after another. Further tests cover repeated runs, refused
 * inputs, removed objects, closed factories, completion of bodies, moved copies, journals and the
 * replacement of objects that an older version cannot hold.
 */
#include "HyxCurveImpl.h"
#include "HyxExtCloneManager.h"
#include "HyxQelName.h"
#include "HyxQelObjectConvertAdapter.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTransfoManager.h"
#include "Part.h"
#include "Talvex/Journals/JournalTools.h"
#include <gtest/gtest.h>
#include <map>
#include <random>
#include <set>

namespace {

// A curve that is derived from the curve base directly and not from Part. Its object is put in no
// container here, and Add must refuse it.
struct ClientCurve : HyxCurveImpl {
  HyxDeclareClass(ClientCurve, HyxCurveImpl)
};

// Returns a list of its own and not a view, so that callers can remove objects while they go
// through it, or compare contents before and after.
std::vector<HyxQelObject*> ObjectsOf(const Model& model) {
  std::vector<HyxQelObject*> objects;
  for (HyxQelObject* const object : model.container->Objects()) objects.push_back(object);
  return objects;
}

// Parts that stand on some of those before them. A few links must follow their part.
std::vector<Part*> RandomParts(const Model& model, std::mt19937& random, int count) {
  const auto below = [&](int n) { return static_cast<int>(random() % n); };
  std::vector<Part*> parts;
  for (int i = 0; i < count; ++i) {
    auto* const part = new Part(below(2) ? HyxCurveType : HyxSurfaceType);
    model.container->Add(part, 1);
    if (below(4) == 0) part->SetExplicit();
    // Links lead to earlier parts alone, so there can be no cycle. Part 0 gets none, which also
    // keeps below(i) from dividing by zero. The others get up to three, perhaps to the same part
    // twice, and about one link in five is flagged to follow.
    for (int links = i > 0 ? below(4) : 0; links > 0; --links) part->StandOn(parts[below(i)], below(5) == 0);
    parts.push_back(part);
  }
  return parts;
}

// What must be copied when nothing else may be: the inputs, whatever stands on a copied part, and what must follow one.
std::set<Part*> MustBeCopied(const std::vector<Part*>& inputs) {
  // Works in two steps: first it collects all that the inputs stand on, directly or not, and then
  // it lets copied grow within that set.
  std::set<Part*> reached(inputs.begin(), inputs.end()), copied = reached;
  std::vector<Part*> open = inputs;
  while (!open.empty()) {
    Part* const part = open.back();
    open.pop_back();
    for (HyxIQelObject* const support : part->Supports())
      if (reached.insert(PartOf(support)).second) open.push_back(PartOf(support));
  }
  // Goes on until a pass adds nothing, because a part that is added late in a pass can concern
  // others that were visited before it. The inputs are never empty, so at least one pass is made.
  for (size_t before = 0; before != copied.size();) {
    before = copied.size();
    for (Part* const part : reached) {
      HyxListPtrHyxIQelObject links;
      HyxRawCollint flags;
      part->GetLinks(links, HyxQelDirectLinks, &flags);
      for (int i = 1; i <= links.Size(); ++i) {
        // If a stands on b and b on c, with a and c as inputs, then b must be copied too, or the
        // image of a would lead to the old c. The next line works the other way, from a part to a
        // flagged support.
        if (copied.contains(PartOf(links[i]))) copied.insert(part);
        if (copied.contains(part) && flags[i]) copied.insert(PartOf(links[i]));
      }
    }
  }
  return copied;
}

// Each part gets one image, and the images stand on each other as the parts do.
TEST(CloneManager, CopiesEachPartOnceAndSharesWhatItCan) {
  std::mt19937 random(7);
  for (int round = 0; round < 200; ++round) {
    SCOPED_TRACE(round);
    Model model, other;
    const std::vector<Part*> parts = RandomParts(model, random, 30);
    std::vector<Part*> inputs = parts;
    std::ranges::shuffle(inputs, random);
    // Leaves one to six inputs of the 30 parts, in random order.
    inputs.resize(1 + random() % 6);
    const bool isAcross = round % 3 == 0;
    const Model& target = isAcross ? other : model;
    const size_t before = ObjectsOf(target).size();

    HyxCloneManager manager(target.factory, HyxCloneSharing, nullptr);
    for (Part* const input : inputs) manager.Add(input->Interface());
    // Adding the same inputs again must change nothing; a second copy would spoil the count at the
    // end of the round.
    for (Part* const input : inputs) manager.Add(input->Interface());
    manager.Run();

    std::set<Part*> copied = MustBeCopied(inputs);
    size_t copies = 0;
    for (Part* const part : parts) {
      Part* const image = PartOf(manager.ReadImage(part->Interface()));
      // In the same factory the image is null for a part that was not reached, the part itself if
      // it is shared, and another part if it is copied. The set tells only what sharing forces, so
      // it is not compared when the target is another factory.
      if (!isAcross) { EXPECT_EQ(image != nullptr && image != part, copied.contains(part)); }
      if (!image || image == part) continue;
      ++copies;
      EXPECT_EQ(image->GetContainerImpl(), target.container);
      std::vector<HyxIQelObject*> expected;
      // For a shared support ReadImage gives the support itself, so one comparison covers links to
      // copies and links to originals.
      for (HyxIQelObject* const support : part->Supports()) expected.push_back(manager.ReadImage(support));
      EXPECT_EQ(image->Supports(), expected);
    }
    for (Part* const input : inputs) EXPECT_NE(manager.ReadImage(input->Interface()), input->Interface());
    EXPECT_EQ(ObjectsOf(target).size(), before + copies);
  }
}

TEST(CloneManager, LeavesNothingBehindWhicheverCopyFails) {
  std::mt19937 random(3);
  Model model, target;
  const std::vector<Part*> parts = RandomParts(model, random, 30);
  for (const HyxCloneManagerType type : {HyxCloneSharing, HyxCloneAll}) {
    for (HyxGeoFactory* const factory : {model.factory, target.factory}) {
      const auto before = std::pair(ObjectsOf(model), ObjectsOf(target));
      HyxCloneManager manager(factory, type, nullptr);
      for (const int i : {29, 28, 27}) manager.Add(parts[i]->Interface());
      int failures = -1;
      bool hasFailed;
      do {
        // The first run fails at once, the next one copy later, and so on until a run gets
        // through. The same manager is used again each time, so a failed run must keep its inputs
        // as well as take back its copies.
        Part::copiesUntilError = ++failures;
        hasFailed = ErrorOf([&] { manager.Run(); }) != "none";
        if (hasFailed) { EXPECT_EQ(std::pair(ObjectsOf(model), ObjectsOf(target)), before) << failures; }
      } while (hasFailed);
      // Three inputs need at least three copies, so the runs that may make 0, 1 or 2 before the
      // error must all fail.
      EXPECT_GE(failures, 3);
      EXPECT_TRUE(manager.ReadImage(parts[29]->Interface()));
      // The counter is static and would otherwise stay armed for the copies of the next manager
      // and the next test.
      Part::copiesUntilError = -1;
      // Clears the copies away for the next pass. The target model starts each pass empty, so
      // comparing with the objects of the first model is enough for both factories. A removal
      // takes dependants along, so later entries of the list may be gone already, hence the check
      // of IsRemoved.
      for (HyxQelObject* const object : ObjectsOf(factory == model.factory ? model : target))
        if (!std::ranges::count(before.first, object) && !object->IsRemoved())
          factory->Remove(static_cast<HyxIQelObject*>(object->GetInterface()), HyxIQelContainer::HyxRemoveDependancies);
    }
  }
}

// A chain as deep as it is long, and levels that use the one below twice, so that the number of ways doubles with each.
TEST(CloneManager, TakesTimeForObjectsAndNotForWays) {
  Model model;
  const struct {
    const char* name;
    // The chain is 100000 objects deep, too deep for a walk that calls itself at each level. The
    // ladder has only 60 objects, but 59 steps with two links each give 2^59 ways from top to
    // bottom.
    int levels, uses;
  } cases[] = {{"chain", 100000, 1}, {"ladder", 60, 2}};
  for (const auto& [name, levels, uses] : cases) {
    SCOPED_TRACE(name);
    Part* top = model.Add<Part>();
    for (int level = 1; level < levels; ++level) {
      Part* const next = model.Add<Part>();
      for (int use = 0; use < uses; ++use) next->StandOn(top);
      top = next;
    }
    const size_t before = ObjectsOf(model).size();
    HyxCloneManager manager(model.factory, HyxCloneAll, nullptr);
    manager.Add(top->Interface());
    manager.Run();
    EXPECT_EQ(ObjectsOf(model).size(), before + levels);
  }
}

TEST(CloneManager, CopiesOnlyWhatIsNewInALaterRun) {
  Model model;
  Part* const support = model.Add<Part>();
  Part* const first = model.Add<Part>();
  Part* const second = model.Add<Part>();
  first->StandOn(support);
  second->StandOn(support);
  HyxCloneManager manager(model.factory, HyxCloneSharing, nullptr);
  manager.Add(first->Interface());
  manager.Run();
  HyxIQelObject* const image = manager.ReadImage(first->Interface());
  EXPECT_EQ(PartOf(image)->Supports(), first->Supports());

  const size_t before = ObjectsOf(model).size();
  // Without a new input there is nothing to copy, so this run adds no object.
  manager.Run();
  EXPECT_EQ(ObjectsOf(model).size(), before);

  // What was shared so far is copied once it is an input itself.
  manager.Add(second->Interface());
  manager.Add(support->Interface());
  manager.Run();
  // The image of first stays the one from the first run, although its support now has an image of
  // its own.
  EXPECT_EQ(manager.ReadImage(first->Interface()), image);
  HyxIQelObject* const supportImage = manager.ReadImage(support->Interface());
  EXPECT_NE(supportImage, support->Interface());
  // The image of second is made in this run and must stand on the new image of the support, not on
  // the support itself.
  EXPECT_EQ(PartOf(manager.ReadImage(second->Interface()))->Supports(), std::vector{supportImage});
}

TEST(CloneManager, TakesAnImageThatComesLate) {
  Model model;
  Part* const support = model.Add<Part>();
  Part* const user = model.Add<Part>();
  HyxIQelObject* const image = model.Add<Part>()->Interface();
  user->StandOn(support);
  for (const bool isSharedSoFar : {false, true}) {
    HyxCloneManager manager(model.factory, HyxCloneSharing, nullptr);
    // In the first pass the support is an input without an image when the image comes. In the
    // second it has been through a run as a shared support, so its image was the support itself
    // and must give way.
    manager.Add((isSharedSoFar ? user : support)->Interface());
    if (isSharedSoFar) manager.Run();
    manager.Add(support->Interface(), image);
    manager.Run();
    EXPECT_EQ(manager.ReadImage(support->Interface()), image);
  }
}

TEST(CloneManager, KnowsWhatHasBeenRemoved) {
  Model model;
  Part* const support = model.Add<Part>();
  Part* const user = model.Add<Part>();
  user->StandOn(support);
  HyxCloneManager manager(model.factory, HyxCloneAll, nullptr);
  manager.Add(support->Interface());
  manager.Run();
  model.container->RemovingObject(manager.ReadImage(support->Interface()));
  EXPECT_FALSE(manager.ReadImage(support->Interface()));
  // The user needs the support again. The removed image must not be handed to it, so the run makes
  // a new one.
  manager.Add(user->Interface());
  manager.Run();
  HyxIQelObject* const newImage = manager.ReadImage(support->Interface());
  ASSERT_TRUE(newImage);
  EXPECT_EQ(PartOf(manager.ReadImage(user->Interface()))->Supports(), std::vector{newImage});
}

TEST(CloneManager, NamesTheInputsThatWereRemovedBeforeTheRunAndThenCopiesTheRest) {
  Model model;
  HyxCloneManager manager(model.factory, HyxCloneAll, nullptr);
  HyxIQelObject* const inputs[] = {model.Add<Part>()->Interface(), model.Add<Part>()->Interface(),
                                   model.Add<Part>()->Interface()};
  for (HyxIQelObject* const input : inputs) manager.Add(input);
  HyxUnicodeString names[3];
  for (const int i : {0, 2}) {
    model.container->RemovingObject(inputs[i]);
    HyxQelName(inputs[i], names[i]);
  }
  // One error names both removed inputs, in the order they were added. It also drops them, so the
  // second Run gets through and copies the one that is left.
  const HyxKept<HyxError> error = Caught([&] { manager.Run(); });
  ASSERT_TRUE(error);
  EXPECT_EQ(error->GetId(), HyxTalvexInternalError::InvalidMethodCall);
  EXPECT_EQ(error->GetNLSRequest(),
            "An input was removed before it could be copied: " + names[0] + ", " + names[2] + ".");
  manager.Run();
  EXPECT_TRUE(manager.ReadImage(inputs[1]));
  EXPECT_FALSE(manager.ReadImage(inputs[0]));
}

TEST(CloneManager, RefusesWhatItCannotCopyAndGoesOn) {
  Model model;
  Model closed;
  Part* const good = model.Add<Part>();
  Part* const removed = model.Add<Part>();
  const HyxKept<Part> kept = HyxKeep(removed);
  model.container->RemovingObject(removed->Interface());
  const HyxKept<ClientCurve> clientCurve(new ClientCurve);
  const HyxKept<HyxCurve> ofClient(HyxQuery<HyxCurve>(clientCurve.get()));
  HyxCloneManager manager(model.factory, HyxCloneAll, nullptr);
  // The input is captured by value, because the returned function is called after this one has
  // ended and its parameter is gone.
  const auto add = [&](HyxIQelObject* input) { return [&, input] { manager.Add(input); }; };
  EXPECT_EQ(KeyOf(add(nullptr)), HyxTalvexInternalError::InvalidMethodCall);
  EXPECT_EQ(MessageIdOf(add(removed->Interface())), "GeoObIntValidObject_RemovedObject_ERR_1923");
  EXPECT_EQ(MessageIdOf(add(ofClient.get())), "GeoObIntValidObject_NotModelisation_ERR_1921");
  EXPECT_EQ(MessageIdOf([&] { manager.Add(good->Interface(), closed.Add<Part>()->Interface()); }),
            "GeoObIntValidObject_IncompatibleContainer_ERR_1924");
  Part* const curve = model.Add<Part>(HyxCurveType);
  EXPECT_EQ(MessageIdOf([&] { manager.Add(curve->Interface(), model.Point()); }), "GeoObIntImageOfOtherKind");
  EXPECT_EQ(MessageIdOf(add(model.factory)), "GeoObIntUnfitInput");
  manager.Add(good->Interface());
  manager.Run();
  EXPECT_TRUE(manager.ReadImage(good->Interface()));

  // This input is accepted while the factory is open and is still waiting when it closes, so Run
  // must refuse as Add does.
  HyxCloneManager late(closed.factory, HyxCloneAll, nullptr);
  late.Add(good->Interface());
  closed.Close();
  EXPECT_EQ(MessageIdOf([&] { late.Add(good->Interface()); }), "GeoObInClosedFactory");
  EXPECT_EQ(MessageIdOf([&] { late.Run(); }), "GeoObInClosedFactory");
}

TEST(CloneManager, OutlivesItsFactories) {
  Model source, target;
  Part* const part = source.Add<Part>();
  part->StandOn(source.Add<Part>());
  HyxCloneManager manager(target.factory, HyxCloneAll, nullptr);
  manager.Add(part->Interface());
  manager.Run();
  source.Close();
  EXPECT_TRUE(manager.ReadImage(part->Interface()));
  target.Close();
  // The target is closed, but nothing is waiting to be copied, so this run must pass without an
  // error.
  manager.Run();
}

// A copy is explicit when the manager was given the explicit factory, and its source is explicit or nobody uses it.
TEST(CloneManager, MakesCopiesExplicitForAnExplicitFactory) {
  Model model;
  Part* const user = model.Add<Part>();
  Part* const used = model.Add<Part>();
  user->StandOn(used);
  for (HyxGeoFactory* const factory : {model.factory, model.factory->GetImplicitGeoFactory()}) {
    const bool isExplicit = factory == model.factory;
    HyxCloneManager manager(factory, HyxCloneAll, nullptr);
    manager.Add(user->Interface());
    manager.Add(used->Interface());
    manager.Run();
    EXPECT_EQ(manager.ReadImage(user->Interface())->IsExplicit(), isExplicit);
    // The source is not explicit and user stands on it, so its copy stays implicit even with the
    // explicit factory.
    EXPECT_FALSE(manager.ReadImage(used->Interface())->IsExplicit());
  }
}

TEST(CloneManager, CompletesBodies) {
  Model model;
  const struct {
    // The two numbers for SetResultStatus. With 1 and 0 and a configuration the body is completed
    // as "frozen"; a second number of 1, or no configuration, gives "HyxCloneManager" instead;
    // with 0 and 0 no completion is recorded.
    short first, second;
    bool hasConfiguration;
    std::string completion;
  } cases[] = {
      {1, 0, true, "frozen"}, {1, 1, true, "HyxCloneManager"}, {1, 0, false, "HyxCloneManager"}, {0, 0, true, ""}};
  for (const auto& [first, second, hasConfiguration, completion] : cases) {
    SCOPED_TRACE(completion);
    const HyxKept<HyxSoftwareConfiguration> configuration(
        hasConfiguration ? HyxCreateSoftwareConfiguration(HyxNewestRules) : nullptr);
    HyxCloneManager manager(model.factory, HyxCloneAll, configuration.get());
    manager.SetResultStatus(first, second);
    Part* const body = model.Add<Part>(HyxBodyType);
    manager.Add(body->Interface());
    manager.Run();
    EXPECT_TRUE(manager.OnlyBodiesInInput());
    EXPECT_EQ(PartOf(manager.ReadImage(body->Interface()))->completion, completion);
    manager.Add(model.Add<Part>()->Interface());
    manager.Run();
    EXPECT_FALSE(manager.OnlyBodiesInInput());
  }
}

TEST(CloneManager, LeavesNoCopyOfABodyThatCannotBeCompleted) {
  struct Stubborn : Part {
    Stubborn() : Part(HyxBodyType) {}
    HyxIQelObject* Clone(HyxCloneManager& manager) const override {
      auto* const copy = new Stubborn;
      // The copy is in the container before Completed raises its error, so the manager has to find
      // and remove it; nothing here does so.
      HyxQelContainer::GetContainer(manager.GetFactory(), HyxQelImplicit)->Add(copy, 1);
      return copy->Interface();
    }
    HyxGeometry* CloneAndMove3D(HyxTransfoManager& manager) override {
      return static_cast<HyxGeometry*>(Clone(manager));
    }
    void Completed(unsigned char, const char*, const HyxTopData*) override {
      HyxGeoObInError::Raise("GeoObInClosedFactory", "Completed");
    }
  };
  Model model;
  Part* const body = model.Add<Stubborn>();
  HyxCloneManager copies(model.factory, HyxCloneAll, nullptr);
  HyxTransfoManager moves(HyxMathTransformation(), model.factory, HyxTransfoManager::FullDuplicate, nullptr);
  for (HyxCloneManager* const manager : std::initializer_list<HyxCloneManager*>{&copies, &moves}) {
    manager->Add(body->Interface());
    EXPECT_EQ(MessageIdOf([&] { manager->Run(); }), "GeoObInClosedFactory");
    // Only the body itself is left. That also gives the second manager the same start as the
    // first.
    EXPECT_EQ(ObjectsOf(model).size(), 1u);
  }
}

TEST(CloneManager, MovesTheCloneOfAnObjectThatHasNoMovedCopyOfItsOwn) {
  struct Marker : Part {
    HyxIQelObject* Clone(HyxCloneManager& manager) const override {
      auto* const copy = new Marker;
      copy->place = place;
      HyxQelContainer::GetContainer(manager.GetFactory(), HyxQelImplicit)->Add(copy, 1);
      return copy->Interface();
    }
    void Move3D(HyxTransfoManager& manager) override {
      const HyxMathTransformation* move;
      manager.GetMathTransformation(move);
      place = *move * place;
    }
    HyxMathPoint place{1, 2, 3};
  };
  Model model;
  auto* const marker = model.Add<Marker>();
  HyxTransfoManager manager(HyxMathTransformation({}, {10, 0, 0}), model.factory, HyxTransfoManager::SingleDuplicate,
                            nullptr);
  manager.Add(marker->Interface());
  manager.Run();
  // Marker gives a Clone that keeps the place and a Move3D that shifts it, so the manager has to
  // use both: 1 + 10 = 11. The source must keep its 1, which shows that the copy was moved and not
  // the original.
  EXPECT_EQ(static_cast<Marker*>(PartOf(manager.ReadImage(marker->Interface())))->place.x, 11);
  EXPECT_EQ(marker->place.x, 1);
}

TEST(CloneManager, ReportsFacesAndWhateverElseItIsAskedFor) {
  Model model;
  Part* const face = model.Add<Part>(HyxFaceType);
  Part* const curve = model.Add<Part>(HyxCurveType);
  HyxCloneManager manager(model.factory, HyxCloneAll, nullptr);
  manager.Add(face->Interface());
  manager.Add(curve->Interface());
  manager.Run();
  const Journal journal = NewJournal();
  HyxQelJournalList* list = journal.get();
  const auto imageInJournal = [&](Part* part) {
    HyxListPtrHyxGeometry lasts;
    list->FindLasts(part->Interface(), lasts, HyxQelJournalEnds);
    return lasts[1];
  };
  // Without a named object the report covers the face but not the curve, whose last state in the
  // journal is still the curve itself. The overload below that names the curve adds it.
  manager.WriteReport(list, HyxQelJournal::Modification, /*withInfo=*/1);
  EXPECT_EQ(imageInJournal(face), manager.ReadImage(face->Interface()));
  EXPECT_TRUE(list->TrackObjectInfo(face->Interface()));
  EXPECT_EQ(imageInJournal(curve), curve->Interface());
  manager.WriteReport(curve->Interface(), list, HyxQelJournal::Modification, /*withInfo=*/0);
  EXPECT_EQ(imageInJournal(curve), manager.ReadImage(curve->Interface()));
}

// Replaces some parts by others, and takes the copies of the rest.
struct Converter : HyxQelObjectConvertAdapter {
  // Keeps the first entry alone, as the list counts from 1, so the test relies on getting one
  // object with each call.
  void AddObjectsToConvert(const HyxListPtrHyxIQelObject& objects) override { tooNew.insert(objects[1]); }
  void SetTargetVersion(const int* given) override { version = *given; }
  void Convert() override { EXPECT_EQ(version, 1500); }
  // Offers all the objects it was told of, also those without a replacement. For them
  // GetReplacement finds no entry and gives null, and the manager then makes a copy.
  void GetObjectsToReplace(HyxListPtrHyxIQelObject& objects) override {
    for (HyxIQelObject* const object : tooNew) objects.Append(object);
  }
  HyxIQelObject* GetReplacement(HyxIQelObject& object) override { return replacements[&object]; }
  void ConvertImages(const HyxListPtrHyxIQelObject& given) override { images = {given.begin(), given.end()}; }

  int version = 0;
  std::set<HyxIQelObject*> tooNew;
  std::map<HyxIQelObject*, HyxIQelObject*> replacements;
  std::vector<HyxIQelObject*> images;
};

TEST(CloneManager, ReplacesWhatAnOlderVersionCannotHold) {
  struct NewPart : Part {
    unsigned char _IsStreamable(int version, unsigned char& mustStream) const override {
      mustStream = 1;
      // The test asks for version 1500, so a NewPart counts as too new, while a plain Part can
      // stay.
      return version >= 1600;
    }
  };
  Model model;
  Part* const top = model.Add<Part>();
  Part* const replaced = model.Add<NewPart>();
  Part* const replacedByInput = model.Add<NewPart>();
  Part* const converted = model.Add<NewPart>();
  Part* const input = model.Add<Part>();
  Part* const replacement = model.Add<Part>();
  for (Part* const support : {replaced, replacedByInput, converted}) top->StandOn(support);
  replaced->StandOn(model.Add<Part>());   // nobody needs a copy of this one

  HyxCloneManager manager(model.factory, HyxCloneAll, nullptr);
  auto* const converter = new Converter;
  converter->replacements = {{replaced->Interface(), replacement->Interface()},
                             {replacedByInput->Interface(), input->Interface()}};
  // The manager takes ownership here. The plain pointer is still good for the last check, because
  // the manager lives until the end of the test.
  manager.GetCloneExtension().SetHyxQelObjectConvertAdapter(std::unique_ptr<HyxQelObjectConvertAdapter>(converter));
  manager.SetHyxBackTargetVersion(1500);
  manager.Add(top->Interface());
  // This input gets a copy of its own and also replaces replacedByInput, so the image of top must
  // stand on that copy and not on the input.
  manager.Add(input->Interface());
  const size_t before = ObjectsOf(model).size();
  manager.Run();

  // The three new objects are the images of top, input and converted. The replacement is used as
  // it is, and what replaced stood on is not copied.
  EXPECT_EQ(ObjectsOf(model).size(), before + 3);
  HyxIQelObject* const imageOfConverted = manager.ReadImage(converted->Interface());
  const std::vector<HyxIQelObject*> expected{replacement->Interface(), manager.ReadImage(input->Interface()),
                                             imageOfConverted};
  EXPECT_EQ(PartOf(manager.ReadImage(top->Interface()))->Supports(), expected);
  EXPECT_EQ(converter->images, std::vector{imageOfConverted});
}

}
