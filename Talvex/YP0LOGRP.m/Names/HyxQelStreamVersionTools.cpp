#include "HyxQelStreamVersionTools.h"
#include "HyxStreamedType.h"

namespace {

struct TypeName {
  short type;
  const char* name;
};

#define HYX_TYPE(name, code) {code, #name},
#define HYX_TYPE_SHOWN_AS(name, code, shown) {code, shown},
constexpr TypeName typeNames[] = {HYX_STREAMED_TYPES(HYX_TYPE, HYX_TYPE_SHOWN_AS)};
#undef HYX_TYPE
#undef HYX_TYPE_SHOWN_AS

}

const char* HyxQelStreamVersionTools::ShowType(short type) {
  for (const TypeName& entry : typeNames)
    if (entry.type == type) return entry.name;
  return "?????";
}
