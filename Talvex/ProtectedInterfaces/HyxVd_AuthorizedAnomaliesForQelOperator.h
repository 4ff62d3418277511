#pragma once
#include "HyxQelClassPool.h"

// The parameters of an operator that make it leave anomalies on purpose. An operator fills them in
// (HyxExtGeoOperator::GetParametersForDynFilteringOfAnomalies). Only operators that
// HyxVd_CheckupTables::AuthorizedByParameter lists are asked, so not an application's own. Each parameter only counts
// when it has been activated.
class HyxVd_AuthorizedAnomaliesForQelOperator {
public:
  HyxDeclareClassPool(HyxVd_AuthorizedAnomaliesForQelOperator, 10, hyxqelPoolTEMP)

  virtual ~HyxVd_AuthorizedAnomaliesForQelOperator() = default;

  // Whether the faces or edges of the result are assembled; 0 allows confusions between them.
  void Activate_DoAssemblyParameter(unsigned char on) { _isDoAssemblyActive = on; }
  unsigned char IsDoAssemblyParameterActivated() const { return _isDoAssemblyActive; }
  void Set_DoAssemblyParameter(int value) { _doAssembly = value; }
  int GetDoAssemblyParameter() const { return _doAssembly; }

  // Whether the result is only a preview, which allows confusions.
  void Activate_PreviewParameter(unsigned char on) { _isPreviewActive = on; }
  unsigned char IsPreviewParameterActivated() const { return _isPreviewActive; }
  void Set_PreviewParameter(unsigned char value) { _preview = value; }
  unsigned char GetPreviewParameterActivated() const { return _preview; }   // in spite of its name, the parameter

  // The largest gap that is allowed.
  void Activate_ToleranceG0Parameter(unsigned char on) { _isToleranceG0Active = on; }
  unsigned char IsToleranceG0ParameterActivated() const { return _isToleranceG0Active; }
  void Set_ToleranceG0Parameter(double value) { _toleranceG0 = value; }
  double GetToleranceG0Parameter() const { return _toleranceG0; }

  // The largest angle, in radians, at an edge that counts as smooth.
  void Activate_ToleranceSmoothSharpness(unsigned char on) { _isSmoothSharpnessActive = on; }
  unsigned char IsToleranceSmoothSharpnessParameterActivated() const { return _isSmoothSharpnessActive; }
  void Set_ToleranceSmoothSharpness(double value) { _smoothSharpness = value; }
  double GetToleranceSmoothSharpness() const { return _smoothSharpness; }

private:
  bool _isDoAssemblyActive = false, _isPreviewActive = false, _isToleranceG0Active = false;
  bool _isSmoothSharpnessActive = false;
  int _doAssembly = 0;
  unsigned char _preview = 0;
  double _toleranceG0 = 0, _smoothSharpness = 0;
};
