// A short message to every ticked row, by modem or by one of the web services.
#include "actions/Command.h"
#include "actions/engines/accounts/AccountMessages.h"
#include "actions/engines/rows/TickPass.h"
#include "actions/engines/rows/WholeRows.h"
#include "comm/DeviceError.h"
#include "comm/sms/SendSoap.h"
#include "comm/sms/SmsHistory.h"
#include "comm/sms/SmsSettings.h"
#include "comm/sms/modem/ModemChannels.h"
#include "forms/list/commands/loading/Reports.h"
#include "session/Services.h"
#include "session/Texts.h"

namespace {

// Collects recipients and hands them to sendSms by the road that the command's rule names. The
// commands for ticked rows first leave if the pass over the ticks was already served, then renew
// the rows, gather the visible recipients and let sendAfterQuestion ask about repeats before
// anything goes out. The invoice message takes its one recipient from the document last shown
// instead. The modem test and the credit query send no message.
struct SendRule {
    SmsRoad road = SmsRoad::Modem;
    bool takesSecondPhone = false;
    bool takesTemplate = false;  // the parameter is a template, no message column
    bool onlyFirst = false;      // unless the script runs once a row: it then serves all, as the others do
};

void sendAfterQuestion(SmsRoad road, SmsRun run) {
    // Noted before the question, because confirmRepeats may take recipients out of the run. If it
    // empties a list that had some, sending stops; a list that was empty from the start still goes
    // on to sendSms.
    const bool isAnyTicked = !run.recipients.isEmpty();
    if (!confirmRepeats(run) || (isAnyTicked && run.recipients.isEmpty())) return;
    sendSms(road, run);
}

// What goes out holds now, whenever the list was opened. Nobody sees a message go to a row that the grid's filter
// hides.
QList<SmsRecipient> recipientsOnShow(ListCall& call, const RecipientColumns& columns) {
    const GridTable& grid = call.grid();
    // Must come before tickedRecipients, which reads phones and texts from the grid.
    renewRows(call);
    QList<SmsRecipient> recipients = tickedRecipients(grid, columns);
    recipients.removeIf([&](const SmsRecipient& each) { return grid.rowState(each.row).Hidden; });
    return recipients;
}

void sendToTicked(ListCall& call, const SendRule& rule) {
    GridTable& grid = call.grid();
    if (TickPass::wasServed(grid) || !showsRows(call, NeededRows::Changed)) return;
    RecipientColumns columns{.phone = call.p1, .tick = call.p2, .message = call.p3};
    if (rule.takesSecondPhone) {
        // "F5|F6" gives the phone column F5 and the second one F6. Without a bar the second stays
        // empty.
        columns.phone = call.p1.section(u'|', 0, 0);
        columns.secondPhone = call.p1.section(u'|', 1).trimmed();
    }
    SmsRun run{.recipients = recipientsOnShow(call, columns), .grid = &grid};
    // A blank tick parameter leaves the run's own default in place.
    if (!columns.tick.trimmed().isEmpty()) run.tick = columns.tick.trimmed();
    // mid(0, 1) keeps the first visible ticked row and leaves an empty list empty.
    if (rule.onlyFirst && !TickPass::over(grid)) run.recipients = run.recipients.mid(0, 1);
    // A '[' tells a template from a column name. Without one, the texts that tickedRecipients
    // gathered stand.
    if (rule.takesTemplate && call.p3.contains(u'[')) {
        for (SmsRecipient& recipient : run.recipients) {
            // The template is filled from the form, so the cursor must be on the recipient's row
            // first.
            grid.placeCursor(grid.currentCol(), recipient.row);
            recipient.text = filledMessage(call.form, call.p3).trimmed();
        }
    }
    sendAfterQuestion(rule.road, run);
}

void sendCommonText(ListCall& call) {
    if (TickPass::wasServed(call.grid()) || !showsRows(call, NeededRows::Changed)) return;
    const QList<SmsRecipient> ticked = recipientsOnShow(call, {.phone = call.p1});
    // Unlike in sendToTicked, an empty list ends here and doesn't reach sendSms.
    if (ticked.isEmpty()) return;
    sendAfterQuestion(SmsRoad::QueuedModem, {.recipients = ticked, .grid = &call.grid()});
}

// The rows of the list have nothing to do with it, so none is marked.
void sendInvoiceMessage(Call& call) {
    if (TickPass::wasServed(call.grid())) return;
    const MessageAccount account = findMessageAccount(invoiceMessage().account);
    SmsRun run{.commonText = invoiceMessage().SmsFactorText};
    // An account without a mobile number, or an empty option text, leaves the run without
    // recipients. It is passed on all the same.
    if (!account.mobile.isEmpty() && !run.commonText->isEmpty()) run.recipients = {{account.mobile, account.name}};
    sendAfterQuestion(SmsRoad::Modem, run);
}

void testModem(Call&) {
    try {
        // Opening the channel is the whole test; the channel itself isn't used. Without stored
        // settings the default ones are tried.
        queuedModemChannel(storedModemSettings().value_or(ModemSettings()));
    } catch (const DeviceError&) {
        return ShowInfoBox(Phrase{u"ارتباط قطع می باشد", u"There is no connection", u"الاتصال مقطوع"});
    }
    ShowInfoBox(Phrase{u"ارتباط برقرار می باشد", u"The connection works", u"الاتصال قائم"});
}

void tellCredit(Call&) {
    static constexpr Phrase credit{u"  تعداد اس ام اس قابل ارسال    %1   عدد   ", u"Messages left: %1",
                                   u"الرسائل المتبقية: %1"};
    ShowInfoBox(credit.text().arg(SendSoap(providerAccount()).getCredit()));
}

constexpr auto columns = "phone column; tick column; message column";

}  // namespace

// Five of these names share sendToTicked and differ by their rule alone; an empty rule means the
// plain modem and one phone column.
extern const Commands listSendingCommands = {
    {"ConnectAdvSMS", In::PlainLists, "", "Tells whether the modem's port opens", testModem},
    {"SendAdvSMS", In::PlainLists, "phone column",
     "Sends the common text to the ticked rows by modem, as one short part", sendCommonText},
    {"SendNewSMS", In::PlainLists, columns, "Sends each ticked row its own text, or the common one, by modem",
     with(sendToTicked, {}), threePacked},
    {"SendNewSMSDual", In::List, "phone column|second phone column; tick column; message column",
     "Sends by modem to both numbers of each ticked row", with(sendToTicked, {.takesSecondPhone = true}), threePacked},
    {"SendNewSMSFactor", In::PlainLists, "",
     "Sends the account of the document last shown the text of the option FactorSmSMessage", sendInvoiceMessage},
    {"SendNewWebSMS", In::List, columns, "Sends to the first ticked row by the batch service",
     with(sendToTicked, {.road = SmsRoad::Batch, .onlyFirst = true}), threePacked},
    {"SendNewMeliSMS", In::List, columns, "Sends to the ticked rows by the panel service",
     with(sendToTicked, {.road = SmsRoad::Panel}), threePacked},
    {"SendNewPayaSMS", In::List, "phone column; tick column; message column, or a text with [names]",
     "Sends to the ticked rows by the provider's service",
     with(sendToTicked, {.road = SmsRoad::Provider, .takesTemplate = true}), threePacked},
    {"GetCreditPayaSMS", In::List, "", "Tells how many messages the provider will still send", tellCredit},
};
