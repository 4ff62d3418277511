#pragma once
#include "HyxTalvex.h"

// Makes the other side of a sheet: the surface that lies above it at the distance of its thickness.
//
// Runs of this operator can be recorded. So it stands in a library of its own: a program that is given a record loads
// that library, and makes the operator again.
class Thicken : public HyxQelOperator {
public:
  Thicken(HyxGeoFactory*, HyxSurface* sheet, double thickness);
  HyxSurface* GetOtherSide() const { return _otherSide; }   // null before the run

  // What a record holds: the inputs, and after the run what came out of it.
  void WriteInput(HyxQelStream&) override;
  void WriteOutput(HyxQelStream&) override;
  // Tells whether a run of the recorded operator has given the recorded result again.
  bool ValidateOutput(HyxQelStream&, HyxQelOutput&, int version) override;

protected:
  int RunOperator() override;
  HyxExtQelReplay* IsRecordable(short& version, short& subVersion) override;

private:
  HyxSurface *_sheet, *_otherSide = nullptr;
  double _thickness;
};
