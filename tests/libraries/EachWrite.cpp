// Loaded before the program (LD_PRELOAD), it stops in front of each call that changes a file, says so on standard
// output and waits for a letter on standard input. Whoever started the program can look meanwhile at what a kill would
// leave. Pipes, sockets and the terminal don't count.
#include <dlfcn.h>
#include <sys/stat.h>
#include <sys/types.h>
#include <sys/uio.h>
#include <unistd.h>
#include <atomic>
#include <cstdio>
#include <mutex>

namespace {

// Off until watchEachWrite is called, so what the program writes before that passes without a
// stop.
std::atomic<bool> areWatched{false};
// Recursive, so that a watched call that reaches another one in its own thread doesn't wait for
// itself.
std::recursive_mutex oneAtATime;

// Lives as long as the call, so that no thread writes while another one waits.
class Turn {
public:
    Turn() : Turn(areWatched.load()) {}
    // The && yields a bool, which selects the private constructor; an int would lead back to this
    // one. While nothing is watched, fstat isn't called either.
    explicit Turn(int file) : Turn(areWatched && isOnDisk(file)) {}

private:
    explicit Turn(bool isWatched) {
        if (!isWatched) return;
        // Taken before the notice and held by the member until the real call has returned, so
        // notices and letters stay in pairs.
        m_lock = std::unique_lock(oneAtATime);
        constexpr char notice[] = "\nabout to write\n";
        char letter = 0;
        // This write and its notice pass through the function defined below, which lets standard
        // output go unwatched; otherwise each notice would announce itself without end. If the
        // input is closed, _exit ends the program before the announced call and runs no exit
        // handlers, which might write more.
        if (write(STDOUT_FILENO, notice, sizeof notice - 1) < 0 || read(STDIN_FILENO, &letter, 1) != 1) _exit(1);
    }
    static bool isOnDisk(int file) {
        struct stat facts;
        // Descriptors 0 to 2 never count, even when they are redirected into a file.
        return file > STDERR_FILENO && fstat(file, &facts) == 0 && S_ISREG(facts.st_mode);
    }

    std::unique_lock<std::recursive_mutex> m_lock;
};

// The first argument serves only for its type, so the pointer found has the same signature as the
// function it stands behind.
template <typename Function>
Function* next(Function*, const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

#pragma GCC visibility push(default)
// Looked up once for each function, on its first call. RTLD_NEXT finds the definition after this
// library's own; a plain call by name would come back here.
#define PASS_ON(name, ...)                             \
    static const auto original = next(&::name, #name); \
    return original(__VA_ARGS__)
// The parameter list must call the descriptor that is written to "file", since the macro's body
// uses that name.
#define ON_FILE(result, name, parameters, ...) \
    result name parameters {                   \
        const Turn turn(file);                 \
        PASS_ON(name, __VA_ARGS__);            \
    }
// There is no descriptor to test, so each of these calls stops, whatever its path leads to.
#define ON_PATH(result, name, parameters, ...) \
    result name parameters noexcept {          \
        const Turn turn;                       \
        PASS_ON(name, __VA_ARGS__);            \
    }
extern "C" {

void watchEachWrite() {
    areWatched = true;
}

ON_FILE(ssize_t, write, (int file, const void* bytes, size_t size), file, bytes, size)
ON_FILE(ssize_t, writev, (int file, const iovec* parts, int number), file, parts, number)
ON_FILE(ssize_t, pwrite, (int file, const void* bytes, size_t size, off_t place), file, bytes, size, place)
ON_FILE(ssize_t, pwrite64, (int file, const void* bytes, size_t size, off64_t place), file, bytes, size, place)
ON_FILE(int, fsync, (int file), file)
ON_FILE(int, fdatasync, (int file), file)
ON_PATH(int, rename, (const char* from, const char* to), from, to)
ON_PATH(int, renameat, (int from, const char* name, int to, const char* newName), from, name, to, newName)
ON_PATH(int, renameat2, (int from, const char* name, int to, const char* newName, unsigned how), from, name, to,
        newName, how)
ON_PATH(int, link, (const char* from, const char* to), from, to)
ON_PATH(int, unlink, (const char* path), path)
ON_PATH(int, unlinkat, (int folder, const char* path, int how), folder, path, how)
ON_PATH(int, remove, (const char* path), path)
ON_PATH(int, mkdir, (const char* path, mode_t mode), path, mode)
ON_PATH(int, rmdir, (const char* path), path)

int ftruncate(int file, off_t size) noexcept {
    const Turn turn(file);
    PASS_ON(ftruncate, file, size);
}
int ftruncate64(int file, off64_t size) noexcept {
    const Turn turn(file);
    PASS_ON(ftruncate64, file, size);
}
ssize_t copy_file_range(int from, off64_t* start, int file, off64_t* place, size_t size, unsigned how) {
    // Only the target decides: what is read from doesn't change.
    const Turn turn(file);
    PASS_ON(copy_file_range, from, start, file, place, size, how);
}
ssize_t sendfile64(int file, int from, off64_t* start, size_t size) noexcept {
    const Turn turn(file);
    PASS_ON(sendfile64, file, from, start, size);
}
}
