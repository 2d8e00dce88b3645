#include "forms/entry/engines/EntryQueue.h"

#include "posting/vouchers/SaveQueue.h"

namespace {

struct QueuePlace {
    std::optional<SaveQueueTicket> ticket;
};

}  // namespace

bool joinSaveQueue(EntryState& state) {
    leaveSaveQueue(state);  // it would wait behind itself
    return state.FlagCtrlNet = state.own<QueuePlace>().ticket.emplace(entryQueue).hasTurn();
}

void leaveSaveQueue(EntryState& state) {
    if (std::exchange(state.FlagCtrlNet, false)) state.own<QueuePlace>().ticket.reset();
}
