#pragma once
#include "HyxQelAttrId.h"
#include "HyxQelObject.h"
#include <string>

// What the writer and the reader of attributes have in common. The attributes of a factory take two sections: one names
// their classes, the other has a record for each attribute. It says which objects carry it, to which ones it links, and
// holds its data.
namespace HyxAttributeRecords {

enum HeaderKind : unsigned {
  DefinitionsKind = 0xB302BC,   // the section of the classes
  DefinitionKind = 0xB302BD,    // one class
  ContentsKind = 0xB302BE,      // the section of the records
  AttributeKind = 0xB302BF      // one record, unless the records are compact
};

// The stream type that all carriers of an attribute have, or 0. It is negative when there are several.
class CarrierType {
public:
  void Add(const HyxQelObject& object) {
    const short type = object.GetType();
    if (_count++ == 0) _type = type;
    else if (_type != type) _type = 0;
  }
  short Get() const { return _count > 1 ? -_type : _type; }

private:
  short _type = 0;
  unsigned _count = 0;
};

inline std::string ClassDescription(const HyxQelAttrId& id) {
  return std::string(" Class=") + id.GetAttributeClassName() + " App=" + id.GetDomainName() +
         " Version=" + std::to_string(id.GetVersion());
}

}
