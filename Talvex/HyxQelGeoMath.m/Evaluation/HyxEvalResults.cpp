/*
 * Holds the values of curve and surface evaluations, with one array for each result that the
 * command orders. The command must be set before local values are copied in or out, because
 * ForEachOrdered visits just the ordered arrays.
 */
#include "HyxCrvEvalResult.h"
#include "HyxSurEvalResult.h"
#include "HyxTalvexError.h"

// Callers catch it as an input error with a key of the internal ones.
void HyxRaiseNotOrdered(const char* operation, const char* className) {
  HyxTalvexInputError::Raise({HyxTalvexInternalError::UnavailableResult, "GeoObInNotOrdered"}, operation, className);
}

// The known number of points goes along, so the count and the command can be set in either order.
void HyxCrvEvalResult::SetCommand(const HyxCrvEvalCommand& command) { _values.SetCommand(command, _numberOfPoints); }

void HyxCrvEvalResult::SetNumberOfPoints(int count) {
  _values.ForEachOrdered([&](int, auto& set) { set.SetNumberOfElements(count); });
  _numberOfPoints = count;
}

void HyxCrvEvalResult::Compress() { _values.Compress(); }

void HyxSurEvalResult::SetCommand(const HyxSurEvalCommand& command) { _values.SetCommand(command); }

void HyxSurEvalResult::SetNumberOfPoints(int nu, int nv) {
  // Sizes the grids ordered at this moment, so the command has to be set first.
  _values.ForEachOrdered([&](int, auto& grid) { grid.SetNumberOfElements(nu, nv); });
}

void HyxSurEvalResult::Compress() { _values.Compress(); }

void HyxSurEvalResult::GetLocalResult(int i, int j, HyxSurEvalLocal& local) const {
  // Gives local the same command before its values are set, so both agree on what is ordered.
  local.SetCommand(_values.GetCommand());
  _values.ForEachOrdered([&](int index, const auto& grid) {
    const auto [x, y, z] = grid.GetPoint(i, j);
    // The temporary array lasts only until the end of this call.
    local.SetValue(index, std::data({x, y, z}));
  });
}

// The command of this result decides what is read, so local must hold at least those values.
void HyxSurEvalResult::SetLocalResult(int i, int j, const HyxSurEvalLocal& local) {
  _values.ForEachOrdered([&](int index, auto& grid) {
    const double* const value = local.GetValue(index);
    grid.SetPoint(i, j, {value[0], value[1], value[2]});
  });
}
