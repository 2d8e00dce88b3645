// The one run that sends short messages, whichever window and channel: one recipient after the other, each noted in the
// history before it goes out, and the mark in the grid only for what the channel really took. It returns when all is
// done; meanwhile the wait box shows how far it is, Esc stops it before the next message, a second one at once, and
// windows take no other input.
#pragma once

#include "comm/sms/SmsChannel.h"

#include <functional>
#include <optional>

class GridTable;

struct SmsRecipient {
    QString number = {}, name = {};
    QString text = "**";  // "**" stands for the common text
    int row = 0;          // the recipient's row in the grid; 0: he was typed
};

struct RecipientColumns {  // by display name
    QString phone = {};
    QString secondPhone = {};  // gets the same message
    QString tick = {};         // "Selected" unless named
    QString message = {};      // column with the row's own text; empty: all get the common text
};
QList<SmsRecipient> tickedRecipients(const GridTable& grid, const RecipientColumns& columns);

struct SmsRun {
    QList<SmsRecipient> recipients = {};
    std::optional<QString> commonText = {};  // the stored one, unless given
    GridTable* grid = nullptr;  // sent: TS3 "*", in doubt "?", and the tick goes; failed: TS3 empty and the tick stays
    QString tick = "Selected";  // the column, by display name
    int attempts = 1;
    bool logsHistory = true;
    // The history's last line when the user was asked. Messages that another program has sent since aren't sent again.
    std::optional<qint64> askedUntil = {};
    std::function<void(const QString& text)> showStatus = {};  // ends with ""
    std::function<void(const SmsRecipient& recipient, int attempt)> onAttempt = {};
    std::function<void(const SmsRecipient& recipient, const SmsOutcome& outcome)> onOutcome = {};
};

QString commonTextOf(const SmsRun& run);
void markRow(const SmsRun& run, int row, const SmsOutcome& outcome);  // gives the row the mark that a run gives

struct SmsResult {
    int sent = 0, failed = 0, inDoubt = 0;
    int tried() const { return sent + failed + inDoubt; }  // number of recipients so far, in their order
    bool cancelled = false;
    QString failure = {};  // why the channel went down, which ended the run
    QString lastRefusal = {};
};

// Shows no message. For callers with their own channel and their own words.
[[nodiscard]] SmsResult runSms(SmsChannel& channel, const SmsRun& run);

enum class SmsRoad {
    Modem,        // long texts in parts
    QueuedModem,  // the first 70 letters, to 98 and the national number
    Provider,     // the web services of WebSenders.h
    Panel,
    Batch
};
// What a command calls. Tells the user when nobody is chosen, the channel is down or messages were refused.
SmsResult sendSms(SmsRoad road, const SmsRun& run);
void reportRefusals(const SmsResult& result);
