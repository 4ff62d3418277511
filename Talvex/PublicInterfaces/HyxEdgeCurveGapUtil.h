#pragma once

class HyxEdgeCurve;
class HyxListPtrHyxCurve;
class HyxMapX;
class HyxSetOfPointsMapX;
class HyxTrivialMapX;

// Measures how far the curves of an edge curve lie apart: the largest distance between corresponding points, at
// samples. Along mappings, each arc of the curves has some. Nothing is raised for missing input: it gives 0.
//
// A curve that is itself an edge curve adds its own gap: with `recursive` a newly measured one, without it the recorded
// one.
class HyxEdgeCurveGapUtil {
public:
  // Follows the mappings of the edge curve. With more than one, the answer is twice the largest gap: two curves may lie
  // on opposite sides of the reference curve.
  static double ComputeMaxGap(const HyxEdgeCurve*, bool recursive);
  // The gap of one mapping. Projection mappings give 0. The edge curve makes no difference, and may be null.
  static double ComputeMaxGap(const HyxMapX*, const HyxEdgeCurve*, bool recursive);
  static double ComputeMaxGap(const HyxSetOfPointsMapX*, const HyxEdgeCurve*, bool recursive);
  static double ComputeMaxGap(const HyxTrivialMapX*, const HyxEdgeCurve*, bool recursive);

  // The largest distance between any two of the curves that are no edge curves themselves, those of nested ones too.
  static double ComputeMaxGap2(const HyxEdgeCurve*);
  // The same, between any two of the given curves.
  static double ComputeMaxGapBasic(const HyxEdgeCurve*, const HyxListPtrHyxCurve&);
  // Appends those curves, each once. Always answers 0.
  static int GetCompCurves(const HyxEdgeCurve*, HyxListPtrHyxCurve&);
};
