#pragma once
#include <vector>

// Call stack of the place where the object was made.
class HyxStackTrace {
public:
  [[gnu::noinline]] HyxStackTrace();

  // number of frames; -1 when no stack can be read
  int GetDepth() const { return _frames.empty() ? -1 : static_cast<int>(_frames.size()); }

  // The function of a frame, "Class::Function(...)" with its arguments, or "?Unknown?" without symbol; cut to size with
  // its end zero. Frame 0 is the function that made the object. 0 = done, 1 = no such frame.
  int Read(int frame, char* text, int size) const;
  void Print() const;   // one line a frame on standard output

private:
  std::vector<void*> _frames;   // return addresses
};
