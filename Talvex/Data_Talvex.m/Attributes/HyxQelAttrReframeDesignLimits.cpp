/*
 * Attaches a block of memory to an object and chains such links, so that a whole chain can be
 * deleted at once. CreateReframeLink replaces the link of the object, and FlushReframeLinks walks
 * a chain backwards and deletes it. An anchor holds one link and flushes the rest when it is the
 * last holder.
 */
#include "HyxQelAttrReframeDesignLimits.h"
#include "HyxError.h"
#include "HyxQelObject.h"
#include <cstdlib>

HyxDefineAttribute(HyxQelAttrReframeDesignLimits, HyxQelAttribute, "NoAppDef", 1)

HyxQelAttrReframeDesignLimits::~HyxQelAttrReframeDesignLimits() { std::free(_association); }

// The link takes over `association` and ends it with free, so the block must come from malloc.
// Without an object, the new link has no owner to release it.
HyxQelAttrReframeDesignLimits* HyxQelAttrReframeDesignLimits::CreateReframeLink(HyxQelObject* object, void* association,
                                                                                HyxQelAttrReframeDesignLimits* link) {
  auto* const created = new HyxQelAttrReframeDesignLimits(object, association);
  created->InsertInChain(link);   // comes first, for `link` may be the object's own, which is deleted next
  if (object) {
    DeleteReframeLink(object);
    object->PutAttribute(created);
  }
  return created;
}

HyxQelAttrReframeDesignLimits* HyxQelAttrReframeDesignLimits::GetReframeLink(HyxQelObject* object) {
  return object ? static_cast<HyxQelAttrReframeDesignLimits*>(object->GetAttribute(GetId())) : nullptr;
}

// The block still belongs to the link and goes with it.
void* HyxQelAttrReframeDesignLimits::ReadReframeAssoc(HyxQelObject* object) {
  const auto* const link = GetReframeLink(object);
  return link ? link->_association : nullptr;
}

void HyxQelAttrReframeDesignLimits::DeleteReframeLink(HyxQelAttrReframeDesignLimits* link) {
  if (!link) return;
  // An owner must let go of its attribute itself. Without one, a single reference is dropped, and
  // a link that nobody holds is deleted directly.
  if (link->_owner) link->_owner->ReleaseAttribute(link);
  else if (link->GetNbAttrRef()) link->ReleaseAttrRef();
  else delete link;
}

void HyxQelAttrReframeDesignLimits::DeleteReframeLink(HyxQelObject* object) {
  if (auto* const link = GetReframeLink(object)) object->ReleaseAttribute(link);
}

void HyxQelAttrReframeDesignLimits::DeleteReframeLink(HyxIQelObject* object) {
  if (object) DeleteReframeLink(static_cast<HyxQelObject*>(object->GetImplementQel(HyxGeometryType)));
}

void HyxQelAttrReframeDesignLimits::FlushReframeLinks(HyxQelAttrReframeDesignLimits* first) {
  for (auto* link = first; link;) {
    // Read first, since the link may be gone after the deletion.
    auto* const previous = link->GetPrevReframeLink();
    link->RemoveFromChain();   // also when another holder keeps it alive
    DeleteReframeLink(link);
    link = previous;
  }
}

HyxReframeAnchor::~HyxReframeAnchor() {
  if (!_link) return;
  // A count of 1 means that just this anchor is left, so the others are looked up before the link
  // leaves the chain.
  if (_link->GetNbAttrRef() == 1) {
    HyxQelAttrReframeDesignLimits* const others = _link->GetPrevReframeLink();
    _link->RemoveFromChain();
    HyxIgnoringErrors([&] { HyxQelAttrReframeDesignLimits::FlushReframeLinks(others); });
  }
  _link->ReleaseAttrRef();
}
