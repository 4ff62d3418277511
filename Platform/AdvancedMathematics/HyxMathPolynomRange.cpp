#include "HyxMathPolynomRange.h"
#include "HyxMathScratch.h"

namespace {
// Bernstein coefficients b over an interval of the polynomial with the coefficients a[0], a[stride], a[2 * stride] ...:
// Horner's scheme on polynomials in Bernstein form. Its terms never exceed |a_k| max(|low|, |high|)^k, so it is as
// exact as an evaluation at the farther end.
void ToBernstein(int degree, const double* a, int stride, const HyxMathInterval& x, double* b) {
  const double low = x.GetLow(), high = x.GetHigh();
  b[0] = a[degree * stride];
  for (int m = 1; m <= degree; ++m) {
    const double constant = a[(degree - m) * stride];
    const double lowPart = low / m, highPart = high / m;
    b[m] = high * b[m - 1] + constant;
    for (int i = m - 1; i > 0; --i) b[i] = (m - i) * lowPart * b[i] + i * highPart * b[i - 1] + constant;
    b[0] = low * b[0] + constant;
  }
}

double Farther(const HyxMathInterval& x) { return std::max(std::abs(x.GetLow()), std::abs(x.GetHigh())); }
}

HyxMathInterval HyxMathPolynomRange(const double* c, int du, int dv, int i, int j, const HyxMathInterval& u,
                                    const HyxMathInterval& v, double factor, const double* d) {
  const int rows = du - i + 1, columns = dv - j + 1;
  if (rows < 1 || columns < 1) return {};

  HyxMathScratch scratch(static_cast<size_t>(rows) * columns + columns + rows);
  double* const alongV = scratch;
  double* const row = alongV + static_cast<size_t>(rows) * columns;
  double* const column = row + columns;
  double magnitude = 0;   // sum of |coefficient| |u|^a |v|^b at the farther ends
  for (int a = rows - 1; a >= 0; --a) {
    const size_t source = static_cast<size_t>(a + i) * (dv + 1) + j;
    double rowMagnitude = 0;
    for (int b = columns - 1; b >= 0; --b) {
      const double derived = HyxMathFallingFactorial(a + i, i) * HyxMathFallingFactorial(b + j, j);
      const double ofC = derived * c[source + b];
      const double ofD = d ? derived * factor * d[source + b] : 0;
      row[b] = ofC - ofD;
      rowMagnitude = rowMagnitude * Farther(v) + std::abs(ofC) + std::abs(ofD);
    }
    magnitude = magnitude * Farther(u) + rowMagnitude;
    ToBernstein(columns - 1, row, 1, v, alongV + static_cast<size_t>(a) * columns);
  }

  double low = HyxdoubleMax, high = -HyxdoubleMax;
  for (int b = 0; b < columns; ++b) {
    ToBernstein(rows - 1, alongV + b, columns, u, column);
    const auto [least, largest] = std::minmax_element(column, column + rows);
    low = std::min(low, *least);
    high = std::max(high, *largest);
  }
  const double error = (rows + columns - 1) * magnitude * std::numeric_limits<double>::epsilon();
  if (!(error < HyxdoubleMax)) return {-HyxdoubleMax, HyxdoubleMax};   // overflow
  return {low - error, high + error};
}
