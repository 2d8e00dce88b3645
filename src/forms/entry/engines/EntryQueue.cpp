#include "forms/entry/engines/EntryQueue.h"

#include "catalog/Options.h"
#include "posting/vouchers/SaveQueue.h"

namespace {

struct QueuePlace {
    std::optional<SaveQueueTicket> ticket;
};

// A station holds its turn through the questions of a posting, so the others wait longer than in the other queues.
SaveQueue queueByOptions() {
    constexpr int usualSeconds = 30;
    const int seconds = optionNumber(u"SaveQueueSeconds");
    SaveQueue queue = entryQueue;
    queue.patience = std::chrono::seconds(seconds > 0 ? seconds : usualSeconds);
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
