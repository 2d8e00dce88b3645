/*
 * Keeps at most one queue ticket for a window, in storage that belongs to the window. Joining
 * drops the earlier ticket and builds a new one, and the question whether the window may save now
 * is passed on to that ticket.
 */
#include "forms/entry/engines/EntryQueue.h"

#include "catalog/Options.h"
#include "posting/vouchers/SaveQueue.h"

namespace {

struct QueuePlace {
    std::optional<SaveQueueTicket> ticket;
};

// Works on a copy, so entryQueue keeps its own patience. That patience also holds when the option
// is 0 or negative.
SaveQueue queueByOptions() {
    SaveQueue queue = entryQueue;
    if (const int seconds = optionNumber(u"SaveQueueSeconds"); seconds > 0)
        queue.patience = std::chrono::seconds(seconds);
    return queue;
}

}  // namespace

bool joinSaveQueue(TFormInfo& window) {
    leaveSaveQueue(window);  // the window would wait behind its own ticket
    return window.own<QueuePlace>().ticket.emplace(queueByOptions()).hasTurn();
}

void leaveSaveQueue(TFormInfo& window) {
    window.own<QueuePlace>().ticket.reset();
}

bool isInSaveQueue(TFormInfo& window) {
    const auto& ticket = window.own<QueuePlace>().ticket;
    return ticket && ticket->hasTurn();
}
