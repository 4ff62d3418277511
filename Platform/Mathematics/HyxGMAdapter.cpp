#include "HyxGMAdapter.h"
#include <algorithm>
#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <mutex>
#include <new>
#include <utility>

namespace {

constexpr uint32_t blockStep = 16, largestBlock = 4096;
constexpr uint32_t chunkSize = 64 * 1024;
constexpr uint64_t releasedWord = 0xFACADE17;

// A piece of the pool, aligned to its size: this head, a link for each block, and the blocks at the end, all of one size.
struct Chunk {
  static constexpr uint16_t inUse = 0xFFFF, none = 0xFFFE;   // links of a block that isn't free, and of the last free one

  Chunk* madeBefore;   // keeps all chunks in sight of leak detection, and so the heap memory that their objects own
  Chunk* nextWithRoom = nullptr;
  uint32_t blockSize, blockCount;
  uint16_t firstFree = 0;

  Chunk(Chunk* madeBefore, uint32_t blockSize) : madeBefore(madeBefore), blockSize(blockSize) {
    blockCount = (chunkSize - sizeof(Chunk)) / (blockSize + sizeof(uint16_t));
    for (uint32_t i = 0; i < blockCount; ++i) Link(i) = i + 1 < blockCount ? i + 1 : none;
  }

  uint16_t& Link(uint32_t block) { return reinterpret_cast<uint16_t*>(this + 1)[block]; }
  char* Blocks() { return reinterpret_cast<char*>(this) + chunkSize - blockCount * blockSize; }
};

// For each 64 KiB of the address space, whether they are a chunk: one table for 4 GiB, made when first needed.
typedef std::atomic<bool> Marks[65536];
constinit std::atomic<Marks*> marks[65536];

Chunk* FindChunk(const void* address) {
  const auto place = reinterpret_cast<uintptr_t>(address);
  if (place >> 48) return nullptr;
  const Marks* const region = marks[place >> 32].load(std::memory_order_acquire);
  if (!region || !(*region)[place >> 16 & 0xFFFF].load(std::memory_order_acquire)) return nullptr;
  return reinterpret_cast<Chunk*>(place & ~uintptr_t(chunkSize - 1));
}

bool Mark(Chunk* chunk) {
  const auto place = reinterpret_cast<uintptr_t>(chunk);
  std::atomic<Marks*>& region = marks[place >> 32];
  if (!region) region = static_cast<Marks*>(std::calloc(1, sizeof(Marks)));
  if (!region) return false;
  (*region)[place >> 16 & 0xFFFF].store(true, std::memory_order_release);
  return true;
}

// Null when there is no memory. Alignment costs the room of one more chunk, so sixteen are taken from the heap at a time.
Chunk* MakeChunk(uint32_t blockSize) {
  static constinit std::mutex mutex;
  static constinit Chunk* latest = nullptr;
  static constinit char *spare = nullptr, *end = nullptr;

  const std::lock_guard lock(mutex);
  if (spare == end) {
    constexpr size_t size = 16 * chunkSize;
    spare = static_cast<char*>(std::aligned_alloc(chunkSize, size));
    end = spare ? spare + size : nullptr;
    if (!spare) return nullptr;
  }
  Chunk* const chunk = new (spare) Chunk(latest, blockSize);
  if (!Mark(chunk)) return nullptr;
  spare += chunkSize;
  return latest = chunk;
}

// The chunks of one size of blocks.
struct Bin {
  std::mutex mutex;
  Chunk* withRoom = nullptr;
};
constinit Bin bins[largestBlock / blockStep];

Bin& BinOf(uint32_t blockSize) { return bins[blockSize / blockStep - 1]; }

// Stores that the compiler keeps, though nobody may read a deleted object.
void FillReleased(char* block, uint32_t size) {
  auto* const words = reinterpret_cast<volatile uint64_t*>(block);
  for (uint32_t i = 0; i < size / sizeof(uint64_t); ++i) words[i] = releasedWord << 32 | releasedWord;
}

}

void* HyxWobMEM::Allocate(size_t size) {
  if (size > largestBlock) return ::operator new(size, std::nothrow);
  const uint32_t blockSize = blockStep * std::max<uint32_t>((size + blockStep - 1) / blockStep, 1);
  Bin& bin = BinOf(blockSize);
  const std::lock_guard lock(bin.mutex);
  if (!bin.withRoom) bin.withRoom = MakeChunk(blockSize);
  Chunk* const chunk = bin.withRoom;
  if (!chunk) return nullptr;

  const uint32_t block = chunk->firstFree;
  chunk->firstFree = std::exchange(chunk->Link(block), Chunk::inUse);
  if (chunk->firstFree == Chunk::none) bin.withRoom = chunk->nextWithRoom;
  return chunk->Blocks() + block * blockSize;
}

void HyxWobMEM::Free(void* address) {
  Chunk* const chunk = FindChunk(address);
  if (!chunk) return ::operator delete(address);
  FillReleased(static_cast<char*>(address), chunk->blockSize);

  const uint32_t block = static_cast<uint32_t>(static_cast<char*>(address) - chunk->Blocks()) / chunk->blockSize;
  Bin& bin = BinOf(chunk->blockSize);
  const std::lock_guard lock(bin.mutex);
  if (chunk->firstFree == Chunk::none) chunk->nextWithRoom = std::exchange(bin.withRoom, chunk);
  chunk->Link(block) = std::exchange(chunk->firstFree, block);
}

int HyxWobMEM::IsInsideMemoryPool(const void* address) {
  Chunk* const chunk = FindChunk(address);
  return chunk && address >= chunk->Blocks();
}

int HyxWobMEM::IsReleased(const void* address) {
  if (!IsInsideMemoryPool(address)) return 0;
  Chunk* const chunk = FindChunk(address);
  const std::lock_guard lock(BinOf(chunk->blockSize).mutex);
  return chunk->Link((static_cast<const char*>(address) - chunk->Blocks()) / chunk->blockSize) != Chunk::inUse;
}

HyxechAttribute* HyxGMAdapter::GetRecording(HyxechSet**) const { return nullptr; }
HRESULT HyxGMAdapter::SetRecording(HyxechAttribute*, HyxechSet*) { return E_FAIL; }
HyxechAttribute* HyxGMAdapter::GetReplaying(HyxechSet**) const { return nullptr; }
HRESULT HyxGMAdapter::SetReplaying(HyxechAttribute*, HyxechSet*) { return E_FAIL; }

void* HyxGMAdapter::operator new(size_t size) {
  if (void* const memory = HyxWobMEM::Allocate(size)) return memory;
  throw std::bad_alloc();
}
