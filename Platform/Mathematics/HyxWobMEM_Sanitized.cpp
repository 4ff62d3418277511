// The pool of persistent objects under the address sanitizer, in place of HyxWobMEM.cpp.
//
// Each block is an allocation of its own on the sanitizer's heap, of exactly the size asked for. So the sanitizer
// reports an access beyond a block or to one that was given back, with the calls that took and freed it. It holds freed
// memory back for a long while and leaves its contents alone, and for so long HoldsReleasedWord finds the mark there.
//
// Leak detection by itself reports only what can't be reached, and the library can reach every container that was not
// closed, with all its objects. So each block has a receipt: a second allocation, to which no pointer leads and which
// is freed with the block. The receipt of a block that is still taken at the end is reported as a leak.
#include "HyxAddressSanitizer.h"
#ifdef HYX_ADDRESS_SANITIZER

#include "HyxGMAdapter.h"
#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <new>
#include <sanitizer/asan_interface.h>
#include <sanitizer/lsan_interface.h>
#include <string_view>

namespace {

constexpr uint32_t poolSignature = 0xB10CB10C;   // any number that is unlikely to stand there by chance
constexpr int addressBits = 48;                  // no address of a process has more

// Stands before each block, and is poisoned. The sanitizer overwrites the first 8 bytes of what is freed: here they are
// no part of the block, and no longer needed.
struct alignas(16) Header {
  uintptr_t invertedReceipt;   // inverted, so that leak detection doesn't take it for a pointer
  uint32_t size;
  uint32_t signature;
};

// Before memory that is not of the pool lies a red zone of the sanitizer, which these read just as well.
[[gnu::no_sanitize_address]] bool IsOfPool(const Header* header) { return header->signature == poolSignature; }
[[gnu::no_sanitize_address]] uint32_t SizeOf(const Header* header) { return header->size; }
[[gnu::no_sanitize_address]] void* ReceiptOf(const Header* header) {
  return reinterpret_cast<void*>(~header->invertedReceipt);
}

// The stores are volatile, or the compiler would drop them before the memory is freed. They are checked, so a block
// that is given back twice is reported here.
void FillReleased(void* block, uint32_t size) {
  auto* const words = static_cast<volatile unsigned*>(block);
  for (uint32_t i = 0; i < size / sizeof(unsigned); ++i) words[i] = HyxWobMEM::ReleasedWord;
}

}

void* HyxWobMEM::Allocate(size_t size) {
  if (size > LargestBlock) return ::operator new(size, std::nothrow);
  const uint32_t blockSize = std::max(size, sizeof ReleasedWord);
  void* const receipt = std::malloc(blockSize);   // of the block's size, which the report of a leak then tells
  void* const memory = std::malloc(sizeof(Header) + blockSize);
  if (!receipt || !memory) {
    std::free(receipt);
    std::free(memory);
    return nullptr;
  }
  Header* const header = new (memory) Header{~reinterpret_cast<uintptr_t>(receipt), blockSize, poolSignature};
  __asan_poison_memory_region(header, sizeof(Header));
  __lsan_ignore_object(header);   // the receipt is reported in its place
  return header + 1;
}

void HyxWobMEM::Free(void* block) {
  if (!block) return;
  Header* const header = static_cast<Header*>(block) - 1;
  if (!IsOfPool(header)) return ::operator delete(block);
  FillReleased(block, SizeOf(header));
  std::free(ReceiptOf(header));
  std::free(header);
}

int HyxWobMEM::IsInsideMemoryPool(const void* address) {
  const auto place = reinterpret_cast<uintptr_t>(address);
  if (place >> addressBits) return 0;   // the sanitizer would stop at such an address

  // The sanitizer finds the allocation that is nearest to the address, also among the freed ones that it holds back.
  void* start = nullptr;
  size_t size = 0;
  const std::string_view kind = __asan_locate_address(const_cast<void*>(address), nullptr, 0, &start, &size);
  if (kind != "heap" || size <= sizeof(Header)) return 0;
  const auto* const header = static_cast<const Header*>(start);
  const auto block = reinterpret_cast<uintptr_t>(header + 1);
  return IsOfPool(header) && block <= place && place < block + SizeOf(header);
}

int HyxWobMEM::IsReleased(const void* address) {
  return IsInsideMemoryPool(address) && __asan_address_is_poisoned(address);
}

#endif
