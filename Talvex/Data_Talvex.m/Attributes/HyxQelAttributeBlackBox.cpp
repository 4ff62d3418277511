/*
 * Keeps the bytes of a stored attribute as they are, with a definition made from domain, name and
 * version alone. SearchAttributeDef enters such a class in a numbered table, and
 * CreateForDefinition makes a box for it. UnstreamBox then copies the bytes from a stream, and
 * Stream writes the same bytes out.
 */
#include "HyxQelAttributeBlackBox.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxReadableText.h"
#include <algorithm>
#include <cstring>
#include <deque>
#include <map>
#include <mutex>
#include <string>
#include <tuple>

HyxDefineAttribute(HyxQelAttributeBlackBox, HyxQelStreamAttribute, "BlackBoxAttr", 1)

namespace {

// The classes that black boxes stand for. They are numbered from 1, and kept until the process ends.
class StoredClasses {
public:
  // Never deleted, because boxes and callers keep pointers to its definitions.
  static StoredClasses& Get() {
    static StoredClasses& classes = *new StoredClasses;
    return classes;
  }

  const HyxQelAttributeDef* FindOrAdd(const char* domain, const char* name, int version) {
    const std::lock_guard lock(_mutex);
    const auto known = _numbers.find(Key(domain, name, version));
    // Number 1 stands at index 0.
    if (known != _numbers.end()) return &_classes[known->second - 1].definition;
    const StoredClass& added = _classes.emplace_back(domain, name, version);
    // The key only views its texts, so it must be built from the stored class and not from the
    // arguments, which may go after the call. The size after adding is the number of the new
    // class.
    _numbers.emplace(Key(added.domain, added.name, version), static_cast<unsigned>(_classes.size()));
    return &added.definition;
  }

  unsigned Find(const char* domain, const char* name, int version) {
    const std::lock_guard lock(_mutex);
    const auto known = _numbers.find(Key(domain, name, version));
    // 0 stands for no class.
    return known == _numbers.end() ? 0 : known->second;
  }

  const HyxQelAttributeDef* operator[](unsigned number) {
    const std::lock_guard lock(_mutex);
    return number >= 1 && number <= _classes.size() ? &_classes[number - 1].definition : nullptr;
  }

private:
  struct StoredClass {
    StoredClass(const char* domain, const char* name, int version)
        : domain(domain), name(name), id(this->name.c_str(), this->domain.c_str(), version), definition(&id) {}

    // The order of these members matters: the identity points to the texts and the definition to
    // the identity. For the same reason a stored class must never be moved or copied.
    const std::string domain, name;
    const HyxQelAttrId id;
    const HyxQelAttributeDef definition;
  };
  using Key = std::tuple<std::string_view, std::string_view, int>;

  std::mutex _mutex;
  std::deque<StoredClass> _classes;   // never moves them
  std::map<Key, unsigned> _numbers;   // its texts are those of the classes
};

}

void HyxQelAttributeBlackBox::SearchAttributeDef(const char* domain, const char* name, int version,
                                                 const HyxQelAttributeDef*& definition) {
  // Adds the class if it is new, whereas FindDefFromID just looks and gives 0 for an unknown one.
  definition = StoredClasses::Get().FindOrAdd(domain, name, version);
}

void HyxQelAttributeBlackBox::FindDefFromID(const HyxQelAttributeDef* definition, unsigned& number) {
  if (!definition || !definition->GetAttrId()) HyxQelnull();
  const HyxQelAttrId& id = *definition->GetAttrId();
  // The search goes by texts and version, so the definition needn't come from this table itself.
  number = StoredClasses::Get().Find(id.GetDomainName(), id.GetAttributeClassName(), id.GetVersion());
}

HyxQelAttributeBlackBox* HyxQelAttributeBlackBox::CreateForDefinition(
    const HyxQelAttributeDef* definition, const std::optional<HyxQelGreyBoxHeader>& header) {
  unsigned number;
  FindDefFromID(definition, number);
  // The class must have been entered through SearchAttributeDef before.
  if (number == 0) return nullptr;
  auto* const box = new HyxQelAttributeBlackBox;
  box->SetDef(number);
  box->SetGreyBox(header);
  return box;
}

int HyxQelAttributeBlackBox::CastToBlackBox(HyxQelAttribute* attribute, HyxQelAttributeBlackBox*& box) {
  if (!attribute) HyxQelnull();
  const int isBox = attribute->IsATypeOf(GetId());
  box = isBox ? static_cast<HyxQelAttributeBlackBox*>(attribute) : nullptr;
  return isBox;
}

void HyxQelAttributeBlackBox::FindDef(const HyxQelAttributeDef*& definition) const { definition = _stored; }
// An unknown number leaves the box without a definition.
void HyxQelAttributeBlackBox::SetDef(unsigned number) { _stored = StoredClasses::Get()[number]; }

void HyxQelAttributeBlackBox::UnstreamBox(HyxQelStream& stream, unsigned length) {
  const unsigned char* const bytes = stream.Area().Take(length);   // refuses a length beyond the end
  // Copied, so the box doesn't depend on the memory of the stream.
  _data.emplace(bytes, bytes + length);
}

unsigned HyxQelAttributeBlackBox::GetDataLength() const { return _data ? static_cast<unsigned>(_data->size()) : 0; }

void HyxQelAttributeBlackBox::Stream(HyxQelStream& stream) const {
  const HyxDumpComment comment(stream, "HyxQelAttributeBlackBox");
  // A box without data can't be written, but one with zero bytes can.
  if (!_data) HyxQelnull();
  // No length goes with the bytes here. The reader must know it, as UnstreamBox gets it from its
  // caller.
  std::ranges::copy(*_data, stream.Area().Extend(_data->size()));
}

void HyxQelAttributeBlackBox::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxQelAttributeBlackBox");
  // Reads nothing, and leaves data that is present but empty.
  _data.emplace();
}

unsigned char HyxQelAttributeBlackBox::IsStreamable(int streamVersion, unsigned char& mustStream) const {
  // Streams of older versions are written without the box.
  mustStream = streamVersion >= HyxQelStreamVersion::WithBlackBoxes;
  return mustStream;
}

int HyxQelAttributeBlackBox::Compare(const HyxQelAttribute& attribute) const {
  if (!attribute.IsATypeOf(GetId())) HyxQelnull();
  const auto& other = static_cast<const HyxQelAttributeBlackBox&>(attribute);
  // Boxes with the same definition need no comparison of names. Otherwise domain and name must
  // agree but the version may differ: versions 1 and 2 of a class with the same bytes are equal.
  if (_stored != other._stored) {
    if (!_stored || !other._stored) HyxQelnull();
    const HyxQelAttrId &id = *_stored->GetAttrId(), &otherId = *other._stored->GetAttrId();
    if (std::strcmp(id.GetDomainName(), otherId.GetDomainName()) != 0) return 0;
    if (std::strcmp(id.GetAttributeClassName(), otherId.GetAttributeClassName()) != 0) return 0;
  }
  // Two boxes without data are equal, but one without data differs from one with zero bytes.
  return _data == other._data;
}

void HyxQelAttributeBlackBox::Dump(HyxQelOutput& out) const {
  HyxQelStreamAttribute::Dump(out);
  if (!_stored || out.IsDedicatedToPersistentData()) return;
  const HyxQelAttrId& id = *_stored->GetAttrId();
  out << "   Black box of Class=" << HyxReadableText(id.GetAttributeClassName())
      << " App=" << HyxReadableText(id.GetDomainName()) << " Version=" << id.GetVersion() << '\n';
}
