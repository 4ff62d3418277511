/*
 * Makes new images for objects defined on others that get replaced, by way of the add and run
 * steps of the transformation manager and a strategy of its own. A run first analyses the links:
 * the strategy loosens those that need not follow, then FindShared marks what can stay. MakeImage
 * goes by these marks and shares, moves in place or copies. The reports read the finished pairs
 * from the same association map, so they belong after a run.
 */
#include "HyxSimplifyManager.h"
#include "HyxQelJournalList.h"
#include "HyxQelVersionLevel.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTransfoSimplify.h"

HyxSimplifyManager::HyxSimplifyManager(HyxSoftwareConfiguration* configuration)
    : HyxTransfoManager(HyxMathTransformation(), /*target=*/nullptr, SingleDuplicate, configuration) {
  SetNoCheckInAdd();
}

void HyxSimplifyManager::CreateTransformation() {
  // The constructor names no target, so the container of the first object in the map supplies the
  // factory. That is why this can't happen before something has been added.
  DefineFactory(_map->GetGeo(0)->GetContainer(1, HyxQelImplicit));
  SetStrategy(std::make_unique<HyxTransfoSimplify>(*this));
}

void HyxSimplifyManager::AddInternalForObjectNotInEntry(HyxIQelObject* given) {
  HyxIQelObject* const object = CheckedInput(given, "HyxTransfoManager::Add");
  // An object that is already in the map keeps its association. A new one is entered as linked,
  // because FindShared would treat an explicit one as moved and never share it.
  if (!_map->Locate(object)) Enter(object, Associate(object, /*isLinked=*/true));
}

// Those that were added without being inputs wait too, unless they have been removed since.
bool HyxSimplifyManager::IsWaiting(const HyxAssociation& association) const {
  const bool isInput = association.GetInputType() == HyxAssociation::Explicit;
  return !association.GetOut() && (isInput || !association.GetIn()->IsNull());
}

void HyxSimplifyManager::WriteReport(HyxQelJournalList*& faces, HyxQelJournal::Type type, unsigned char) {
  WriteReportForFacesAndEdges(faces, nullptr, type, type);
}

void HyxSimplifyManager::WriteReportForFacesAndEdges(HyxQelJournalList* faces, HyxQelJournalList* edges,
                                                     HyxQelJournal::Type ofFaces, HyxQelJournal::Type ofEdges) {
  WriteReportForFacesEdgesAndVertices(faces, edges, nullptr, ofFaces, ofEdges, ofEdges);
}

void HyxSimplifyManager::WriteReportForFacesEdgesAndVertices(HyxQelJournalList* faces, HyxQelJournalList* edges,
                                                             HyxQelJournalList* vertices, HyxQelJournal::Type ofFaces,
                                                             HyxQelJournal::Type ofEdges,
                                                             HyxQelJournal::Type ofVertices) {
  const struct {
    unsigned cell;
    HyxQelJournalList* journal;
    HyxQelJournal::Type type;
  } rows[] = {{HyxFaceType, faces, ofFaces}, {HyxEdgeType, edges, ofEdges}, {HyxVertexType, vertices, ofVertices}};
  for (int i = 0; i < _map->Size(); ++i) {
    const HyxAssociation& association = *_map->GetAssoc(i);
    // Objects without an image, and those that stay as their own image, have no change to report.
    if (!association.GetOut() || association.GetOut() == association.GetIn()) continue;
    for (const auto& [cell, journal, type] : rows)
      if (journal && association.GetIn()->IsATypeOf(cell))
        Report(*journal, type, association.GetIn(), association.GetOut(), nullptr);
  }
}

void HyxTransfoSimplify::Analyse(HyxLinkGraph& graph) {
  // From this level on, a surface may stay over a curve that gets a new image: FindShared passes
  // over loose links when it asks whether an object stands on something moved.
  const bool sharesSurfacesOverCurves =
      GetQelLevel(_manager.GetSoftwareConfiguration(), "") >= HyxQelVersionLevel_Simplify_BreakSurfaceToCurveDependancy;
  std::vector<char> isUsed(graph.Size(), false);
  for (const int i : graph.SupportsFirst()) {
    const HyxAssociation& association = graph.AssociationOf(i);
    const HyxIQelObject& object = *association.GetIn();
    const bool isInput = association.GetInputType() == HyxAssociation::Explicit;
    const bool keepsLinks = IsTopology(object) ? object.IsModifiable() != 0 : isInput;
    for (HyxLinkGraph::Link& link : graph.LinksOf(i)) {
      isUsed[link.target] = true;
      if (keepsLinks) link.mustFollow = false;
      link.isLoose = sharesSurfacesOverCurves && object.IsATypeOf(HyxSurfaceType) &&
                     graph.AssociationOf(link.target).GetIn()->IsATypeOf(HyxCurveType);
    }
  }
  FindShared(graph, std::vector<char>(graph.Size(), true));
  // What was only added so that it may be shared, and then isn't used, gets an image all the same.
  for (const int i : graph.SupportsFirst())
    if (!isUsed[i]) graph.AssociationOf(i).SetInvariance(HyxAssociation::No);
}

void HyxTransfoSimplify::MakeImage(HyxAssociation& association) {
  // Inputs never pass IsShared, which asks for a linked object, so they are moved or copied.
  const HyxIQelObject& object = *association.GetIn();
  if (IsShared(association)) Share(association);
  else if (IsTopology(object) && object.IsModifiable()) MoveInPlace(association);
  else CopyAndMove(association);
}
