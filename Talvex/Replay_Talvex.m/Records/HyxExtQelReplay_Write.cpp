#include "HyxExtQelReplay.h"
#include "HyxTalvexError.h"

HRESULT HyxExtQelReplay::WriteOperator(void*, HyxMathStream&, int, short) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "HyxExtQelReplay::WriteOperator", IsA());
}

HRESULT HyxExtQelReplay::HyxSaveQelReplay(HyxQelOperator*, HyxQelStream&, int, short, unsigned char, HyxechAttribute*) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "HyxExtQelReplay::HyxSaveQelReplay", IsA());
}

HRESULT HyxExtQelReplay::CompositeWriteAfter(HyxQelStream&, HyxQelStreamImpl&, HyxQelOperator*, HyxError*,
                                             unsigned char&) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "HyxExtQelReplay::CompositeWriteAfter",
                                IsA());
}
