/*
 * Runs the conversion of a bipar into a grid of continuous pieces and owns the resulting grid. The
 * grid handed out stays valid only until the next run or the destruction of this object, as both
 * release it. The bipar must live at least as long, since it is compared with the results.
 */
#include "HyxConvertToContinuousNurbsBipar.h"
#include "HyxFrFNurbsBipar.h"

HyxConvertToContinuousNurbsBipar::HyxConvertToContinuousNurbsBipar(int continuityU, int continuityV,
                                                                   HyxFrFNurbsBipar* bipar, HyxSkillValue skill)
    : _Bipar(bipar), _ContinuityU(continuityU), _ContinuityV(continuityV) {
  if (skill == HyxSkillRun) Run();
}

HyxConvertToContinuousNurbsBipar::~HyxConvertToContinuousNurbsBipar() { Release(); }

void HyxConvertToContinuousNurbsBipar::Run() {
  if (!_Bipar) HyxQelnull();
  Release();
  constexpr int noAnalysis = 0, noForcedCut = 0, samplesPerArc = 1;
  int* indices = nullptr;
  _Bipar->ConvertToContinuousNurbsBipares(_ContinuityU, _ContinuityV, _CountU, _CountV, _Results, indices, indices,
                                          noAnalysis, noForcedCut, noForcedCut, nullptr, nullptr, samplesPerArc);
}

void HyxConvertToContinuousNurbsBipar::GetResultingBipares(HyxFrFNurbsBipar***& grid, int& countU, int& countV) const {
  grid = _Results;
  countU = _CountU;
  countV = _CountV;
}

void HyxConvertToContinuousNurbsBipar::Release() {
  for (int i = 0; i < _CountU; ++i) {
    for (int j = 0; j < _CountV; ++j)
      if (_Results[i][j] != _Bipar) delete _Results[i][j];
    std::free(_Results[i]);
  }
  std::free(_Results);
  _Results = nullptr;
  _CountU = 0;
  _CountV = 0;
}
