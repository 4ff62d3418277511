// Journals that are saved and loaded, alone or with their model.
#include "HyxMathStreamError.h"
#include "HyxQelStream.h"
#include "HyxQelStreamAttribute.h"
#include "JournalTools.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

typedef std::vector<unsigned char> Bytes;

// A journal about the first seven objects of the factory, with a nested list and internal journals.
Journal History(HyxGeoFactory* factory) {
  // Tags count from 1, so the factory must already hold objects with the tags 1 to 7. The
  // fixture's constructor makes them.
  const auto object = [&](unsigned tag) { return static_cast<HyxGeometry*>(factory->FindObjectFromTag(tag)); };
  Journal journal = NewJournal();
  journal->ReportUnspecModify(ListOf({object(1)}), ListOf({object(2), object(3)}), new HyxQelJournalInfo(-7));
  // The father given here takes the list in at once, so it stands between the subdivision and the
  // deletion, although its own reports are added afterwards.
  auto* const nested = new HyxQelJournalList(journal.get());
  nested->ReportCreation(ListOf({object(3)}), object(4));
  nested->ReportKeeping(object(5));
  nested->ReportInternal(HyxQelJournal::Copy, ListOf({object(5)}), ListOf({object(6)}));
  journal->ReportDeletion(ListOf({object(6), object(7)}));
  journal->ReportInternal(HyxQelJournal::Modification, ListOf({object(1)}), ListOf({object(7)}));
  // Reporting internally on a journal that is itself internal nests once more: NoCopy ends up two
  // internal lists deep, beside the Modification of the outer one.
  journal->CreateInternalJournal()->ReportInternal(HyxQelJournal::NoCopy, ListOf({object(2)}), ListOf({object(2)}));
  return journal;
}

// An attribute that keeps a journal with its model.
class JournalKeeper : public HyxQelStreamAttribute {
  HyxDeclareAttribute(JournalKeeper)

  void Stream(HyxQelStream& stream) const override {
    // The numbers 1 and 2 enclose the journal. If reading it took too few or too many bytes, the
    // second number would come back wrong.
    stream.WriteLong(1);
    journal->StreamContent(stream.GetAssociatedContainer()->GetGeoFactory(), stream);
    stream.WriteLong(2);
  }
  // Must read in the order in which Stream writes. The journal has no father, so the keeper owns
  // it.
  void UnStream(HyxQelStream& stream) override {
    stream.ReadLong(numbers[0]);
    journal.reset(
        HyxQelJournalList::UnStreamContent(nullptr, stream.GetAssociatedContainer()->GetGeoFactory(), stream));
    stream.ReadLong(numbers[1]);
  }

  Journal journal;
  int numbers[2] = {};
};
HyxImplementAttribute(JournalKeeper, HyxQelStreamAttribute, "SavedJournals", 1)

class SavedJournal : public testing::Test {
protected:
  // These seven points get the tags 1 to 7, on which History relies. Objects that a test adds
  // start at 8.
  SavedJournal() {
    for (int i = 0; i < 7; ++i) model.Point(i);
  }

  Bytes Save(HyxQelJournalList& journal) const {
    HyxQelStream stream;
    journal.Stream(model.factory, stream);
    Bytes bytes(stream.GetLength());
    HyxMathStream::u64 copied;
    stream.GetMemoryCopy(bytes.size(), bytes.data(), copied);
    return bytes;
  }
  // The bytes are taken by value, which gives the stream a buffer of its own that outlives it.
  static Journal Load(HyxGeoFactory* factory, Bytes bytes) {
    HyxQelStream stream(bytes.data(), bytes.size());
    return Journal(HyxQelJournalList::UnStream(nullptr, factory, stream));
  }
  Journal SaveAndLoad(HyxQelJournalList& journal) const { return Load(model.factory, Save(journal)); }

  Model model;
};

}

TEST_F(SavedJournal, ComesBackWithItsModel) {
  auto* const keeper = new JournalKeeper;
  keeper->journal = History(model.factory);
  model.factory->PutAttribute(keeper);
  std::stringstream file;
  HyxSaveQelContainer(model.factory, file);
  HyxGeoFactory* const loaded = HyxLoadQelContainer(file);
  ASSERT_TRUE(loaded);
  const auto* const found = static_cast<JournalKeeper*>(loaded->GetAttribute(JournalKeeper::GetId()));
  ASSERT_TRUE(found && found->journal);
  // 1 * 10 + 2, if both numbers around the journal were read at their places.
  EXPECT_EQ(found->numbers[0] * 10 + found->numbers[1], 12);
  const HyxQelJournalItem* const first = found->journal->Last(nullptr)->CastToReportItem();
  ASSERT_TRUE(first);
  // The journal must refer to the objects of the loaded factory, not to those of the model it was
  // saved from.
  EXPECT_EQ(first->GetFirstObjs()[1], loaded->FindObjectFromTag(1));
  // Without the internal journal of the outermost list. The entries of the nested list are turned round.
  EXPECT_EQ(TextOf(found->journal.get()), "List\n"
                                          "Subdivision 2 3 < 1 Info -7\n"
                                          "List\n"
                                          "InternalList\n"
                                          "Copy 6 < 5\n"
                                          "InternalEndList\n"
                                          "Keep < 5\n"
                                          "Creation 4 < 3\n"
                                          "EndList\n"
                                          "Deletion < 6 7\n"
                                          "EndList\n");
  // Closed last, because the journal and its keeper belong to this container.
  HyxCloseQelContainer(loaded);
}

TEST_F(SavedJournal, IsTheSameAfterTwoPassesAndReversedAfterOne) {
  const Journal journal = History(model.factory);
  const Journal reversed = SaveAndLoad(*journal);
  // One pass turns round the entries of every list, nested and internal ones too. The objects
  // within a report keep their order, as 2 3 and 6 7 show.
  EXPECT_EQ(TextOf(reversed.get()), "List\n"
                                    "InternalList\n"
                                    "InternalList\n"
                                    "NoCopy 2 < 2\n"
                                    "InternalEndList\n"
                                    "Modification 7 < 1\n"
                                    "InternalEndList\n"
                                    "Deletion < 6 7\n"
                                    "List\n"
                                    "InternalList\n"
                                    "Copy 6 < 5\n"
                                    "InternalEndList\n"
                                    "Keep < 5\n"
                                    "Creation 4 < 3\n"
                                    "EndList\n"
                                    "Subdivision 2 3 < 1 Info -7\n"
                                    "EndList\n");
  EXPECT_EQ(TextOf(SaveAndLoad(*reversed).get()), TextOf(journal.get()));
}

TEST_F(SavedJournal, TellsWhatBecameOfObjectsAlthoughOthersAreGone) {
  HyxListPtrHyxGeometry points;
  for (int i = 0; i < 6; ++i) points.Append(model.Point());
  const Journal journal = NewJournal();
  journal->ReportUnspecModify(ListOf({points[1]}), ListOf({points[2], points[3]}));
  journal->ReportUnspecModify(ListOf({points[4], points[2]}), ListOf({points[5]}));
  journal->ReportCreation(ListOf({points[4], points[1]}), points[6]);
  // The six points have the tags 8 to 13, so 9 and 11 go. The first report keeps 8 and 10 and
  // turns from a subdivision into a modification, the second loses both its first objects and is
  // dropped, and the third keeps 8 and 13.
  for (const int gone : {2, 4}) model.factory->Remove(points[gone]);
  EXPECT_EQ(TextOf(SaveAndLoad(*journal).get()), "List\n"
                                                 "Creation 13 < 8\n"
                                                 "Modification 10 < 8\n"
                                                 "EndList\n");

  // The net effect also knows what came of the objects in between.
  for (int run = 0; run < 2; ++run) {
    // A copy is compacted, so that in the first run the journal itself still has its separate
    // reports.
    const Journal net(journal->Duplicate(nullptr, 0)->CastToReportList());
    net->Tass();
    HyxListPtrHyxGeometry lasts;
    // 8 became 9 and 10, and 9 went into 12. Compacting before the save ties 8 directly to 12, a
    // step that would otherwise be lost with the removed 9.
    SaveAndLoad(*net)->FindLasts(points[1], lasts, HyxQelJournalEnds);
    EXPECT_EQ(lasts.Size(), 2);
    EXPECT_TRUE(lasts.Locate(points[3]) && lasts.Locate(points[5]));
    journal->Tass();   // the second run begins with a journal that is compacted
  }
}

// A deleted object can't be saved, and neither can one that another factory lacks.
TEST_F(SavedJournal, LosesReportsAboutObjectsThatAreGone) {
  Model other;
  HyxGeometry* const removed = model.Point();
  HyxGeometry* const kept = model.Point();
  const Journal journal = NewJournal();
  journal->ReportDeletion(ListOf({removed}), new HyxQelJournalInfo(1));
  journal->ReportKeeping(kept);
  // Dropped as a whole, with its information: the last object still exists, but no first object is
  // left.
  journal->ReportUnspecModify(ListOf({removed}), ListOf({kept}), new HyxQelJournalInfo(2));
  model.factory->Remove(removed);
  EXPECT_EQ(TextOf(SaveAndLoad(*journal).get()), "List\nKeep < 9\nEndList\n");
  // The other factory is empty, so tag 9 isn't found there and even the Keep report goes.
  EXPECT_EQ(TextOf(Load(other.factory, Save(*journal)).get()), "List\nEndList\n");
}

TEST_F(SavedJournal, JoinsAListOnlyWhenItIsWhole) {
  Bytes bytes = Save(*History(model.factory));

  const Journal father = NewJournal();
  // Both streams read the same bytes, but the first ends one byte early, so the failure comes when
  // nearly everything has been read.
  HyxQelStream cut(bytes.data(), bytes.size() - 1), whole(bytes.data(), bytes.size());
  EXPECT_TRUE(Caught([&] { HyxQelJournalList::UnStream(father.get(), model.factory, cut); }));
  EXPECT_EQ(father->Next(nullptr), nullptr);
  const HyxQelJournalList* const read = HyxQelJournalList::UnStream(father.get(), model.factory, whole);
  EXPECT_EQ(father->Next(nullptr), read);
  EXPECT_EQ(read->GetConfiguration(), father->GetConfiguration());
}

TEST_F(SavedJournal, ThatIsDamagedGivesAnErrorOrASoundJournal) {
  const Capture errors(HyxQelOutput::GetErr()), trace(HyxQelOutput::GetOut());
  // Gets tag 8. A changed byte can turn the tag of a point into this one, which exists but isn't a
  // geometry.
  model.Add<Node>(HyxNonGeometryType);
  const auto usesOf = [&] {
    std::vector<unsigned long> counts;
    for (unsigned tag = 1; tag <= 8; ++tag) {
      HyxIQelObject* const object = model.factory->FindObjectFromTag(tag, HyxQelFusion::AnyType);
      // Release returns the count that remains, which after the AddRef before it is the count at
      // the start.
      object->AddRef();
      counts.push_back(object->Release());
    }
    return counts;
  };
  const std::vector<unsigned long> before = usesOf();
  Bytes bytes = Save(*History(model.factory));

  // Reads the data and tells whether a journal came of it. An ordinary error is accepted, a fatal
  // one isn't, and in both cases the stream must have let go of its container.
  const auto read = [&](Bytes data) {
    HyxQelStream damaged(data.data(), data.size());
    Journal journal;
    const HyxKept<HyxError> error =
        Caught([&] { journal.reset(HyxQelJournalList::UnStream(nullptr, model.factory, damaged)); });
    EXPECT_FALSE(error && error->IsAKindOf("HyxFatalError")) << error->GetNLSMessage().CastToCharPtr();
    EXPECT_EQ(damaged.GetAssociatedContainer(), nullptr);
    // The text itself is not needed. Writing it visits the entries and their objects, which would
    // reveal a journal that is broken inside.
    if (journal) TextOf(journal.get());
    return journal != nullptr;
  };
  EXPECT_TRUE(read(bytes));
  for (size_t place = 0; place < bytes.size(); ++place) {
    SCOPED_TRACE(place);
    // Every shorter beginning must fail, from no bytes at all to all but the last.
    EXPECT_FALSE(read({bytes.begin(), bytes.begin() + place}));
    for (int value = 0; value < 256; ++value) {
      Bytes changed = bytes;
      changed[place] = static_cast<unsigned char>(value);
      // The result is ignored, because some values still give a valid journal, among them the one
      // that was there before.
      read(changed);
    }
  }
  // Reads that failed halfway must have given back the references they took.
  EXPECT_EQ(usesOf(), before);
}

TEST_F(SavedJournal, MayHaveDeeplyNestedLists) {
  // The depths lie on both sides of 65,535, the largest that can be saved.
  for (const int depth : {60'000, 70'000}) {
    SCOPED_TRACE(depth);
    Journal journal = NewJournal();
    for (int i = 0; i < depth; ++i) {
      Journal outer = NewJournal();
      // Nested lists and internal journals alternate, so both kinds are followed to the full
      // depth. Release hands the inner journal over to the outer one.
      if (i % 2) outer->InsertJournal(journal.release());
      else outer->SetInternalJournal(journal.release());
      journal = std::move(outer);
    }
    if (depth > 65'535) {
      EXPECT_EQ(KeyOf([&] { Save(*journal); }), HyxMathStreamError::InvalidValue);
    } else {
      // A single pass is enough here: no list has more than one entry, so turning them round
      // changes nothing.
      EXPECT_EQ(TextOf(SaveAndLoad(*journal).get()), TextOf(journal.get()));
    }
  }
}
