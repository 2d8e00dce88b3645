#include "comm/sms/SmsRun.h"

#include "comm/UnknownFate.h"
#include "comm/Waiting.h"
#include "comm/sms/SmsHistory.h"
#include "comm/sms/SmsSettings.h"
#include "comm/sms/WebSenders.h"
#include "comm/sms/codec/PhoneNumbers.h"
#include "comm/sms/modem/ModemChannels.h"
#include "session/Services.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr Phrase sendingTo{u"%1 %2 : در حال ارسال پیام به", u"Sending to %1 %2", u"جار الإرسال إلى %1 %2"};
constexpr Phrase escapeStops{u"ارسال پیام به %1 (توقف با Esc)", u"Sending to %1 (Esc stops)",
                             u"الإرسال إلى %1 (للإيقاف Esc)"};
constexpr Phrase nobodyChosen{u"کاربر محترم: دقت نمائید هیچ گزینه ای جهت ارسال انتخاب نشده است",
                              u"Nothing is selected for sending.", u"لم يتم اختيار أي شيء للإرسال."};
constexpr Phrase stillSending{u"نرم افزار در حال ارسال پيام مي باشد لطفاً منتظر بمانيد ...",
                              u"Messages are being sent. Please wait.", u"جار إرسال الرسائل. يرجى الانتظار."};
constexpr Phrase noModem{
    u"خطا: نرم افـزار قـادر به شناسايی سخت افـزار ارسال پيام نمی باشد ، لطفاً تنظيمات نرم افزار يا پورت سخت افزار را کنترل نمائيد.",
    u"The device that sends messages was not found. Check the settings and its port.",
    u"لم يتم العثور على جهاز إرسال الرسائل. تحقق من الإعدادات والمنفذ."};
constexpr Phrase noConnection{u"ارتباط قطع می باشد", u"There is no connection", u"الاتصال مقطوع"};
constexpr Phrase noService{
    u"خطا: نرم افـزار قـادر به اتصال به درگاه ارسال پيام نمی باشد ، لطفاً تنظيمات اتصال را کنترل نمائيد.",
    u"The message service can't be reached. Check the connection settings.",
    u"تعذر الاتصال بخدمة الرسائل. تحقق من إعدادات الاتصال."};
constexpr Phrase someRefused{u"%1 پیام ارسال شد و %2 پیام ارسال نشد.", u"%1 sent, %2 not sent.",
                             u"أرسلت %1 ولم ترسل %2."};
constexpr Phrase someDoubtful{u"%1 پیام شاید ارسال شده باشد.", u"%1 may have been sent.", u"ربما أرسلت %1."};

SmsOutcome sendOne(SmsChannel& channel, const SmsRun& run, const SmsRecipient& recipient, SmsResult& result) {
    const QString dialled = dialNumber(recipient.number);  // web services take digits alone
    const QString number = dialled.isEmpty() ? latinDigits(recipient.number).trimmed() : dialled;
    SmsOutcome outcome;
    try {
        for (int attempt = 1; attempt <= run.attempts && !outcome.isSettled(); ++attempt) {
            if (run.onAttempt) run.onAttempt(recipient, attempt);
            outcome = channel.send(number, recipient.text);
        }
    } catch (const UnknownFate& error) {
        result.failure = error.reason() + u'\n' + QString(recipient.name + u' ' + recipient.number).trimmed();
        return {false, error.reason(), true};
    } catch (const DeviceError& error) {
        return {false, result.failure = error.reason()};
    }
    if (!outcome.handedOver) result.lastRefusal = outcome.note;
    return outcome;
}

// Writes the message into the history before it goes out, so that an ended program doesn't send it twice.
SmsOutcome sendNoted(SmsChannel& channel, const SmsRun& run, const SmsRecipient& recipient, SmsResult& result) {
    if (!run.logsHistory) return sendOne(channel, run, recipient, result);
    const SmsNote note(recipient);
    if (const auto sentMeanwhile = run.askedUntil ? note.giveWayTo(*run.askedUntil) : std::nullopt)
        return *sentMeanwhile;
    const SmsOutcome outcome = sendOne(channel, run, recipient, result);
    note.settle(outcome);
    return outcome;
}

std::unique_ptr<SmsChannel> channelOf(SmsRoad road) {
    switch (road) {
        case SmsRoad::Modem:
            return modemChannel(storedModemSettings().value_or(ModemSettings()).port());
        case SmsRoad::QueuedModem:
            return queuedModemChannel(storedModemSettings().value_or(ModemSettings()));
        case SmsRoad::Provider:
            return smsProviderChannel(providerAccount());
        case SmsRoad::Panel:
            return smsPanelChannel();
        case SmsRoad::Batch:
            return smsBatchChannel();
    }
    Q_UNREACHABLE();
}

bool running = false;

}  // namespace

QList<SmsRecipient> tickedRecipients(const GridTable& grid, const RecipientColumns& columns) {
    const QString tick = columns.tick.trimmed().isEmpty() ? QString("Selected") : columns.tick;
    QList<SmsRecipient> recipients;
    for (const int row : grid.dataRows()) {
        const auto cell = [&](const QString& name) { return grid.GetByName(name.trimmed(), row).trimmed(); };
        if (cell(tick).isEmpty()) continue;
        SmsRecipient recipient{.number = cell(columns.phone), .name = cell("SubjectFreeName"), .row = row};
        if (!columns.message.trimmed().isEmpty()) recipient.text = cell(columns.message);
        recipients << recipient;
        recipient.number = cell(columns.secondPhone);
        if (!columns.secondPhone.isEmpty() && !recipient.number.isEmpty()) recipients << recipient;
    }
    return recipients;
}

QString commonTextOf(const SmsRun& run) {
    return run.commonText ? *run.commonText : commonSmsText();
}

void markRow(const SmsRun& run, int row, const SmsOutcome& outcome) {
    if (!run.grid || row < 1 || row >= run.grid->rowCount()) return;
    run.grid->SetByField(u"TS3", row, outcome.handedOver ? "*" : outcome.inDoubt ? "?" : "");
    if (outcome.isSettled()) run.grid->SetByName(run.tick, row, "");
}

SmsResult runSms(SmsChannel& channel, const SmsRun& run) {
    if (running) return {.failure = stillSending};
    const QScopedValueRollback<bool> busy(running, true);
    const auto status = [&](const QString& text) { return run.showStatus ? run.showStatus(text) : void(); };
    const auto lastWord = qScopeGuard([&] { status({}); });
    const QString common = commonTextOf(run);
    const WaitBoxGuard waiting(int(run.recipients.size()));
    const InputHold input;  // the run is marking the rows of a window
    SmsResult result;
    QHash<QString, SmsOutcome> settled;  // numbers with their texts: a person on the list twice gets a text once
    int settledRow = 0;                  // a row counts as reached by its first number, even if the second one fails
    for (SmsRecipient recipient : run.recipients) {
        if (recipient.text.trimmed() == "**") recipient.text = common;
        recipient.number = messagedNumber(recipient.number);
        status(sendingTo.text().arg(recipient.name, recipient.number));
        SetWaitDProgressText(result.tried(), escapeStops.text().arg(recipient.number));
        QCoreApplication::processEvents();
        if ((result.cancelled = input.escapes() > 0)) break;
        const QString message = messageKey(recipient);
        const SmsOutcome outcome =
            settled.contains(message) ? settled[message] : sendNoted(channel, run, recipient, result);
        if (outcome.isSettled()) settled[message] = outcome;
        ++(outcome.handedOver ? result.sent : outcome.inDoubt ? result.inDoubt : result.failed);
        if (outcome.isSettled() || recipient.row != settledRow) markRow(run, recipient.row, outcome);
        if (outcome.isSettled()) settledRow = recipient.row;
        if (run.onOutcome) run.onOutcome(recipient, outcome);
        if (result.failure.isEmpty()) continue;
        result.cancelled = input.escapes() > 1;
        break;
    }
    return result;
}

void reportRefusals(const SmsResult& result) {
    if (result.failed + result.inDoubt == 0) return;
    QString text = someRefused.text().arg(result.sent).arg(result.failed);
    if (result.inDoubt > 0) text += u' ' + someDoubtful.text().arg(result.inDoubt);
    ShowInfoBox(text + u'\n' + result.lastRefusal);
}

SmsResult sendSms(SmsRoad road, const SmsRun& run) {
    if (run.recipients.isEmpty() || running) {
        ShowInfoBox(running ? stillSending : nobodyChosen);
        return {};
    }
    SmsResult result;
    try {
        result = runSms(*channelOf(road), run);
    } catch (const DeviceError& error) {
        result.failure = error.reason();
    }
    const Phrase& down = road == SmsRoad::Modem ? noModem : road == SmsRoad::QueuedModem ? noConnection : noService;
    if (result.failure.isEmpty())
        reportRefusals(result);
    else if (result.cancelled)
        ShowInfoBox(result.failure);
    else
        ShowInfoBox(down.text() + u'\n' + result.failure);
    return result;
}
