// Loaded before the program (LD_PRELOAD), it lets no file grow from a chosen write on, as a disk that fills up. What
// stands in a file already can still be written over.
#include <dlfcn.h>
#include <sys/stat.h>
#include <sys/types.h>
#include <unistd.h>
#include <atomic>
#include <cerrno>
#include <climits>

namespace {

std::atomic<int> room{INT_MAX};  // writes that still find some

bool findsRoom(int file, off_t place, size_t size) {
    struct stat facts;
    const bool isOnDisk = file > STDERR_FILENO && fstat(file, &facts) == 0 && S_ISREG(facts.st_mode);
    if (room == INT_MAX || !isOnDisk || place + off_t(size) <= facts.st_size || room-- > 0) return true;
    room = 0;
    errno = ENOSPC;
    return false;
}

template <typename Function>
Function* next(Function*, const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

#pragma GCC visibility push(default)
extern "C" {

void leaveRoomFor(int writes) {
    room = writes;
}

ssize_t write(int file, const void* bytes, size_t size) {
    static const auto original = next(&::write, "write");
    return findsRoom(file, lseek(file, 0, SEEK_CUR), size) ? original(file, bytes, size) : -1;
}

ssize_t pwrite(int file, const void* bytes, size_t size, off_t place) {
    static const auto original = next(&::pwrite, "pwrite");
    return findsRoom(file, place, size) ? original(file, bytes, size, place) : -1;
}

ssize_t pwrite64(int file, const void* bytes, size_t size, off64_t place) {
    static const auto original = next(&::pwrite64, "pwrite64");
    return findsRoom(file, place, size) ? original(file, bytes, size, place) : -1;
}
}
