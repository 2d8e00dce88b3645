// The next number of a column or receipt where no cheque book is asked, and the one command that numbers addresses.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/Column.h"
#include "forms/entry/commands/numbering/LastNumber.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Splits.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "toolkit/values/Texts.h"

#include <QProgressDialog>

namespace {

QString largestInGrid(const EntryCall& call, const QString& field, QString largest = {}) {
    const Column column = Column::byField(call.grid(), field);
    for (const int row : call.grid().dataRows()) largest = largerNumber(largest, column.text(row));
    return largest;
}

void numberFromBooks(EntryCall& call) {
    call.result = call.field(call.p3);
    const Items items = dashItems(call.p1);
    const QString kind = sql("SType=%n", items[1]);
    if (CleanTextToReal(call.field(call.p2)) == 0)
        call.setField(call.p2, numberAfter(largestInGrid(call, call.p2, largestInBooks(call, items[0], kind))));
}

void numberReceipt(EntryCall& call) {
    call.state.ResidMode = FmNewMode;
    if (call.value(call.p3).trimmed().isEmpty())
        call.setValue(call.p3, numberAfter(largestInBooks(call, call.p1, call.form.ExpandSqlText(call.p2, true))));
    call.result = call.value(call.p3).trimmed();
}

void numberWithinAccount(EntryCall& call) {
    const GridTable& grid = call.grid();
    const QString account = call.field(call.p2).trimmed();
    QString last = call.result = largestInBooks(call, call.p1,
                                                sql("SubjectCode=%s And %c>0 And SanadYear=%n And SType=%n", account,
                                                    call.p3, session().ActiveYear, call.form.SType));
    for (const int index : columnsEnteredWith(grid, u"AutoSubjectNumber")) {
        if (call.row() == 1) {
            call.result = CleanTextToReal(grid.cell(index, 1)) == 0 ? QStringLiteral("1") : grid.cell(index, 1);
            return;
        }
        for (int row = 1; row < call.row(); ++row)
            if (grid.GetByField(call.p2, row).trimmed() == account) last = largerNumber(last, grid.cell(index, row));
        call.result = numberAfter(last);
    }
}

struct GridRule {
    QStringList sameAsAbove = {};  // fields that the row must share with the one above it
};

void numberFromGrid(EntryCall& call, const GridRule& rule) {
    const GridTable& grid = call.grid();
    const auto isShared = [&](const QString& field) {
        return call.row() > 1 && call.field(field) == grid.GetByField(field, call.row() - 1);
    };
    if (grid.Readonly)
        call.result = grid.GetByField(call.p1, 1);
    else if (CleanTextToReal(call.field(call.p1)) != 0)
        call.result = call.field(call.p1);
    else if (std::ranges::all_of(rule.sameAsAbove, isShared))
        call.result = numberAfter(largestInGrid(call, call.p1));
}

void numberAllRows(EntryCall& call) {
    const Items items = itemsOf(call.p1, u",");
    const Column column = Column::byField(call.grid(), items[1]);
    const QString next = numberAfter(call.source().ExecSQLScaler(
        sql("Select Max(FactorNum) As MaxRec From %c Where AType=0 And SType=0", items[0]), QStringLiteral("MaxRec")));
    for (int row = lastRowToFill(call); row >= 1; --row) column.set(row, next);
}

constexpr QStringView addressLetters = u"abcdefghijklmnopqrstuvwxyz1234567890.";
constexpr int letterCount = int(addressLetters.size()), addressBlock = letterCount * letterCount,
              addressCount = addressBlock * addressBlock;

QString mailboxName(int number) {
    QString name(4, u' ');
    for (int place = 3; place >= 0; --place, number /= letterCount) name[place] = addressLetters[number % letterCount];
    return name;
}

// The first goes into the current row; an empty row follows the last, also when the user cancels.
void generateAddresses(EntryCall& call) {
    static constexpr Phrase noDomain{
        u"دامنه نشانی‌ها (Mail/Domain) در تنظیمات برنامه تعیین نشده است",
        u"The settings name no domain for the addresses (Mail/Domain)",
        u"لم يحدد نطاق العناوين (Mail/Domain) في الإعدادات"},
        question{u"%1 نشانی به جدول افزوده شود؟", u"New addresses: %1. Add them to the grid?",
                 u"العناوين الجديدة: %1. هل تضاف إلى الجدول؟"},
        working{u"ساختن نشانی‌ها ...", u"Making addresses ...", u"إنشاء العناوين ..."},
        cancel{u"انصراف", u"Cancel", u"إلغاء"};
    const QString domain = setting(QStringLiteral("Mail"), QStringLiteral("Domain")).trimmed();
    if (domain.isEmpty()) return ShowInfoBox(noDomain);
    if (!confirm(question.text().arg(FormatThousands(QString::number(addressCount))))) return;

    GridTable& grid = call.grid();
    const Column column = Column::byName(grid, u"mobile");
    QProgressDialog progress(working, cancel, 0, addressCount, call.window.widget());
    progress.setWindowModality(Qt::ApplicationModal);
    progress.setMinimumDuration(0);
    for (int number = 0; number < addressCount && !progress.wasCanceled(); progress.setValue(number)) {
        const BulkWrite writing(grid);
        for (const int end = number + addressBlock; number < end; ++number) {
            column.set(grid.currentRow(), mailboxName(number) + u'@' + domain);
            grid.AppendRow();
        }
    }
    grid.Modify = true;
}

constexpr const char* fromBooks = "column of the voucher lines-SType; field to number; field that is the result";

}  // namespace

extern const Commands entryRowNumberCommands = {
    {"AutoNumberChk", In::PlainEntries, fromBooks,
     "An empty field gets one above the largest of the books and the grid", numberFromBooks},
    {"AutoNumberChkChar", In::Entry, fromBooks, "An empty field gets one above the largest of the books and the grid",
     numberFromBooks},
    {"AutoResid", In::PlainEntries, "column of the voucher lines; condition; value name",
     "Begins a new receipt; an empty value gets the next number", numberReceipt},
    {"AutoSubjectNumber", In::Entry, "column of the voucher lines; field of the account; column that is positive",
     "The next number of the row's account in this year", numberWithinAccount},
    {"AutoNum", In::PlainEntries, "field", "The row's number, else one above the largest of the grid",
     with(numberFromGrid, {})},
    {"AutoNumberChek", In::PlainEntries, "field",
     "The row's number, else one above the largest of the grid for a cheque of the payer and bank of the row "
     "above",
     with(numberFromGrid, {.sameAsAbove = {"bescode", "bedf7", "bedf9"}})},
    {"AutoSerial", In::Entry, "table,field", "All rows get the next FactorNum of the table", numberAllRows},
    {"AutoEmail", In::Picture | In::Entry2, "",
     "Fills the column mobile with all addresses of four characters at the domain of the setting Mail/Domain",
     generateAddresses},
};
