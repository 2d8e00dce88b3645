// The company's table HistorySMS: what was sent to whom. A message is written down before it goes out, so one that was
// under way when the program or the modem went down stands there as one of unknown fate (Ersal is Null).
#pragma once

#include "comm/sms/SmsRun.h"

// Key that is equal for equal texts to a telephone, with or without its country.
QString messageKey(const SmsRecipient& recipient);

class SmsNote {
public:
    explicit SmsNote(const SmsRecipient& recipient);
    void settle(const SmsOutcome& outcome) const;
    // When another program has sent the same behind that line of the history: how that went. This note goes.
    std::optional<SmsOutcome> giveWayTo(qint64 line) const;

private:
    SmsRecipient m_recipient;
    qint64 m_id;
};

// Whoever was sent his message within the last days, or may have been, is named, and gets it once more only if the user
// says so; else he leaves the run, and his row loses its tick. False: the user gave it all up.
bool confirmRepeats(SmsRun& run);
