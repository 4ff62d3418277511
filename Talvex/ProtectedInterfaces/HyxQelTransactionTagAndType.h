#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelTransaction.h"

// A transaction for one object, known by its tag and geometric type, which the filter table of HyxQelTransaction can
// leave out.
class HyxQelTransactionTagAndType : public HyxQelTransaction {
public:
  HyxDeclareClassPool(HyxQelTransactionTagAndType, 10, hyxqelPoolTEMP)

  static HyxQelTransactionTagAndType* Create(unsigned tag, unsigned geometricType);   // the caller deletes it

  // Answers 0 when the table has an entry with the same tag, and a type whose bits are all in that of this transaction.
  unsigned char IsTransactionFilteredByTagAndType() override;

private:
  HyxQelTransactionTagAndType(unsigned tag, unsigned geometricType)
      : HyxQelTransaction(TagAndType, 0, tag, geometricType) {}
};
