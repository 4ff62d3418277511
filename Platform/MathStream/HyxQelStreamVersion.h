#pragma once
#include "HyxBaseUnknown.h"

// Versions of the stream layout. Code that reads or writes compares the version at hand with the one that brought a
// change:
//
//   1002          mappings, procedural definitions, black boxes
//   1004          links resolved by tag
//   1006          mapping couples as two arrays
//   1007          factory identifier
//   1008          highest level
//   1009          end constraints of bisectors
//   1011          limits of offset tabulated profiles
//   1012          factory status, unsigned mapping count
//   1013          light-mode tags, lying-on and sharpness counts
//   1104          limits of offset revolution profiles
//   1112 to 1119  sub-version in the label's letter
//   1112 to 1671  sub-version in the factory data
//   1120 to 1667  sub-version as a number
//   1130 to 1667  number of links told by the object
//   1131          second label
//   1668          stream control, stream lists
//   1669          replay marker "NOP"
//   1670          attribute sections first, framed blocks behind them
//   1672          replays keep the frozen state
//   1675          single-version streams, single ownership of attributes
//   1676          extended-run section always
//   1680          framed object number and roots, compact flags, composite records
//   1686          clonable attributes (1680 without them)
//   1696          checksum
//   1700          stamp, authenticated mode, creation version, scale ahead
//   1704          poly objects, global surface limits
//   1712          geometry-utilities buffer

constexpr int HyxQelStreamVersion__FactoryHeaderAtBegin = 1700;

// Answers how many versions there are, and writes at most `capacity` of them into `numbers`, in increasing order.
int HyxQelStreamVersionsAvailable(int capacity, int* numbers);
// The current version.
int HyxQelStreamVersionOfHyxPartSaved();
// The version of model files and replay files. As an argument, the version 999 stands for this one.
int HyxQelStreamVersionOfNQelSaved();
// The one-byte code of a version; 0 when there is no such version.
unsigned char HyxQelStreamVersionNative_itoa(int version);
// The version of a one-byte code; 999 when there is no such code.
int HyxQelStreamVersionNative_atoi(unsigned char code);

// Two tables with one entry for each of the 902 object types; all entries are -1 at first. The library that defines
// object types may set them before the first stream is made.

// The number of links that a type has under HyxQelStreamControl::ImpliedLinkCounts. With -1 the number is written.
short* HyxQelStreamLinkCounts();
// 1 says that the type has a small header, 0 that the object is to be asked, and any other value that it has none.
signed char* HyxQelStreamSmallHeaders();

// Makes sure that the object types are registered. It does nothing without the library that defines them.
void HyxQelStreamBind(short type);

// Implemented by the library that defines the object types.
inline constexpr GUID IID_HyxQelStreamBinder = HyxNameToGuid("HyxQelStreamBinder");
class HyxQelStreamBinder : public HyxBaseUnknown {
  HyxDeclareInterface(HyxQelStreamBinder, HyxBaseUnknown)

  virtual int Bind() = 0;   // answers 0 on the first call in the process, then 1
};
