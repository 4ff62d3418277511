#pragma once
#include "HyxLinkGraph.h"
#include "HyxTransfoManager.h"

// How a transformation manager makes its images. This base finds out which objects look the same after the
// transformation and can be shared. Each strategy says what becomes of the others.
class HyxTransfoUnknown {
public:
  enum Strategy {
    Simplify = 0,
    Duplicate = 1,         // copies; what is invariant is shared
    ReplaceSimilar = 2,    // moves in place what only the set uses
    DuplicateAcross = 3,   // into another factory, where nothing is shared: what is invariant is copied as it is
    ReplaceAcross = 4,     // the same, for a manager that replaces
    NonLinear = 5,
    NonLinearAcross = 6,
    ReplaceAffine = 7,   // as ReplaceSimilar, but few kinds can be moved in place
    DuplicateAll = 8,    // copies of everything
    DuplicateAllAcross = 9
  };

  HyxTransfoUnknown(HyxTransfoManager& manager, Strategy strategy) : _manager(manager), _strategy(strategy) {}
  virtual ~HyxTransfoUnknown() = default;

  // Makes the images of the inputs, which are given by their positions in the map, and of what they are defined on.
  void Run(const std::vector<int>& inputs);
  // Answers the image of an object, and makes it if there is none yet.
  HyxIQelObject* ComputeImage(HyxAssociation&);
  void SetCheckInvariance(unsigned char on) { _checksInvariance = on; }

protected:
  bool IsInvariant(HyxAssociation&) const;   // by itself, whatever it is defined on
  void FindShared(const HyxLinkGraph&);
  void CountUses(const HyxLinkGraph&);
  bool CanMoveInPlace(const HyxAssociation&) const;
  bool IsShared(const HyxAssociation&) const;

  HyxTransfoManager& _manager;
  const Strategy _strategy;
  bool _checksInvariance = true;
};
