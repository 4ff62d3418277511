#pragma once
#include "HyxTransfoUnknown.h"

// Moved copies. What can be shared is, unless everything is to be copied. In another factory it is copied as it is.
class HyxTransfoDuplicate final : public HyxTransfoUnknown {
public:
  using HyxTransfoUnknown::HyxTransfoUnknown;

private:
  void Analyse(HyxLinkGraph&) override;
  void MakeImage(HyxAssociation&) override;
};

// What can be shared is, what only the set uses is moved in place, and everything else copied.
class HyxTransfoReplace : public HyxTransfoUnknown {
public:
  using HyxTransfoUnknown::HyxTransfoUnknown;

protected:
  virtual bool CanMoveInPlace(const HyxAssociation&) const;

private:
  void Analyse(HyxLinkGraph&) override;
  void MakeImage(HyxAssociation&) override;
  void CheckGivenImages(const HyxLinkGraph&) const;
};

// The same for a transformation that changes the parameters of most kinds. Only the images of surfaces are moved in
// place.
class HyxTransfoAffine final : public HyxTransfoReplace {
public:
  using HyxTransfoReplace::HyxTransfoReplace;

protected:
  bool CanMoveInPlace(const HyxAssociation&) const override;
};

// Puts bent surfaces over the given ones, and lays what stands on those on the bent ones. Point sets and curves in
// space stay as they are.
class HyxTransfoNonLinear final : public HyxTransfoUnknown {
public:
  using HyxTransfoUnknown::HyxTransfoUnknown;

private:
  bool NeedsLinks(const HyxIQelObject&) const override;
  void Analyse(HyxLinkGraph&) override {}
  void MakeImage(HyxAssociation&) override;
  HyxIQelObject* Bend(const HyxAssociation& surface) const;
};
