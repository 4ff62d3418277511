#pragma once
#include "HyxBaseUnknown.h"

// Versions of the stream layout. Code that reads or writes compares the version at hand with the one that brought a
// change:
//
//   1002  mappings, procedural definitions, black boxes      1120 to 1667  sub-version as a number
//   1004  links resolved by tag                              1130 to 1667  number of links told by the object
//   1006  mapping couples as two arrays                      1131  second label
//   1007  factory identifier                                 1668  stream control, stream lists
//   1008  highest level                                      1669  replay marker "NOP"
//   1009  end constraints of bisectors                       1670  attribute sections first, framed blocks behind them
//   1011  limits of offset tabulated profiles                1672  replays keep the frozen state
//   1012  factory status, unsigned mapping count             1675  single-version streams, single ownership of
//   attributes 1013  light-mode tags, lying-on and sharpness counts     1676  extended-run section always 1104  limits
//   of offset revolution profiles               1680  framed object number and roots, compact flags, composite records
//   1112 to 1119  sub-version in the label's letter          1686  clonable attributes (1680 without them)
//   1112 to 1671  sub-version in the factory data            1696  checksum
//   1704  poly objects, global surface limits                1700  stamp, authenticated mode, creation version, scale
//   ahead 1712  geometry-utilities buffer

constexpr int HyxQelStreamVersion__FactoryHeaderAtBegin = 1700;

// how many there are; fills at most `capacity`, in increasing order
int HyxQelStreamVersionsAvailable(int capacity, int* numbers);
int HyxQelStreamVersionOfHyxPartSaved();   // the current version
int HyxQelStreamVersionOfNQelSaved();      // version of model and replay files; what 999 stands for as an argument
unsigned char HyxQelStreamVersionNative_itoa(int version);   // its one-byte code; 0 when there is no such version
int HyxQelStreamVersionNative_atoi(unsigned char code);      // back; 999 for a code without version

// What is known of each object type, 902 entries. Who defines object types may set entries before the first stream is
// made. -1: the number of links is written; else it is implied under control flag 0x10. All -1 at first
short* HyxQelStreamLinkCounts();
signed char* HyxQelStreamSmallHeaders();   // 1 small header, 0 ask the object, else none. All -1 at first

// makes sure that the object types are registered; nothing without the library that defines them
void HyxQelStreamBind(short type);

// Implemented by the library that defines the object types.
inline constexpr GUID IID_HyxQelStreamBinder = HyxNameToGuid("HyxQelStreamBinder");
class HyxQelStreamBinder : public HyxBaseUnknown {
  HyxDeclareInterface(HyxQelStreamBinder, HyxBaseUnknown)

  virtual int Bind() = 0;   // 0 on the first call in the process, then 1
};
