#pragma once
#include "HyxBaseUnknown.h"

// The changes of the stream layout, each with the version that has brought it. Code that writes or reads compares the
// version at hand with them:
//
//   if (version >= HyxQelStreamVersion::WithChecksum) ReadChecksum();
//
// A name with "Without" is the first version that lacks something again.
namespace HyxQelStreamVersion {

constexpr int NotSet = 999;   // stands for no version

// clang-format off
constexpr int WithMappings = 1002;                 // between two curves
constexpr int WithDefinitions = 1002;              // of procedural geometry
constexpr int WithBlackBoxes = 1002;
constexpr int WithLinksByTag = 1004;               // links are resolved by tag
constexpr int WithoutPreparedLinks = 1005;         // topology no longer prepares its links for a save
constexpr int WithMappingColumns = 1006;           // the couples of a mapping stand in two arrays
constexpr int WithIdentifier = 1007;               // of the factory
constexpr int WithCheckedLengths = 1007;           // no object may read beyond its data, until WithStreamControl
constexpr int WithHighestLevel = 1008;
constexpr int WithBisectorConstraints = 1009;      // at the ends of bisectors
constexpr int WithTabulatedLimits = 1011;          // of offset tabulated profiles
constexpr int WithNegativeOffsets = 1012;          // curves can be offset by a negative length
constexpr int WithStatus = 1012;                   // of the factory
constexpr int WithUnsignedCounts = 1012;           // of the couples in a mapping
constexpr int WithLightTags = 1013;
constexpr int WithTopologyCounts = 1013;           // of the objects that lie on others, and of the sharp edges
constexpr int WithRevolutionLimits = 1104;         // of offset revolution profiles
constexpr int WithLetteredSubVersion = 1112;       // a letter in the label, until WithSubVersion
constexpr int WithSubVersionInFactory = 1112;      // among the factory's data, until WithoutSubVersionInFactory
constexpr int WithSubVersion = 1120;               // a number behind the label, until WithStreamControl
constexpr int WithLinkCountOfObject = 1130;        // an object tells the number of its links, until WithStreamControl
constexpr int WithSecondLabel = 1131;
constexpr int WithStreamControl = 1668;
constexpr int WithStreamLists = 1668;
constexpr int WithReplayMarker = 1669;             // "NOP"
constexpr int WithAttributesFirst = 1670;          // their sections come before those of topology
constexpr int WithTopologyHeaders = 1670;          // a reader can skip the sections of topology
constexpr int WithoutSubVersionInFactory = 1672;
constexpr int WithStatesOfReplays = 1672;          // replays keep the frozen state
constexpr int WithSingleControl = 1675;            // all records of a replay have the same version and control
constexpr int WithSingleOwnership = 1675;          // of attributes
constexpr int WithExtendedRun = 1676;              // every replay has that section
constexpr int WithRoots = 1680;                    // in one frame with the number of objects
constexpr int WithCompactFlags = 1680;
constexpr int WithCompositeRecords = 1680;
constexpr int WithClonableAttributes = 1686;       // a factory that has none is saved in the version WithRoots
constexpr int WithChecksum = 1696;
constexpr int WithStamp = 1700;                    // and the authenticated mode
constexpr int WithCreationVersion = 1700;
constexpr int WithScaleAhead = 1700;               // the factory's scale stands in the header
constexpr int WithPolyObjects = 1704;
constexpr int WithGlobalSurLimits = 1704;          // the limits of surfaces are no longer stored as local parameters
constexpr int WithUtilitiesBuffer = 1712;          // the bits of the geometry utilities
// clang-format on

}

constexpr int HyxQelStreamVersion__FactoryHeaderAtBegin = HyxQelStreamVersion::WithScaleAhead;

// Answers how many versions there are, and writes at most `capacity` of them into `numbers`, in increasing order.
int HyxQelStreamVersionsAvailable(int capacity, int* numbers);
// The current version.
int HyxQelStreamVersionOfHyxPartSaved();
// The version of model files and replay files. As an argument, NotSet stands for this one.
int HyxQelStreamVersionOfNQelSaved();
// The one-byte code of a version; 0 when there is no such version.
unsigned char HyxQelStreamVersionNative_itoa(int version);
// The version of a one-byte code; NotSet when there is no such code.
int HyxQelStreamVersionNative_atoi(unsigned char code);

// Two tables with an entry for each type of object (HyxStreamedType.h), at the place of its code. All entries are -1 at
// first. The library that defines object types may set them before the first stream is made.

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
