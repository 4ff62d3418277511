/*
 * Keeps a table of control points and weights with one row per control point and one column per
 * form, stored row after row. Callers may pass and fetch the values in that layout or form after
 * form, and Position translates between the two. The capacity is fixed at construction, and rows
 * can be set or inserted only within it.
 */
#include "HyxMathTabOfForm.h"
#include "HyxQelnull.h"

HyxMathTabOfForm::HyxMathTabOfForm(int rowCapacity, int formCount, unsigned char isRational)
    : _NumberOfForms(formCount), _RowCapacity(rowCapacity), _IsRational(isRational) {
  if (rowCapacity < 0 || formCount < 1) HyxQelnull();
  _Points.reserve(static_cast<size_t>(rowCapacity) * formCount);   // so that no later step can fail
  _Weights.reserve(_Points.capacity());
}

int HyxMathTabOfForm::SetControlPointsAndWeights(int layout, const HyxMathPoint* points, const double* weights,
                                                 int rowCount) {
  const bool copies = layout == RowAfterRow || layout == FormAfterForm;
  if (rowCount < 0 || rowCount > _RowCapacity || (copies && (!points || (_IsRational && !weights)))) HyxQelnull();
  _Points.resize(static_cast<size_t>(rowCount) * _NumberOfForms);
  _Weights.resize(_Points.size(), 1);
  // With any other layout only the size is set, and the caller's arrays are not read.
  if (!copies) return 0;
  for (size_t i = 0; i < _Points.size(); ++i) {
    _Points[i] = points[Position(layout, i)];
    if (_IsRational) _Weights[i] = weights[Position(layout, i)];
  }
  return 0;
}

void HyxMathTabOfForm::GetControlPoints(int layout, HyxMathPoint* points) const {
  if (layout != RowAfterRow && layout != FormAfterForm) return;
  for (size_t i = 0; i < _Points.size(); ++i) points[Position(layout, i)] = _Points[i];
}

void HyxMathTabOfForm::GetWeights(int layout, double* weights) const {
  for (size_t i = 0; i < _Weights.size(); ++i) weights[Position(layout, i)] = _Weights[i];
}

void HyxMathTabOfForm::InsertRows(int row, int count) {
  // The count is compared with the room that is left, because adding it to the number of rows
  // could overflow.
  if (row < 0 || row > GetNumberOfRows() || count < 0 || count > _RowCapacity - GetNumberOfRows()) HyxQelnull();
  const size_t formCount = _NumberOfForms;
  _Points.insert(_Points.begin() + row * formCount, count * formCount, HyxMathO);
  _Weights.insert(_Weights.begin() + row * formCount, count * formCount, 1);
}

size_t HyxMathTabOfForm::Position(int layout, size_t stored) const {
  // With 2 forms and 3 rows, the stored index 3 is form 1 of row 1, counted from 0. Form after
  // form it lies at 1 * 3 + 1 = 4.
  return layout == RowAfterRow ? stored : stored % _NumberOfForms * GetNumberOfRows() + stored / _NumberOfForms;
}
