#include "posting/vouchers/SaveQueue.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/AtWork.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QThread>

#include <utility>

namespace {

const int millisecondsBetweenPolls = 2;
constexpr std::chrono::milliseconds usualSave{300};

constexpr Phrase saving{u"در حال ذخیره سازی اطلاعات ...", u"Storing information ...", u"تخزين المعلومات ..."};

// SQL conditions for tickets in the queue `table` that this program couldn't delete, as after a lost connection. The
// program's next save in this queue deletes them, since they hold up all stations. The conditions name the user, too:
// after books are restored from a backup, another user may draw the same ticket number.
QStringList& leftBehind(QStringView table) {
    static QHash<QString, QStringList> all;
    return all[DmHesab().ServerDatabase + u'.' + table.toString()];
}

}  // namespace

SaveQueueTicket::SaveQueueTicket(const SaveQueue& queue, bool inNetwork) : m_queue(queue) {
    if (!inNetwork) return;
    int oldest = 0;
    try {
        draw();
        const int inFront = oldestTicket();
        oldest = inFront == m_ticket ? inFront : waitBehind(inFront);
        if (oldest == m_ticket) return;
        // A ticket that stood in front all the time counts as left behind by a station that has stopped. It is removed,
        // so that the next attempt gets through.
        if (oldest == inFront && oldest < m_ticket) remove(oldest);
    } catch (...) {
        leave();
        throw;
    }
    m_hasTurn = false;
    leave();  // before the message, so that other stations needn't wait until the user has read it
    ShowInfoBox(m_queue.tookTooLong);
}

void SaveQueueTicket::draw() {
    const QString table = m_queue.table.toString();
    TDualList ticket;
    ticket.AddItem(QStringLiteral("UserId"), QStringLiteral("0"), ftInteger);
    ticket.AddItem(QStringLiteral("Tarikh"), DateToCalendarText(QDate::currentDate()));
    ticket.AddItem(QStringLiteral("UserCode"), QString::number(session().CurrentUserId), ftInteger);
    TZyQuery query = companyQuery();
    sqlserver::Transaction transaction(*query.connection());
    // If another program works under the same login, its ticket may be waiting for its turn.
    if (m_queue.dropsOwnLeftovers && !isAtWork(session().CurrentUserId))
        query.RunSQL(sql(u"Delete From %i Where UserCode=%n", table, session().CurrentUserId));
    if (const QStringList& left = leftBehind(table); !left.isEmpty())
        query.RunSQL(sql(u"Delete From %i Where %c", table, left.join(u" Or ")));
    const int id = query.ProInsert(session().CharsetText, table, ticket, QStringLiteral("Id"));
    query.RunSQL(sql(u"Update %i Set UserId=Id Where Id=%n", table, id));
    // Noted before the commit, since a commit that reports a failure may still have stored the ticket.
    m_ticket = id;
    transaction.commit();
    leftBehind(table).clear();
}

int SaveQueueTicket::oldestTicket() const {
    TZyQuery query = companyRecords(sql(u"Select Top 1 Id From %i Order By Id", m_queue.table.toString()));
    return query.integer(u"Id");
}

bool SaveQueueTicket::isLeftBehind(int ticket) const {
    TZyQuery query = companyQuery();
    return query.ExecSQL(sql(u"Select UserCode From %i Where Id=%n", m_queue.table.toString(), ticket)) > 0 &&
           hasLeft(query.integer(u"UserCode"));
}

// Waits until no older ticket stands in front or the time is up, and returns the oldest ticket. Deletes tickets in
// front if their users have certainly left.
int SaveQueueTicket::waitBehind(int oldest) const {
    const WaitBoxGuard notice(0);
    SetWaitDProgressText(1, saving.text());
    const QDeadlineTimer deadline(m_queue.patience);
    QDeadlineTimer usual(usualSave);
    while (oldest != 0 && oldest < m_ticket && !deadline.hasExpired()) {
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        QThread::msleep(millisecondsBetweenPolls);
        if (usual.hasExpired()) {
            if (isLeftBehind(oldest)) remove(oldest);
            usual.setRemainingTime(usualSave);
        }
        oldest = oldestTicket();
    }
    return oldest;
}

void SaveQueueTicket::remove(int ticket) const {
    companyQuery().RunSQL(sql(u"Delete From %i Where Id=%n", m_queue.table.toString(), ticket));
}

void SaveQueueTicket::leave() noexcept {
    const int ticket = std::exchange(m_ticket, 0);
    if (ticket == 0) return;
    try {
        remove(ticket);
    } catch (const sqlserver::Error&) {  // this program's next save in the queue deletes the ticket
        leftBehind(m_queue.table) << sql(u"UserCode=%n And Id=%n", session().CurrentUserId, ticket);
    }
}
