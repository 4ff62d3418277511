#pragma once
#include <array>
#include <functional>
#include <optional>
#include <unordered_set>
#include <vector>

class HyxBaseUnknown;
class HyxCrvLimits;
class HyxCrvParam;
class HyxExtQelReplay;
class HyxGeoFactory;
class HyxIQelObject;
class HyxQelIndex;
class HyxQelJournal;
class HyxQelUnknown;
class HyxQelVirtual;
class HyxSoftwareConfiguration;

// What a replay has brought into memory, and lets go of when it closes: the factories of its record, and all that was
// made for its operator while that was read. Adding a thing again does nothing. Null is fatal, unless a comment allows
// it.
class HyxReplayBelongings {
public:
  // Both keep a reference on the explicit interface of the factory. The replay closes its factories, but for those that
  // are closed already, belong to a part document, or were given to AddFactoryToNotClose as well.
  void AddFactoryToClose(HyxGeoFactory*);
  void AddFactoryToNotClose(HyxGeoFactory*);
  // Keeps a reference on the index. Null does nothing.
  void AddHyxQelIndexToClose(HyxQelIndex*);

  // These take over the caller's reference.
  void AddJournalToDelete(HyxQelJournal*);
  void AddSoftwareConfigToRelease(HyxSoftwareConfiguration*);
  void AddToolsToDelete(HyxBaseUnknown*);   // another replay is closed first
  void AddToolsToDelete(HyxQelUnknown*);

  // These take over an object that was made with new.
  void AddToolsToDelete(HyxQelVirtual*);
  void AddToolsToDelete(HyxCrvLimits*);

  // These take over an array that was made with new[].
  void AddToolsToDelete(double*);
  void AddToolsToDelete(int*);
  void AddArrayToDelete(HyxCrvParam*);
  void AddArrayToDelete(HyxIQelObject**);

protected:
  explicit HyxReplayBelongings(HyxExtQelReplay& replay) : _replay(replay) {}
  HyxReplayBelongings(const HyxReplayBelongings&) = delete;
  ~HyxReplayBelongings() = default;   // the replay lets go of everything before

  // Each kind goes in its turn, and within a kind the last thing that was added goes first. A tool may use those of the
  // later kinds until its end. Errors are dropped.
  void LetGoOfTools() { LetGo(VirtualTools, IntArrays); }
  void LetGoOfFactories() { LetGo(FactoriesToClose, Indexes); }
  void LetGoOfTheRest() { LetGo(Journals, Configurations); }

  // The lowest level of the configurations; nothing when there are none.
  std::optional<int> GetLowestLevel() const;

private:
  enum Kind {
    VirtualTools,
    ComponentTools,
    Limits,
    DoubleArrays,
    ObjectArrays,
    CountedTools,
    IntArrays,
    FactoriesToClose,
    FactoriesNotToClose,
    Indexes,
    Journals,
    Configurations,
    KindCount
  };
  struct Belonging {
    const void* thing;
    std::function<void()> letGo;
  };
  struct Belongings {
    std::vector<Belonging> inOrder;
    std::unordered_set<const void*> known;
  };

  // Answers whether the thing is new.
  bool Add(Kind, const void* thing, std::function<void()> letGo);
  void LetGo(Kind first, Kind last);
  void CloseFactory(HyxGeoFactory&) const;

  HyxExtQelReplay& _replay;
  std::array<Belongings, KindCount> _belongings;
};
