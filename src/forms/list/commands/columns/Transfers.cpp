// Values that come into the rows of a list from elsewhere, and go from them: variables, the panel above the grid, the
// stock of a store, an account's parent, children and balance.
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/PanelDefaults.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/FormBuilders.h"
#include "forms/list/engines/ListLoaders.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Prompts.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Variables

void valueIntoRows(ListCall& call, const RowsOf& which) {
    GridTable& rows = rowsOf(call, which);
    const Items names = commaItems(call.p1);
    if (which == RowsOf::Memory && names.size() == 3 && names[2].trimmed() == u"1")
        return call.setValue(names[0], Column::byField(rows, names[1]).text(1));
    const Column target = Column::byField(rows, names[0]);
    const QString value = call.value(names[1]);
    forRows(rows, [&](int row) { target.set(row, value); });
}

void valueRowByRow(ListCall& call) {
    GridTable& rows = call.active();
    const Items names = commaItems(call.p1);
    const auto [target, source] = fieldsOf<2>(rows, names);
    if (!call.state.RDataBreak) return forRows(rows, [&](int row) { target.set(row, source.text(row)); });
    const int current = rows.currentRow();
    forRows(rows, [&](int row) {
        rows.placeCursor(rows.currentCol(), row);
        target.set(row, call.value(names[1]));
        rows.placeCursor(rows.currentCol(), current);
    });
}

void valueIntoTicked(ListCall& call) {
    const Items names = commaItems(call.p1);
    const QString value = call.value(names[1]).trimmed();
    if (value.isEmpty()) return call.stop();
    const Column target = Column::byField(call.grid(), names[0]);
    const std::vector<int> rows = tickedOrCurrentRows(call.grid());
    const BulkWrite writing(call.grid());
    for (const int row : rows) target.set(row, value);
}

void pickCode(ListCall& call) {
    scriptState().PickedCode = call.grid().GetByField(call.p1.trimmed(), call.grid().currentRow());
}

void periodIntoVariables(ListCall& call) {
    const QString month = placeholderNamed(u"ActiveMonth").trimmed().rightJustified(2, u'0').right(2);
    const QString monthStart = session().ActiveYear.trimmed() + u'/' + month + "/00";
    const auto orMonthStart = [&](const QString& date) { return date.trimmed().isEmpty() ? monthStart : date; };
    call.setValue("Variable.SanadDateFrom", orMonthStart(call.form.filter.FilterDate1));
    call.setValue("Variable.SanadDateTo", orMonthStart(call.form.filter.FilterDate2));
}

void askCompanyName(ListCall& call) {
    static constexpr Phrase title{u"نام شرکت را وارد نمائید", u"Enter the company's name", u"أدخل اسم الشركة"};
    static constexpr Phrase label{u"نام شرکت", u"Company name", u"اسم الشركة"};
    const Column name = Column::byField(call.grid(), call.p1);
    const int row = call.grid().currentRow();
    const QString answer = askValue(title.text(), label.text(), name.text(row));
    if (!answer.trimmed().isEmpty()) name.set(row, answer);  // Esc answers an empty text
}

// New rows

void insertRow(ListCall& call) {
    GridTable& rows = call.active();
    const Items items = commaItems(call.p1), names = itemsOf(items[1], u"-"), given = itemsOf(items[2], u"-");
    QStringList values;  // read first, so that a missing value ends the script before a row exists
    for (qsizetype item = 0; item < names.size(); ++item) values += given[item];
    const int row = int(std::clamp<qint64>(CleanTextToInt64(items[0]), 1, std::max(1, rows.rowCount())));
    if (call.state.RDataBreak)
        rows.AppRow(row);
    else
        call.memory().AppRow(row, call.grid());
    for (qsizetype item = 0; item < names.size(); ++item) Column::byName(rows, names[item]).set(row, values[item]);
}

void rowsFromVariable(ListCall& call) {
    const QStringList names{"AtypeText", "FactorNum", "FactorDate", "Fcount", "Fi"};
    const QStringList parts = SplitText(call.value("Variable.StrV1"), u"-").mid(1);
    const BulkWrite writing(call.grid());
    for (int row = 1; row * names.size() <= parts.size(); ++row) {
        call.grid().AppendRow();
        for (qsizetype item = 0; item < names.size(); ++item)
            call.grid().SetByName(names[item], row, parts[(row - 1) * names.size() + item]);
    }
}

// The panel above the grid

void defaultsIntoRows(ListCall& call, const RowsOf& which) {
    GridTable& rows = rowsOf(call, which);
    const BulkWrite writing(rows);
    spreadPanelDefaults(call.grid(), rows, dataRowCount(rows));
}

void panelIntoRows(ListCall& call) {
    SavePanelToAllRows(call.window.panels().gridTop, call.grid());
}

void rowOntoPanel(ListCall& call) {
    if (call.state.RDataBreak) LoadPanelFromGrid(call.window.panels().gridTop, call.grid());
}

// Stock and invoices

struct StockRule {
    QString view = QStringLiteral("AnbarMojodi");
    bool withReceipts = true;  // MojodiRH, the stock by receipts and issues
    bool withSecondUnit = false;
};

void stockIntoRows(ListCall& call, const StockRule& rule) {
    GridTable& grid = call.grid();
    const Items names = commaItems(call.p1);
    const auto [key, quantity] = fieldsOf<2>(grid, names);
    std::vector<std::pair<QString, Column>> copies{{"Mojodi", quantity}};
    if (rule.withReceipts) copies.emplace_back("MojodiRH", Column::byField(grid, u"MojodiRH"));
    if (rule.withSecondUnit) copies.emplace_back("SFCountKSign", Column::byField(grid, u"MojodiK"));
    QStringList fields;
    for (const auto& copy : copies) fields += copy.first;
    RecordsByKey stock(sql("Select AnMa,%c From %c", fields.join(u','), names.size() == 3 ? names[2] : rule.view),
                       u"AnMa");
    forRows(grid, [&](int row) {
        const QString item = key.text(row);
        for (const auto& [field, column] : copies) column.set(row, stock.text(item, field));
    });
}

void markInvoices(ListCall& call) {
    const Column tick = Column::byName(call.grid(), u"Selected"), number = Column::byName(call.grid(), u"FactorNum"),
                 year = Column::byField(call.grid(), u"SanadYear");
    TZyQuery query = companyQuery();
    sqlserver::Transaction transaction(*query.connection());
    for (const int row : tickedRows(call.grid()))
        if (tick.text(row) == u"-")
            query.RunSQL(sql("Update FactorRow Set Karton='1' Where Atype=9 And FactorNum=%n And SanadYear=%n",
                             number.text(row), year.text(row).isEmpty() ? session().ActiveYear : year.text(row)));
    transaction.commit();
}

// Accounts

// LevelNumber holds the parents of the levels below the first.
void moveLevel(ListCall& call) {
    ListState& state = call.state;
    const auto children = [](const QString& code) { return sql("Select * From Subject Where ParentCode=%s", code); };
    if (call.p1 == u"0") {
        if (state.LevelNumberIndex <= 1) return;
        state.LevelNumber.resize(--state.LevelNumberIndex - 1);
    } else {
        const QString code = call.value(call.p1).trimmed();
        if (companyQuery().ExecSQL(children(code)) == 0) return;
        state.LevelNumber.resize(state.LevelNumberIndex++ - 1);
        state.LevelNumber += code;
    }
    FillGridSql(call, children(state.LevelNumber.isEmpty() ? zeroText : state.LevelNumber.last()));
}

void showBalance(ListCall& call) {
    static constexpr Phrase caption{u"مانده حساب", u"Acc. Balance", u"رصيد الحساب"};
    const Items parts = itemsOf(call.p1, u"*"), names = itemsOf(parts[0], u"-"), source = itemsOf(call.p3, u"-");
    const QString code = call.value(names[0]).trimmed();
    const QString detail = parts.size() > 1 ? call.value(parts[1]).trimmed() : QString();
    call.result = source.size() > 1 ? call.value(source[1]) : code;
    if (call.result.trimmed().isEmpty()) return;

    const Amount balance = balanceOfLines(source[0], linesOfAccount(call.p2, code, detail));
    const QString amount = FormatThousands(magnitude(balance).text());
    const QString side = sideOfBalance(balance);
    call.state.LblMondeh =
        QStringList{caption.text(), moneyOnScreen(amount), placeholderNamed(u"MoneyName"), side}.join(u' ');
    if (names.size() == 1) return;
    if (!names[1].isEmpty()) call.setValue(names[1], amount);
    if (!names[2].isEmpty()) call.setValue(names[2], side);
}

constexpr const char* stockNames = "store-and-item key, target[, view]";
constexpr const char* spreadsDefaults = "The defaults of the fields above the grid go into every row";

}  // namespace

extern const Commands listTransferCommands = {
    {"SetVariableRData", In::Lists, "target, source[, 1]",
     "A value into a column of the memory table; with 1, the column's first cell into a value",
     with(valueIntoRows, RowsOf::Memory)},
    {"SetVariableGrid", In::PlainLists, "column, value",
     "Each row on show takes the value as read in it; else a column is copied", valueRowByRow},
    {"SetVariableGrid", In::TabbedList, "column, value", "One value into a column of the rows on show",
     with(valueIntoRows, RowsOf::Grid)},
    {"SetVariableGridSelect", In::Lists, "column, value",
     "A value into the ticked rows, else the current one; an empty value ends the script", valueIntoTicked},
    {"SelectAnbar", In::Lists, "column", "The current row's cell is the picked code", pickCode},
    {"SaveVariable", In::PlainLists, "",
     "The filter's period, else the active month, into SanadDateFrom and SanadDateTo", periodIntoVariables},
    {"ChangeCo", In::PlainLists, "column", "Asks for a company's name for the current row", askCompanyName},

    {"AppendRow", In::PlainLists, "place, column-column, value-value", "Inserts a row with these values", insertRow},
    {"AppendStrV1", In::PlainLists, "", "Invoice lines from Variable.StrV1, five values each, into the grid",
     rowsFromVariable},

    {"SetTop", In::PlainLists, "", spreadsDefaults, with(defaultsIntoRows, RowsOf::EitherInUse)},
    {"SetTop", In::TabbedList, "", spreadsDefaults, with(defaultsIntoRows, RowsOf::Memory)},
    {"UpdateGrid", In::List, "", "The fields above the grid go into every row on show", panelIntoRows},
    {"UpdatePanel", In::PlainLists, "", "The fields above the grid show the current row", rowOntoPanel},

    {"SearchAnbar", In::PlainLists, stockNames, "Each row on show gets its store's stock, and MojodiRH",
     with(stockIntoRows, {})},
    {"SearchAnbar", In::TabbedList, stockNames, "Each row on show gets its store's stock",
     with(stockIntoRows, {.withReceipts = false})},
    {"SearchAnbarShell", In::PlainLists, stockNames, "Each row on show gets its shelf's stock, and MojodiRH",
     with(stockIntoRows, {.view = "AnbarShMojodi"})},
    {"SearchAnbar2V", In::List, stockNames,
     "Each row on show gets its store's stock, MojodiRH, and the second unit in MojodiK",
     with(stockIntoRows, {.withSecondUnit = true})},
    {"ReplaceFactorRow", In::List, "", "Sets Karton in the lines of the ticked sales invoices",
     needs(Right::Edit, markInvoices)},

    {"CreateParent", In::PlainLists, "tree-target; tree-target; tree-target",
     "Each row on show gets the code and name of its parent in the tree",
     [](ListCall& call) {
         if (call.state.RDataBreak) parentsIntoRows(call);
     },
     threePacked},
    {"MoveLevel", In::PlainLists, "value with an account, or 0", "Shows the account's children; with 0 the level above",
     moveLevel},
    {"ShowMondeh", In::List,
     "account[-amount target-side target][*detail]; code field; table[-value that is the result]",
     "Shows the balance of an account with all below it, or of one of its details", showBalance},
};
