#pragma once
#include "HyxQelStreamVersion.h"

class HyxMathStreamImpl;

// The version of a stream, and the flags that say how its records are laid out. Streams set only the flags that
// InitControlFlag sets; the others work when a caller sets them.
class HyxQelStreamControl {
public:
  enum { LoselessCompression_Maximal = 1 };
  enum Flag : unsigned long long {
    SmallObjectHeaders = 0x1,
    RetriesAndUtilities = 0x2,   // counts as GeometryUtilities too
    LinksAsTagDifferences = 0x4,
    Retries = 0x8,   // with RetriesAndUtilities: data is read with retries
    ImpliedLinkCounts = 0x10,
    WithoutEffect = 0x20,
    FourLinksOfType511 = 0x200,
    CompactKnotVectors = 0x1000,
    GeometryUtilities = 0x10000,   // loops have a geometry-utilities field
    KeptBesideCopy = 0x20000,      // it is kept beside the copy of a record
    ClearedForSomeObjects = 0x400000,
    CompactAttributeRecords = 0x800000,
    ImplicitMultiplicities = 0x1000000   // only with CompactKnotVectors
  };

  int version = HyxQelStreamVersion::NotSet;
  unsigned long long flags = 0;

  // Sets the version and the flags. The flags are 0, except with LoselessCompression_Maximal from version 1680 on.
  void InitControlFlag(int version, int compression = 0);
  // Writes the flags.
  void StreamOnly(HyxMathStreamImpl&, int version) const;
  // Takes the version, writes the flags, and becomes the stream's control in force.
  void StreamAndSet(HyxMathStreamImpl&, int version);
  // Takes the version, reads the flags, and becomes the stream's control in force. An unknown flag raises
  // HyxMathStreamError::Damaged.
  void UnstreamAndSet(HyxMathStreamImpl&, int version);
  // Answers a control of the same version without flags.
  HyxQelStreamControl ResetStreamControl() const;
};
