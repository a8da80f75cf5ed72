#include "vek-core/src/arena.hpp"

namespace vek_core {
namespace {

// Trees can still be dropped while a thread ends, after its pool is gone. A flag without a destructor tells.
constinit thread_local bool pool_is_gone = false;

struct ChunkPool {
  std::vector<std::byte*> chunks;

  ChunkPool() { chunks.reserve(SyntaxArena::pooled_chunks); }
  ~ChunkPool() {
    pool_is_gone = true;
    for (std::byte* chunk : chunks) ::operator delete(chunk);
  }
};

// The thread's free chunks; null when there is no such place any more.
std::vector<std::byte*>* free_chunks() {
  if (pool_is_gone) return nullptr;
  static thread_local ChunkPool pool;
  return &pool.chunks;
}

}  // namespace

void* SyntaxArena::allocate_slow(size_t bytes) {
  const bool usual = bytes + 8 <= chunk_size;
  const size_t size = usual ? chunk_size : bytes + 8;
  Chunk& chunk = chunks_.emplace_back();
  if (auto* pool = free_chunks(); usual && pool && !pool->empty()) {
    chunk.start = pool->back();
    pool->pop_back();
  } else {
    chunk.start = static_cast<std::byte*>(::operator new(size));
  }
  chunk.size = size;
  free_ = chunk.start + bytes;
  end_ = chunk.start + size;
  return chunk.start;
}

SyntaxArena::~SyntaxArena() {
  auto* pool = free_chunks();
  for (const Chunk& chunk : chunks_) {
    if (chunk.size == chunk_size && pool && pool->size() < pooled_chunks) {
      pool->push_back(chunk.start);
    } else {
      ::operator delete(chunk.start);
    }
  }
}

size_t SyntaxArena::pool_size() {
  const auto* pool = free_chunks();
  return pool ? pool->size() : 0;
}

}  // namespace vek_core
