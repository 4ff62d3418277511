#pragma once
#include "HyxTransfoManager.h"

// Puts simpler objects in the place of others, for operators that simplify a model:
//
//   HyxSimplifyManager manager(configuration);
//   manager.Add(surface, simplerSurface);
//   manager.Add(face);
//   manager.Run();
//
// Nothing is moved. What is defined on a replaced object gets an image that is defined on the new one. A topological
// object that can be modified changes in place, and any other one is copied. Everything else is shared. The given
// images are not compared with their inputs.
//
// The manager works in the factory of its first input. What it makes there is implicit, also when ReadImage has
// answered it. To keep such an image although nothing else uses it, call its SetExplicit.
class HyxSimplifyManager : public HyxTransfoManager {
public:
  explicit HyxSimplifyManager(HyxSoftwareConfiguration* = nullptr);

  // Adds an object that the run may share, unlike an input of the user's. One that is null or no geometry raises.
  void AddInternalForObjectNotInEntry(HyxIQelObject*);

  // These report each cell that has been replaced by another object, without an information. Nothing is reported to a
  // null list.
  void WriteReport(HyxQelJournalList*& faces, HyxQelJournal::Type, unsigned char withInfo) override;
  void WriteReportForFacesAndEdges(HyxQelJournalList* faces, HyxQelJournalList* edges, HyxQelJournal::Type ofFaces,
                                   HyxQelJournal::Type ofEdges);
  void WriteReportForFacesEdgesAndVertices(HyxQelJournalList* faces, HyxQelJournalList* edges,
                                           HyxQelJournalList* vertices, HyxQelJournal::Type ofFaces,
                                           HyxQelJournal::Type ofEdges, HyxQelJournal::Type ofVertices);
  using HyxTransfoManager::WriteReport;

protected:
  void CreateTransformation() override;
  bool IsWaiting(const HyxAssociation&) const override;
};
