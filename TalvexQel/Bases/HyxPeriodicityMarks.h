#pragma once
#include "HyxQelOutput.h"
#include "HyxQelPeriodicityInfo.h"
#include "HyxStoredValues.h"
#include <array>

// Second base of the kinds that carry periodicity marks: the services find them by it. The kind calls StoreMarks and
// DumpMarks among its values.
template <int Count> struct HyxPeriodicityMarks {
  void StoreMarks(HyxStoredValues& values) {
    for (HyxQelPeriodicityInfo& mark : periodicityMarks)
      values.AreRead() ? mark.UnStream(values.GetStream()) : mark.Stream(values.GetStream());
  }
  void DumpMarks(HyxQelOutput& output) const {
    for (const HyxQelPeriodicityInfo& mark : periodicityMarks) {
      output << " Periodicity :";
      mark.Dump(output);
      output << "\n";
    }
  }

  std::array<HyxQelPeriodicityInfo, Count> periodicityMarks;
};

using HyxCurvePeriodicity = HyxPeriodicityMarks<1>;
using HyxSurfacePeriodicity = HyxPeriodicityMarks<2>;   // u, then v
