#pragma once
#include "HyxQelOutput.h"
#include <sstream>
#include <utility>

// Keeps what is written on a channel while it lives.
class Capture {
public:
  explicit Capture(HyxQelOutput& channel) : _channel(channel), _former(channel.GetStream()) {
    channel.SetStream(&_text);
  }
  ~Capture() { _channel.SetStream(_former); }

  // Answers what has been written since the last call.
  std::string Take() { return std::exchange(_text, {}).str(); }

private:
  HyxQelOutput& _channel;
  std::ostream* _former;
  std::ostringstream _text;
};
