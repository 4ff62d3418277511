#pragma once
#include "HyxQel_STREAM.h"

// The record of a factory that a load reads, between its header and its end. Unless it is closed, its end gives the
// record up: the factory may be closed next, so the stream must forget it.
class HyxQelOpenRecord {
public:
  HyxQelOpenRecord(HyxQelStream&, HyxQelContainer&, HyxQelUnserialize how);
  HyxQelOpenRecord(const HyxQelOpenRecord&) = delete;
  ~HyxQelOpenRecord();

  // Reads the header into the factory, and checks the checksum. The stream then stands where the contents begin.
  void Open();
  void Close(HyxQelHeaderStep how);   // HeaderCloses or HeaderIsGivenUp

  // Tells those who measure loads. Only the end is left to the caller, who calls this when the factory is complete.
  void Measure(HyxQelStep);

  // These three are there once the record is open.
  const HyxQelVersionDefinition& GetDefinition() const { return *_definition; }
  unsigned long long GetEnd() const { return _end; }
  unsigned long long GetChecksum() const { return _checksum; }   // 0 for a record without one

private:
  void ReadStampAndMode();
  void ReadHeader(HyxQelHeaderStep);

  HyxQelStream& _stream;
  HyxQelStreamQelImpl& _engine;
  HyxQelContainer& _container;
  const HyxQelUnserialize _how;
  const int _formerVersion;
  const unsigned long long _start;
  unsigned long long _end = 0, _checksum = 0;
  unsigned short _level = 0;
  const HyxQelVersionDefinition* _definition = nullptr;
  bool _isClosed = false;   // the header
  bool _hasEnded = false;   // the load, for those who measure it
};
