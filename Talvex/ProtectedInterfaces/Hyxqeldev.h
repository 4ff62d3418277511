#pragma once
#include "HyxBridge.h"
#include <iosfwd>

class HyxGeoFactory;
class HyxQelQueryManager;

// What a developer's command library does. HyxBridge.h tells how to read a row. No such library comes with this one.
// Unless the program has one, every command does nothing and answers 0.
// clang-format off
#define HYX_DEVELOPER_COMMANDS(operation)                                                                     \
  /* Runs the commands that it reads. */                                                                      \
  operation(int,  qeldev, (std::istream& commands, std::ostream& output, std::ostream& errors))               \
  /* Writes how much of each geometry is used. */                                                             \
  operation(int,  limits, (HyxGeoFactory*, std::ostream&))                                                    \
  operation(void, DumpQueryManager, (unsigned, HyxQelQueryManager*, std::ostream&))
// clang-format on

// The bridge to a library of commands for developers (HyxQelDynamic::qeldev). It is looked for only while debugging is
// available.
class Hyxqeldev {
public:
  HYX_DEVELOPER_COMMANDS(HYX_BRIDGE_FORWARDER)
  static short IsAvailable() { return GetQelImplement() != nullptr; }

protected:
  // The commands install themselves when they are made, in place of any earlier ones.
  Hyxqeldev();
  virtual ~Hyxqeldev();
  HYX_DEVELOPER_COMMANDS(HYX_BRIDGE_VIRTUAL)

private:
  static Hyxqeldev* GetQelImplement() { return _Debug.Get(); }
  static HyxBridge<Hyxqeldev> _Debug;
};
