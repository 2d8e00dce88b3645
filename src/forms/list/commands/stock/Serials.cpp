// A list as a sheet of serial numbers, one a row, which goes back to its document as one text; and the totals of the
// fixed item groups of a dentist's claim.
#include "actions/Command.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/CurrentRow.h"
#include "actions/engines/rows/WholeRows.h"
#include "actions/engines/saving/DeleteRecord.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListRows.h"
#include "pickers/TypedText.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// Fills a column of the grid with serial numbers, typed one by one or as a range, and checks them
// against the allowed count and the numbers known already. Empty cells never count as serial
// numbers: filledCells leaves them out, and both ways of entering reuse an empty last row where
// they can. refuseTooMany holds the filled cells against the allowed count and can stop the
// script. totalClaimGroups stands apart from this and turns the rows of a claim into form
// variables by a fixed table of groups.
constexpr Phrase rangeTitle{u"ثبت سریال از .. تا", u"Enter a range of serial numbers", u"إدخال نطاق أرقام تسلسلية"},
    fromLabel{u"از سریال", u"From serial number", u"من الرقم التسلسلي"},
    toLabel{u"تا سریال", u"To serial number", u"إلى الرقم التسلسلي"},
    complete{u"تعداد سریال تکمیل می باشد ، امکان ثبت سریال جدید وجود ندارد",
             u"All serial numbers have been entered; no more can be added",
             u"اكتمل عدد الأرقام التسلسلية، لا يمكن إضافة المزيد"},
    rangeTooLong{
        u"تعداد سریال درخواستی از تعداد کالای وارد شده در فاکتور بیشتر می باشد ، امکان ثبت سریال جدید وجود ندارد",
        u"The range holds more serial numbers than the invoice has pieces",
        u"عدد الأرقام التسلسلية المطلوبة أكبر من الكمية في الفاتورة"},
    isKnown{u"شماره سریال %1 قبلا ثبت شده است", u"The serial number %1 is known already",
            u"الرقم التسلسلي %1 مسجل من قبل"};

QStringList filledCells(const Call& call, const QString& name) {
    QStringList cells = wholeColumn(call, Column::byName(call.grid(), name));
    cells.removeAll(QString());
    return cells;
}

struct SerialRule {
    bool replacesCurrent = false;
    // Applies only when the command also brings a message for duplicates.
    bool refusesStored = false;  // also a number that the company's table has is a duplicate
};

bool isDuplicate(const Call& call, const QString& serial, const SerialRule& rule) {
    GridTable& grid = call.grid();
    const Column column = Column::byName(grid, call.p1);
    // While a number is edited, its own cell may hold it once. Entering 500 again over 500 is
    // fine, but a second row with 500 makes it a duplicate.
    const bool isOwn = rule.replacesCurrent && column.text(grid.currentRow()) == serial;
    if (wholeColumn(call, column).count(serial) > (isOwn ? 1 : 0)) return true;
    return rule.refusesStored &&
           companyQuery().ExecSQL(sql("Select SerialNo From Serial Where SerialNo=%u", serial)) > 0;
}

void enterSerial(Call& call, const SerialRule& rule) {
    GridTable& grid = call.grid();
    const Column column = Column::byName(grid, call.p1);
    const QString serial =
        tidyTyped(askValue(call.p2, call.p3, rule.replacesCurrent ? column.text(grid.currentRow()) : QString()));
    if (serial.isEmpty()) return;
    // Without a fourth part in the parameters nothing is compared, and a repeated number is
    // accepted.
    const QString duplicate = call.packed.value(3).trimmed();
    if (!duplicate.isEmpty() && isDuplicate(call, serial, rule)) return ShowInfoBox(duplicate);
    if (rule.replacesCurrent) return column.set(grid.currentRow(), serial);
    // Row 0 is the heading, so two rows mean a single line of data. If that one is still empty it
    // takes the number; otherwise a row is added first.
    if (grid.rowCount() != 2 || !column.text(1).isEmpty()) grid.AppendRow();
    column.set(grid.rowCount() - 1, serial);
}

void enterRange(Call& call) {
    GridTable& grid = call.grid();
    const qint64 allowed = CleanTextToInt64(call.value(call.p2));
    // With 10 allowed and 7 cells filled, 3 are left.
    const qint64 left = allowed - filledCells(call, call.p1).size();
    if (left <= 0) return ShowInfoBox(complete);
    const auto ask = [](const Phrase& label) { return tidyTyped(askValue(rangeTitle, label)); };
    const QString first = ask(fromLabel);
    // A first number of 0 ends the command without asking for the second; so does a second that is
    // 0 or below the first, without a message.
    const qint64 from = CleanTextToInt64(first), to = from == 0 ? 0 : CleanTextToInt64(ask(toLabel));
    if (to == 0 || to < from) return;
    // The difference is one less than the count of numbers: with 3 left, 100 to 102 passes and 100
    // to 103 is refused. Unsigned, it can't overflow even for ends far apart, and after this test
    // the loop's own to - from is small enough.
    if (quint64(to) - quint64(from) >= quint64(left)) return ShowInfoBox(rangeTooLong);
    const qsizetype digits = first.startsWith(u'0') ? first.size() : 0;  // 0098 goes on with 0099
    QStringList range;
    for (qint64 step = 0; step <= to - from; ++step) range << QString::number(from + step).rightJustified(digits, u'0');
    // One query covers the whole range before any row is written, so a known number refuses all of
    // it and the grid stays as it was.
    const TZyQuery known =
        companyRecords(sql("Select Min(Number) From TakenNumbers Where Number In ('%c')", range.join(u"','")));
    if (!known.text(0).isEmpty()) return ShowInfoBox(isKnown.text().arg(known.text(0)));
    const Column column = Column::byName(grid, call.p1);
    if (!column.text(grid.rowCount() - 1).isEmpty()) grid.AppendRow();
    for (const QString& serial : range) {
        column.set(grid.rowCount() - 1, serial);
        // Leaves an empty row below the last number, which the next range then fills first.
        grid.AppendRow();
    }
}

void deleteSerial(Call& call) {
    // A row without a key has no record behind it, so it only leaves the grid.
    if (Column::byField(call.grid(), call.p1).text(call.grid().currentRow()).isEmpty()) return dropCurrentRow(call);
    deleteCurrentRecord(call, call.p2, call.p1);
}

void refuseTooMany(Call& call) {
    // A "Cancel" from an earlier check would otherwise outlast a count that is in order now.
    call.result.clear();
    const qsizetype count = filledCells(call, call.p2).size();
    // No serial numbers at all pass, and so does exactly the allowed count: with 5 allowed, 0 to 5
    // go on and 6 stop the script.
    if (count == 0 || count <= CleanTextToInt64(call.value(call.p1))) return;
    CloseWaitBox();
    ShowInfoBox(phrases::wrongSerialCount);
    call.result = QStringLiteral("Cancel");
    scriptState().ListActionsEnabled = false;
}

// Of the codes 410001 to 410012. Group N writes its count to F(100+N), its price to F(150+N), its total to F(200+N).
constexpr int firstClaimCode = 410001, averagedGroup = 4;
// The place is the code less 410001: 410001 and 410002 share group 4, 410003 goes to group 6 and
// 410012 to group 11.
constexpr std::array claimGroups{averagedGroup, averagedGroup, 6, 5, 9, 3, 2, 1, 8, 10, 7, 11};

void totalClaimGroups(Call& call) {
    struct Totals {
        qint64 count = 0, price = 0, total = 0;
    };
    std::map<int, Totals> groups;
    GridTable& grid = call.grid();
    const Column code = Column::byField(grid, u"Materialcode"), count = Column::byField(grid, u"Fcount"),
                 price = Column::byField(grid, u"fi"), total = Column::byField(grid, u"Price");
    for (const int row : grid.dataRows()) {
        // Text that is no number becomes 0, which gives a negative place and is skipped like any
        // other foreign code.
        const int place = code.text(row).toInt() - firstClaimCode;
        if (place < 0 || place >= int(claimGroups.size())) continue;
        Totals& group = groups[claimGroups[size_t(place)]];
        group.count += CleanTextToInt64(count.text(row));
        group.total += CleanTextToInt64(total.text(row));
        // Not a sum: the last row of a group sets its price. Group 4 gets an average below
        // instead, since two codes meet in it.
        group.price = CleanTextToInt64(price.text(row));
    }
    Totals& averaged = groups[averagedGroup];
    // Totals of 300 for 2 pieces and 180 for 1 give 480 / 3 = 160; whole numbers, so a remainder
    // is dropped.
    averaged.price = averaged.count == 0 ? 0 : averaged.total / averaged.count;
    for (const int number : claimGroups) {
        // A group without rows is created here with zeros, so its variables are set to 0 and keep
        // nothing from an earlier claim. Group 4 comes up twice and writes the same values again.
        const Totals& group = groups[number];
        for (const auto& [base, value] : {std::pair{100, group.count}, {150, group.price}, {200, group.total}})
            call.setValue(QStringLiteral("Variable.F%1").arg(base + number), QString::number(value));
    }
    CloseWaitBox();
}

constexpr const char* serialQuestion = "column, title, caption[, message that refuses a duplicate]";

}  // namespace

// NewSerial depends on the list: in one kind a number in the Serial table is refused too, in the
// other only one that is already in the grid.
extern const Commands listSerialCommands = {
    {"NewSerial", In::List, serialQuestion, "Asks for a serial number and appends it; a stored one is a duplicate, too",
     with(enterSerial, {.refusesStored = true}), threePacked},
    {"NewSerial", In::List2, serialQuestion, "Asks for a serial number and appends it", with(enterSerial, {}),
     threePacked},
    {"EditSerial", In::PlainLists, serialQuestion, "Asks for another serial number of the current row",
     with(enterSerial, {.replacesCurrent = true}), threePacked},
    {"NewSerialAzTa", In::PlainLists, "column; value with the allowed count",
     "Asks for a range of serial numbers and appends a row for each", enterRange, twoPacked},
    {"DeleteSerial", In::PlainLists, "key field; table",
     "Takes the current row out; a stored one after a question, with its record", deleteSerial, twoPacked},
    {"DelRow", In::PlainLists, "", "Takes the current row out of the rows on show", dropCurrentRow},
    {"SumSerial", In::PlainLists, "value; column", "The value takes the serial numbers, joined by \"@\"",
     [](Call& call) { call.setValue(call.p1, filledCells(call, call.p2).join(u'@')); }, twoPacked},
    {"ControlTikCount", In::PlainLists, "value with the allowed count; column",
     "Stops the script with the result \"Cancel\" when more rows have the column filled", refuseTooMany, twoPacked},
    {"SaveDandan", In::List, "", "Count, price and total of the items 410001 to 410012 go into Variable.F101 to F211",
     totalClaimGroups},
};
