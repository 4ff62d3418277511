#pragma once
#include "HyxMathConstants.h"
#include "HyxQelVirtual.h"

class HyxFrFNurbsBipar;

// Cuts a bipar into pieces of a continuity, as HyxFrFNurbsBipar::ConvertToContinuousNurbsBipares does, and owns them.
// The bipar is not owned, and must outlive this object.
class HyxConvertToContinuousNurbsBipar : public HyxQelVirtual {
public:
  // With HyxSkillRun it calls Run itself.
  HyxConvertToContinuousNurbsBipar(int continuityU, int continuityV, HyxFrFNurbsBipar*, HyxSkillValue);
  HyxConvertToContinuousNurbsBipar(const HyxConvertToContinuousNurbsBipar&) = delete;
  HyxConvertToContinuousNurbsBipar& operator=(const HyxConvertToContinuousNurbsBipar&) = delete;
  ~HyxConvertToContinuousNurbsBipar() override;

  // Takes the place of an earlier result. It is fatal without a bipar.
  void Run();

  // Gives countU rows of countV pieces, which stay the property of this object. If there was nothing to cut, the only
  // piece is the given bipar itself. Before Run the grid is null, and both counts are 0.
  void GetResultingBipares(HyxFrFNurbsBipar***& grid, int& countU, int& countV) const;
  // The piece of a row and a column, both from 0, which are not checked.
  HyxFrFNurbsBipar* GetResultingContinuousNurbsBipar(int i, int j) const { return _Results[i][j]; }

private:
  void Release();

  HyxFrFNurbsBipar* _Bipar;
  HyxFrFNurbsBipar*** _Results = nullptr;
  int _ContinuityU, _ContinuityV;
  int _CountU = 0, _CountV = 0;
};
