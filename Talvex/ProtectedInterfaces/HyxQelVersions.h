#pragma once
#include "HyxQelVersionDefinition.h"
#include "HyxRawColl.h"
#include <numbers>

// All stream versions that there have ever been. Each row gives the number, the class, the rank
// (GetInferie_HyxMlcDataVersion) and the label.
//
// A label stands in the header of every stream of its version, so it never changes. Any two differ in two bytes at
// least and none begins another: one damaged byte never makes a label name another version. The label of 1112 ends its
// first word with the letter of a compatibility sub-version, and no other label may have "CSA" at that place.
//
// The label of 1720 is only the end of the full one, which begins with the user and the day.
// clang-format off
#define HYX_STREAM_VERSIONS(version) \
  version(1000, HyxQelVersionEra01,    1.0,               "Qel-1000 Era01")             \
  version(1001, HyxQelVersionEra02,    1.0,               "Qel-1001 Era02")             \
  version(1002, HyxQelVersionEra03,    1.0,               "Qel-1002 Era03")             \
  version(1003, HyxQelVersionEra04,    1.0,               "Qel-1003 Era04")             \
  version(1004, HyxQelVersionEra05,    1.0,               "Qel-1004 Era05")             \
  version(1005, HyxQelVersionEra06,    1.0,               "Qel-1005 Era06")             \
  version(1006, HyxQelVersionEra07,    1.0,               "Qel-1006 Era07")             \
  version(1007, HyxQelVersionEra08,    1.0,               "Qel-1007 Era08")             \
  version(1008, HyxQelVersionEra09,    1.0,               "Qel-1008 Era09")             \
  version(1009, HyxQelVersionEra10,    1.0,               "Qel-1009 Era10")             \
  version(1010, HyxQelVersionEra12,    1.0,               "Qel-1010 Era12")             \
  version(1011, HyxQelVersionEra13,    1.0,               "Qel-1011 Era13")             \
  version(1012, HyxQelVersionEra14,    1.0,               "Qel-1012 Era14")             \
  version(1013, HyxQelVersionEra15,    1.0,               "Qel-1013 Era15")             \
  version(1014, HyxQelVersionEra16,    1.0,               "Qel-1014 Era16")             \
  version(1104, HyxQelVersionEra17,    1.0,               "Qel-1104 Era17")             \
  version(1105, HyxQelVersionEra18,    1.0,               "Qel-1105 Era18")             \
  version(1106, HyxQelVersionBeta,     1.0,               "Qel-1106 Beta")              \
  version(1108, HyxQelVersionEra19,    1.0,               "Qel-1108 Era19")             \
  version(1109, HyxQelVersionEra24,    1.0,               "Qel-1109 Era24")             \
  version(1112, HyxQelVersionEra20,    1.0,               "Qel-1112CSA Era20")          \
  version(1113, HyxQelVersionEra31,    1.0,               "Qel-1113 Era31")             \
  version(1120, HyxQelVersionEra21,    1.0,               "Qel-1120 Era21")             \
  version(1121, HyxQelVersionEra25,    1.0,               "Qel-1121 Era25")             \
  version(1122, HyxQelVersionEra26,    1.0,               "Qel-1122 Era26")             \
  version(1123, HyxQelVersionEra27,    1.0,               "Qel-1123 Era27")             \
  version(1124, HyxQelVersionEra28,    1.0,               "Qel-1124 Era28")             \
  version(1130, HyxQelVersionEra22,    1.0,               "Qel-1130 Era22")             \
  version(1131, HyxQelVersionEra29,    1.0,               "Qel-1131 Era29")             \
  version(1316, HyxQelVersionEra30,    1.0,               "Qel-1316 Era30")             \
  version(1668, HyxQelVersionEra33,    2.0,               "Qel-1668 Era33")             \
  version(1669, HyxQelVersionEra32,    2.1,               "Qel-1669 Era32")             \
  version(1670, HyxQelVersionEra35,    2.2,               "Qel-1670 Era35")             \
  version(1672, HyxQelVersionEra36,    2.4,               "Qel-1672 Era36")             \
  version(1675, HyxQelVersionEra37,    std::numbers::pi,  "Qel-1675 Era37")             \
  version(1676, HyxQelVersionEra38,    4.7899,            "Qel-1676 Era38")             \
  version(1680, HyxQelVersionEra39,    5.24,              "Qel-1680 Era39")             \
  version(1686, HyxQelVersionEra40,    6.24,              "Qel-1686 Era40")             \
  version(1689, HyxQelVersionEra41,    7.89,              "Qel-1689 Era41")             \
  version(1694, HyxQelVersionEra42,    8.66,              "Qel-1694 Era42")             \
  version(1696, HyxQelVersionEra43,    9.87,              "Qel-1696 Era43")             \
  version(1700, HyxQelVersionEra44,    11.75,             "Qel-1700 Era44")             \
  version(1704, HyxQelVersionEra45,    12.2,              "Qel-1704 Era45")             \
  version(1708, HyxQelVersionEra46,    13.54,             "Qel-1708 Era46")             \
  version(1710, HyxQelVersionEra47,    15.01,             "Qel-1710 Era47")             \
  version(1712, HyxQelVersionEra48,    16.3,              "Qel-1712 Era48")             \
  version(1715, HyxQelVersionEra49,    17.3,              "Qel-1715 Era49")             \
  version(1718, HyxQelVersionEra50,    19.12,             "Qel-1718 Era50")             \
  version(1720, HyxQelVersionEra51,    20.64,             " Qel-1720 Era51 prototype")  \
  version(6666, HyxQelVersionVolatile, 10000.0,           "Qel-6666 Volatile")
// clang-format on

// The class that stands for one version. It only gives the version's definition, and has no objects.
template <int number> class HyxQelVersionClass : public HyxQelVersionDefinition {
public:
  HyxQelVersionClass() = delete;
  // Answers null for a version that streams no longer have.
  static HyxQelVersionDefinition* GetDefinition() { return CreateIfNecessary(number); }
};
#define HYX_STREAM_VERSION_CLASS(number, Class, rank, label) using Class = HyxQelVersionClass<number>;
HYX_STREAM_VERSIONS(HYX_STREAM_VERSION_CLASS)
#undef HYX_STREAM_VERSION_CLASS

typedef HyxRawColl<const HyxQelVersionDefinition* (*)()> HyxRawCollHyxQelCreateVersion;
