#pragma once

class HyxExtGeoOperator;

// What a record keeps of the outputs of a topological operator. Such operators come from other libraries, which derive
// from this class.
class HyxTopCheckJournal {
public:
  virtual ~HyxTopCheckJournal() = default;

  // The extension that holds the recorded error of the run; it may be null.
  virtual HyxExtGeoOperator* GetExtension() const = 0;
};
