#pragma once
#include "HyxMathFunctionX.h"
#include "HyxMathFunctionXY.h"
#include "HyxQelnull.h"
#include <vector>

// A function that another one is made of: owned, or referred to.
template <class F> class HyxMathPart {
public:
  HyxMathPart(const F* f, bool isOwned) : _isOwned(isOwned) {
    if (!f) HyxQelnull();
    // A function that has an owner already is shared. One that has none and is only referred to is kept alive by its
    // creator.
    const auto holder = f->weak_from_this().lock();
    if (holder || !isOwned) _f = std::shared_ptr<const F>(holder, f);
    else _f.reset(f);
  }

  const F* operator->() const { return _f.get(); }
  const F& operator*() const { return *_f; }

  HyxMathPart Duplicate() const { return _isOwned ? HyxMathPart(_f->Duplicate(), true) : *this; }
  HyxMathPart DeepDuplicate() const { return {_f->DeepDuplicate(), true}; }
  // A function with several holders counts in equal shares, so that the sum over all of them is right.
  size_t GetMemoryBytes() const { return _f.use_count() ? _f->GetEstimatedMemoryBytes() / _f.use_count() : 0; }

private:
  std::shared_ptr<const F> _f;
  bool _isOwned;
};

// The same functions as pointers to their base.
template <class F, class Derived> std::vector<const F*> HyxMathList(long n, Derived* const* f) {
  if (n < 1 || !f) HyxQelnull();
  return {f, f + n};
}

// Base of the functions made of others. Its copies duplicate the functions that it owns and share the rest.
template <class Base, class F> class HyxMathCompound : public Base {
public:
  typedef std::vector<HyxMathPart<F>> Parts;

  unsigned char IsOption(int mask) const override { return !(mask & ~_options) && Base::IsOption(mask); }
  unsigned char IsStreamable(int version, unsigned char& all) const override {
    const typename Base::StreamLevel level;
    all = level.IsAllowed(1) && this->GetStreamKind() != HyxMathNotStreamed;
    for (const auto& part : _parts) all = all && part->IsStreamable(version, all);
    return all;
  }
  size_t GetDynamicMemoryBytes() const override {
    size_t bytes = _parts.capacity() * sizeof(HyxMathPart<F>);
    for (const auto& part : _parts) bytes += part.GetMemoryBytes();
    return bytes;
  }

protected:
  // Writes the parts. A derived class writes its own data first.
  void StreamData(HyxMathStream& stream) const override {
    for (const auto& part : _parts) this->Stream(stream, &*part, "");
  }

  HyxMathCompound(int n, const F* const* f, bool isOwner) {
    if (n < 1 || !f) HyxQelnull();
    _parts.reserve(n);
    for (int i = 0; i < n; ++i) _parts.emplace_back(f[i], isOwner);
    _options = OptionsOf(_parts);
  }
  explicit HyxMathCompound(Parts parts) : _parts(std::move(parts)), _options(OptionsOf(_parts)) {}
  HyxMathCompound(const HyxMathCompound& other) : Base(other), _options(other._options) {
    _parts.reserve(other._parts.size());
    for (const auto& part : other._parts) _parts.push_back(part.Duplicate());
  }
  HyxMathCompound& operator=(const HyxMathCompound&) = delete;

  Parts _parts;

private:
  // All that each of the parts can do.
  static int OptionsOf(const Parts& parts) {
    int options = HyxMathMaskUpToSecond | HyxMathMaskRanges;
    for (const auto& part : parts) {
      if (part->IsOption(options)) continue;
      for (int bit = 1; bit <= options; bit <<= 1)
        if (!part->IsOption(bit)) options &= ~bit;
    }
    return options;
  }

  int _options;   // found out once: a law may have a million pieces, and is asked for each range
};

class HyxMathCompoundX : public HyxMathCompound<HyxMathExactFunctionX, HyxMathFunctionX> {
public:
  HyxMathFunctionX* DeepDuplicate() const override {
    std::unique_ptr<HyxMathFunctionX> copy(Duplicate());
    for (auto& part : static_cast<HyxMathCompoundX&>(*copy)._parts) part = part.DeepDuplicate();
    return copy.release();
  }
  bool HasStep(const HyxMathInterval& t, int order) const override {
    return std::any_of(_parts.begin(), _parts.end(), [&](const auto& part) { return part->HasStep(t, order); });
  }

protected:
  using HyxMathCompound::HyxMathCompound;
};

typedef HyxMathCompound<HyxMathExactFunctionXY, HyxMathFunctionXY> HyxMathCompoundXY;

// A new function f0(f1(...(t))), which owns all those of the chain; the outermost one comes first. A composition in the
// chain is unpacked into it, and neighbouring linear functions become one.
HyxMathFunctionX* HyxMathCompose(const std::vector<const HyxMathFunctionX*>& chain);

// Increasing breaks and the pieces between them. An inner break belongs to the piece before it; the end pieces go on
// beyond the ends.
class HyxMathBreaks {
public:
  // n pieces between n + 1 breaks. The own parameter of piece i begins at starts[i], or at 0 when `starts` is null.
  HyxMathBreaks(int n, const double* breaks, const double* starts = nullptr);

  int GetNumberOfPieces() const { return static_cast<int>(_starts.size()); }
  // The piece that holds t. The search halves the inner breaks by arithmetic: with branches, which no processor can
  // foresee here, the point of a random position took a quarter longer.
  int Find(double t) const {
    const double* const inner = _breaks.data() + 1;
    const double* first = inner;
    for (size_t count = _starts.size() - 1; count > 0;) {
      const size_t half = (count + 1) / 2;
      first += half * (first[half - 1] < t);
      count -= half;
    }
    return static_cast<int>(first - inner);
  }
  double ToPiece(int i, double t) const { return t - _breaks[i] + _starts[i]; }
  // The part of the interval that lies in piece i, in the own parameter of that piece.
  HyxMathInterval ToPiece(int i, const HyxMathInterval&) const;
  size_t GetDynamicMemoryBytes() const { return (_breaks.capacity() + _starts.capacity()) * sizeof(double); }
  const double* GetBreaks() const { return _breaks.data(); }
  const double* GetStarts() const { return _starts.data(); }

private:
  std::vector<double> _breaks, _starts;
};
