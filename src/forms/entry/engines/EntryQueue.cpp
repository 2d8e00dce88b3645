#include "forms/entry/engines/EntryQueue.h"

#include "catalog/Options.h"
#include "posting/vouchers/SaveQueue.h"

namespace {

struct QueuePlace {
    std::optional<SaveQueueTicket> ticket;
};

SaveQueue queueByOptions() {
    SaveQueue queue = entryQueue;
    if (const int seconds = optionNumber(u"SaveQueueSeconds"); seconds > 0)
        queue.patience = std::chrono::seconds(seconds);
    return queue;
}

}  // namespace

bool joinSaveQueue(EntryState& state) {
    leaveSaveQueue(state);  // it would wait behind itself
    return state.FlagCtrlNet = state.own<QueuePlace>().ticket.emplace(queueByOptions()).hasTurn();
}

void leaveSaveQueue(EntryState& state) {
    if (std::exchange(state.FlagCtrlNet, false)) state.own<QueuePlace>().ticket.reset();
}
