// Stations of a network post one after the other: each draws a ticket in the table Saf and waits until it is the
// oldest. The ticket is the key of its own row, so two stations never hold the same.
#pragma once

class SaveQueueTicket {
public:
    // Waits for its turn; outside network mode there is no queue and every turn comes at once.
    explicit SaveQueueTicket(bool network);
    ~SaveQueueTicket();  // leaves the queue
    SaveQueueTicket(const SaveQueueTicket&) = delete;
    SaveQueueTicket& operator=(const SaveQueueTicket&) = delete;

    bool hasTurn() const { return m_hasTurn; }  // false: it took too long, the user has been told

private:
    void wait();

    int m_ticket = 0;
    bool m_hasTurn = true;
};
