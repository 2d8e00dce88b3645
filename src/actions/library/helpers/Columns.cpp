// Functions that change the grid's columns: by the user's choice, or one numbered column for each currency.
#include "actions/Command.h"
#include "actions/engines/rows/SortRows.h"
#include "catalog/OwnQueries.h"
#include "dialogs/DialogFrame.h"
#include "pickers/columns/ColumnOptions.h"
#include "toolkit/values/Texts.h"

namespace {

// Opens the three column dialogs for the window's grid, and titles, shows or hides its numbered
// currency columns. Three commands hand the grid and the form's ObjectId to a dialog and refresh
// the grid afterwards. Six others share nameCurrencyColumns and differ in the CurrencyRule that
// currencyTitles binds to them. That function makes two passes: the first gives the columns
// neutral numbered titles, the second lays the company's currencies over them in their Sorting
// order, so the passes can't be swapped.
constexpr Phrase numberedCurrency{u"ارز %1", u"Currency %1", u"العملة %1"}, rate{u"نرخ", u"Rate", u"السعر"};

// Any answer but ResultOk leaves the rows in their order. Just the first field of SortSQL takes
// part, so "Code,Name" sorts by Code.
void chooseOptions(Call& call) {
    TfrmGridOption dialog;
    if (dialog.ShowOption(call.grid(), call.form.ObjectId) != ResultOk) return;
    SortGridByFieldType(call.grid(), dialog.SortSQL.section(u',', 0, 0).trimmed());
    call.grid().refresh();
}

void choosePrintedColumns(Call& call) {
    if (TFrmPrintOption().ShowOption(call.grid(), call.form.ObjectId) == ResultOk) call.grid().refresh();
}

// The answer isn't looked at, so the grid is refreshed after a cancelled dialog too.
void chooseShownColumns(Call& call) {
    TfrmGridOptionCol().ShowOption(call.grid(), call.form.ObjectId);
    call.grid().refresh();
}

// The fate of an inactive currency's column. TakesNoColumn also shifts the numbering: with A
// active, B inactive and C active, C gets column 2 there, but column 3 under the other values.
enum class Inactive { Hidden, TakesNoColumn, WithoutLength, Shown };

struct CurrencyRule {
    const char* suffix = "";  // behind the column's number
    Inactive inactive = Inactive::Hidden;
    bool holdsRates = false;  // titled so, and printed
};

void nameCurrencyColumns(Call& call, const CurrencyRule& rule) {
    GridTable& grid = call.grid();
    const qint64 count = CleanTextToInt64(call.p1);
    // With "Arz" in p2, number 2 and the suffix "1" the name is "Arz21". A null answer is
    // tolerated below, so the grid may lack some of the columns.
    const auto columnOf = [&](int number, const char* suffix) {
        return grid.ColumnByName(call.p2.trimmed() + QString::number(number) + QLatin1String(suffix));
    };
    const auto show = [&](TZyColumn* column, const QString& title) {
        if (!column) return;
        column->Title = title;
        column->setVisible(true);
        if (rule.holdsRates) column->PrintVisible = true;
    };
    // The column without suffix decides whether its counterpart with the suffix gets a title.
    // Numbers beyond the last currency keep this title, since the second pass doesn't reach them.
    for (int number = 1; number <= count; ++number)
        if (columnOf(number, "")) show(columnOf(number, rule.suffix), numberedCurrency.text().arg(number));

    TZyQuery currencies = companyRecords("Select ExchangeName, Active From ExchangeBasic Order By Sorting");
    // Column 1 is handled even when p1 gives 0. A continue still runs next(), so a skipped
    // currency moves the records on but not the number.
    for (int number = 1; !currencies.atEnd() && number <= std::max<qint64>(count, 1); currencies.next()) {
        const bool shown = currencies.boolean(u"Active") || rule.inactive == Inactive::Shown;
        if (!shown && rule.inactive == Inactive::TakesNoColumn) continue;
        // The number is used up even when the grid has no such column, so later currencies keep
        // their places.
        TZyColumn* column = columnOf(number++, rule.suffix);
        if (shown)
            show(column, rule.holdsRates ? rate.text() : currencies.text(u"ExchangeName").trimmed());
        else if (column && rule.inactive == Inactive::WithoutLength)
            column->LengthA = 0;
        else if (column)
            column->setVisible(false);
    }
    grid.columnsChanged();
}

Command currencyTitles(const char* name, const char* effect, const CurrencyRule& rule) {
    return {name,
            In::Library,
            "number of columns; their name before the number",
            effect,
            with(nameCurrencyColumns, rule),
            {2, 2, true}};
}

}  // namespace

extern const Commands columnFunctions = {
    {"Option", In::Library, "", "Asks for order, widths, fonts and colours of the columns, and sorts the rows",
     chooseOptions},
    {"OptionCol", In::Library, "", "Asks which columns are shown", chooseShownColumns},
    {"OptionPrint", In::Library, "", "Asks which columns are printed, and how wide", choosePrintedColumns},
    currencyTitles("ArzTitle", "Titles a numbered column with each currency; those of inactive ones are hidden", {}),
    currencyTitles(
        "ArzTitle2",
        "Titles a numbered column with 1 behind its number with each currency; those of inactive ones are hidden",
        {.suffix = "1"}),
    currencyTitles(
        "ArzTitle_2",
        "Titles a numbered column with _2 behind its number with each currency; those of inactive ones are hidden",
        {.suffix = "2"}),
    currencyTitles("ArzTitle1", "Titles a numbered column with each currency, also with the inactive ones",
                   {.inactive = Inactive::Shown}),
    currencyTitles("ArzTitleSanad",
                   "Titles a numbered column with each currency; those of inactive ones get the length 0",
                   {.inactive = Inactive::WithoutLength}),
    currencyTitles("ArzTitleTop", "Shows and prints a column of rates for each active currency",
                   {.inactive = Inactive::TakesNoColumn, .holdsRates = true}),
};
