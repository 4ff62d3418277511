/*
 * Keeps attributes and data items in memory, and loads an item's bytes again through a loader from
 * another library. An item makes its loader at the first load, from the kind in its name, and
 * keeps it for later loads and queries. It passes its set and attribute on as uncounted pointers,
 * so somebody else must keep both alive.
 */
#include "HyxechSet.h"
#include "HyxGetFunctionAddress.h"
#include "HyxMathStream.h"
#include "HyxMathStreamImpl.h"
#include <algorithm>
#include <string>
#include <utility>

namespace {
// The loader for the kind that the name ends with; null when there is none. A name may come from somebody else's file,
// so only the three known kinds are looked up.
HyxechDataLoader* NewLoader(const HyxUnicodeString& name, HyxechData* data, HyxechSet* set,
                            HyxechAttribute* attribute) {
  const std::string text = name.CastToCharPtr();
  // Without a dot, rfind answers npos, and adding 1 wraps to 0, so the whole name is the kind.
  // "a.NQel" and "NQel" both give "NQel".
  const std::string kind = text.substr(text.rfind('.') + 1);
  if (kind != "HyxKestrin" && kind != "QelReplay" && kind != "NQel") return nullptr;

  typedef HyxechDataLoader* (*Creator)(HyxechData*, HyxechSet*, HyxechAttribute*);
  // The cast is unchecked, so Creator must match the signature of the library's entries exactly.
  const auto create =
      reinterpret_cast<Creator>(HyxGetFunctionAddress("HyxTalvex", ("HyxechDataLoading_" + kind).c_str()));
  return create ? create(data, set, attribute) : nullptr;
}
}

HyxechData::HyxechData(HyxMathStream* stream, const HyxUnicodeString& name, unsigned factory, HyxechSet* set,
                       HyxechAttribute* attribute)
    : _stream(stream), _name(name), _factory(factory), _set(set), _attribute(attribute) {}

// Members end in reverse order of declaration, so the loader goes before the stream.
HyxechData::~HyxechData() = default;

const void* HyxechData::GetBuffer(unsigned long long& length) const {
  length = 0;
  return _stream && _stream->GetImpl() ? _stream->GetImpl()->GetBuffer(length) : nullptr;
}

HRESULT HyxechData::LoadObjects() {
  // A failed attempt leaves the loader null, so the next call looks for it again.
  if (!_loader) _loader.reset(NewLoader(_name, this, _set, _attribute));
  int state = 0;
  return _loader ? _loader->Reload(state) : E_FAIL;
}

void* HyxechData::QueryLoadedGMObject(unsigned type) {
  return _loader && type == FactoryType ? _loader->GetLoadedObject(GUID(), 0) : nullptr;
}

HRESULT HyxechDataLoader::SetDifferedContext(HyxechSet* set, HyxechAttribute* attribute) {
  _set = set;
  _attribute = attribute;
  return S_OK;
}

void HyxechSet::AddAttribute(HyxechAttribute* attribute) {
  if (attribute) _attributes.push_back(HyxKeep(attribute));
}

HyxechAttribute* HyxechSet::GetCurrentAttribute() const {
  return _attributes.empty() ? nullptr : _attributes.back().get();
}

HRESULT HyxechSet::SetDataLink(const HyxUnicodeString& link, const HyxUnicodeString& name, HyxechData* data,
                               HyxechAttribute*) {
  if (!data) return E_FAIL;
  // Looked up before the new link is added. The first link takes over the creation reference and
  // each further one adds its own, so two links of one item release two references in the end.
  const bool isHeld =
      std::any_of(_links.begin(), _links.end(), [=](const Link& other) { return other.data.get() == data; });
  _links.push_back({link, name, isHeld ? HyxKeep(data) : HyxKept<HyxechData>(data)});
  return S_OK;
}

HyxechData* HyxechSet::GetDataLink(const HyxUnicodeString& link, const HyxUnicodeString& name) const {
  // Searched from the back, so a newer link hides an older one of the same names, which the set
  // still holds.
  const auto found = std::find_if(_links.rbegin(), _links.rend(),
                                  [&](const Link& other) { return other.link == link && other.name == name; });
  return found == _links.rend() ? nullptr : found->data.get();
}

void HyxechSet::Empty() {
  if (!_locks.empty()) return;
  // The set is empty already when the last references go.
  const auto attributes = std::exchange(_attributes, {});
  // Locals end in reverse order, so the data items are released before the attributes, to which
  // they may hold uncounted pointers.
  const auto links = std::exchange(_links, {});
}
