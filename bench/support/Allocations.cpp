#include "bench/support/Allocations.h"

#include <cstdlib>
#include <new>

// In a file of its own, so that no call is inlined into a caller that frees.
namespace {
size_t s_count = 0;
}

size_t AllocationCount() {
    return s_count;
}

void* operator new(size_t size) {
    ++s_count;
    if (void* const memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
