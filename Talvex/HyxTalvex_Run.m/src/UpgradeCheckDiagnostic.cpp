/*
 * Keeps the worse of two check diagnostics in the first one, once both are known to lie between
 * CheckOK and CheckError.
 */
#include "HyxError.h"
#include "HyxQelOperator.h"

namespace {

void RequireDiagnostic(HyxQelOperator::HyxCheckDiagnostic diagnostic) {
  if (diagnostic >= HyxQelOperator::CheckOK && diagnostic <= HyxQelOperator::CheckError) return;
  HyxFatalError::Stop("AssertionFailed:iDiagnostic == HyxQelOperator::CheckOK || "
                      "iDiagnostic == HyxQelOperator::CheckWarning || iDiagnostic == HyxQelOperator::CheckError",
                      "Talvex/HyxTalvex_Run.m/src/UpgradeCheckDiagnostic", 8);
}

}

void UpgradeCheckDiagnostic(HyxQelOperator::HyxCheckDiagnostic& current, HyxQelOperator::HyxCheckDiagnostic upgrade) {
  RequireDiagnostic(current);
  RequireDiagnostic(upgrade);
  // Larger values are worse, so a CheckError stays when a CheckOK follows it.
  if (upgrade > current) current = upgrade;
}
