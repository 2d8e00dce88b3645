// What is done with marked rows: goods are chosen, accounts get a message, reports are printed.
#include "actions/common/Printing.h"
#include "actions/engines/accounts/AccountMessages.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/Ticks.h"
#include "forms/accounts/browser/BrowserCall.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Carries out the commands listed in the table at the end, each handler working on the call's
// grid, its parameters p1 to p3 and the company database. Marks live in two places: a column of
// the grid, and columns of Material, where a report can find them. One handler writes the ticked
// rows into Material's Selected column, and the marked-goods condition of the print commands reads
// that column, so the storing has to run before such a report. SelNumber in the call's state
// numbers the single choices, and the handlers that clear or store marks as a whole set it back to
// zero.
void clearMarks(BrowserCall& call) {
    call.state.SelNumber = 0;
    const Column mark = Column::byName(call.grid(), call.p1.trimmed().isEmpty() ? QStringLiteral("Selected") : call.p1);
    for (const int row : call.grid().dataRows()) mark.set(row, {});
}

void storeMarks(BrowserCall& call) {
    call.state.SelNumber = 0;
    TZyQuery goods = companyQuery();
    // The updates run on the query's own connection inside one transaction, committed after the
    // last ticked row, so a selection is stored as a whole. Marks stored earlier stay;
    // clearStoredMarks takes them away.
    sqlserver::Transaction transaction(*goods.connection());
    for (const int row : tickedRows(call.grid(), Ticked::AlsoHidden))
        goods.RunSQL(
            sql("Update Material Set Selected='1' Where MaterialCode=%s", call.grid().GetByName(u"MaterialCode", row)));
    transaction.commit();
}

void clearStoredMarks(BrowserCall& call) {
    call.state.SelNumber = 0;
    // The update has no Where, so one ticked row is enough to clear Selected in the whole of
    // Material. With no row ticked the table isn't touched.
    if (!tickedRows(call.grid(), Ticked::AlsoHidden).empty()) companyQuery().RunSQL("Update Material Set Selected=''");
}

// The mark tells whose choice it is, and in which order.
void toggleChoice(BrowserCall& call) {
    // Counting from 10000 keeps the numbers at five digits, so that sorting them as text gives the
    // order of choice, up to 99999. The first two choices of user 7 become "7-10001" and
    // "7-10002".
    constexpr int firstNumber = 10000;
    const Column mark = Column::byName(call.grid(), call.p1), count = Column::byName(call.grid(), call.p2);
    const int row = call.grid().currentRow();
    // An empty mark cell means that the item is being chosen. A filled one means that the choice
    // is taken back, and then an empty text is stored and shown.
    const bool chooses = mark.text(row).isEmpty();
    // The quantity is asked only for a new choice and only when p2 names a column. Taking a choice
    // back leaves M6 and the quantity cell as they were.
    const bool asks = chooses && !call.p2.trimmed().isEmpty();
    const QString choice =
        chooses ? QStringLiteral("%1-%2").arg(session().CurrentUserId).arg(firstNumber + ++call.state.SelNumber)
                : QString();
    const QString answer =
        asks ? latinDigits(askValue(Phrase{u"تعداد", u"Quantity", u"الكمية"}, {})).trimmed() : QString();
    // The M6 part is built by its own sql call and goes in through %c as finished SQL, so one
    // statement writes either both columns or Entekhab alone.
    companyQuery().RunSQL(sql("Update Material Set Entekhab=%s%c Where MaterialId=%n", choice,
                              asks ? sql(",M6=%u", answer) : QString(), call.cell(u"MaterialId")));
    mark.set(row, choice);
    if (asks) count.set(row, answer);
}

void noteBalances(BrowserCall& call) {
    static constexpr Phrase noneMarked{u"کاربر محترم: لطفاً حساب یا حساب های مورد نظر خود را انتخاب نمائید",
                                       u"Please mark the accounts first", u"يرجى تحديد الحسابات أولا"},
        noted{u"حساب هـای انتخابـی جهت ارســال پیـام (مـانده حساب) به لیست اضافه گردید.",
              u"The messages were added to the list.", u"أضيفت الرسائل إلى القائمة."};
    // With p1 "x-y-1", x names the value that holds the account code, y is the kind of message,
    // and the 1 picks SubjectFree instead of Subject. With p3 "a-b-c", a names the amount noted
    // with the message, b receives the formatted balance and c the word for its side.
    const Items account = itemsOf(call.p1, u"-"), values = itemsOf(call.p3, u"-");
    const QString kind = account[1], sideValue = values[2];
    QStringList missed;
    int added = 0;
    // The cells and values are read without a row number, so this needs the row in hand to be the
    // current one while it runs; the row number serves only the two writes to the grid.
    const auto noteBalance = [&](int row) {
        // A SubjectBed above zero makes the account a debtor. Otherwise SubjectBes is taken, so an
        // account with zero on both sides is noted as a creditor with 0.
        const bool owes = amountOrZero(call.cell(u"SubjectBed")) > Amount();
        // The balance and its side are set before messageFromTemplate builds the text; set later,
        // the text could carry those of the row before.
        call.setValue(values[1], FormatThousands(amountOrZero(call.cell(owes ? u"SubjectBed" : u"SubjectBes")).text()));
        call.setValue(sideValue, owes ? "بدهکار" : "بستانکار");
        const QString code = call.value(account[0]).trimmed();
        const MessageAccount found =
            findMessageAccount(code, account.value(2) == u"1" ? AccountTable::SubjectFree : AccountTable::Subject);
        // An account that can't be reached leaves its row marked and its documents unchanged; only
        // its code is kept for the box at the end.
        if (!found.isReachable()) return void(missed << code);
        noteMessage(call.form, found, messageFromTemplate(call.form, call.p2), amountOrZero(call.value(values[0])),
                    kind);
        // A DocCode of 0 skips the database but not the grid. Otherwise F50 is set in that
        // document row and in those that agree with it in F8, F9, F10, F12 and F4. The test F8<>''
        // keeps rows with an empty F8 from counting as related.
        if (const qint64 line = CleanTextToInt64(call.cell(u"DocCode")); line != 0)
            companyQuery().RunSQL(sql(
                "Update Documents Set F50='-' Where DocCode=%n Or (F8<>'' And F8=%u And F9=%u And F10=%u And F12=%u And F4=%u)",
                line, call.cell(u"F8"), call.cell(u"F9"), call.cell(u"F10"), call.cell(u"F12"), call.cell(u"F4")));
        call.grid().SetByName(u"F50", row, "-");
        // The mark goes once the message is noted, so running the command again takes only the
        // accounts that were missed.
        call.grid().SetByField(u"Selected", row, {});
        ++added;
    };
    const bool anyMarked = forTickedRows(call.grid(), noteBalance, Ticked::AlsoHidden);
    // The box names at most 20 codes; of 25 missed accounts the last five aren't listed.
    if (!missed.isEmpty()) ShowInfoBox(phrases::unreachable.text() + u'\n' + missed.mid(0, 20).join(u' '));
    // Without marked rows the user is asked to mark some. When rows were marked but all of them
    // missed, the box above has said enough and no second one follows.
    if (!anyMarked || added > 0) ShowInfoBox(anyMarked ? noted : noneMarked);
}

// Only the part of p3 before the first "-" counts. Text with "[" is expanded and put in
// parentheses, so that an Or inside it stays together beside other conditions. A name with "."
// only has to have a value: what it holds isn't used, and the stored marks decide. Anything else
// brings a message and an empty condition.
QString markedGoodsOrFilter(Call& call) {
    const QString filter = call.p3.section(u'-', 0, 0).trimmed();
    if (filter.contains(u'[')) return sql("(%c)", call.form.ExpandSqlText(filter, true));
    if (filter.contains(u'.') && !call.value(filter).isEmpty()) return QStringLiteral("(Selected='1')");
    sayNotSaved();
    return {};
}

void previewTree(BrowserCall& call) {
    if (!call.view.tree()) return;
    const CodedTable& table = call.list.table;
    GridTable rows(TableKind::RecordGrid);
    // Column 0 stays without a field; the codes and names go into columns 1 and 2.
    rows.addColumn();
    for (const auto& [title, width] :
         {std::pair{Phrase{u"کد", u"Code", u"الرمز"}, 140}, {Phrase{u"نام", u"Name", u"الاسم"}, 460}}) {
        TZyColumn& column = rows.addColumn();
        column.FieldName = column.DisplayName = column.Title = title;
        column.Width = column.PrintWidth = width;
        column.PrintVisible = true;
    }
    rows.columnsChanged();
    TZyQuery codes = companyQuery();
    // Row 0 is left free above the data: three codes give four rows, filled from 1 to 3. Only
    // codes that the See right admits are read.
    rows.setRowCount(
        1 + codes.ExecSQL(sql("Select %i,%i,%i From %c Where %i=1 Order By %i", table.codeField(), table.nameField(),
                              table.own(u"Type"), table.name(), rightColumn(CodeRight::See), table.codeField())));
    for (int row = 1; !codes.atEnd(); codes.next(), ++row) {
        rows.setCell(1, row, codes.text(0));
        // The number in Type sets the indent: 2 gives "– – " before the name. Text that isn't a
        // number counts as 0 and gives none.
        rows.setCell(2, row, QStringLiteral("– ").repeated(codes.text(2).toInt()) + codes.text(1));
    }
    ReportRequest request = windowRequest(call, PrintSource::OwnData);
    // The request only points to the local grid, so the pointer is good until this function
    // returns and mustn't be kept longer.
    request.MaGrid = &rows;
    printReport(call, request);
}

constexpr auto printParameters =
    "report; print, ctrlchk or ctrltik; filter with [tokens], or a value name for the marked goods";

}  // namespace

// DeSelectAll and DeSelectAl run the same handler, so scripts may use either spelling. The two
// PrintWithoutTitle entries differ only in asksCopies.
extern const Commands codeMarkCommands = {
    {"DeSelectAll", BrowserAndPicker, "[column]", "Takes all marks out of the column, at first Selected", clearMarks},
    {"DeSelectAl", BrowserAndPicker, "[column]", "Takes all marks out of the column, at first Selected", clearMarks},
    {"SetSelected", In::Browser, "", "The marked goods are stored as marked, for a report", storeMarks},
    {"SetDeSelected", In::Browser, "", "When rows are marked, all stored marks go", clearStoredMarks},
    {"SelKala", In::Browser, "mark column; [quantity column]",
     "Chooses the item, asking for a quantity, or takes the choice back", toggleChoice},
    {"SendSmsPersonal", In::Browser, "account-kind of message[-1 for details]; text; price-amount target-side target",
     "Notes a message with its balance for each marked account", noteBalances},
    {"PrintWithoutTitle", In::Browser, printParameters, "Previews or prints a stored report",
     with(printWindow, {.ownCondition = markedGoodsOrFilter, .choosesReport = true})},
    {"^PrintWithoutTitle", In::Browser, printParameters,
     "Asks how many copies, then previews or prints a stored report",
     with(printWindow, {.ownCondition = markedGoodsOrFilter, .choosesReport = true, .asksCopies = true})},
    {"PrintTreeGood", BrowserAndPicker, "", "While the tree is on show, previews all its codes", previewTree},
};
