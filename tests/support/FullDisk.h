// No file takes more bytes than this while it lives, as on a full disk.
#pragma once

#include <sys/resource.h>
#include <csignal>

class FullDisk {
public:
    explicit FullDisk(rlim_t bytes = 0) : m_signalBefore(std::signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit full{bytes, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &m_before);
        std::signal(SIGXFSZ, m_signalBefore);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    void (*const m_signalBefore)(int);
    rlimit m_before;
};
