#include "HyxIQelUnknown.h"
#include "HyxGMAdapter.h"

void* HyxIQelUnknown::operator new(size_t size) { return HyxGMAdapter::operator new(size); }
void HyxIQelUnknown::operator delete(void* interface, size_t size) { HyxGMAdapter::operator delete(interface, size); }
