#pragma once

class HyxMathStreamImpl;

// Version and layout flags of a stream. Streams set only those of InitControlFlag; the others work when a caller sets
// them:
//
//   0x1 small object headers           0x2 with 0x8: data read with retries      0x4 links as tag differences
//   0x10 implied link counts           0x20 no effect                            0x200 type 511 has 4 links
//   0x1000 compact knot vectors        0x2 or 0x10000 type 521 has a geometry-utilities field
//   0x20000 kept beside a record's copy                                          0x400000 cleared for records of some
//   objects 0x800000 compact attribute records                                           0x1000000 implicit
//   multiplicities, only with 0x1000
class HyxQelStreamControl {
public:
  enum { LoselessCompression_Maximal = 1 };

  int version = 999;   // not set
  unsigned long long flags = 0;

  // sets both; flags only for LoselessCompression_Maximal from version 1680 on
  void InitControlFlag(int version, int compression = 0);
  void StreamOnly(HyxMathStreamImpl&, int version) const;   // writes the flags
  // takes the version, writes the flags, becomes the control in force
  void StreamAndSet(HyxMathStreamImpl&, int version);
  void UnstreamAndSet(HyxMathStreamImpl&, int version);   // reads the flags instead; an unknown one: Damaged
  HyxQelStreamControl ResetStreamControl() const;         // the same version, no flags
};
