// Commands that fill a header field or a variable, such as the document's number within its day, the name of the
// account or the note.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "forms/document/DocumentCall.h"
#include "forms/document/goods/StoreAbove.h"
#include "session/Prompts.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase noteTitle{u"یادداشت", u"Note", u"ملاحظة"};

// Reads one record of the form's base table: of those in the active year that meet the condition
// in p2, the first in `order`. %c puts field names and sort order into the statement as they
// stand, whereas %s would quote them as values.
TZyQuery lastDocument(const DocumentCall& call, const QString& fields, const char* order) {
    TZyQuery last = call.query();
    last.ExecSQL(
        sql("Select Top 1 %c From %c Where %c Order By %c", fields, call.form.BaseTable, inActiveYear(call.p2), order));
    return last;
}

struct DayRule {
    // The last document is the one with the highest number, as it always is in quick sales that offer the goods in
    // grids. False: the one with the latest date.
    bool byNumber = false;
    bool hasStart = true;  // the numbers of a day begin with the first parameter; false: with 1
};

// Compares the header's date with that of one last document. If that one is of the same day and
// has Sazman 7, the header gets 8. On another day the count starts anew: with p1 "100" at 100 if
// the rule has a start, otherwise, or with a blank p1, at 1.
void numberWithinDay(DocumentCall& call, const DayRule& rule) {
    const bool byNumber = rule.byNumber || call.profile.goods == GoodsPicker::Grids;
    // Sazman is the second sort key because several documents can share a date. Without it the
    // server could return any of them, and adding 1 could give a number that the day already has.
    const TZyQuery last = lastDocument(call, "Sazman,FactorDate",
                                       byNumber ? "FactorNum Desc,Sazman Desc" : "FactorDate Desc,Sazman Desc");
    if (last.text(u"FactorDate") == call.header(u"FactorDate"))
        call.setHeader(u"Sazman", numberText(CleanTextToReal(last.text(u"Sazman")) + 1));
    else
        call.setHeader(u"Sazman", rule.hasStart && !call.p1.trimmed().isEmpty() ? call.p1 : QStringLiteral("1"));
}

// The last document is the one with the highest FactorNum here, whatever its date. The cast to a
// whole number cuts off decimals, so a total of 1250.75 arrives as 1250, and it keeps large totals
// from being written with an exponent.
void takeLastTotal(DocumentCall& call) {
    call.setHeader(
        u"F25",
        QString::number(qint64(lastDocument(call, invoiceMoney::total, "FactorNum Desc").number(invoiceMoney::total))));
}

// The code is read from the header at the time of the call, so this has to run after the account
// was entered. The name is overwritten in any case, so that no name of a former account stays
// beside a new code.
void nameAccount(DocumentCall& call) {
    const QString statement = sql("Select SubjectName From Subject Where SubjectCode=%s", call.header(u"SubjectCode"));
    call.setHeader(u"SubjectName", companyQuery().ExecSQLScaler(statement, "SubjectName"));
}

// Takes over one marked account per call. If several are marked, the lowest code comes first and
// loses its mark, so the next call gets the one behind it.
void takeMarkedCaller(DocumentCall& call) {
    TZyQuery accounts = companyQuery();
    const QString code = accounts.ExecSQLScaler(
        "Select SubjectCode From Subject Where CallIDTick='*' Order By SubjectCode", "SubjectCode");
    // Written even if no account is marked: the header's account is then emptied instead of
    // keeping its former value.
    call.setValue("Master.SubjectCode", code);
    // The mark is removed after the code was taken, or the same account would be found again at
    // the next call.
    if (!code.isEmpty()) accounts.RunSQL(sql("Update Subject Set CallIDTick='' Where SubjectCode=%s", code));
}

// An emptied store comes back from the rows, if they have stores.
void findStoreAbove(DocumentCall& call) {
    const StoreAbove store(call);
    // The search is left out in just one case: the store above the rows exists and its value is
    // blank. Then follow() alone deals with the emptied entry. A form without such a store still
    // gets the plain Select.
    if (!store.exists() || !call.value(call.p1).trimmed().isEmpty()) {
        call.run("Select", call.p1, call.p2, call.p3);
        if (call.value(call.p1).trimmed().isEmpty()) call.view.keepCursor();
    }
    // Runs on both paths, thus also after a search that left the value blank.
    store.follow();
}

// The result is read before anything is written. If p3 names the same value as p2, the result is
// therefore the former value and not the new 0.
void zeroWithoutValue(Call& call) {
    call.result = call.value(call.p3);
    // Spaces count as empty. With a value in p1, p2 stays as it is.
    if (call.value(call.p1).trimmed().isEmpty()) call.setValue(call.p2, "0");
}

// A tick is the text "-" in the column Tick; a row with any other text, or none, belongs to the
// others. Rows of 100 with "-", 50 without and 30 with "-" give SumH1Ex 130 and SumH2Ex 50. Both
// fields are written each time, so sums of an earlier run don't remain.
void sumByTick(DocumentCall& call) {
    const Column tick = Column::byField(call.grid(), u"Tick"), net = Column::byField(call.grid(), u"PriceNet");
    Amount ticked, others;
    for (const int row : call.grid().dataRows()) (tick.text(row) == u"-" ? ticked : others) += net.amount(row);
    call.setHeader(u"SumH1Ex", ticked.text());
    call.setHeader(u"SumH2Ex", others.text());
}

void editNote(DocumentCall& call) {
    const std::optional<QString> note = askNote(noteTitle, call.value(call.p1).trimmed());
    // No answer differs from an empty one: without an answer the note stays, while an empty text
    // goes on and clears it.
    if (!note) return;
    call.setValue(call.p1, note->trimmed());
    // The note is typed in a box of its own and not in the grid, so the grid's flag for changes is
    // set by hand.
    call.grid().Modify = true;
    call.view.showMarks();
}

}  // namespace

extern const Commands documentHeaderCommands = {
    {"JoinStore", In::Documents, "",
     "Behind rows of other papers: they come from the store that was entered above them, unless they name an unusual one. "
     "Without an entry the store of all rows stands there",
     [](DocumentCall& call) { StoreAbove(call).join(); }},
    {"SearchStore", In::Documents, "value; value for its name; table,picker,flags",
     "Finds the store above the rows, as Select does. New rows begin with it, and those that had the former one get it, too",
     findStoreAbove},
    {"FillSazman", In::Document | In::QuickSale, "first number of a day; condition",
     "Sazman takes the next number of the document's day", with(numberWithinDay, {})},
    {"FillSazman", In::Document2, "(unused); condition", "Sazman takes the next number of the document's day, from 1",
     with(numberWithinDay, {.byNumber = true, .hasStart = false})},
    {"FillSazmanOld", In::Document, "(unused); condition", "F25 takes the total of the last document", takeLastTotal},
    {"SrchSubjectCode", In::Document, "", "SubjectName takes the name of the header's account", nameAccount},
    {"LastSubject", In::Documents, "",
     "SubjectCode takes the account that the call window has marked, or becomes empty", takeMarkedCaller},
    {"ControlVizitor", In::Documents, "value to test; value to set; value that is the result",
     "The second value becomes 0 when the first is empty", zeroWithoutValue},
    {"MohNaghd", In::Document, "", "Sums PriceNet: of ticked rows into SumH1Ex, of the others into SumH2Ex", sumByTick},
    {"FactorMode", In::FullDocuments, "", "Variable.VFactorMode becomes 1 in a new document, else 0",
     [](DocumentCall& call) { call.setValue("Variable.VFactorMode", call.state.FactorMode == FmNewMode ? "1" : "0"); }},
    {"SetNote", In::FullDocuments, "value", "Edits the value as the document's note", editNote},
};
