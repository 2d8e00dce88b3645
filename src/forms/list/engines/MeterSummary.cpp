// Meter readings summed up by region: a row of counts and one of their shares, and the same for all regions at the end.
#include "forms/list/ListRows.h"
#include "forms/list/engines/ListLoaders.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <numeric>

namespace {

constexpr int firstCode = 2, lastCode = 20;  // of reports; with any other a record counts as not read
constexpr TColor totalsColor = 0xECFFEC;

// Tallies for one region or for all of them. The reports are indexed by the code itself, so places
// 0 and 1 stay zero.
struct Counts {
    int records = 0, readings = 0, outOfRange = 0;
    std::array<int, lastCode + 1> reports{};

    // An inspection can carry three codes and so add up to three reports, while an ordinary record
    // has one, in RptQuick. Codes outside the range are passed over.
    void add(const TZyQuery& record, bool inspections) {
        ++records;
        for (const QString& field :
             inspections ? QStringList{"RptCode1", "RptCode2", "RptCode3"} : QStringList{"RptQuick"})
            if (const int code = record.integer(field); code >= firstCode && code <= lastCode) ++reports[size_t(code)];
        // Readings and outOfRange therefore stay 0 for inspections.
        if (inspections) return;
        readings += CleanTextToInt64(record.text(u"ReadCount")) != 0;
        outOfRange += record.integer(u"HighLow") == 1;
    }
};

// A region sets only the count title; its row of shares then has an empty title and the plain
// colour.
struct RowPair {
    QString countTitle, shareTitle = {};
    TColor color = plainRowColor;
};

// Adds two rows at the end of the grid. The counts must hold at least one record, because the
// shares are divided by that number.
void appendRows(GridTable& grid, const Counts& counts, bool inspections, const RowPair& pair) {
    const int row = grid.rowCount();
    grid.setRowCount(row + 2);
    const auto write = [&](const QString& column, int count) {
        grid.SetByName(column, row, QString::number(count));
        // The share is of all records in these counts: 3 of 12 makes 25 percent.
        grid.SetByName(column, row + 1, FormatRoundNumber(WithDecimals, count * 100.0 / counts.records) + u'%');
    };
    grid.SetByName(u"Mantaghe", row, pair.countTitle);
    grid.SetByName(u"Mantaghe", row + 1, pair.shareTitle);
    grid.SetByName(u"TedC", row, QString::number(counts.records));
    // What remains after readings and reports: 10 records with 6 readings and 3 reports leave 1.
    write("MNO", counts.records - counts.readings - std::reduce(counts.reports.begin(), counts.reports.end()));
    write("M1", counts.readings);
    // Skipped for inspections, for which add doesn't count it.
    if (!inspections) write("HighLow", counts.outOfRange);
    for (int code = firstCode; code <= lastCode; ++code)
        write(QStringLiteral("M%1").arg(code), counts.reports[size_t(code)]);
    for (const int coloured : {row, row + 1}) grid.setRowColor(coloured, pair.color);
}

}  // namespace

bool FillMeterSummary(const ListCall& call, const QString& statement) {
    TZyQuery query = readRecords(call.state, call.form, statement);
    // Tested before the loop, which moves the query on to its end.
    noteWhetherEmpty(call.state, query.atEnd());
    GridTable& grid = call.grid();
    call.list.rowsReplaced();
    emptyGrid(grid);
    if (query.atEnd()) return false;

    const bool inspections = call.state.THCList == u"Bazrasi";
    std::vector<std::pair<QString, Counts>> regions;
    Counts all;
    for (; !query.atEnd(); query.next()) {
        const QString region = query.text(u"Mantaghe");
        // Compares with the previous region only, so the statement must deliver the records of a
        // region together. The order A, A, B, A would give A two pairs of rows.
        if (regions.empty() || regions.back().first != region) regions.push_back({region, {}});
        regions.back().second.add(query, inspections);
        // The grand total is counted from the records themselves, so its shares are of all records
        // and not an average of the regions' shares.
        all.add(query, inspections);
    }
    const BulkWrite writing(grid);
    // Leaves just row 0. appendRows goes on from the current end, so the first region gets rows 1
    // and 2, the second 3 and 4, and the totals come last.
    grid.setRowCount(1);
    for (const auto& [region, counts] : regions) appendRows(grid, counts, inspections, {region});
    appendRows(grid, all, inspections,
               {Phrase{u"جمع", u"Total", u"المجموع"}, Phrase{u"درصد", u"Percent", u"النسبة"}, totalsColor});
    return true;
}
