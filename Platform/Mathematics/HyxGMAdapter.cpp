/*
 * Gives persistent objects their memory from HyxWobMEM, and default answers for classes that
 * neither record nor replay.
 */
#include "HyxGMAdapter.h"
#include <new>

HyxechAttribute* HyxGMAdapter::GetRecording(HyxechSet**) const { return nullptr; }
HRESULT HyxGMAdapter::SetRecording(HyxechAttribute*, HyxechSet*) { return E_FAIL; }
HyxechAttribute* HyxGMAdapter::GetReplaying(HyxechSet**) const { return nullptr; }
HRESULT HyxGMAdapter::SetReplaying(HyxechAttribute*, HyxechSet*) { return E_FAIL; }

void* HyxGMAdapter::operator new(size_t size) {
  // A throwing operator new must not return null, so Allocate's null becomes an exception.
  if (void* const memory = HyxWobMEM::Allocate(size)) return memory;
  throw std::bad_alloc();
}
