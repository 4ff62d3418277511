// The pool of persistent objects. Under the address sanitizer, HyxWobMEM_Sanitized.cpp takes its place.
#include "HyxAddressSanitizer.h"
#ifndef HYX_ADDRESS_SANITIZER

#include "HyxGMAdapter.h"
#include <algorithm>
#include <atomic>
#include <bit>
#include <cstdint>
#include <cstdlib>
#include <mutex>
#include <new>
#include <sys/mman.h>
#include <thread>
#include <utility>

namespace {

constexpr uint32_t blockStep = 16;
constexpr uint32_t chunkSize = 64 * 1024;
constexpr uint64_t releasedWord = HyxWobMEM::ReleasedWord;

// Each group of threads has a pool of its own, so that threads rarely wait for each other.
constexpr unsigned groupCount = 16;

// Held for a few instructions and rarely contended; std::mutex would double the cost of a block.
class Lock {
public:
  void lock() {
    while (!try_lock()) std::this_thread::yield();
  }
  bool try_lock() { return !_isTaken.exchange(true, std::memory_order_acquire); }
  void unlock() { _isTaken.store(false, std::memory_order_release); }

private:
  std::atomic<bool> _isTaken = false;
};

struct Chunk;

// The chunks that a group of threads has for one size of blocks.
struct alignas(64) Bin {
  Lock lock;
  Chunk* withRoom = nullptr;
};

// Blocks of one size, in memory aligned to chunkSize. This description of them stands apart: at the start of each
// chunk, all of them would share a few places in the cache. For blocks from 256 bytes up it is one cache line.
struct alignas(64) Chunk {
  char* const blocks;
  std::atomic<Bin*> bin;   // whose lock guards this and all that changes below
  Chunk* nextWithRoom = nullptr;
  const uint16_t blockSize;
  const uint16_t blockCount = chunkSize / blockSize;
  uint16_t freeCount = blockCount;
  uint16_t lowestWord = 0;                                // no word before it has a free block
  uint64_t freeBlocks[chunkSize / blockStep / 64] = {};   // one bit for each

  Chunk(char* blocks, Bin& bin, uint32_t blockSize) : blocks(blocks), bin(&bin), blockSize(blockSize) {
    for (uint32_t i = 0; i < blockCount; ++i) freeBlocks[i / 64] |= BitOf(i);
  }

  static uint64_t BitOf(uint32_t block) { return uint64_t(1) << block % 64; }
  uint32_t IndexOf(const void* address) const {
    return static_cast<uint32_t>(static_cast<const char*>(address) - blocks) / blockSize;
  }

  // The chunk must have a free block.
  char* Take() {
    while (!freeBlocks[lowestWord]) ++lowestWord;
    uint64_t& word = freeBlocks[lowestWord];
    const uint32_t block = 64 * lowestWord + std::countr_zero(word);
    word &= word - 1;
    --freeCount;
    return blocks + block * blockSize;
  }
  void GiveBack(uint32_t block) {
    freeBlocks[block / 64] |= BitOf(block);
    lowestWord = std::min<uint32_t>(lowestWord, block / 64);
    ++freeCount;
  }
};

// The chunk at each 64 KiB of the address space: one table for 4 GiB, made when first needed.
typedef std::atomic<Chunk*> Region[65536];
constinit std::atomic<Region*> regions[65536];

Chunk* FindChunk(const void* address) {
  const auto place = reinterpret_cast<uintptr_t>(address);
  if (place >> 48) return nullptr;
  const Region* const region = regions[place >> 32].load(std::memory_order_acquire);
  return region ? (*region)[place >> 16 & 0xFFFF].load(std::memory_order_acquire) : nullptr;
}

// Answers null when there is no memory. This and TakeOver are rarely needed, and would slow Allocate down inside it.
[[gnu::noinline]] Chunk* MakeChunk(Bin& bin, uint32_t blockSize) {
  static constinit std::mutex mutex;
  static constinit char* spare = nullptr;
  static constinit char* end = nullptr;

  const std::lock_guard lock(mutex);
  if (spare == end) {
    // In huge pages: the first use of an ordinary one costs more than all the objects in it.
    constexpr size_t hugePage = 2 * 1024 * 1024;
    constexpr size_t size = 8 * hugePage;
    spare = static_cast<char*>(std::aligned_alloc(hugePage, size));
    end = spare ? spare + size : nullptr;
    if (!spare) return nullptr;
    madvise(spare, size, MADV_HUGEPAGE);
  }
  const auto place = reinterpret_cast<uintptr_t>(spare);
  std::atomic<Region*>& region = regions[place >> 32];
  if (!region) region = static_cast<Region*>(std::calloc(1, sizeof(Region)));
  if (!region) return nullptr;
  Chunk* const chunk = new (std::nothrow) Chunk(spare, bin, blockSize);
  if (!chunk) return nullptr;
  (*region)[place >> 16 & 0xFFFF].store(chunk, std::memory_order_release);
  spare += chunkSize;
  return chunk;
}

// Has a bin for each size.
struct Pool {
  Bin& BinOf(uint32_t blockSize) { return bins[blockSize / blockStep - 1]; }

  Bin bins[HyxWobMEM::LargestBlock / blockStep];
};
constinit Pool pools[groupCount];

// Threads are spread evenly over the groups.
Pool& PoolOfThread() {
  static constinit std::atomic<unsigned> threadCount = 0;
  // With that model, reading it takes one instruction instead of a call.
  [[gnu::tls_model("initial-exec")]] static constinit thread_local Pool* pool = nullptr;
  if (!pool) pool = &pools[threadCount.fetch_add(1, std::memory_order_relaxed) % groupCount];
  return *pool;
}

// Locks the bin of the chunk and answers it. Until then, another group may take the chunk over.
inline Bin& LockBinOf(const Chunk& chunk) {
  for (;;) {
    Bin& bin = *chunk.bin.load(std::memory_order_relaxed);
    bin.lock.lock();
    if (chunk.bin.load(std::memory_order_relaxed) == &bin) return bin;
    bin.lock.unlock();
  }
}

// Lets the bin, which is locked, have a chunk of another group. Answers null when none has much room. So what one
// thread has given back serves all others, and a program that works on another thread each time doesn't grow with each.
[[gnu::noinline]] Chunk* TakeOver(Bin& bin, uint32_t blockSize) {
  for (Pool& pool : pools) {
    Bin& other = pool.BinOf(blockSize);
    const std::unique_lock lock(other.lock, std::try_to_lock);   // never waits for a group that may wait for this one
    Chunk* const chunk = lock ? other.withRoom : nullptr;
    if (!chunk || chunk->freeCount < chunk->blockCount / 2) continue;
    other.withRoom = std::exchange(chunk->nextWithRoom, nullptr);
    chunk->bin = &bin;
    return chunk;
  }
  return nullptr;
}

// The stores are volatile, or the compiler might drop them: in its view nobody reads a deleted object.
void FillReleased(char* block, uint32_t size) {
  auto* const words = reinterpret_cast<volatile uint64_t*>(block);
  for (uint32_t i = 0; i < size / sizeof(uint64_t); ++i) words[i] = releasedWord << 32 | releasedWord;
}

}

void* HyxWobMEM::Allocate(size_t size) {
  if (size > LargestBlock) return ::operator new(size, std::nothrow);
  const uint32_t blockSize = blockStep * std::max<uint32_t>((size + blockStep - 1) / blockStep, 1);
  Bin& bin = PoolOfThread().BinOf(blockSize);
  const std::lock_guard lock(bin.lock);
  if (!bin.withRoom) bin.withRoom = TakeOver(bin, blockSize);
  if (!bin.withRoom) bin.withRoom = MakeChunk(bin, blockSize);
  Chunk* const chunk = bin.withRoom;
  if (!chunk) return nullptr;
  char* const block = chunk->Take();
  if (chunk->freeCount == 0) bin.withRoom = chunk->nextWithRoom;
  return block;
}

void HyxWobMEM::Free(void* block) {
  Chunk* const chunk = FindChunk(block);
  if (!chunk) return ::operator delete(block);
  FillReleased(static_cast<char*>(block), chunk->blockSize);

  const uint32_t index = chunk->IndexOf(block);
  Bin& bin = LockBinOf(*chunk);
  const std::lock_guard lock(bin.lock, std::adopt_lock);
  if (chunk->freeCount == 0) chunk->nextWithRoom = std::exchange(bin.withRoom, chunk);
  chunk->GiveBack(index);
}

int HyxWobMEM::IsInsideMemoryPool(const void* address) {
  const Chunk* const chunk = FindChunk(address);
  return chunk && chunk->IndexOf(address) < chunk->blockCount;
}

int HyxWobMEM::IsReleased(const void* address) {
  if (!IsInsideMemoryPool(address)) return 0;
  const Chunk* const chunk = FindChunk(address);
  const uint32_t block = chunk->IndexOf(address);
  const std::lock_guard lock(LockBinOf(*chunk).lock, std::adopt_lock);
  return (chunk->freeBlocks[block / 64] & Chunk::BitOf(block)) != 0;
}

#endif
