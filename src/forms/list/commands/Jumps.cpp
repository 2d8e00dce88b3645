// From a row to the voucher or document behind it. The row names them in hidden columns.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/handover/EntryFromLine.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/library/Library.h"
#include "catalog/Definition.h"
#include "catalog/Options.h"
#include "catalog/OwnKinds.h"
#include "catalog/OwnQueries.h"
#include "catalog/WindowTypes.h"
#include "forms/list/ListRows.h"
#include "forms/list/commands/loading/Reports.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

// Each Phrase in this list holds its text in the order Persian, English, Arabic; a new one must
// keep that order.
constexpr Phrase madeByHand{u"برای این ثبت فرمی تعریف نشده است.       ثبت دستی می باشد.",
                            u"This line was entered by hand; no document stands behind it.",
                            u"أدخل هذا القيد يدويا ولا يوجد له مستند."};
constexpr Phrase documentIsOpen{u"فرم ورود اطلاعات چندگانه باز می باشد", u"A document window is open already",
                                u"نافذة المستند مفتوحة"};
constexpr Phrase noVoucherNumber{u"این ردیف شماره سند ندارد", u"This row has no voucher number",
                                 u"ليس لهذا السطر رقم قيد"};

// Reads the row that is current at the moment of the call, so a caller that moves the cursor in
// between gets another row's values. Trimming makes a cell of blanks count as empty.
QString cellOfRow(const ListCall& call, QStringView name) {
    return call.grid().GetByName(name, call.grid().currentRow()).trimmed();
}

// Hands its three parameters on unchanged and takes the answer back into call.result. Opening goes
// through openFromList, which sees to the reloading of the rows afterwards.
void showVoucher(ListCall& call) {
    call.state.RowEdit = call.grid().currentRow();
    openFromList(call,
                 [&] { RunAction(call.window, QStringLiteral("GoToArtikl"), call.p1, call.p2, call.p3, call.result); });
}

void recoverVoucher(ListCall& call) {
    // A number of 0 counts as no voucher. The error is thrown before the service is called and
    // before the window is closed, so the user stays in the list.
    const qint64 number = CleanTextToInt64(cellOfRow(call, call.p1));
    if (number == 0) throw ScriptError(noVoucherNumber);
    // The window closes after this call has returned; if it throws, the list stays open.
    services().vouchers->RecoverSanad(int(number), cellOfRow(call, call.p2), cellOfRow(call, call.p3));
    call.window.closeWindow();
}

// Saving the document may give it another receipt number, by which the row finds it the next time.
void editDocument(ListCall& call) {
    GridTable& grid = call.grid();
    // The row is fixed here because the receipt number is written back after the document has
    // closed, and it must land in the row that was opened.
    const int row = call.state.RowEdit = grid.currentRow();
    // Leaves silently for row 0, for a grid without data rows and for a line brought forward,
    // since none of them stands for a document.
    if (row == 0 || dataRowCount(grid) == 0 || call.list.lookOfRow(row) == RowLook::BroughtForward) return;
    // p1 is the name of a value that holds the fiscal year, not the year itself.
    const VoucherLine line{.Grid = &grid, .Row = row, .Sal = call.value(call.p1)};
    // Starting from 0 makes a number found after the visit one that was set during it. With 812
    // left by an outer document, this visit sees 0 and the outer one finds 812 again.
    const QScopedValueRollback receipt(postingState().LastEditRasidNum, 0);  // of a document below this list, too
    openFromList(call, [&] {
        // Ends with the lambda, so ActionActive has its former value again before openFromList
        // does anything further.
        const QScopedValueRollback deaf(call.form.ActionActive, false);
        services().vouchers->DocumentDetail(line);
        // 0 means that no number was reported, and the row then keeps the one it has.
        if (const int saved = postingState().LastEditRasidNum) grid.SetByName(u"RasidNum", row, QString::number(saved));
    });
    call.list.focusGrid();
}

void viewDocument(ListCall& call) {
    const auto number = [&](QStringView name) { return int(CleanTextToInt64(cellOfRow(call, name))); };
    const int row = call.state.RowEdit = call.grid().currentRow();
    // The four numbers together choose the definition; 0 says that there is none, and the user is
    // told that the line was made by hand.
    const int form = formOfDocument(number(u"ObjectNum"), number(u"SType"), number(u"AType"), number(u"VType"));
    if (form == 0) return ShowInfoBox(madeByHand);
    const auto source = definition(form);
    // A missing definition gives -1. The branches below use source without testing it, so
    // isDataEntry and isDocument must both refuse -1.
    const int type = source ? source->object.ByName(u"Type").toInt() : -1;
    if (isDocument(type) && services().documents->onShow()) return ShowInfoBox(documentIsOpen);
    openFromList(call, [&] {
        // This test must come before the plain data-entry branch, which would otherwise take these
        // rows too. Here the object opens by its name under the list's filter, not from the row.
        if (isDataEntry(type) && !cellOfRow(call, u"AvalDoreh").isEmpty()) {
            postingState().LastEditRasidNum = 0;
            ShowObject(source->object.ByName(u"Name"), {}, {}, call.form.filter);
        } else if (isDataEntry(type)) {
            showEntryFromVoucher({.ObjectId = source->ObjectId, .Grid = &call.grid(), .Row = row, .viewOnly = true});
        } else if (isDocument(type)) {
            // MadrakNo passes through a number, so it arrives as plain digits and a value of 0
            // becomes the text "0", not an empty one.
            services().documents->ShowFromSanad({.ObjectId = source->ObjectId,
                                                 .RasidNum = number(u"RasidNum"),
                                                 .Grid = &call.grid(),
                                                 .AType = number(u"AType"),
                                                 .VType = number(u"VType"),
                                                 .SType = number(u"SType"),
                                                 .MadrakNo = QString::number(number(u"MadrakNo"))});
        }
    });
}

void stopAtHeldDocument(ListCall& call) {
    // Set first, so that a stop left from before does not outlive this check; the early returns
    // below leave the script running.
    scriptState().ScriptContinue = true;
    if (!optionIs(u"SoftwareKind", u"network")) return;
    const QString number = call.value(call.p2), name = call.p3.trimmed();
    // What a script has stored is a condition; what somebody typed stays a text.
    const QString condition = name.isEmpty() ? name : ResolveFormTokensInSql(call.form, u'[' + name + u']').trimmed();
    // A lock of 0 and the user's own lock do not count, nor does a Null one, which Not In does not
    // match. An empty condition or "0" becomes 1=1. The brackets hold an Or together: "A=1 Or B=2"
    // limits the query as a whole instead of opening a way round the number and year.
    const int held = companyQuery().ExecSQL(
        sql("Select UserLock From %c Where FactorNum=%n And SanadYear=%n And (%c) And "
            "UserLock Not In (0,%n)",
            call.p1, number, session().ActiveYear,
            condition.isEmpty() || condition == u"0" ? QStringLiteral("1=1") : condition, session().CurrentUserId));
    if (held == 0) return;
    ShowInfoBox(phrases::documentIsHeld.text().arg(number));
    scriptState().ScriptContinue = false;
}

}  // namespace

// Without extern a const at namespace level would be invisible to other source files. EditDoc
// stands here twice because the tabbed list puts a test of its own before the same method.
extern const Commands listJumpCommands = {
    {"GoToArtikl", In::Lists, "voucher form; number column; \"True\"[-year]",
     "Opens the row's voucher at its line; \"True\" lets the user change it", showVoucher},
    {"RecoverSanad", In::Lists, "number column; date column; time column",
     "Loads an earlier state of the row's voucher into the voucher window, and closes the list", recoverVoucher},
    {"EditDoc", In::PlainLists, "value name of the fiscal year", "Opens the document that the row came from",
     editDocument},
    {"EditDoc", In::TabbedList, "value name of the fiscal year",
     "Opens the document that the row came from, if it has an account",
     [](ListCall& call) {
         // Without an account nothing happens, and RowEdit keeps its earlier row.
         if (!cellOfRow(call, u"SubjectCode").isEmpty()) editDocument(call);
     }},
    {"ViewForm", In::Lists, "", "Opens the row's document by its definition and number", viewDocument},
    {"ControlFactor",
     In::PlainLists,
     "table; value name of the number; value name of a condition",
     "Stops the script while another user holds the document",
     stopAtHeldDocument,
     {3, 3, true}},
};
