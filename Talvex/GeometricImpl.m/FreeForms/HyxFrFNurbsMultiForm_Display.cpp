// The control points of a multi-form, shown in a model.
#include "HyxFrFNurbsMultiForm.h"
#include "HyxLine.h"
#include "HyxMadeObjects.h"

// Shows the control points, and on request hands them out and joins them with lines, along each
// form and across from one form to the next.
void HyxFrFNurbsMultiForm::VisuPoles(HyxGeoFactory* factory) const { HyxShowPoints(factory, _ControlPoints); }

void HyxFrFNurbsMultiForm::VisuPoles(HyxGeoFactory* factory, HyxCartesianPoint**& points, int& pointCount) const {
  HyxShowPoints(factory, _ControlPoints, points, pointCount);
}

void HyxFrFNurbsMultiForm::VisuPoles(HyxGeoFactory* factory, HyxCartesianPoint**& points, int& pointCount,
                                     HyxLine**& lines, int& lineCount) const {
  // Uses the lines and the count that the caller passes in, so both must be set beforehand. It
  // also stops a null factory before anything is shown.
  HyxTakeBack(HyxRequired(factory), lines, lineCount);
  VisuPoles(factory, points, pointCount);
  HyxMadeObjects<HyxLine> made(*factory);
  // The factory refuses a line between two points that coincide. That one is left out.
  const auto connect = [&](const HyxMathPoint& start, const HyxMathPoint& end) {
    const HyxKept<HyxError> refusal(HyxErrorRaisedBy([&] { made.Add(factory->CreateLine(start, end)); }));
  };
  const int count = PointCount();
  for (int form = 1; form <= _NumberOfForms; ++form)
    for (int i = 2; i <= count; ++i) connect(GetOneControlPoint(i, form), GetOneControlPoint(i - 1, form));
  for (int i = 1; i <= count; ++i)
    for (int form = 2; form <= _NumberOfForms; ++form)
      connect(GetOneControlPoint(i, form), GetOneControlPoint(i, form - 1));
  lineCount = made.Count();
  // The size is that of a full net. For 4 points and 3 forms it is 24 - 3 - 4 = 17: 9 lines along
  // the forms and 8 across.
  lines = made.HandOut(2 * static_cast<size_t>(count) * _NumberOfForms - _NumberOfForms - count);
}
