// The heaviest command of each engine on ten times the rows: none may be quadratic. An engine is one line of `engines`.
// And the search box of a long list, against reading its texts once.
#include "forms/list/ListRows.h"
#include "forms/list/ListWindow.h"
#include "support/Marks.h"
#include "support/OpenCompany.h"
#include "support/WorkTime.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"

#include <list>

namespace {

const int fewRows = scaled(10'000), manyRows = scaled(100'000);
constexpr double atMost = 20;  // sorting takes 12.5 times as long, and waits for memory; a quadratic engine 100 times

struct SampleColumn {
    const char* field;
    TVelmoraEditorType type;
    QString (*text)(int row) = [](int) { return QString(); };
};

int scattered(int row) {
    return int(row * 7919LL % 1'000'003);
}

// A ledger in the order of its accounts, five rows to each. An engine that needs another column adds it here.
const SampleColumn sampleColumns[] = {
    {"SubjectCode", EtText, [](int row) { return QString::number(1'030'010'000 + row / 5); }},
    {"SubjectName", EtText, [](int row) { return QStringLiteral("مشتری %1").arg(row / 5); }},
    {"SanadDate", EtDate, [](int row) { return QStringLiteral("1405/01/%1").arg(10 + row % 20); }},
    {"DocNote", EtText, [](int row) { return QStringLiteral("فاکتور فروش شماره %1").arg(scattered(row)); }},
    {"AType", EtNumber, [](int row) { return QString::number(row % 2 ? 9 : 11); }},
    {"Bedehkar", EtCurency, [](int row) { return QString::number(row % 2 * scattered(row)); }},
    {"Bestankar", EtCurency, [](int row) { return QString::number((row + 1) % 2 * scattered(row)); }},
    {"Tag", EtText, [](int row) { return QString::number(row % 2); }},
    {"Mondeh", EtCurency},
    {"Side", EtText},
    {"NotSum", EtText},
    {"FFCount", EtNumber, [](int row) { return QString::number(row % 2 ? 3 : 4); }},
    {"Fi", EtCurency, [](int row) { return QString::number(scattered(row)); }},
    {"FiT", EtCurency},
};

struct Engine {
    const char* name;
    const char* command;
    const char* parameter;
    bool onShow = false;          // the rows are in the grid, else in the memory table
    const char* setUp = nullptr;  // a statement for the company, in which %1 is the number of rows
};

// clang-format off
const Engine engines[] = {
    {"keep-if", "Deleting", "Tag,0"},
    {"keep-if on show", "Mix", "SubjectCode,SubjectName", true},
    {"sort", "BubleSortR", "AType,SanadDate,Bedehkar,DocNote"},
    {"running balance", "RestTash", "Bedehkar,Bestankar,Mondeh,Side"},
    {"formula column", "Math", "FiT,[FFCount]*[Fi]/[3];Side,[FiT]+[Bedehkar]-[Bestankar],Mondeh"},
    {"first in first out per row", "TajdidMohasebat", "11,9"},
    {"subtotals", "Summing", "SubjectCode,,Bedehkar,Mondeh,Bestankar,FiT,4,0,1,,,,False,True"},
    {"runs", "FactorAll", "SubjectCode,AType:9;11,SubjectName;SanadDate,[FFCount]*[Fi],Bedehkar-Bestankar"},
    {"look-up", "Scan", "Side,,SubjectCode,Code,,Names,,,,,", false,
     "Create Table Names (Code nvarchar(20), Side nvarchar(20)) Declare @n int Set @n = 0 Begin Transaction "
     "While @n <= %1 / 5 Begin Insert Into Names Values (1030010000 + @n, @n) Set @n = @n + 1 End Commit"},
    {"heading rows", "DelSubject", "Subject"},
    {"debt matching", "Render", "9,Bedehkar,Bestankar,SanadDate,Side,Bestankar"},
};
// clang-format on

class SampleList {
public:
    SampleList() {
        constexpr int ledger = 5203;
        installLook();
        window.prepare(ledger, {}, {});
        emptyGrid(grid());
        while (grid().columnCount() > 1) grid().removeColumn(grid().columnCount() - 1);
        for (const SampleColumn& sample : sampleColumns) {
            TZyColumn& column = grid().addColumn();
            column.FieldName = column.DisplayName = column.Title = sample.field;
            column.ColumnType = sample.type;
        }
        grid().columnsChanged();
        window.state.RData.Assign(grid());
    }

    void fill(int count, bool onShow) {
        GridTable& rows = onShow ? grid() : window.state.RData;
        window.state.RDataBreak = onShow;
        const BulkWrite writing(rows);
        rows.setRowCount(1);
        rows.setRowCount(count + 1);
        for (int row = 1; row <= count; ++row)
            for (int index = 1; const SampleColumn& sample : sampleColumns)
                rows.setShown(index++, row, sample.text(row));
    }

    GridTable& grid() { return window.grid().table(); }

    OpenCompany company;
    ListWindow window{listProfile};
};

// The best of several rounds, each on fresh rows.
double secondsOfCommand(const Engine& engine, int rows) {
    SampleList list;
    if (engine.setUp) companyQuery().RunSQL(QString(engine.setUp).replace("%1", QString::number(rows)));
    const auto run = [&] {
        QString result;
        list.window.ActionForm(engine.command, engine.parameter, {}, {}, result);
    };
    double best = 1e9;
    for (int round = 0; round < scaled(5); ++round) {
        list.fill(rows, engine.onShow);
        best = std::min(best, workSeconds(run));
    }
    return best;
}

double growthOf(const Engine& engine) {
    if (!listCommands().find(In::List, engine.command)) throw std::runtime_error("a list has no such command");
    const double few = secondsOfCommand(engine, fewRows), many = secondsOfCommand(engine, manyRows);
    std::printf("%s: %.1f ms, %.1f ms\n", engine.command, few * 1000, many * 1000);
    return many / few;
}

const std::list<Mark> growthMarks = [] {
    std::list<Mark> marks;
    for (const Engine& engine : engines)
        marks.emplace_back(std::string(engine.name) + ": 100,000 rows / 10,000", atMost,
                           [&] { return growthOf(engine); });
    return marks;
}();

// The slowest key of a word that is typed letter by letter; the first one, which puts the list aside, or the later
// ones.
double keyAgainstPass(bool firstKey) {
    const QString word = QStringLiteral("فروش شماره 4217");
    SampleList list;
    list.fill(manyRows, true);
    GridTable& grid = list.grid();
    int hits = 0;
    const auto readAll = [&] {
        for (int row = 1; row < grid.rowCount(); ++row)
            for (int index = 1; index < grid.columnCount(); ++index)
                hits += grid.cell(index, row).contains(word, Qt::CaseInsensitive);
    };

    double pass = 1e9;
    std::vector<double> keys(size_t(word.size()), 1e9);
    for (int round = 0; round < scaled(7); ++round) {
        pass = std::min(pass, workSeconds(readAll));
        QuickSearch search;
        for (size_t key = 0; key < keys.size(); ++key)
            keys[key] = std::min(keys[key], workSeconds([&] { search.narrow(grid, word.left(key + 1), false); }));
        if (hits == 0 || dataRowCount(grid) > manyRows / 100) throw std::runtime_error("the list wasn't narrowed");
        search.narrow(grid, {}, false);
    }
    const double slowest = firstKey ? keys[0] : *std::max_element(keys.begin() + 1, keys.end());
    std::printf("quick search: %.0f ms, one pass %.0f ms\n", slowest * 1000, pass * 1000);
    return slowest / pass;
}

const Mark firstKey("quick search in 100,000 rows, first key / one pass", 2, [] { return keyAgainstPass(true); });
const Mark laterKey("quick search, slowest later key / one pass", 2, [] { return keyAgainstPass(false); });

}  // namespace
