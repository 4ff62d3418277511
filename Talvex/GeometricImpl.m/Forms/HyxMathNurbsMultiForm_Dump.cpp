/*
 * Writes a multi-form to an output as text: a banner, the counts, each control polygon and at last
 * the knot vector. The heading of the points has to come before the polygons because it yields the
 * scale, which divides their coordinates and is passed on with the knots. Nothing is written for a
 * null pointer.
 */
#include "HyxMathNurbsMultiForm.h"
#include "HyxNurbsDump.h"

namespace {

void DumpPolygon(HyxQelOutput& out, const HyxMathNurbsMultiForm& forms, int form, double scale) {
  const auto wide = [&](int width, auto value, const char* after) {
    out.SetFormat(width);
    out << value << after;
  };
  out << "****>Num Form : " << form << "\n";
  for (int i = 1; i <= forms.GetNumberOfCPsByForm(); ++i) {
    const HyxMathPoint point = forms.GetOneControlPoint(i, form);
    out << "NumPole :";
    wide(3, i, "+++> x,y,z,w =  ");
    // z is printed for two-dimensional forms too. The weight below is written undivided, and as 1
    // if the forms aren't rational.
    for (const double coordinate : {point.x, point.y, point.z}) wide(10, coordinate / scale, "|");
    wide(10, forms.IsRational() ? forms.GetOneWeight(i, form) : 1, "\n");
  }
}

}

void HyxMathNurbsMultiForm::Dump() const { HyxMathNurbsMultiFormDump(this, HyxQelOutput::GetOut()); }

void HyxMathNurbsMultiFormDump(const HyxMathNurbsMultiForm* forms, HyxQelOutput& out) {
  if (!forms) return;
  const HyxKnotVector& knots = HyxRequired(forms->GetKnotVector());
  const HyxTolerance* tolerance;
  forms->GetTolerance(tolerance);

  HyxDumpNurbsBanner(out, "HyxMathNurbsMultiForm", forms, forms->IsRational());
  out << "===>Dimension                  :  " << forms->GetDimension() << "\n";
  out << "===>Degre                      :  " << knots.GetDegree() << "\n";
  out << "===>NumberOfForms              :  " << forms->GetNumberOfForms() << "\n";
  out << "===>Nombre de poles par forme  :  " << forms->GetNumberOfCPsByForm() << "\n";
  const double scale = HyxDumpNurbsPointsHeading(out, tolerance);
  for (int form = 1; form <= forms->GetNumberOfForms(); ++form) DumpPolygon(out, *forms, form, scale);
  HyxDumpNurbsKnots(out, "", &knots, scale);
}
