/*
 * Each added line joins a list of at most sixty, which is at once turned into bytes that a signal
 * handler or a sanitizer's callback can write out as they are. Bytes and handlers belong to the
 * whole process, so one trail should live at a time.
 */
#include "Trail.h"

#include <unistd.h>

#include <csignal>

// Weak, so that its address is null in a program without a sanitizer.
extern "C" [[gnu::weak]] void __sanitizer_set_death_callback(void (*callback)());

namespace {

constexpr int linesKept = 60;
constexpr int deadlySignals[] = {SIGSEGV, SIGABRT, SIGFPE, SIGBUS, SIGILL};

QByteArray lastWords;  // ready beforehand: a dying process can only write

void sayLastWords() {
    [[maybe_unused]] const auto written = write(STDERR_FILENO, lastWords.constData(), size_t(lastWords.size()));
}

void die(int signal) {
    sayLastWords();
    // With the default action back, the signal raised again ends the process as it would have
    // without a handler.
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

// A sanitizer catches the faults itself, and tells more about them.
void handleSignals(void (*handler)(int)) {
    for (const int signal : deadlySignals)
        if (signal == SIGABRT || !__sanitizer_set_death_callback) std::signal(signal, handler);
}

}  // namespace

Trail::Trail(const QString& heading, bool aloud) : m_heading(heading), m_aloud(aloud) {
    if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(sayLastWords);
    handleSignals(die);
}

Trail::~Trail() {
    handleSignals(SIG_DFL);
    lastWords.clear();
}

void Trail::add(const QString& line) {
    if (m_aloud) std::fprintf(stderr, "%s\n", qUtf8Printable(line));
    m_lines << line;
    if (m_lines.size() > linesKept) m_lines.removeFirst();
    lastWords = end().toUtf8();
}

QString Trail::end() const {
    return m_heading + u'\n' + m_lines.join(u'\n') + u'\n';
}
