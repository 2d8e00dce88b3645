/*
 * Keeps the list in one text setting and rewrites it as a whole. Each function that changes it
 * takes ListLock, reads the entries, alters its copy and writes all of them back, so the lock must
 * span reading and writing, or two tills would undo each other's changes. PaymentInProgress stands
 * apart from the list: it holds one lock file per payment, whose name comes from the payment's id.
 */
#include "comm/terminal/UnsavedPayments.h"

#include "session/Markers.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Dates.h"

#include <QDateTime>
#include <QFile>

#include <algorithm>

namespace {

// "150000 2026-12-28T14:05:00.120 Sara;…". Behind the amount "?" is a doubt, "*" was named and "!" is settled; behind
// the moment, and a "/", stands the id of a payment that is noted again, or was named.
const QString group = "cardTerminal", key = "unsaved";
constexpr qint64 aDay = 24 * 60 * 60, aMonth = 30 * aDay;
constexpr int waitsMs = 5000;

QString momentNow() {
    return QDateTime::currentDateTime().toString(Qt::ISODateWithMs);
}

struct NotedPayment : UnsavedPayment {
    QString noted;  // the day begins here

    // Undoes text(). "150000?* 2026-12-28T14:05:00.120/2026-12-27T10:00:00.000 Sara" is an
    // uncertain, named payment with the id of the 27th, whose time on the list began on the 28th.
    // Without a slash both sections give the same moment.
    static NotedPayment read(const QString& text) {
        NotedPayment payment;
        QString amount = text.section(u' ', 0, 0);
        payment.isCertain = !amount.contains(u'?');
        payment.wasNamed = amount.contains(u'*');
        payment.isSettled = amount.contains(u'!');
        // The marks must have been looked up by now, since remove() changes the text itself.
        payment.amount = Amount::parse(amount.remove(u'?').remove(u'*').remove(u'!')).value_or(Amount());
        payment.noted = text.section(u' ', 1, 1).section(u'/', 0, 0);
        payment.id = text.section(u' ', 1, 1).section(u'/', -1);
        payment.payer = text.section(u' ', 2);
        const QDateTime moment = QDateTime::fromString(payment.id, Qt::ISODate);
        payment.time = moment.toString("HH:mm");
        if (moment.date() != QDate::currentDate()) payment.time += " (" + DateToCalendarText(moment) + ')';
        return payment;
    }
    QString text() const {
        return amount.text() + (isCertain ? "" : "?") + (wasNamed ? "*" : "") + (isSettled ? "!" : "") + u' ' + noted +
               (noted == id ? QString() : u'/' + id) + u' ' + payer;
    }
    // Old payments are no longer named. Unnamed ones stay for a month, so that holidays don't hide them.
    bool isOld() const {
        // secsTo() answers 0 for a moment that can't be read, so such an entry stays.
        return QDateTime::fromString(noted, Qt::ISODate).secsTo(QDateTime::currentDateTime()) >
               (wasNamed ? aDay : aMonth);
    }
};

// Waits while another till that shares the folder changes the list. After a while it goes on all the same, since that
// till may have been killed.
struct ListLock {
    QLockFile file{dataRoot() + QStringLiteral("/card-list.lock")};
    ListLock() { file.tryLock(waitsMs); }
};

std::vector<NotedPayment> notedPayments() {
    std::vector<NotedPayment> all;
    for (const QString& text : setting(group, key).split(u';', Qt::SkipEmptyParts))
        all.push_back(NotedPayment::read(text));
    // Only this copy loses the old entries; the setting keeps them until the next keepNoted().
    std::erase_if(all, &NotedPayment::isOld);
    return all;
}

void keepNoted(const std::vector<NotedPayment>& all) {
    QStringList texts;
    for (const NotedPayment& payment : all) texts << payment.text();
    setSetting(group, key, texts.join(u';'));
}

// A semicolon in a name would split the entry in two. The list is searched with names treated the
// same way, so both must pass through here.
QString plainPayer(QString payer) {
    return payer.remove(u';').trimmed();
}

void replaceNoted(NotedPayment& noted, const UnsavedPayment& payment) {
    // The first naming starts the 24 hours anew. This has to come before the assignment, which
    // overwrites the old wasNamed.
    if (payment.wasNamed && !noted.wasNamed) noted.noted = momentNow();
    static_cast<UnsavedPayment&>(noted) = payment;
    noted.payer = plainPayer(payment.payer);
}

// Windows allows no colon in a file name, so the id ending in "T14:05:00.120" gives a file ending
// in "T140500.120.lock".
QString lockOf(QString id) {
    return dataRoot() + QStringLiteral("/card-") + id.remove(u':') + QStringLiteral(".lock");
}

}  // namespace

std::vector<UnsavedPayment> unsavedPayments(const QString& payer) {
    const std::vector<NotedPayment> all = notedPayments();
    // New entries are appended, so reading backwards puts the latest first; the stable partition
    // keeps that order within both groups.
    std::vector<UnsavedPayment> latestFirst(all.rbegin(), all.rend());
    std::ranges::stable_partition(latestFirst,
                                  [own = plainPayer(payer)](const auto& each) { return each.payer == own; });
    return latestFirst;
}

QString notePayment(const Amount& amount, const QString& payer) {
    const ListLock lock;
    std::vector<NotedPayment> all = notedPayments();
    NotedPayment payment;
    payment.id = payment.noted = momentNow();
    payment.amount = amount;
    payment.payer = plainPayer(payer);
    all.push_back(payment);
    keepNoted(all);
    return payment.id;
}

void noteAgain(const UnsavedPayment& payment) {
    const ListLock lock;
    std::vector<NotedPayment> all = notedPayments();
    auto known = std::ranges::find(all, payment.id, &NotedPayment::id);
    // An entry that was dropped or has expired returns with a new moment, and replaceNoted() gives
    // it back its old id.
    if (known == all.end()) known = all.insert(known, NotedPayment{{}, momentNow()});
    replaceNoted(*known, payment);
    keepNoted(all);
}

void changeNoted(const UnsavedPayment& payment) {
    const ListLock lock;
    std::vector<NotedPayment> all = notedPayments();
    const auto known = std::ranges::find(all, payment.id, &NotedPayment::id);
    if (known == all.end()) return;
    replaceNoted(*known, payment);
    keepNoted(all);
}

bool dropPayment(const QString& id) {
    const ListLock lock;
    std::vector<NotedPayment> all = notedPayments();
    if (std::erase_if(all, [&](const NotedPayment& payment) { return payment.id == id; }) == 0) return false;
    keepNoted(all);
    return true;
}

PaymentInProgress::PaymentInProgress(const QString& id) : m_lock(lockOf(id)) {
    m_lock.tryLock(0);
}

bool PaymentInProgress::is(const QString& id) {
    constexpr int longerThanAnyMs = 600'000;
    QLockFile lock(lockOf(id));
    // By default QLockFile takes a lock older than 30 seconds for a leftover, and a customer may
    // stand at the terminal for longer.
    lock.setStaleLockTime(longerThanAnyMs);
    // Without the first test, asking about a payment would create its lock file. If the lock can
    // be had, its owner is gone, and it is released again on return.
    return QFile::exists(lockOf(id)) && !lock.tryLock(0);
}
