#include "HyxQelTransaction.h"
#include "HyxError.h"
#include <algorithm>

constinit int HyxQelTransaction::_FilterUsed = 0;
constinit unsigned HyxQelTransaction::_FilterTag[MaxFilters] = {};
constinit unsigned HyxQelTransaction::_FilterGeometricType[MaxFilters] = {};
constinit thread_local int HyxQelTransaction::_UsedTransactions = 0;
constinit thread_local unsigned HyxQelTransaction::_AllKindOfTransactions = 0;
constinit thread_local HyxQelTransaction* HyxQelTransaction::_innermost = nullptr;

HyxQelTransaction::HyxQelTransaction(unsigned kind, int, unsigned tag, unsigned geometricType)
    : _Tag(tag), _GeometricType(geometricType), _kind(kind), _outer(_innermost) {
  _innermost = this;
  ++_UsedTransactions;
  _AllKindOfTransactions |= kind;
}

HyxQelTransaction::HyxQelTransaction(const HyxQelTransaction& other)
    : HyxQelVirtual(other), _State(1), _Tag(other._Tag), _GeometricType(other._GeometricType), _kind(other._kind),
      _interruptFunction(other._interruptFunction) {}

HyxQelTransaction& HyxQelTransaction::operator=(const HyxQelTransaction& other) {
  _Tag = other._Tag;
  _GeometricType = other._GeometricType;
  _kind = other._kind;
  _interruptFunction = other._interruptFunction;
  CollectKinds();
  return *this;
}

HyxQelTransaction::~HyxQelTransaction() {
  while (_State == 0 || !_atEnd.empty()) {
    HyxIgnoringErrors([&] { HyxQelTransaction::Clean(); });   // the functions behind the failed one still run
  }
}

void HyxQelTransaction::Clean() {
  if (_State == 0) {
    _State = 1;
    HyxQelTransaction** place = &_innermost;
    while (*place != this) place = &(*place)->_outer;
    *place = _outer;
    --_UsedTransactions;
    CollectKinds();
  }
  while (!_atEnd.empty()) {
    const auto function = _atEnd.front();
    _atEnd.erase(_atEnd.begin());
    function();
  }
}

void HyxQelTransaction::AtEndOfTransaction(void (*function)()) {
  if (std::find(_atEnd.begin(), _atEnd.end(), function) == _atEnd.end()) _atEnd.push_back(function);
}

HyxQelTransaction* HyxQelTransaction::Create(unsigned kind, int) { return new HyxQelTransaction(kind); }

HyxQelTransaction* HyxQelTransaction::TrueSearch(unsigned kind, int) {
  HyxQelTransaction* found = _innermost;
  while (found && found->_kind != kind) found = found->_outer;
  return found;
}

void HyxQelTransaction::CollectKinds() {
  _AllKindOfTransactions = 0;
  for (const HyxQelTransaction* open = _innermost; open; open = open->_outer) _AllKindOfTransactions |= open->_kind;
}
