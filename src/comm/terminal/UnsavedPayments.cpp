#include "comm/terminal/UnsavedPayments.h"

#include "session/SettingsFile.h"

#include <QDateTime>

namespace {

const QString group = "cardTerminal", key = "unsaved";  // "150000 2026-12-28T14:05:00 Sara;…"
constexpr qint64 aDay = 24 * 60 * 60;

QDateTime timeOf(const QString& payment) {
    return QDateTime::fromString(payment.section(u' ', 1, 1), Qt::ISODate);
}

QStringList payments() {
    QStringList all = setting(group, key).split(u';', Qt::SkipEmptyParts);
    all.removeIf([](const QString& each) { return timeOf(each).secsTo(QDateTime::currentDateTime()) > aDay; });
    return all;
}

QString payerOf(const QString& payment) {
    return payment.section(u' ', 2);
}

QString plain(QString payer) {
    return payer.remove(u';').trimmed();
}

qsizetype indexOf(const QStringList& all, const Amount& amount, const QString& payer) {
    qsizetype found = -1;
    for (qsizetype index = all.size() - 1; index >= 0; --index) {
        if (all[index].section(u' ', 0, 0) != amount.text()) continue;
        found = index;
        if (payerOf(all[index]) == plain(payer)) break;
    }
    return found;
}

}  // namespace

void notePayment(const Amount& amount, const QString& payer) {
    const QString time = QDateTime::currentDateTime().toString(Qt::ISODate);
    setSetting(group, key, (payments() << amount.text() + u' ' + time + u' ' + plain(payer)).join(u';'));
}

void settlePayment(const Amount& amount, const QString& payer) {
    QStringList all = payments();
    if (const qsizetype index = indexOf(all, amount, payer); index >= 0) all.removeAt(index);
    setSetting(group, key, all.join(u';'));
}

std::optional<UnsavedPayment> unsavedPayment(const Amount& amount, const QString& payer) {
    const QStringList all = payments();
    const qsizetype index = indexOf(all, amount, payer);
    if (index < 0) return {};
    return UnsavedPayment{timeOf(all[index]).toString("HH:mm"), payerOf(all[index])};
}
