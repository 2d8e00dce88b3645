// Functions that reach devices: card terminal, handheld and meter reader, fax, the telephone line.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/payments/TerminalPayment.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"
#include "comm/DeviceSettings.h"
#include "comm/PlugIn.h"
#include "comm/serial/CallerLine.h"
#include "comm/serial/RecordSender.h"
#include "comm/terminal/UnsavedPayments.h"
#include "dialogs/tools/CallList.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/TextRules.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

constexpr Phrase noColumn{u"ستون «%1» در جدول نیست.", u"There is no column \"%1\".", u"لا يوجد عمود «%1»."};

// What pays a document stays in the list of unsaved payments until that is stored.
void takeCardPayment(Call& call) {
    const TZyColumn* payer = call.form.MasterColumn.ColumnByName(u"SubjectName");
    const TerminalPayment payment =
        takeAtTerminal(call, call.value(call.p1.trimmed()), payer ? payer->Value().trimmed() : QString());
    if (!payment.taken.isZero() && !call.form.MasterColumn.ColumnByName(u"FactorId")) dropPayment(payment.id);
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
