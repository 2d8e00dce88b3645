// Ticking rows in the column Selected, and handing goods to a table or to the document from which the browser was
// opened.
#include "actions/engines/handover/SharedGrid.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/Ticks.h"
#include "catalog/DmHesab.h"
#include "forms/accounts/browser/BrowserCall.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase accountTitle{u"کد حساب را وارد نمائید", u"Enter the Account Code", u"أدخل رمز الحساب"},
    accountLabel{u"کد  حساب", u"Account Code", u"رمز الحساب"},
    noDocument{u"برگه‌ای باز نیست که کالاها به آن افزوده شود",
               u"No document is open to take the goods", u"لا يوجد مستند مفتوح لإضافة الأصناف"};

// The dash is the mark of a ticked row and an empty text takes it away, so a rule left at its
// default clears.
struct TickRule {
    const char* mark = "";
};

void tickAll(Call& call, const TickRule& rule) {
    const Column tick = Column::byName(call.grid(), u"Selected");
    for (const int row : call.grid().dataRows()) tick.set(row, QLatin1String(rule.mark));
}

// Adds to the ticks that are there and takes none away, so several families can be gathered one
// after the other. ParentCode is compared as a whole, which reaches direct children but not
// theirs.
void tickFamily(BrowserCall& call) {
    const QString code = latinDigits(askValue(accountTitle, accountLabel)).trimmed();
    const Column tick = Column::byName(call.grid(), u"Selected"), further = Column::byName(call.grid(), call.p1),
                 parent = Column::byName(call.grid(), u"ParentCode");
    // An empty answer ends the loop before its first row. Without that test every row with an
    // empty ParentCode would equal the empty code and be ticked.
    for (int row = 1; row < call.grid().rowCount() && !code.isEmpty(); ++row)
        if (further.text(row) == code || parent.text(row) == code || call.list.codeAt(row) == code)
            tick.set(row, QStringLiteral("-"));
}

void storePairs(Call& call) {
    // Gives the five values of one half of a pair. Their order must match both halves of the
    // column list in the Insert below.
    const auto valuesOf = [&](int row) {
        QStringList values;
        for (const QStringView column : {u"MaterialName", u"M3", u"M9", u"Mokhafaf", u"Forsh1Mah"})
            values << sql("%u", call.grid().GetByName(column, row));
        return values.join(u',');
    };
    const std::vector<int> rows = tickedRows(call.grid(), Ticked::AlsoHidden);
    // Emptying and refilling the table are committed together, so that the old pairs aren't lost
    // without the new ones.
    sqlserver::Transaction transaction(DmHesab().connection());
    companyQuery().RunSQL(QStringLiteral("Delete From MaterialDouble"));
    // Runs over the second member of each pair: ticked rows 3, 5, 8 and 9 are written as 3 with 5
    // and 8 with 9.
    for (size_t second = 1; second < rows.size(); second += 2)
        companyQuery().RunSQL(
            sql("Insert Into MaterialDouble (MaterialName,M3,M9,Mokhafaf,Forsh1Mah,MaterialName1,M31,M91,"
                "Mokhafaf1,Forsh1Mah1,selected) Values (%c,%c,'1')",
                valuesOf(rows[second - 1]), valuesOf(rows[second])));
    transaction.commit();
}

void storeGrouped(Call& call) {
    // Asked first, so that without the right to edit nothing is read or written.
    if (!mayChange(call, Right::Edit)) return;
    const auto cell = [&](const QString& column) {
        return Column::byName(call.grid(), column).text(call.grid().currentRow());
    };
    // p1 has two roles, a column of the grid and a field of Material, so the name must exist in
    // both. What is stored is the grouped text, not the bare number.
    companyQuery().RunSQL(sql("Update Material Set %i=%s Where %i=%s", call.p3.trimmed(),
                              FormatThousands(cell(call.p2)), call.p1.trimmed(), cell(call.p1)));
}

// Gives the rows of the open document, or null after the user was told, so callers just return.
// The rows stay the document's own; callers don't delete them.
GridTable* openDocument(const Call& call) {
    GridTable* rows = services().documents->onShow();
    if (!rows) refuse(call, {noDocument});
    return rows;
}

// A calculated column "XD1" keeps a second copy of the field X.
void takeComponent(GridTable& document, int row, const TZyQuery& component) {
    for (int index = 1; index < document.columnCount(); ++index) {
        const TZyColumn& column = document.column(index);
        const QString field = column.FieldName.trimmed();
        // A data column reads the field of its own name, and another kind reads one only with the
        // ending: "PriceD1" takes "Price". The rest get an empty source and are left alone.
        const QString source = column.FieldKind == fkData ? field
                               : field.endsWith(u"D1")    ? field.chopped(2)
                                                          : QString();
        // Columns that the component has no field for keep their content, so documents with
        // different columns can take the same goods.
        if (!source.isEmpty() && component.hasField(source)) document.setCell(index, row, component.text(source));
    }
}

void addComponents(Call& call) {
    GridTable* document = openDocument(call);
    if (!document) return;
    const QString table = call.p2.trimmed(), key = call.p3.trimmed();
    TZyQuery components = companyQuery();
    for (const int row : tickedRows(call.grid(), Ticked::AlsoHidden)) {
        // The components lie in the table whose name is p2 plus "Row". With p2 "T" and p3 "K" the
        // statement reads TRow where K equals the K of the product in T. Top 1 is needed because
        // "=" accepts a single value from the inner Select.
        components.ExecSQL(sql("Select * From %cRow Where %i=(Select Top 1 %i From %c Where MahsoulCode=%s)", table,
                               key, key, table, call.grid().GetByField(call.p1.trimmed(), row)));
        for (; !components.atEnd(); components.next()) {
            // An empty last row is filled rather than left as a gap; a new one is added only when
            // the last row already has goods.
            if (!document->GetByField(u"MaterialCode", document->rowCount() - 1).isEmpty()) document->AppendRow();
            takeComponent(*document, document->rowCount() - 1, components);
            // Leaves a blank row at the end, which the next component or the user fills.
            document->AppendRow();
        }
    }
}

// Entekhab is "user-…" on the goods that a user has marked for his next document.
void addMarkedGoods(Call& call) {
    GridTable* document = openDocument(call);
    if (!document) return;
    const GridTable& goods = call.grid();
    const Items pair = itemsOf(call.p3, u":");
    // Remembered because rows are appended below; the cursor goes back to this row at the end.
    const int before = document->currentRow();
    for (const int row : goods.dataRows()) {
        // Compares the whole part before the first dash: user 12 matches "12-3" and also "12", but
        // not "120-3".
        if (goods.GetByField(u"Entekhab", row).section(u'-', 0, 0).trimmed() !=
            QString::number(session().CurrentUserId))
            continue;
        if (!document->GetByField(call.p1, document->rowCount() - 1).isEmpty()) document->AppendRow();
        const int last = document->rowCount() - 1;
        // These two columns have the same name in both grids; the pair from p3 is for names that
        // differ.
        for (const QString& column : {call.p1, call.p2})
            document->SetByName(column, last, goods.GetByName(column, row));
        if (!call.p3.isEmpty()) document->SetByName(pair[0], last, goods.GetByName(pair[1], row));
        document->AppendRow();
        // The mark is cleared row by row, right after the goods were taken over, so they aren't
        // added again next time. M6 is emptied too if p3 is exactly "Fcount:M6", in that spelling.
        // The grid on show isn't touched and still has the old mark.
        companyQuery().RunSQL(sql("Update Material Set Entekhab=''%c Where MaterialId=%n",
                                  call.p3 == u"Fcount:M6" ? ",M6=''" : "", goods.GetByName(u"MaterialId", row)));
    }
    document->placeCursor(document->currentCol(), before);
}

struct HandOverRule {
    bool withRows = true;  // false: the other window only gets ready
};

// Writes into the rows that a sale has shared; if there are none it ends without a message.
void addCurrentItem(BrowserCall& call, const HandOverRule& rule) {
    GridTable* sale = SharedBodyGrid().get();
    if (!sale) return;
    // Makes sure that the last row is free. The picker's command stops after this, and the
    // browser's writes the item into that row.
    if (!sale->GetByField(u"MaterialCode", sale->rowCount() - 1).trimmed().isEmpty()) sale->AppendRow();
    if (!rule.withRows) return;
    for (const QStringView field : {u"MaterialCode", u"MaterialName"})
        sale->SetByField(field, sale->rowCount() - 1, call.cell(field));
}

// Leaves the option and, in the browser, the grid in the shared selectionGrid. The picker's
// command changes the option alone, so a grid shared earlier stays there.
void shareGrid(Call& call, const HandOverRule& rule) {
    selectionGrid().SelOption = call.p1.isEmpty() ? QStringLiteral("Subject") : call.p1.trimmed();
    if (rule.withRows) selectionGrid().SelSgGrid.share(call.grid());
}

}  // namespace

extern const Commands tickedGoodsCommands = {
    {"SelectKala", In::Browser, "", "Adds the current item to the sale that has shared its rows",
     with(addCurrentItem, {})},
    {"SelectKala", In::Picker, "", "Adds an empty row to the sale that has shared its rows",
     with(addCurrentItem, {.withRows = false})},
    {"SaveBodyGrid", In::Browser, "option", "Hands the grid and the option (none: Subject) to the lists that open next",
     with(shareGrid, {})},
    {"SaveBodyGrid", In::Picker, "option", "Hands over the option alone", with(shareGrid, {.withRows = false})},
    {"CheckAll", In::Browser, "", "Ticks every row", with(tickAll, {"-"})},
    {"UnCheckAll", In::Browser, "", "Takes every tick away", with(tickAll, {})},
    {"SelectParent", In::Browser, "further column",
     "Asks for a code and ticks it, its children, and the rows that have it in that column", tickFamily},
    {"InsertMaterialDouble", In::Browser, "",
     "Writes the ticked goods two by two into MaterialDouble, to be printed side by side", storePairs},
    {"ShowSlash", In::Browser, "key column; column; column of Material",
     "Stores that cell of the current item with its thousands grouped", storeGrouped, threePacked},
    {"SearchMahsoul", In::Browser, "code field; table of products; its key",
     "Adds the components of the ticked products to the open document", addComponents},
    {"MaterialF2", In::Browser, "code column; second column; target:source",
     "Adds the goods that the user has marked to the open document, and takes the marks away", addMarkedGoods},
};
