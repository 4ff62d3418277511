#pragma once
#include "HyxechSet.h"
#include "HyxechSetup.h"

// Records the runs of operators as a host does, until it is stopped.
class Session {
public:
  Session() {
    HyxechSetup::_IsPlayBackActivated = true;
    HyxechSetup::_Domains = HyxechSetup::Operators;
    HyxechSetup::SetPlackBackForRecording(set.get());
  }
  Session(const Session&) = delete;
  ~Session() {
    Stop();
    set->Empty();
  }
  void Stop() {
    HyxechSetup::_IsPlayBackActivated = false;
    HyxechSetup::_Domains = 0;
    HyxechSetup::SetPlackBackForRecording(nullptr);
  }

  const HyxKept<HyxechSet> set{new HyxechSet("session")};
};
