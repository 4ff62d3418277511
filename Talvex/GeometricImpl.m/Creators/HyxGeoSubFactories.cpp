/*
 * Reaches the polyhedral and implicit sub-factories of a geometry factory, and the stream managers
 * of polyhedral objects. The creation functions look up their creators by name in other libraries
 * and give null where an entry is not found. The Get methods ask a factory and pass on whether it
 * may create the sub-factory, while the Retrieve methods look for an existing one, first in the
 * container and then in its explicit factory.
 */
#include "HyxGeoSubFactories.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGetFunctionAddress.h"

namespace {

constexpr char polyhedra[] = "HyxGMPolyObjects", scalarFields[] = "Korvath";   // the libraries

// The cast checks nothing: Made and the argument types must match the signature of the entry
// exactly, references included.
template <class Made, class... Givens> Made* Create(const char* library, const char* entry, Givens&... givens) {
  const auto create = reinterpret_cast<Made* (*)(Givens & ...)>(HyxGetFunctionAddress(library, entry));
  return create ? create(givens...) : nullptr;
}

// The question by which a factory is asked for a sub-factory.
template <class SubFactory> using Question = SubFactory* (HyxGeoFactoryProtected::*)(bool create);

template <class SubFactory> SubFactory* Ask(HyxGeoFactory* factory, Question<SubFactory> question, bool create) {
  return factory ? (HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory)->*question)(create) : nullptr;
}

template <class SubFactory>
SubFactory* Retrieve(HyxIQelContainer* container, Question<SubFactory> question, bool* fromExplicit) {
  bool unused;
  bool& isExplicit = fromExplicit ? *fromExplicit : unused;
  isExplicit = false;
  if (!container || !container->IsATypeOf(HyxGeoFactoryType)) return nullptr;

  auto* const factory = static_cast<HyxGeoFactory*>(container);
  HyxGeoFactory* const explicitFactory = container->GetGeoFactory();
  // For a container that is itself the explicit factory the flag is true even if null is returned,
  // so callers must test the pointer too. Another container gets true only when the explicit
  // factory supplied the answer.
  isExplicit = factory == explicitFactory;
  SubFactory* const own = Ask(factory, question, /*create*/ false);
  // If the container is the explicit factory, it has just been asked, and the second question
  // would be the same one.
  if (own || isExplicit) return own;
  SubFactory* const found = Ask(explicitFactory, question, /*create*/ false);
  isExplicit = found != nullptr;
  return found;
}

}

HyxGeoPolyFactory* HyxGeoPolyFactory::GetPolyFactory(HyxGeoFactory* factory, bool create) {
  return Ask(factory, &HyxGeoFactoryProtected::GetGeoPolyFactory, create);
}

HyxGeoPolyFactory* HyxGeoPolyFactory::RetrieveGeoPolyFactoryFromContainer(HyxIQelContainer* container,
                                                                          bool* fromExplicit) {
  return Retrieve(container, &HyxGeoFactoryProtected::GetGeoPolyFactory, fromExplicit);
}

HyxGeoImplicitFactory* HyxGeoImplicitFactory::GetImplicitFactory(HyxGeoFactory* factory, bool create) {
  return Ask(factory, &HyxGeoFactoryProtected::GetGeoImplicitFactory, create);
}

HyxGeoImplicitFactory* HyxGeoImplicitFactory::RetrieveGeoImplicitFactoryFromContainer(HyxIQelContainer* container,
                                                                                      bool* fromExplicit) {
  return Retrieve(container, &HyxGeoFactoryProtected::GetGeoImplicitFactory, fromExplicit);
}

HyxGeoPolyFactory* HyxCreateGeoPolyFactory(HyxGeoFactoryProtected& factory, HyxQelContainer& container) {
  return Create<HyxGeoPolyFactory>(polyhedra, "HyxCreateGeoPolyFactoryBridge", factory, container);
}

HyxGeoImplicitFactory* HyxCreateGeoImplicitFactory(HyxGeoFactoryProtected& factory, HyxQelContainer& container) {
  return Create<HyxGeoImplicitFactory>(scalarFields, "HyxCreateGeoImplicitFactoryBridge", factory, container);
}

HyxGeoPolyObjectsStreamManager* HyxCreateGeoPolyObjectsStreamManager(HyxQelStream& stream) {
  return Create<HyxGeoPolyObjectsStreamManager>(polyhedra, "HyxCreateGeoPolyStreamManagerBridge", stream);
}

HyxGeoPolyObjectsUnstreamManager* HyxCreateGeoPolyObjectsUnstreamManager(HyxQelStream& stream) {
  return Create<HyxGeoPolyObjectsUnstreamManager>(polyhedra, "HyxCreateGeoPolyUnstreamManagerBridge", stream);
}
