#include "session/Heap.h"

#include <cstdlib>

#ifdef __GLIBC__
#include <malloc.h>
#endif

void giveBackFreedMemory() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

void tuneHeapForLongLists() {
#ifdef __GLIBC__
    constexpr int megabyte = 1 << 20;
    // A freed text joins its neighbours at once. Left for later, each is fetched from memory a second time, and the
    // next list is scattered over the gaps.
    mallopt(M_MXFAST, 0);
    // The room of one long list is kept for the next, which would else get it from the system page by page.
    mallopt(M_TRIM_THRESHOLD, 384 * megabyte);
    mallopt(M_MMAP_THRESHOLD, 32 * megabyte);
#endif
}
