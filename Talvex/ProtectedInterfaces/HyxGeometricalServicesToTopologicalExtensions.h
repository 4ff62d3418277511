#pragma once
#include "HyxQelJournal.h"

class HyxExtCloneManager;
class HyxListPtrHyxExtClonableAttributes;
class HyxQelJournalList;

// The services of the topology library for geometric operators. That library derives a class from this one. What it
// doesn't override does nothing.
class HyxGeometricalServicesToTopologicalExtensions {
public:
  virtual ~HyxGeometricalServicesToTopologicalExtensions() = default;

  // Puts the attributes that a run has noted on the copies (HyxExtCloneManager::GetClonableAttributes).
  virtual void CloneAttributes(HyxExtCloneManager&) {}
  // Reports the imprints among these attributes to the journal.
  virtual void WriteImprintReport(const HyxListPtrHyxExtClonableAttributes&, HyxQelJournalList*&, HyxQelJournal::Type,
                                  unsigned char /*withInfo*/) {}

  // Answers null without the topology library, which only the first call looks for.
  static HyxGeometricalServicesToTopologicalExtensions* GetServices();
  // Answers 1 unless the debug setting HyxQelReplayNoJournaling is on.
  static unsigned char HyxQelReplayWithJournaling();
};
