/*
 * Hands the anomalies of an object that hasn't been checked yet to a checkup, and passes defects
 * and gaps on to it under a family and a name.
 */
#include "HyxConcreteQel.h"
#include "HyxVd_CHECKUP.h"

void HyxConcreteQel::CheckUp(HyxVd_CHECKUP* checkup) {
  if (!HasBeenCheckup()) ReportAnomalies(*checkup);
}

void HyxConcreteQel::ReportDefect(HyxVd_CHECKUP& checkup, const char* family, const char* name) const {
  checkup.Offense(HyxQelCheck::Geometry, const_cast<HyxConcreteQel*>(this), family, name);
}

void HyxConcreteQel::ReportGap(HyxVd_CHECKUP& checkup, const char* family, const char* name, double gap) const {
  // A gap of exactly the resolution is accepted.
  if (gap <= GetResolution()) return;
  const HyxUnicodeString text = HyxUnicodeString::Format("%g", gap);
  checkup.PotDeVin(HyxQelCheck::Geometry, const_cast<HyxConcreteQel*>(this), family, name, 0, nullptr, 0, nullptr, 1,
                   &text);
}
