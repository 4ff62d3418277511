#pragma once
#include "HyxInputChecks.h"
#include <algorithm>
#include <cstdint>

// How many geometries are evaluated for one point of a geometry, itself included. Each ruled surface between two curves
// on the ruled surface below it doubles the number.
//
// An offset needs derivatives of normals. The third ones come from differences: from five more evaluations, inside
// which there may be others with five more each, but no third ones (HyxSurfaceShape::AddThirdDerivatives). So it is
// also counted how much is evaluated inside one difference, and inside two.
//
// Each geometry keeps its counts, so they are packed into 8 bytes. They end at `most`.
struct HyxEvaluations {
  // What takes more is refused when it is made, changed or loaded. The stack has room for mostNested geometries that
  // call each other, one inside the other. A point that takes `most` evaluations takes some milliseconds.
  static constexpr int mostNested = 2000;
  static constexpr int most = 100000;

  std::uint64_t nested : 11 = 0;   // how many call each other, without the first one
  std::uint64_t all : 17 = 1;
  std::uint64_t inDifference : 17 = 1;
  std::uint64_t inTwoDifferences : 17 = 1;

  bool operator==(const HyxEvaluations&) const = default;

  // The counts of a geometry that calls this one, `times` times for each of its points.
  HyxEvaluations OneAbove(int times = 1) const {
    return Of(nested + 1, 1 + times * all, 1 + times * inDifference, 1 + times * inTwoDifferences);
  }
  // The counts when the third derivatives of the normals are needed too.
  HyxEvaluations WithNormals() const { return WithDifferences(inDifference, inTwoDifferences); }
  // The same, given what each further evaluation takes: inside one difference, and inside two.
  HyxEvaluations WithDifferences(std::uint64_t insideOne, std::uint64_t insideTwo) const {
    constexpr int count = 5;
    return Of(nested, all + count * insideOne, inDifference + count * insideTwo, inTwoDifferences);
  }
  // The counts of a geometry that calls one of two supports, given its counts over each of them.
  HyxEvaluations Or(const HyxEvaluations& other) const {
    return Of(std::max(nested, other.nested), std::max(all, other.all), std::max(inDifference, other.inDifference),
              std::max(inTwoDifferences, other.inTwoDifferences));
  }
  // The same for a geometry that calls both. It counts itself once.
  HyxEvaluations And(const HyxEvaluations& other) const {
    return Of(std::max(nested, other.nested), all + other.all - 1, inDifference + other.inDifference - 1,
              inTwoDifferences + other.inTwoDifferences - 1);
  }

  void Check() const {
    HyxCheckBetween("Nesting of geometries", static_cast<int>(nested), 0, mostNested);
    HyxCheckBetween("Evaluations for one point", static_cast<int>(all), 1, most - 1);
  }

private:
  static HyxEvaluations Of(std::uint64_t nested, std::uint64_t all, std::uint64_t inDifference,
                           std::uint64_t inTwoDifferences) {
    const auto counted = [](std::uint64_t count) { return std::min<std::uint64_t>(count, most); };
    HyxEvaluations evaluations;
    evaluations.nested = std::min<std::uint64_t>(nested, mostNested + 1);
    evaluations.all = counted(all);
    evaluations.inDifference = counted(inDifference);
    evaluations.inTwoDifferences = counted(inTwoDifferences);
    return evaluations;
  }
};
