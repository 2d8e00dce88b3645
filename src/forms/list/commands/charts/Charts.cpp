// Commands that show a chart of the list's rows, or of what the analysis of a load has counted.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListRows.h"
#include "forms/list/chart/ChartWindow.h"
#include "forms/list/commands/charts/LoadAnalysis.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <map>

namespace {

// Turns list rows, or the counts kept by loadAnalysis, into a ChartData and hands it to the chart
// window. The two load charts only read what SendQry or ScanMax left behind, so those have to run
// first. For rows, showRows settles the titles and then fills either one series with addRows or,
// by way of addSeriesByKeys, one for each key. Those separate series are merged by joinSeries, so
// that they share one row of labels.
constexpr Phrase chartOf{u"نمودار %1", u"Chart of %1", u"مخطط %1"};

// Takes three items in a row as title, bottom title and left title. The one empty series is needed
// at once: points are added to it, and addSeriesByKeys copies it for each key.
ChartData titled(const Items& items, qsizetype first) {
    return {items[first].trimmed(), items[first + 1].trimmed(), items[first + 2].trimmed(), {}, {ChartSeries{}}};
}

void show(const ListCall& call, const ChartData& data) {
    ChartWindow::showChart(data, call.state.LblLogo);
}

void showClasses(ListCall& call) {
    ChartData data = titled(commaItems(call.p1), 0);
    for (const auto& [label, count] : std::as_const(loadAnalysis().classes)) data.addPoint(label, Amount(count));
    show(call, data);
}

void showBands(ListCall& call) {
    const Items items = commaItems(call.p1);
    ChartData data = titled(items, 0);
    const auto& bands = loadAnalysis().bands;
    // The last band named in the call is included, but the loop also stops at the end of the
    // array. Band 0 is labelled 00-010 and band 3 is labelled 30-040.
    for (int band = 0; band <= CleanTextToInt64(items[3]) && band < int(bands.size()); ++band)
        data.addPoint(QString::asprintf("%02d-%03d", band * 10, band * 10 + 10), Amount(bands[size_t(band)]));
    show(call, data);
}

// The highest account that has a debit.
QString accountTitle(GridTable& grid) {
    constexpr qsizetype tooLong = 10;
    const Column debit = Column::byName(grid, u"Bedehkar"), account = Column::byName(grid, u"SubjectCode");
    QString shortest;
    for (const int row : grid.dataRows()) {
        const QString code = account.text(row);
        if (debit.text(row) != u"0" && !code.isEmpty() &&
            code.size() < (shortest.isEmpty() ? tooLong : shortest.size()))
            shortest = code;
    }
    return chartOf.text().arg(companyQuery().ExecSQLScaler(
        sql("Select SubjectName From Subject Where SubjectCode=%s", shortest), "SubjectName"));
}

// With a chunk size, so many rows make one point, which is labelled by its number; rows left over aren't charted.
void addRows(ChartData& data, GridTable& grid, const Items& items, const std::function<bool(int row)>& takes) {
    const Column value = Column::byName(grid, items[0]);
    std::vector<Column> labels;
    for (const QString& name : itemsOf(items[1], u"-")) labels.push_back(Column::byName(grid, name));
    // Chunks need a single label column; with two of them the seventh item is ignored and each row
    // makes its own point.
    const bool chunked = labels.size() == 1 && !items.value(6).trimmed().isEmpty();
    const qint64 chunk = chunked ? CleanTextToInt64(items[6]) : 1;
    // A chunk below 1 is refused here, since zero would make the remainder below a division by
    // zero.
    if (chunk < 1) throw notANumber(items[6]);
    Amount sum;
    for (int row = 1, taken = 0, last = dataRowCount(grid); row <= last; ++row) {
        // Hidden rows are dropped before the filter sees them, so they count neither for a chunk
        // nor for a series title.
        if (grid.rowState(row).Hidden || !takes(row)) continue;
        sum += amountOrError(value.text(row));
        // With chunks of 3 and seven rows, the third and sixth row close points 1 and 2, and the
        // seventh stays in the sum without being charted. A chunk of 1 closes a point on each row.
        if (++taken % chunk != 0) continue;
        const QString label = labels[0].text(row) + (labels.size() > 1 ? u' ' + labels[1].text(row) : QString());
        data.addPoint(chunked ? QString::number(taken / chunk) : label, std::exchange(sum, {}));
    }
}

// Series share equal labels; the second "x" of one stands with the second "x" of another. The labels go upwards where
// those of every series do, else as they came.
void joinSeries(ChartData& data, const std::vector<ChartData>& singles) {
    using Point = std::pair<QString, int>;
    std::vector<Point> points;
    std::map<Point, std::vector<Amount>> values;
    bool goUpwards = true;
    // If at least one label is a number they compare as numbers, so 9 comes before 10, and a label
    // that isn't one comes before those that are. Two plain texts compare as text.
    const auto isBefore = [](const QString& a, const QString& b) {
        const auto first = Amount::parse(a), second = Amount::parse(b);
        return first || second ? first < second : a < b;
    };
    for (size_t number = 0; number < singles.size(); ++number) {
        const ChartData& single = singles[number];
        goUpwards = goUpwards && std::ranges::is_sorted(single.labels, isBefore);
        QHash<QString, int> seen;
        for (size_t at = 0; const QString& label : single.labels) {
            // The key is the label with its occurrence within the series. A new key gets one
            // default Amount for each series, which stays where a series lacks that label; points
            // remembers the order of arrival, which the map doesn't.
            const auto [place, isNew] = values.try_emplace({label, ++seen[label]}, singles.size());
            if (isNew) points.push_back(place->first);
            place->second[number] = single.series[0].values[at++];
        }
    }
    // The sort has to be stable because it looks at labels only: the first and second occurrence
    // of a label must keep their order.
    if (goUpwards) std::ranges::stable_sort(points, isBefore, &Point::first);
    data.series.clear();
    for (const ChartData& single : singles) data.series.push_back({single.series[0].title});
    for (const Point& point : points) {
        data.labels << point.first;
        for (size_t number = 0; const Amount value : values[point]) data.series[number++].values.push_back(value);
    }
}

void addSeriesByKeys(ChartData& data, GridTable& grid, const Items& items) {
    const Items split = itemsOf(items[5], u":");
    const Column title = Column::byName(grid, split[0]), key = Column::byName(grid, split[1]);
    std::vector<ChartData> singles;
    for (const QString& wanted : itemsOf(split[2], u"-")) {
        // The reference is used only within this turn of the loop; the next emplace_back may move
        // the vector's elements.
        ChartData& single = singles.emplace_back(data);
        addRows(single, grid, items, [&](int row) {
            if (key.text(row) != wanted) return false;
            // The series is named after the first visible row with its key; a key that no row has
            // leaves the title empty.
            if (single.series[0].title.isEmpty()) single.series[0].title = title.text(row);
            return true;
        });
    }
    joinSeries(data, singles);
}

QString titleOfColumn(GridTable& grid, const QString& name) {
    const TZyColumn* column = grid.ColumnByName(name.trimmed());
    return column ? column->Title : QString();
}

void showRows(ListCall& call) {
    const Items items = commaItems(call.p1);
    GridTable& grid = call.grid();
    ChartData data = titled(items, 2);
    // An empty value in the first row is taken as a list with nothing to chart, and no window
    // opens.
    if (Column::byName(grid, items[0]).text(1).isEmpty()) return;
    // The brackets are only a marker: the whole title gives way to the account's, including text
    // around them.
    if (data.title.contains(u"[]")) data.title = accountTitle(grid);
    if (data.bottomTitle.isEmpty()) data.bottomTitle = titleOfColumn(grid, items[1]);
    if (data.leftTitle.isEmpty()) data.leftTitle = titleOfColumn(grid, items[0]);
    // Only a colon in the sixth item asks for series; without one it is ignored and all visible
    // rows go into a single series.
    if (items.value(5).contains(u':'))
        addSeriesByKeys(data, grid, items);
    else
        addRows(data, grid, items, [](int) { return true; });
    show(call, data);
}

}  // namespace

extern const Commands listChartCommands = {
    {"ChartRara", In::PlainLists, "title, bottom title, left title", "Charts the classes that SendQry has counted",
     showClasses},
    {"ShowChartRara", In::PlainLists, "title, bottom title, left title, last band",
     "Charts the bands that ScanMax has counted", showBands},
    {"ChartGrid", In::PlainLists,
     "value column, label column[-second], title, bottom title, left title[, title column:key column:key-...[, rows a "
     "point]]",
     "Charts a column of the rows on show, as one series or as one for each key", showRows},
};
