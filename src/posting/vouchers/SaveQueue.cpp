#include "posting/vouchers/SaveQueue.h"

#include "catalog/DmHesab.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QThread>

namespace {

const int maximumPolls = 5000;
const int millisecondsBetweenPolls = 2;  // about ten seconds in all: longer than any posting takes

const QString tookTooLong = QStringLiteral("زمان ذخیره سازی اطلاعات طولانی شد، لطفاً مجدداً اطلاعات را ذخیره نمائید.");

class WaitNotice {
public:
    WaitNotice() {
        ShowWaitBox(maximumPolls);
        StepWaitBoxText(0, QStringLiteral("در حال ذخیره سازی اطلاعات ..."));
    }
    ~WaitNotice() { close(); }
    void close() {
        if (m_open) CloseWaitBox();
        m_open = false;
    }

private:
    bool m_open = true;
};

void removeTicket(int id) {
    DmHesab().QrySaf.RunSQL(sql(u"Delete From Saf Where Id=%n", id));
}

}  // namespace

SaveQueueTicket::SaveQueueTicket(bool network) {
    if (!network) return;
    TDualList ticket;
    ticket.AddItem(QStringLiteral("UserId"), QStringLiteral("0"), ftInteger);
    ticket.AddItem(QStringLiteral("Tarikh"), DateToCalendarText(QDate::currentDate()));
    ticket.AddItem(QStringLiteral("UserCode"), QString::number(session().CurrentUserId), ftInteger);
    TZyQuery& queue = DmHesab().QrySaf;
    m_ticket = queue.ProInsert(session().CharsetText, QStringLiteral("Saf"), ticket, QStringLiteral("Id"));
    queue.RunSQL(sql(u"Update Saf Set UserId=Id Where Id=%n", m_ticket));
    wait();
}

SaveQueueTicket::~SaveQueueTicket() {
    if (m_ticket == 0) return;
    try {
        removeTicket(m_ticket);
    } catch (const sqlserver::Error&) {
        // It stays in front until the next station has waited long enough and removes it.
    }
}

void SaveQueueTicket::wait() {
    WaitNotice notice;
    TZyQuery& queue = DmHesab().QrySaf;
    int first = 0;
    for (int poll = 0; poll < maximumPolls; ++poll) {
        if (poll > 0) QThread::msleep(millisecondsBetweenPolls);
        queue.ExecSQL(QStringLiteral("Select Top 1 Id From Saf Order By Id"));
        first = queue.integer(u"Id");
        if (first == m_ticket) return;
        if (queue.recordCount() > 0) continue;
        m_ticket = 0;  // another station cleared the queue
        m_hasTurn = false;
        notice.close();
        ShowAlert(tookTooLong);
        return;
    }
    m_hasTurn = false;
    notice.close();
    ShowInfoBox(tookTooLong);
    removeTicket(first);  // left behind by a station that stopped: the next attempt finds the queue free
}
