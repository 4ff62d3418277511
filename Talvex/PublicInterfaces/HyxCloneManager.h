#pragma once
#include "HyxKept.h"
#include "HyxQelJournal.h"
#include "HyxQelOperator.h"
#include <memory>
#include <set>
#include <vector>

class HyxAssociation;
class HyxExtCloneManager;
class HyxIQelObject;
class HyxListPtrHyxIQelObject;
class HyxMapGeoToAssoc;
class HyxMathNonLinearTransformation;
class HyxQelJournalInfo;
class HyxQelJournalList;
struct HyxMathTransformation;

// What a clone manager may share with its source.
enum HyxCloneManagerType {
  HyxCloneSharing = 1,   // what the copies are defined on, where nothing keeps it from being shared
  HyxCloneAll = 100,     // nothing
  HyxCloneMoving = 101   // the manager is a HyxTransfoManager, which decides that itself
};

// Copies objects into a factory, with all that they are defined on:
//
//   HyxCloneManager manager(factory, HyxCloneAll, configuration);
//   manager.Add(curve);
//   manager.Run();
//   HyxIQelObject* const copy = manager.ReadImage(curve);
//
// Each object gets one image, however many of the others are defined on it. More objects may be added after a run: the
// next one copies them, and keeps the images that are there. An image that has been removed since is made anew when it
// is needed. A run that raises leaves no new object behind. An input that has been removed before its run makes that
// raise, and then leaves the set: the next run copies the rest. One that a listener removes during the run gets no
// image. The manager may outlive its factories.
//
// Attributes and colours are not copied. A copy is implicit. If the manager was given the explicit factory, ReadImage
// makes the copy of an explicit object explicit when it answers it, even if that object has gone since. A copy that
// nobody asks for, and on which nothing is defined, is gone after the next whole save.
class HyxCloneManager : public HyxQelOperator {
public:
  // The configuration may be null. The manager keeps a reference on it.
  HyxCloneManager(HyxGeoFactory* target, HyxCloneManagerType, HyxSoftwareConfiguration*);
  ~HyxCloneManager() override;

  const HyxString* GetOperatorId() override;

  // Adds an object that is to be copied. With an image, which the caller has already, it isn't copied: the image takes
  // its place where others are defined on it, so it must be of the same kind: a surface, a curve, a p-curve, an edge
  // curve, a point. It is not taken for an object that has been copied already. An object that is null, removed or no
  // object of a factory raises, and so does one too large for the target, or of a model with another unit.
  //
  // Into a smaller model, what lies within the model size of its source must lie within that of the target. What
  // reaches beyond that of its source may be unlimited, so it need only touch the target's. The run then gives
  // unlimited geometry the length that it has in the target. All else keeps its length, or raises when the target can't
  // hold it.
  virtual void Add(HyxIQelObject* input, HyxIQelObject* image = nullptr);
  // Answers the image of an object: null for one that isn't in the set, for one that is its own image but isn't in the
  // factory of the manager, and where the image has been removed. Before Run, each object still is its own image.
  virtual HyxIQelObject* ReadImage(HyxIQelObject* input);

  // Reports to the journal what became of one input, or of all faces among the inputs. A null list or an input without
  // an image reports nothing. With `withInfo`, a modification gets an information numbered 0.
  virtual void WriteReport(HyxIQelObject* input, HyxQelJournalList*&, HyxQelJournal::Type, unsigned char withInfo);
  virtual void WriteReport(HyxQelJournalList*&, HyxQelJournal::Type, unsigned char withInfo);

  // For the objects that are being copied (HyxIQelObject::Clone): answers the image of one that they are defined on,
  // and makes it if there is none yet.
  virtual HyxIQelObject* ComputeImage(HyxIQelObject*);

  unsigned char OnlyBodiesInInput() const { return _hasOnlyBodies != 0; }
  // Whether the source and the target have other scales or sizes.
  unsigned char FactoryScaleIsChanging() const;
  // The version of the stream in which the copies are to be saved; 999 stands for the current one.
  int GetHyxBackTargetVersion() const;
  void SetHyxBackTargetVersion(int version);

  // Vertices that a run has met, and that carry sharpness data.
  void AddVertexWithSharpnessData(HyxIQelObject*);
  bool AlreadyInListWithSharpnessData(HyxIQelObject*) const;
  HyxListPtrHyxIQelObject* GetVolatileVerticesWithSharpnessData(unsigned char create);

  HyxSoftwareConfiguration* GetSoftwareConfiguration() const override { return _configuration.get(); }
  HyxExtCloneManager& GetCloneExtension() const;

  void WriteInput(HyxQelStream&) override;

protected:
  HyxCloneManager(HyxExtCloneManager*, HyxGeoFactory* target, HyxCloneManagerType, HyxSoftwareConfiguration*);

  HyxExtQelReplay* IsRecordable(short& version, short& subVersion) override;
  int RunOperator() override;
  void DumpAssociations(HyxQelOutput&) const;   // and the configuration

  // Answers the object as the manager knows it, whichever of its interfaces is given. One that is no live object of a
  // factory raises; null raises HyxTalvexInternalError::InvalidMethodCall with the name of the method.
  HyxIQelObject* CheckedInput(HyxIQelObject*, const char* method) const;
  // Answers a given image in the same way; null stays null. One that is of another factory than the manager raises, and
  // so does one that can't take the input's place: that of a surface, a curve, a p-curve, an edge curve or a point must
  // be one too.
  HyxIQelObject* CheckedImage(const HyxIQelObject& input, HyxIQelObject* image, const char* method) const;
  // Call this for the first input. The manager then joins a copy-paste of several sets, if one is open and takes it
  // (HyxQelMultiCopyPasteTransaction.h).
  virtual void JoinMultiCopyPaste(HyxIQelObject* input, const HyxMathTransformation*);
  bool IsInMultiCopyPaste() const;
  // Checks that the object fits into the target, which takes over what the source says of its origin.
  void CheckSource(bool isFirst, HyxIQelObject* input, unsigned char isIdentity, const HyxMathNonLinearTransformation*,
                   const HyxMathTransformation*);

  // Enters an object that is new to the map, which takes over the association.
  HyxAssociation& Enter(HyxIQelObject*, std::unique_ptr<HyxAssociation>);
  // Is called instead for an input that is there already: it has its association, and counts as an input from now on.
  // The image may be null, and is taken if the object still needs one.
  void EnterAgain(HyxAssociation&, HyxIQelObject* image);
  // Whether an object needs an image of its own once it is an input. What only others have needed so far may have
  // stayed in place for them: shared, or as an unmoved copy. Such a copy will do if its parameters stay, too.
  static bool NeedsImage(const HyxAssociation&);
  HyxAssociation& RequireAssociation(const HyxIQelObject*, const char* method) const;
  // The positions in the map of the objects that a run is to give an image. Those that have been removed leave the set,
  // and then it raises.
  std::vector<int> FindWaiting();
  // Whether an object waits for an image of its own accord, and not only for those that are defined on it.
  virtual bool IsWaiting(const HyxAssociation&) const;
  // Has the debug saves of that operator keep these inputs, if they are on.
  void SaveForDebug(const char* operatorName, const std::vector<int>& inputs) const;

  // Runs the work, which makes the images of all waiting inputs and notes each with NoteNewImage. If it raises, these
  // are forgotten, and what it has created in the target is removed.
  template <class Work> void WithoutLeftovers(Work);
  void NoteNewImage(HyxAssociation&, HyxIQelObject* image);   // null is fatal
  // Tells the topology services of attributes to copy, and completes the images of bodies.
  void EndRun(const std::vector<int>& inputs);

  // Removes an object. While others are defined on it, it goes with the last of them.
  static void RemoveUnlessUsed(HyxIQelObject*);
  // The same for an object that was made for others only. If a user has made it explicit since, it is his, and stays.
  static void RemoveOwnWork(HyxIQelObject*);
  // Reports one object and its image. The information may be null.
  static void Report(HyxQelJournalList&, HyxQelJournal::Type, HyxIQelObject* input, HyxIQelObject* image,
                     HyxQelJournalInfo*);

  // Leaves the map, and all associations, to the copy-paste that ends, and starts another one.
  virtual void ForgetMap();

  HyxMapGeoToAssoc* _map;   // shared with other managers while several copy-pastes are one
  HyxCloneManagerType _type;
  bool _isTargetExplicit;   // the caller gave the explicit factory
  short _hasOnlyBodies = 1;
  int _firstWaiting = 0;         // in the map; each input before it has its image, but for these:
  std::set<int> _waitingAgain;   // what an earlier run has met, and has become an input since
  HyxKept<HyxSoftwareConfiguration> _configuration;

private:
  friend HyxExtCloneManager;
  friend class HyxQelMultiCopyPasteTransaction;

  void MakeImages(const std::vector<int>& inputs);
  void CopyWithSupports(const std::vector<int>& inputs);
  class HyxLinkGraph FindLinks(const std::vector<int>& inputs);
  void FindShared(const HyxLinkGraph&) const;
  HyxIQelObject* MakeImage(HyxAssociation&);

  unsigned GetLastTag() const;   // in the target; raises when that is closed
  void KeepNewImages();
  void ForgetNewImages();
  void RemoveNewerThan(unsigned tag);

  std::vector<HyxAssociation*> _newImages;   // of the work in WithoutLeftovers
  int _firstInput = 0;                       // what lies before it in the map came from other managers
};

template <class Work> void HyxCloneManager::WithoutLeftovers(Work work) {
  const unsigned lastTag = GetLastTag();
  _newImages.clear();
  try {
    work();
  } catch (...) {
    ForgetNewImages();
    RemoveNewerThan(lastTag);
    throw;
  }
  KeepNewImages();
}
