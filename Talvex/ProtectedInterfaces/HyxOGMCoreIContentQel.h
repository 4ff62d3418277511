#pragma once
#include "HyxOGMCoreSet.h"

class HyxQelObject;
class HyxRootContainerQel;

// Tells those who save a document which objects of a factory must be kept, and what these depend on. Each container of
// a factory has one: HyxQuery<HyxOGMCoreIContent>(factory) answers it. An objective may be null, and then asks for
// nothing. A factory that is closed is fatal.
class HyxOGMCoreIContentQel final : public HyxOGMCoreIContent {
  HyxDeclareExtension(HyxOGMCoreIContentQel, HyxOGMCoreIContent, "HyxRootContainerQel")
  // The library calls this once, at its start-up.
  static void RegisterInterface();

  explicit HyxOGMCoreIContentQel(HyxBaseUnknown* container) { Tie(container); }

  // The stamp grows whenever an object becomes or stops being persistent.
  HRESULT GetMainstreamChangeSetStamp(unsigned& stamp) override;

  // Makes a set of the federators: all objects that no other refers to, the datums, which it creates if need be, and
  // the implicit container. With AddDependencies it also has all that they depend on. The caller must release the set,
  // also when it is there after an error.
  //
  // For a factory that belongs to a part document, the library of those documents answers (HyxQelExtensionsForPart).
  // `start` is only passed on to it.
  HRESULT GetFederators(HyxOGMCoreSet*& federators, HyxOGMCoreObjective*, HyxOGMCoreSet* start) override;

  // Makes an atom that stands for a HyxQelObject, whatever the kind, and is ToCreate, whatever `toDo`. Null is fatal.
  HyxOGMCoreAtom* CreateAtom(int kind, void* object, int toDo) override;

  // Adds all objects of the factory that those of the set depend on. With AttachData, each atom that is not ToDelete
  // gets the data of its object anew. An object that can't be saved yet raises
  // HyxTalvexInternalError::UnavailableMethod then. With ComputeLeastStreamVersion, the objective's version is raised
  // to the least one that all objects allow.
  HRESULT Expand(HyxOGMCoreSet*, HyxOGMCoreObjective*) override;

  // Appends a table of the atoms to the text, with a line for each.
  HRESULT Report(HyxOGMCoreSet*, HyxUnicodeString& text, HyxOGMCoreObjective*) override;

  // Answers the object that an atom stands for, and null for a null atom.
  static HyxQelObject* GetQelObject(const HyxOGMCoreAtom*);
  // Does what Expand does without an objective.
  static HRESULT ExpandWithDependancies(HyxOGMCoreIContentQel&, HyxOGMCoreSet&);

private:
  HyxRootContainerQel& Container() const;
};

// Answers the container's HyxOGMCoreIContent interface, which the first call makes.
extern "C" HyxBaseUnknown* CreateTIEHyxOGMCoreIContentHyxOGMCoreIContentQel(HyxBaseUnknown* container);
