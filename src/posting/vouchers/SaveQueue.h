// Network stations that save in the same queue do so one after the other: each draws a ticket in the queue's table and
// waits until its ticket is the oldest. The ticket is the key of a table row, so two stations never hold the same
// ticket.
#pragma once

#include "posting/PostingOptions.h"
#include "session/Texts.h"

#include <chrono>

struct SaveQueue {
    QStringView table;
    Phrase tookTooLong{u"زمان ذخیره سازی اطلاعات طولانی شد، لطفاً مجدداً اطلاعات را ذخیره نمائید.",
                       u"Saving took too long, please save again.",
                       u"استغرق حفظ المعلومات وقتا طويلا، يرجى الحفظ مرة أخرى."};
    // a new ticket deletes the user's older ones, unless he has the books open twice
    bool dropsOwnLeftovers = false;
    std::chrono::milliseconds patience{5'000};  // longest wait for other saves
};

inline constexpr SaveQueue postingQueue{.table = u"Saf"};
inline constexpr SaveQueue entryQueue{.table = u"SafA"};
inline constexpr SaveQueue voucherQueue{.table = u"SafS"};
inline constexpr SaveQueue documentQueue{
    .table = u"SafF",
    .tookTooLong = {u"زمان ذخیره سازی برگه طولانی شد، لطفاً مجدداً برگه را ذخیره نمائید.",
                    u"Saving the document took too long, please save it again.",
                    u"استغرق حفظ المستند وقتا طويلا، يرجى حفظه مرة أخرى."},
    .dropsOwnLeftovers = true};

class SaveQueueTicket {
public:
    // Draws a ticket and waits until this save has its turn or `queue.patience` is over; outside of network mode there
    // is no queue. Create the object before the save's transaction begins, or other stations can't see the ticket.
    explicit SaveQueueTicket(const SaveQueue& queue, bool inNetwork = isOn(PostingOption::Network));
    ~SaveQueueTicket() { leave(); }
    SaveQueueTicket(const SaveQueueTicket&) = delete;
    SaveQueueTicket& operator=(const SaveQueueTicket&) = delete;

    bool hasTurn() const { return m_hasTurn; }  // false: the save may not begin, and the user was told to try again

private:
    void draw();
    int oldestTicket() const;  // first ticket of the queue; 0: the queue is empty
    int waitBehind(int oldest) const;
    bool isLeftBehind(int ticket) const;
    void remove(int ticket) const;
    void leave() noexcept;

    SaveQueue m_queue;
    int m_ticket = 0;
    bool m_hasTurn = true;
};
