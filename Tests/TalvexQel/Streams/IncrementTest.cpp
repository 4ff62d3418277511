// Chains of saves: the first one is whole, and each later one holds only what has changed.
#include "HyxListOfHyxQelStreams.h"
#include "HyxQelDebug.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelIncrementalStreamLocalData.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/WholeModel.h"
#include "TemporaryFolder.h"

namespace {

typedef std::set<unsigned> Tags;

// A factory and its saves.
struct Chain : Model {
  // Notes which objects are written.
  struct WrittenObjects : HyxQelEventStreamSizeObject {
    typedef unsigned long long Size;
    using HyxQelEventStreamSizeObject::HyxQelEventStreamSizeObject;
    void StreamSize(short, HyxQelObject* object, Size, short) override {
      // Null and container events are passed over, so the factory itself never appears among the
      // tags, and an object that is reported twice counts once.
      if (object && !object->IsContainer()) tags.insert(object->GetPersistentTag());
    }
    void UnStreamSize(int, HyxQelObject*, Size) override {}
    void StreamAttributeSize(short, HyxQelAttributeDef*, Size, Size, short) override {}
    void UnStreamAttributeSize(short, HyxQelAttributeDef*, Size, Size) override {}
    Tags tags;
  };

  // Adds the next save, and answers which objects it holds.
  Tags Save() {
    return Save([&](HyxQelStream& stream) {
      HyxQelDebug::QelIncrementalSaveContainer(factory, stream, HyxQelDebug::DefaultVersion);
    });
  }
  // As a test of a single operator does, which saves no more than these objects.
  Tags Save(const HyxListPtrHyxQelObject& federators) {
    return Save([&](HyxQelStream& stream) {
      HyxQelStreamQelImpl& engine = stream.GetEngine();
      engine.SetIncrementalFederatorsList(federators);
      // The last argument asks for a whole save as long as the chain has none. The federators have
      // to be set on the engine before this call.
      engine.Serialize_Incremental(stream, shared, HyxQelDebug::DefaultVersion, !Changes().HasBeenSavedIncrementally());
    });
  }
  // The answer comes from events during the writing, not from reading the stream. The stream joins
  // the chain before save runs, so one whose save throws stays in the list.
  Tags Save(const std::function<void(HyxQelStream&)>& save) {
    WrittenObjects written(factory);
    streams.push_back(std::make_unique<HyxQelStream>());
    save(*streams.back());
    return written.tags;
  }
  // Follows the pointer without a test, so a save or StartIncrementalStream has to come first.
  const HyxQelIncrementalStreamGlobalData& Changes() const { return *shared->_IncrementalData; }

  std::vector<std::unique_ptr<HyxQelStream>> streams;
};

unsigned TagOf(const HyxIQelObject* object) { return object->GetPersistentTag(); }

// Writes nothing after it has been told to fail.
class Fragile : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Fragile)
  void Stream(HyxQelStream&) const override {
    // Raised in the middle of writing the object that carries this attribute, so the save breaks
    // off with part of its work done.
    if (fails) HyxTalvexInternalError::Raise(HyxTalvexInternalError::CorruptedContainer);
  }
  void UnStream(HyxQelStream&) override {}
  bool fails = false;
};
HyxImplementAttribute(Fragile, HyxQelStreamAttribute, "Increments", 1)

}

TEST(Increment, HoldsWhatHasChangedWithWhatIsDefinedOnIt) {
  Chain chain;
  HyxGeoFactory& factory = *chain.factory;
  HyxPlane* const plane = factory.CreatePlane(HyxMathPlane(HyxMathO, HyxMathI, HyxMathJ));
  HyxPLine* const onPlane = factory.CreatePLine(plane->CreateParam(0, 0), plane->CreateParam(1, 2), plane);
  HyxCartesianPoint* const point = factory.CreateCartesianPoint(1, 2, 3);
  HyxLine* const line = factory.CreateLine(HyxMathO, HyxMathPoint(4, 5, 6));
  HyxCartesianPoint* const measured = factory.CreateCartesianPoint(7, 8, 9);
  measured->PutAttribute(new Measure(3));
  factory.CreateCartesianPoint(0, 0, 1);
  const Tags first = chain.Save();
  // The plane, the PLine on it, the line and three points; the params given to CreatePLine don't
  // count.
  EXPECT_EQ(first.size(), 6u);
  EXPECT_EQ(chain.Changes().GetNumberOfIncrementalSave(), 1u);

  HyxCartesianPoint* added = nullptr;
  // The cases run in this order on one chain and build on each other: added is made by the second,
  // hidden by the fifth and removed by the sixth. What is expected is worked out after the change,
  // since the tag of a new object is known only then.
  const struct {
    const char* name;
    std::function<void()> change;
    std::function<Tags()> written;
  } cases[] = {
      {"nothing", [] {}, [&] { return Tags(); }},
      {"a new object", [&] { added = factory.CreateCartesianPoint(3, 2, 1); }, [&] { return Tags{TagOf(added)}; }},
      {"moved", [&] { point->SetX(2); }, [&] { return Tags{TagOf(point)}; }},
      {"moved with what lies on it",
       [&] {
         plane->SetAxis({{1, 2, 3}, HyxMathJ, HyxMathK});
       },
       [&] {
         return Tags{TagOf(plane), TagOf(onPlane)};
       }},
      {"coloured and hidden",
       [&] {
         line->IsQelKb()->PutColor(1, 2, 3, 0);
         HyxQelDebug::NoShow(added);
       },
       [&] {
         return Tags{TagOf(line), TagOf(added)};
       }},
      {"removed", [&] { factory.Remove(added); }, [&] { return Tags(); }},
      {"measured, from now on", [&] { line->PutAttribute(new Measure(4)); }, [&] { return Tags{TagOf(line)}; }},
      {"nothing again", [] {}, [&] { return Tags{TagOf(line)}; }},
  };
  for (const auto& [name, change, written] : cases) {
    SCOPED_TRACE(name);
    change();
    Tags expected = written();
    // measured has carried a measure since before the first save, so it is in each of these
    // increments. The same holds for line once it has one, which is why the last case expects it
    // without any change.
    expected.insert(TagOf(measured));   // nobody reports a change inside an attribute
    EXPECT_EQ(chain.Save(), expected);
  }
}

TEST(Increment, BeginsWithTheTagsThatHaveGone) {
  constexpr int count = 200;
  Chain chain;
  std::vector<HyxCartesianPoint*> points;
  for (int i = 0; i < count; ++i) points.push_back(chain.factory->CreateCartesianPoint(i, 0, 0));
  chain.Save();
  HyxCartesianPoint* const brief = chain.factory->CreateCartesianPoint(0, 0, 0);
  chain.factory->Remove(brief);   // no save has it
  std::vector<unsigned> expected;
  for (HyxCartesianPoint* point : points) {
    expected.push_back(TagOf(point));
    chain.factory->Remove(point);
  }
  chain.Save();
  HyxQelStreamQelImpl& engine = chain.streams.back()->GetEngine();
  // Only the header is read back: the engine is reset to the beginning and gets the local data
  // that takes the lists, before the header is read into it.
  engine.Reset();
  engine.CreateIncrementalLocalData();
  engine.ReadIncrementalHeader(*chain.streams.back(), 0);
  // The vectors compare place by place, so the tags must come in the order of removal. brief must
  // be missing, although it was removed first.
  EXPECT_EQ(engine.GetIncrementalLocalData()->GetDeletedList(), expected);
  EXPECT_TRUE(engine.GetIncrementalLocalData()->GetUndoLogList().empty());
}

TEST(Increment, TakesObjectsThatComeIntoUseOnlyLater) {
  Chain chain;
  HyxGeoFactory& factory = *chain.factory;
  HyxCartesianPoint* const hidden = factory.CreateCartesianPoint(1, 2, 3);
  chain.Save();
  HyxCartesianPoint* const implicit = factory.GetImplicitGeoFactory()->CreateCartesianPoint(4, 5, 6);
  EXPECT_EQ(chain.Save(), Tags());
  implicit->IsQelKb()->SetExplicit();
  EXPECT_EQ(chain.Save(), Tags{TagOf(implicit)});
  EXPECT_TRUE(implicit->IsQelKb()->IsPersistent());
  hidden->IsQelKb()->SetPersistent(0);   // an ordinary save makes it persistent again
  // hidden is in the first save and has its persistence back after this one, so there is nothing
  // to write.
  EXPECT_EQ(chain.Save(), Tags());
  EXPECT_TRUE(hidden->IsQelKb()->IsPersistent());
}

TEST(Increment, TakesAlongWhoseLimitsOnlyTheFormerSupportExplains) {
  Chain chain;
  HyxCartesianPoint* const support = chain.factory->CreateCartesianPoint(1, 2, 3);
  HyxCartesianPoint* const user = chain.factory->CreateCartesianPoint(4, 5, 6);
  HyxCartesianPoint* const removed = chain.factory->CreateCartesianPoint(7, 8, 9);
  chain.Save();
  HyxQelIncrementalStreamGlobalData& changes = *chain.shared->_IncrementalData;
  HyxCartesianPoint* const later = chain.factory->CreateCartesianPoint(0, 0, 0);
  changes.AppendObjectsWithLimitCompact(user->IsQelKb(), support->IsQelKb());   // saved already: not noted
  changes.AppendObjectsWithLimitCompact(later->IsQelKb(), support->IsQelKb());
  changes.AppendObjectsWithLimitCompact(later->IsQelKb(), removed->IsQelKb());
  EXPECT_EQ(chain.Save(), Tags{TagOf(later)});
  support->SetX(2);
  // later goes along because it was noted with support, not because it changed. user stays out, as
  // the pair with it wasn't kept.
  EXPECT_EQ(chain.Save(), (Tags{TagOf(support), TagOf(later)}));
  chain.factory->Remove(removed);
  EXPECT_EQ(chain.Save(), Tags());
}

// Other libraries note some objects once and for all, perhaps before anything is saved.
TEST(Increment, HoldsWhatWasNotedBeforeItsChainBegan) {
  Chain chain;
  HyxCartesianPoint* const support = chain.factory->CreateCartesianPoint(1, 2, 3);
  HyxCartesianPoint* const user = chain.factory->CreateCartesianPoint(4, 5, 6);
  HyxCartesianPoint* const permanent = chain.factory->CreateCartesianPoint(7, 8, 9);
  HyxCartesianPoint* const notFrozen = chain.factory->CreateCartesianPoint(0, 0, 0);
  chain.container->StartIncrementalStream();
  HyxQelIncrementalStreamGlobalData& changes = *chain.shared->_IncrementalData;
  // No save has been made yet, so this pair counts, other than in the test before, where user had
  // been saved already.
  changes.AppendObjectsWithLimitCompact(user->IsQelKb(), support->IsQelKb());
  changes.AppendPermanentStreamObjects(permanent->IsQelKb());
  notFrozen->IsQelKb()->SetTopoNoFrozen();
  HyxQelStreamQelImpl::KeepExplicitObjects(*chain.container);
  for (const char* const which : {"first chain", "second chain"}) {
    SCOPED_TRACE(which);
    chain.Save([&](HyxQelStream& stream) {
      // isFull begins a chain anew, so the count is back at 1 in the second round, while what was
      // noted before the first one must still hold.
      stream.GetEngine().Serialize_Incremental(stream, chain.shared, HyxQelDebug::DefaultVersion, /*isFull*/ true);
    });
    EXPECT_EQ(changes.GetNumberOfIncrementalSave(), 1u);
    EXPECT_EQ(chain.Save(), (Tags{TagOf(permanent), TagOf(notFrozen)}));
    // Adding 1 makes it a real change in both rounds: 1 becomes 2, then 3. user follows support
    // through the pair noted above.
    support->SetX(support->GetX() + 1);
    EXPECT_EQ(chain.Save(), (Tags{TagOf(permanent), TagOf(notFrozen), TagOf(support), TagOf(user)}));
  }
}

TEST(Increment, AfterAFailedSaveStillHoldsAllChanges) {
  const TemporaryFolder folder;
  const std::string path = folder.In("increment");
  // The temporary stream closes at the end of the statement, so the file is complete before
  // anything else opens it.
  std::ofstream(path) << "a good file";
  Chain chain;
  HyxCartesianPoint* const point = chain.factory->CreateCartesianPoint(1, 2, 3);
  HyxCartesianPoint* const removed = chain.factory->CreateCartesianPoint(4, 5, 6);
  auto* const fragile = new Fragile;
  point->PutAttribute(fragile);
  const auto fail = [&] {
    fragile->fails = true;
    HyxQelStream stream(path.c_str(), HyxQelStreamWrite);
    EXPECT_NE(ErrorOf([&] { HyxQelDebug::QelIncrementalSaveContainer(chain.factory, stream, 999); }), "none");
    fragile->fails = false;
  };
  fail();
  // The first save of the chain has failed, so the chain hasn't begun and the next save must be
  // whole, with both points.
  EXPECT_FALSE(chain.Changes().HasBeenSavedIncrementally());
  EXPECT_EQ(chain.Save().size(), 2u);

  HyxCartesianPoint* const added = chain.factory->CreateCartesianPoint(7, 8, 9);
  point->SetX(5);
  chain.factory->Remove(removed);
  fail();
  EXPECT_EQ(folder.Read("increment"), "a good file");
  // A failed save must not use up what it failed to write: the deletion is still noted, and the
  // move and the new point are in the save that follows.
  EXPECT_EQ(chain.Changes().GetNumberOfDeletedObjects(), 1);
  EXPECT_EQ(chain.Save(), (Tags{TagOf(point), TagOf(added)}));
}

// A load would find only the first save of a stream, and none in a file that is open to read.
TEST(Increment, IsRefusedByAStreamThatHasNoRoomForIt) {
  Chain chain;
  HyxCartesianPoint* const point = chain.factory->CreateCartesianPoint(1, 2, 3);
  HyxQelStream stream;
  stream.WriteLong(17);
  const auto save = [&](HyxQelStream& target) {
    return ErrorOf([&] { HyxQelDebug::QelIncrementalSaveContainer(chain.factory, target, 999); });
  };
  EXPECT_EQ(save(stream), "none");
  stream.WriteLong(18);
  point->SetX(2);
  EXPECT_EQ(save(stream), "HyxTalvexInternalError");
  Bytes bytes = BytesIn(stream);
  HyxQelStream read(bytes.data(), bytes.size());
  EXPECT_EQ(save(read), "HyxMathStreamError");
  // A refusal leaves the bytes as they were, and the change of point is still waiting for the next
  // good save.
  EXPECT_EQ(BytesIn(read), bytes);
  EXPECT_EQ(chain.Save(), Tags{TagOf(point)});
}

TEST(Increment, BeginsANewChainWhenTagsAreRenumbered) {
  Chain chain;
  HyxCartesianPoint* const removed = chain.factory->CreateCartesianPoint(1, 2, 3);
  chain.factory->CreateCartesianPoint(4, 5, 6);
  chain.factory->CreateCartesianPoint(7, 8, 9);
  chain.Save();
  chain.factory->Remove(removed);
  // Two points are left and are renumbered to 1 and 2. The old tags no longer tell which objects
  // the earlier saves hold, so both points are written again and the count restarts at 1.
  chain.container->TassTags();
  EXPECT_EQ(chain.Save(), (Tags{1, 2}));   // though an earlier chain has them
  EXPECT_EQ(chain.Changes().GetNumberOfIncrementalSave(), 1u);
  EXPECT_EQ(chain.Save(), Tags());
}

TEST(Increment, OfTheSelfCheckLeavesTheRecordsAlone) {
  Chain chain;
  chain.container->StartIncrementalStream();
  chain.shared->_IncrementalData->SetCheckMode(true);
  HyxCartesianPoint* const point = chain.factory->CreateCartesianPoint(1, 2, 3);
  chain.Save();
  point->SetX(2);
  const unsigned long long size = chain.shared->_LastStreamSize;
  HyxQelStream aside;
  // The check has to be activated before the save. This save then writes the same bytes as the
  // real one after it, but uses up neither the change of point nor a place in the chain.
  aside.GetEngine().SetIncrementalCheckActivated(true);
  aside.GetEngine().Serialize_Incremental(aside, chain.shared, HyxQelDebug::DefaultVersion, /*isFull*/ false);
  EXPECT_EQ(chain.shared->_LastStreamSize, size);
  EXPECT_EQ(chain.Changes().GetNumberOfIncrementalSave(), 1u);
  EXPECT_EQ(chain.Save(), Tags{TagOf(point)});
  EXPECT_TRUE(aside.GetImpl()->IsEqualTo(*chain.streams.back()->GetImpl()));

  HyxListPtrHyxQelStream kept;
  chain.Changes().GetPreviousIncrementsList(kept);
  ASSERT_EQ(kept.Size(), 2);
  // The list counts from 1 and the vector from 0. The save aside isn't among the two.
  for (int i = 1; i <= 2; ++i) EXPECT_TRUE(kept[i]->GetImpl()->IsEqualTo(*chain.streams[i - 1]->GetImpl())) << i;
}

TEST(Increment, HoldsWhatTheTestOfOneOperatorAsksFor) {
  // The mode and the activation belong to a whole process, so the test runs in one of its own.
  InNewProcess({{"TestOperatorMode", "1"}}, [] {
    HyxQelDebug::SetIncrementalStreamActivated();
    EXPECT_EQ(HyxQelDebug::IsIncrementalStreamActivated(), 2);
    Chain chain;
    chain.container->StartIncrementalStream();
    chain.shared->_IncrementalData->SetCheckMode(true);
    HyxCartesianPoint* const asked = chain.factory->CreateCartesianPoint(1, 2, 3);
    HyxCartesianPoint* const other = chain.factory->CreateCartesianPoint(4, 5, 6);
    HyxListPtrHyxQelObject federators;
    // With no objects asked for, nothing is written at all, and the chain doesn't count as begun.
    EXPECT_EQ(chain.Save(federators), Tags());
    EXPECT_TRUE(chain.streams.back()->GetImpl()->IsEmpty());
    EXPECT_FALSE(chain.Changes().HasBeenSavedIncrementally());
    federators.Append(asked->IsQelKb());
    EXPECT_EQ(chain.Save(federators), Tags{TagOf(asked)});
    EXPECT_EQ(chain.Save(federators), Tags());
    asked->SetX(2);
    other->SetX(2);
    EXPECT_EQ(chain.Save(federators), Tags{TagOf(asked)});
  });
}

TEST(Increment, HoldsAllNewObjectsInATestOfManyOperators) {
  InNewProcess({{"TestOperatorMode", "2"}}, [] {
    HyxQelDebug::SetIncrementalStreamActivated();
    Chain chain;
    chain.container->StartIncrementalStream();
    chain.shared->_IncrementalData->SetCheckMode(true);
    chain.factory->CreateCartesianPoint(1, 2, 3);
    EXPECT_EQ(chain.Save().size(), 1u);
    // No object uses this implicit point. Above, such a point stays out of an increment until it
    // becomes explicit; in this mode it is taken at once.
    const auto* const unused = chain.factory->GetImplicitGeoFactory()->CreateCartesianPoint(4, 5, 6);
    EXPECT_EQ(chain.Save(), Tags{TagOf(unused)});
  });
}
