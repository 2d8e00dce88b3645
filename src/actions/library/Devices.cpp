// Functions that reach devices: card terminal, handheld and meter reader, fax, the telephone line.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"
#include "comm/DeviceSettings.h"
#include "comm/PlugIn.h"
#include "comm/serial/CallerLine.h"
#include "comm/serial/RecordSender.h"
#include "comm/terminal/CardPayment.h"
#include "dialogs/tools/CallList.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/TextRules.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

constexpr Phrase sendAmount{u"مبلغ %1 به کارت‌خوان فرستاده شود؟",
                            u"Send %1 to the card terminal?", u"هل يرسل المبلغ %1 إلى جهاز البطاقات؟"},
    wrongAmount{u"این مبلغ را نمی‌توان به کارت‌خوان فرستاد: %1",
                u"The card terminal can't take this amount: %1", u"لا يمكن إرسال هذا المبلغ إلى جهاز البطاقات: %1"},
    succeeded{u"آیا عملیات کارت‌خوان با موفقیت انجام شد؟",
              u"Did the payment at the terminal succeed?", u"هل نجحت العملية على جهاز البطاقات؟"},
    paid{u"مبلغ %1 با کارت پرداخت شد.", u"%1 was paid by card.", u"تم دفع %1 بالبطاقة."},
    noColumn{u"ستون «%1» در جدول نیست.", u"There is no column \"%1\".", u"لا يوجد عمود «%1»."};

bool askWithYesPreset(const QString& question) {
    return ShowDialogBox({}, question, BoxIcon::Question, BoxButtons::YesNo) == AnswerYes;
}

// The cashier has the slip and so the last word, but Enter alone never confirms a payment that is in doubt.
bool isPaid(int amount) {
    try {
        const CardOutcome outcome = payByCard(amount);
        const QString question = outcome.note + u'\n' + succeeded.text();
        if (outcome.kind == CardOutcome::Approved) return askWithYesPreset(question);
        if (outcome.kind == CardOutcome::Unknown) return confirm(question);
        ShowInfoBox(outcome.note);
    } catch (const DeviceError& error) {
        ShowInfoBox(error.reason());
    }
    return false;
}

void takeCardPayment(Call& call) {
    const QString typed = call.value(call.p1.trimmed());
    const Amount amount = amountOrZero(typed);
    if (amount <= Amount() || amount > Amount(std::numeric_limits<int>::max()) || amount != amount.truncated())
        return refuse(call, {wrongAmount.text().arg(typed)});
    const QString shown = FormatThousands(amount.text());
    if (!askWithYesPreset(sendAmount.text().arg(shown)) || !isPaid(amount.text().toInt())) return call.stop();
    ShowAlert(paid.text().arg(shown));
}

Column namedColumn(GridTable& grid, const QString& field) {
    const Column column = Column::byField(grid, field);
    if (!column.exists()) throw ScriptError(noColumn.text().arg(field));
    return column;
}

std::vector<int> chosenRows(GridTable& grid, const QString& conditionField) {
    const std::optional<Column> condition =
        conditionField.isEmpty() ? std::nullopt : std::optional(namedColumn(grid, conditionField));
    static const QStringList no{"", "0", "False"};
    std::vector<int> rows;
    for (const int row : grid.dataRows())
        if (!condition || !no.contains(condition->text(row), Qt::CaseInsensitive)) rows.push_back(row);
    return rows;
}

// A field with a width is filled up or cut to it; one without ends in a comma. Rows without any value give no text.
QStringList rowTexts(GridTable& grid, const std::vector<int>& rows, const QString& fields) {
    std::vector<std::pair<Column, int>> layout;
    for (const QString& field : itemsOf(fields, u",")) {
        const Items parts = itemsOf(field, u"-");
        layout.emplace_back(namedColumn(grid, parts[0]), std::min(parts.value(1).toInt(), recordTextSize));
    }
    QStringList texts;
    for (const int row : rows) {
        if (std::ranges::all_of(layout, [&](const auto& field) { return field.first.text(row).isEmpty(); })) continue;
        QString& text = texts.emplaceBack();
        for (const auto& [column, width] : layout)
            text += width > 0 ? PadRightText(column.text(row), width) : column.text(row).replace(u',', u' ') + u',';
    }
    return texts;
}

QStringList packed(const QStringList& texts) {
    QStringList records;
    for (const QString& text : texts) {
        if (records.isEmpty() || records.last().size() + text.size() > recordTextSize) records << QString();
        records.last() += text;
    }
    return records;
}

struct SendRule {
    RecordDevice device = handheldDevice;
    bool severalRowsARecord = false;
};

void sendRows(Call& call, const SendRule& rule) {
    GridTable& grid = call.grid();
    const std::vector<int> rows = chosenRows(grid, call.p2.trimmed());
    const QStringList texts = rowTexts(grid, rows, call.p1);
    QSet<QString> routes;
    for (const int row : rows) routes << Column::byField(grid, call.p3).text(row);
    routes.remove({});
    if (!sendRecords(rule.device, optionText(u"CommPort"), rule.severalRowsARecord ? packed(texts) : texts,
                     int(routes.size())))
        call.stop();
}

}  // namespace

extern const Commands deviceFunctions = {
    {"PcPosBeh", In::Library, "value name of the amount",
     "Takes the amount at the card terminal; the script goes on only when the user confirms the payment",
     takeCardPayment},
    {"ExportTextFile", In::Library, "field[-width],…; column that chooses rows; column of the route",
     "Sends the rows to the handheld on the port of the option CommPort, a record each", with(sendRows, {})},
    {"ExportReader", In::Library, "field[-width],…; column that chooses rows",
     "Sends the rows to the meter reader, as many in a record as fit",
     with(sendRows, {.device = meterReaderDevice, .severalRowsARecord = true})},
    {"SendFax", In::Library, "", "Starts the fax plug-in",
     [](Call&) { RunDllProcedure("ProjectFax.dll", "open_sendfax"); }},
    {"SettingPort", In::Library, "", "Asks for the port of the caller-ID modem, tries it and stores it",
     [](Call&) { CallerLine::choosePort(); }},
    {"SettingDevices", In::Library, "", "Opens the settings of card terminal and fax",
     [](Call&) { showDeviceSettings(); }},
    {"ListTel", In::Library, "", "Shows the list of telephone calls", [](Call&) { showCallList(); }},
};
