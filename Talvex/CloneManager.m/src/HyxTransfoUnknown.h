#pragma once
#include "HyxLinkGraph.h"
#include "HyxTransfoManager.h"

// How a transformation manager makes its images. This base goes through the objects of a run, supports first, and finds
// out which of them look the same after the transformation, and which nothing outside the set uses. Each strategy says
// what becomes of them.
class HyxTransfoUnknown {
public:
  // The kinds of runs. "Across" stands for a first input that is of another factory than the manager.
  enum Code {
    Simplify = 0,
    Duplicate = 1,
    ReplaceSimilar = 2,   // by a transformation that keeps angles
    DuplicateAcross = 3,
    ReplaceAcross = 4,
    NonLinear = 5,
    NonLinearAcross = 6,
    ReplaceAffine = 7,   // by any other affine one
    DuplicateAll = 8,
    DuplicateAllAcross = 9
  };

  HyxTransfoUnknown(HyxTransfoManager& manager, Code code) : _manager(manager), _code(code) {}
  virtual ~HyxTransfoUnknown() = default;
  HyxTransfoUnknown(const HyxTransfoUnknown&) = delete;

  Code GetCode() const { return _code; }
  // Makes the images of objects, which are given by their positions in the map, and of what they are defined on.
  void Run(const std::vector<int>& objects);
  // Answers the image of an object, and makes it if there is none yet.
  HyxIQelObject* ComputeImage(HyxAssociation&);
  // Whether the manager removes sources in the end, since their images take their places.
  bool ReplacesSources() const { return _code == ReplaceAffine || _code == ReplaceAcross; }

protected:
  // Whether an image is defined on the images of what its source is defined on.
  virtual bool NeedsLinks(const HyxIQelObject&) const;
  // Finds out what MakeImage has to know. If objects lose their images here, it is called again, with a new graph.
  virtual void Analyse(HyxLinkGraph&) = 0;
  // Calls one of the five operations that follow.
  virtual void MakeImage(HyxAssociation&) = 0;

  void Share(HyxAssociation&);         // the object is its own image
  void CopyUnmoved(HyxAssociation&);   // on the images of what it is defined on
  void CopyAndMove(HyxAssociation&);
  void MoveInPlace(HyxAssociation&);
  void TakeImage(HyxAssociation&, HyxIQelObject* image);   // one that has been made otherwise

  // Notes what is used of each object whose image depends on that (HyxUsedParts.h). Answers which objects may be
  // shared: all but those that stand on nothing and don't stay in place, and what stands only on these.
  std::vector<char> NoteUsedParts(const HyxLinkGraph&) const;
  // Finds the objects that can be shared: IsShared tells them afterwards. Only what nobody asked to move is shared.
  // What earlier runs have shared loses its image if it won't do for this one.
  void FindShared(HyxLinkGraph&, const std::vector<char>& mayBeShared);
  bool IsShared(const HyxAssociation&) const;
  // Whether an object that nothing else keeps from it can be shared.
  virtual bool IsInvariant(HyxAssociation&) const;

  // Whether an image holds what the set uses of its source. If it takes whole turns to get there, these are added to
  // the map of parameters.
  bool HoldsUsedPart(HyxAssociation&, const HyxIQelObject& image) const;

  // Counts which references come from the set. An object whose image doesn't take its place counts as a user outside.
  void CountUses(const HyxLinkGraph&);
  // Whether nothing but the set uses an object, so that it needn't be kept as it is.
  bool IsFree(const HyxAssociation&) const;

  bool IsOfTarget(const HyxIQelObject&) const;   // whether the manager's factory holds it
  static bool IsTopology(const HyxIQelObject&);
  const HyxTolerance& GetTolerance() const;

  HyxTransfoManager& _manager;

private:
  // The parameters of a circle or a plane that is turned in itself turn too. A wall on the circle would get its outer
  // side inside by that, and an offset of the plane other limits. For these, the base is moved instead of shared.
  // Answers whether there is one.
  bool MoveTurnedBases(const HyxLinkGraph&, std::vector<char>& isMoved) const;

  bool WasShared(const HyxAssociation&) const;   // by an earlier run
  // Takes the image from an object that was shared, so that it is moved from now on. So is what it is defined on,
  // unless HoldsWhole: otherwise each object of a long chain would be found unfit only after the one above it.
  void Unshare(HyxAssociation&) const;
  // Whether an object that was shared does for anything that can be defined on it.
  bool HoldsWhole(HyxAssociation&) const;

  bool IsReplacing() const { return _code == ReplaceSimilar || ReplacesSources(); }

  const Code _code;
};
