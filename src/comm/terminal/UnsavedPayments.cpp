#include "comm/terminal/UnsavedPayments.h"

#include "session/SettingsFile.h"

#include <QDateTime>

namespace {

const QString group = "cardTerminal", key = "unsaved";  // "150000 2026-12-28T14:05:00;…"
constexpr qint64 aDay = 24 * 60 * 60;

QDateTime timeOf(const QString& payment) {
    return QDateTime::fromString(payment.section(u' ', 1), Qt::ISODate);
}

QStringList payments() {
    QStringList all = setting(group, key).split(u';', Qt::SkipEmptyParts);
    all.removeIf([](const QString& each) { return timeOf(each).secsTo(QDateTime::currentDateTime()) > aDay; });
    return all;
}

qsizetype indexOf(const QStringList& all, const Amount& amount) {
    const auto found =
        std::ranges::find(all, amount.text(), [](const QString& each) { return each.section(u' ', 0, 0); });
    return found == all.end() ? -1 : found - all.begin();
}

}  // namespace

void notePayment(const Amount& amount) {
    setSetting(group, key,
               (payments() << amount.text() + u' ' + QDateTime::currentDateTime().toString(Qt::ISODate)).join(u';'));
}

void settlePayment(const Amount& amount) {
    QStringList all = payments();
    if (const qsizetype index = indexOf(all, amount); index >= 0) all.removeAt(index);
    setSetting(group, key, all.join(u';'));
}

QString timeOfPayment(const Amount& amount) {
    const QStringList all = payments();
    const qsizetype index = indexOf(all, amount);
    return index < 0 ? QString() : timeOf(all[index]).toString("HH:mm");
}
