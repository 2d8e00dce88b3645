/*
 * Everyone who works holds a shared flock on one file in the book's folder, so the exclusive lock
 * comes only when the others have let go of theirs. Without a folder the file stays closed, and
 * the look runs at once.
 */
#include "Quiet.h"

#include <QDir>
#include <QScopeGuard>

#include <sys/file.h>

#include <cerrno>

namespace {

constexpr int passedAtMost = 5;

}  // namespace

Quiet::Quiet(const QString& folder) {
    if (folder.isEmpty()) return;
    m_sign.setFileName(QDir(folder).filePath("monkeys"));
    if (!m_sign.open(QIODevice::ReadWrite)) throw std::runtime_error("the folder can't be written");
    keep(LOCK_SH);
}

void Quiet::keep(int operation) {
    while (m_sign.isOpen() && flock(m_sign.handle(), operation) != 0 && errno == EINTR) {
    }
}

void Quiet::whenAlone(const std::function<void()>& look) {
    keep(LOCK_EX);
    const auto goOn = qScopeGuard([this] { keep(LOCK_SH); });
    m_passed = 0;
    look();
}

void Quiet::ifAlone(const std::function<void()>& look) {
    // Five calls give way, the sixth looks and the count begins anew.
    if (!m_sign.isOpen() || ++m_passed > passedAtMost) return whenAlone(look);
    keep(LOCK_UN);  // for a moment: others may be waiting for it
    keep(LOCK_SH);
}
