#pragma once
#include <vector>

// Call stack of the place where the object was made.
class HyxStackTrace {
public:
  [[gnu::noinline]] HyxStackTrace();

  // The number of frames; -1 when no stack can be read.
  int GetDepth() const { return _frames.empty() ? -1 : static_cast<int>(_frames.size()); }

  // Writes the function of a frame as "Class::Function(arguments)", or "?Unknown?" when it has no symbol, cut to `size`
  // bytes with its closing zero. Frame 0 is the function that made this object. Answers 0, or 1 when there is no such
  // frame.
  int Read(int frame, char* text, int size) const;
  void Print() const;   // one line a frame on standard output

private:
  std::vector<void*> _frames;   // return addresses
};
