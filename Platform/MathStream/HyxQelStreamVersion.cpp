#include "HyxQelStreamVersion.h"
#include "HyxGetFunctionAddress.h"
#include "HyxStreamedType.h"
#include <algorithm>
#include <array>
#include <iterator>

// The place in this list, from 1, is the one-byte code of a version: a new one goes behind the others, in front of the
// volatile one.
static constexpr int versions[] = {1000, 1001, 1002, 1003, 1004, 1005, 1006, 1007, 1008, 1009, 1010, 1011,
                                   1012, 1013, 1014, 1104, 1105, 1106, 1108, 1109, 1112, 1113, 1120, 1123,
                                   1124, 1130, 1131, 1316, 1668, 1669, 1670, 1672, 1675, 1676, 1680, 1686,
                                   1689, 1694, 1696, 1700, 1704, 1708, 1710, 1712, 1715, 1718, 1720, 6666};
static constexpr int volatileVersion = 6666;
static constexpr unsigned char volatileCode = 255;

int HyxQelStreamVersionsAvailable(int capacity, int* numbers) {
  const int count = std::size(versions);
  std::copy_n(versions, std::clamp(capacity, 0, count), numbers);
  return count;
}

// Not 1720: its label holds the user and the day, so only that user would find it again, and only on that day.
static constexpr int savedVersion = 1718;
int HyxQelStreamVersionOfHyxPartSaved() { return savedVersion; }
int HyxQelStreamVersionOfNQelSaved() { return savedVersion; }

unsigned char HyxQelStreamVersionNative_itoa(int version) {
  if (version == volatileVersion) return volatileCode;
  const auto found = std::find(std::begin(versions), std::end(versions), version);
  return found == std::end(versions) ? 0 : static_cast<unsigned char>(found - versions + 1);
}

int HyxQelStreamVersionNative_atoi(unsigned char code) {
  if (code == volatileCode) return volatileVersion;
  return code > 0 && code < std::size(versions) ? versions[code - 1] : HyxQelStreamVersion::NotSet;
}

template <class T> using TableOfTypes = std::array<T, HyxStreamedType::Last + 1>;
template <class T> static constexpr TableOfTypes<T> AllUnknown() {
  TableOfTypes<T> table;
  table.fill(-1);
  return table;
}
static constinit auto linkCounts = AllUnknown<short>();
static constinit auto smallHeaders = AllUnknown<signed char>();
short* HyxQelStreamLinkCounts() { return linkCounts.data(); }
signed char* HyxQelStreamSmallHeaders() { return smallHeaders.data(); }

void HyxQelStreamBind(short) {
  if (const LibraryFunction registerAllTypes = HyxGetFunctionAddress("HyxTalvexQel", "HyxQelDebugImpl_INIT"))
    registerAllTypes();
}
