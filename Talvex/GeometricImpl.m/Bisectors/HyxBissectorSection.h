#pragma once
#include "HyxMathPoint.h"
#include "HyxMathVectorialFunctionX.h"

// Base of the functions that give a ruling for each parameter, as six coordinates: those of its start and of its end.
class HyxBissectorSection : public HyxMathVectorialFunctionX {
public:
  HyxBissectorSection(HyxSoftwareConfiguration* configuration, const HyxTolerance& tolerance)
      : HyxMathVectorialFunctionX(configuration, 6, tolerance) {}

  // Both ends of a ruling, with their derivatives by t.
  struct Ruling {
    HyxMathVector GetVector() const { return end[0] - start[0]; }

    HyxMathVector start[3], end[3];
  };
  // Evaluates up to an order of 2 at most.
  virtual Ruling EvalRuling(double t, int order) = 0;

  void Eval(double t, double* f, double* df, double* d2f) final { Write(EvalRuling(t, 2), f, df, d2f); }
  void Eval(double t, double* f, double* df) final { Write(EvalRuling(t, 1), f, df); }
  void Eval(double t, double* f) final { Write(EvalRuling(t, 0), f); }
  void EvalFirstDeriv(double t, double* df) final { Write(EvalRuling(t, 1), nullptr, df); }
  void EvalSecondDeriv(double t, double* d2f) final { Write(EvalRuling(t, 2), nullptr, nullptr, d2f); }
  void EvalDeriv(double t, double* df, double* d2f) final { Write(EvalRuling(t, 2), nullptr, df, d2f); }

private:
  static void Write(const Ruling& ruling, double* f, double* df = nullptr, double* d2f = nullptr) {
    double* const outputs[] = {f, df, d2f};
    for (int order = 0; order < 3; ++order) {
      for (int i = 0; outputs[order] && i < 3; ++i) {
        outputs[order][i] = ruling.start[order][i];
        outputs[order][i + 3] = ruling.end[order][i];
      }
    }
  }
};
