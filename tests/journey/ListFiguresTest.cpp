// The lists of the menus as their reader compares them, on a year with all kinds of business. A total is that of the
// rows on show, also while the list is searched, and on paper. A filter by a code leaves the rows that the whole list
// has of it. The ledger behind a balance ends with it. A key opens what is behind the row with the cursor, also among
// found rows. So a new list is tried without a line.
#include "catalog/menus/Menus.h"
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/list/ListWindow.h"
#include "reports/PrintCapture.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <cmath>
#include <optional>

namespace {

double figureIn(QString text) {
    return text.remove(u',').toDouble();
}

// Hidden columns count as not totalled, because the reader can't compare a total that isn't on
// show.
bool isTotalled(const TZyColumn& column) {
    return column.FooterKind == fkSum && column.Visible();
}

// Columns whose total isn't that of the rows.
QString wrongTotals(const GridTable& list) {
    QStringList wrong;
    for (const int index : list.screenColumns()) {
        const TZyColumn& column = list.column(index);
        if (!isTotalled(column)) continue;
        double sum = 0;
        // A row with text in NotSum stays out of the sum, so a footer that counts such a row is
        // reported as wrong.
        for (const int row : list.dataRows())
            if (list.GetByField(u"NotSum", row).trimmed().isEmpty()) sum += figureIn(list.cell(index, row));
        // Half a unit is allowed for fractions: rows that sum to 1000.4 agree with a footer of
        // 1,000, rows that sum to 1001 don't.
        if (std::abs(sum - figureIn(column.FooterResult)) > 0.5) wrong << column.FieldName;
    }
    return wrong.join(u' ');
}

// Columns whose total isn't on paper.
QString missingTotals(const GridTable& list, const Printout& paper) {
    // Commas go from both sides, so a footer of 1,250 is looked for as 1250 however the paper
    // groups its digits. An empty total is found in any text and so isn't reported.
    const QString printed = paper.text().remove(u',');
    QStringList missing;
    for (const int index : list.screenColumns()) {
        const TZyColumn& column = list.column(index);
        const QString total = QString(column.FooterResult).remove(u',');
        if (isTotalled(column) && column.PrintVisible && !printed.contains(total)) missing << column.FieldName;
    }
    return missing.join(u' ');
}

// The search starts at column 1, which leaves 0 free to mean that there is no such column. A
// column whose cell in row 1 is empty is passed over, so another one with the same field name can
// still be found.
int columnWithCodes(const GridTable& list, const QString& field) {
    for (int index = 1; index < list.columnCount(); ++index)
        if (list.column(index).FieldName == field && !list.cell(index, 1).isEmpty()) return index;
    return 0;
}

// What stands in the rows, but for balances that run from one to the next. Amounts are summed: a longer list spreads
// another remainder over its rows, so that their total is right.
struct Rows {
    QStringList texts;
    double amounts = 0;
    // This is the tolerance too: one unit for each amount summed. With 12 rows and two amount
    // columns, the two totals may differ by up to 24.
    int amountCount = 0;

    // The texts decide first: one is made for each row, so a missing or additional row makes the
    // sides unequal whatever the amounts are. The tolerance is that of the left side alone.
    bool operator==(const Rows& other) const {
        return texts == other.texts && std::abs(amounts - other.amounts) <= amountCount;
    }
};

// With a code, of its rows alone.
Rows rowsOf(const GridTable& list, int codes = 0, const QString& code = {}) {
    Rows rows;
    for (const int row : list.dataRows()) {
        // Zero for codes means no filter, so the defaults take all data rows.
        if (codes > 0 && list.cell(codes, row) != code) continue;
        QStringList texts;
        for (const int index : list.screenColumns()) {
            const TZyColumn& column = list.column(index);
            if (index == 0 || column.FieldName == u"Mande" || column.FieldName == u"Tash") continue;
            // Amounts stay out of the texts, where a difference of one unit would already make two
            // rows unequal.
            if (column.ColumnType != EtCurency) {
                texts << list.cell(index, row);
                continue;
            }
            rows.amounts += figureIn(list.cell(index, row));
            ++rows.amountCount;
        }
        rows.texts << texts.join(u" | ");
    }
    // Sorted, so that two lists with the same rows in another order are equal.
    rows.texts.sort();
    return rows;
}

// What the window on top has in a field: a paper's number in its header, the account in each line of a ledger.
QSet<QString> valuesOnTop(const QString& field) {
    auto* window = dynamic_cast<FormFrame*>(&topWindow());
    // An empty set tells opensBehindRow that there is nothing to compare, which isn't a failure.
    if (!window) return {};
    const GridTable* lines = window->FormInfo.Grid;
    QSet<QString> values;
    // A Mande column marks the grid as a ledger. Only then are account codes taken, and from its
    // lines, never from the header; the other fields come from the header alone.
    if (lines && lines->fieldIndex(u"Mande") > 0 && field == u"SubjectCode")
        for (const int row : lines->dataRows()) values << lines->GetByField(field, row).trimmed();
    const TZyColumn* header = window->FormInfo.MasterColumn.ColumnByField(field);
    if (header && field != u"SubjectCode") values << header->Value().trimmed();
    return values;
}

const QString firstDay = "FarFromSanadDate", lastDay = "FarToSanadDate";  // of a filter

// Takes one menu entry after the other through the same checks. Each check works on whatever grid
// is on top, so it has to leave the list there for the next one, and a filter is undone before
// another is tried. Much is skipped silently where a list lacks a column or a filter field; the
// public counters tell the test how much was really compared.
class Reader {
public:
    explicit Reader(Bookkeeper& she) : m_she(she) {}

    void reads(const QStringList& entry) {
        opensForm(m_she, entry.value(0), entry.value(1), entry.value(2));
        if (isAsked()) m_she.presses("F4 Ctrl+Enter");
        if (hasRows()) {
            ++lists;
            expectTotals();
            prints();
            searches();
            // Read once before the loops, since finding them out opens and closes the filter
            // window itself.
            const QStringList fields = fieldsOfFilter();
            for (const QString& field : fields)
                if (field.endsWith(u"Code")) filtersBy(field);
            if (fields.contains(lastDay))
                for (const bool isOfPeriod : {false, true}) opensLedger(isOfPeriod);
        }
        leavesAll(m_she);
    }

    int lists = 0, filters = 0, ledgers = 0, opened = 0;

private:
    bool isAsked() {
        bool is = false;
        m_she.isIn({}).looks([&] { is = topWindow().objectName() == u"frmFilterView"; });
        return is;
    }
    bool hasRows() {
        bool has = false;
        // The cast comes first, so a grid is asked for only when a list is on top.
        m_she.isIn({}).looks(
            [&] { has = dynamic_cast<ListWindow*>(&topWindow()) && !rowsOf(gridOnTop()).texts.isEmpty(); });
        return has;
    }

    void expectTotals() {
        QString wrong;
        m_she.looks([&] { wrong = wrongTotals(gridOnTop()); });
        EXPECT_EQ(wrong.toStdString(), "");
    }

    void prints() {
        std::optional<PrintCapture> paper;
        QString missing;
        // The capture must exist before Ctrl+P to receive the paper, and it ends as soon as that
        // is read. The optional lets both happen inside a look at the screen.
        m_she.looks([&] { paper.emplace(); });
        m_she.presses("Ctrl+P").isIn({}).looks([&] {
            missing = missingTotals(gridOnTop(), paper->last());
            paper.reset();
        });
        EXPECT_EQ(missing.toStdString(), "");
    }

    void searches() {
        QString text, last;
        m_she.looks([&] {
            const GridTable& list = gridOnTop();
            // The text comes from the middle of the list: a rowCount of 11 gives row 6.
            text = list.cell(list.RealToColumn(1), (list.rowCount() + 1) / 2);
            last = list.column(list.screenColumns().back()).FieldName;
        });
        m_she.presses("End").clicks(last, 0).presses("F10").types(text);
        // Checked before Enter, while the search is still being typed.
        expectTotals();
        m_she.presses("Enter").isIn({});
        QStringList keys;
        // The keys are collected first, because each one tried below may put another window on
        // top. Those with Ctrl are left out.
        m_she.looks([&] {
            for (const MenuEntry& entry : keyButtons(dynamic_cast<ListWindow&>(topWindow()).FormInfo))
                if (!entry.ShortCut.startsWith(u"Ctrl")) keys << entry.ShortCut;
        });
        for (const QString& key : keys) opensBehindRow(key);
        m_she.presses("Esc").isIn({});
    }

    void opensBehindRow(const QString& key) {
        const QWidget* list = nullptr;
        QMap<QString, QString> row;
        // The row is noted before the key is pressed, as afterwards another window's grid may be
        // on top.
        m_she.looks([&] {
            list = &topWindow();
            const GridTable& rows = gridOnTop();
            for (const QString field : {"FactorNum", "SanadNum", "SubjectCode"})
                row[field] = rows.GetByField(field, rows.currentRow()).trimmed();
        });
        m_she.presses(key).isIn({}).looks([&] {
            // A key that opens no window has nothing to compare.
            if (&topWindow() == list) return;
            for (const auto& [field, value] : row.asKeyValueRange()) {
                const QSet<QString> found = valuesOnTop(field);
                if (value.isEmpty() || found.isEmpty()) continue;
                // Counts compared fields, not windows: a window that shares two of the fields with
                // the row adds two.
                ++opened;
                const auto isBehindRow = [&](const QString& each) {
                    return each.startsWith(value);
                };  // or below a group
                // A row of group 103 accepts 103001 and 103002 behind it, but a row of 103001
                // doesn't accept 103002.
                EXPECT_TRUE(std::ranges::all_of(found, isBehindRow))
                    << (key + ' ' + field + ' ' + value + ": ").toStdString()
                    << QStringList(found.values()).join(u' ').toStdString();
            }
        });
        leavesTo(m_she, list);
    }

    QStringList fieldsOfFilter() {
        QStringList fields;
        m_she.presses("Ctrl+F");
        // Without a filter window the empty list makes reads skip both the filters and the
        // ledgers.
        if (!isAsked()) return {};
        m_she.looks([&] {
            for (const QLineEdit* field : topWindow().findChildren<QLineEdit*>())
                if (field->isVisible()) fields << field->objectName();
        });
        m_she.presses("Esc").isIn({});
        return fields;
    }

    void filtersBy(const QString& field) {
        QString code;
        Rows expected, found;
        m_she.looks([&] {
            const GridTable& list = gridOnTop();
            const int codes = columnWithCodes(list, field);
            if (codes == 0) return;
            code = list.cell(codes, (list.rowCount() + 1) / 2);
            // Taken from the whole list, so it has to come before narrow.
            expected = rowsOf(list, codes, code);
        });
        if (code.isEmpty()) return;
        ++filters;
        narrow({{field, code}});
        m_she.looks([&] { found = rowsOf(gridOnTop()); });
        EXPECT_TRUE(found == expected) << (field + " = " + code + '\n').toStdString()
                                       << found.texts.join(u'\n').toStdString() << "\nin place of\n"
                                       << expected.texts.join(u'\n').toStdString();
        narrow({});
    }

    // Balances may be those of the period alone.
    void narrow(const QMap<QString, QString>& entries, bool isOfPeriod = false) {
        m_she.presses("Ctrl+F").isIn({}).presses("F4");
        for (const auto& [field, text] : entries.asKeyValueRange()) {
            bool isThere = false;
            m_she.looks([&] {
                auto* edit = topWindow().findChild<QLineEdit*>(field);
                isThere = edit;
                if (edit) edit->setFocus();
            });
            // A field this filter doesn't have is passed over; typing regardless would put the
            // text wherever the focus happens to be.
            if (isThere) m_she.types(text);
        }
        // The second check box is meant, and value gives null where there are fewer than two. It
        // is set at each call, so a tick from the call before doesn't stay.
        m_she.looks([&] {
            if (QCheckBox* noBefore = topWindow().findChildren<QCheckBox*>().value(1)) noBefore->setChecked(isOfPeriod);
        });
        m_she.presses("Ctrl+Enter").isIn({});
    }

    // A balance is that of a day, or of a period, and so is the ledger behind it.
    void opensLedger(bool isOfPeriod) {
        const QWidget* list = nullptr;
        double balance = 0, found = 0;
        bool hasBalance = false, isLedger = false;
        narrow({{firstDay, "14050201"}, {lastDay, "14050510"}}, isOfPeriod);
        m_she.looks([&] {
            GridTable& rows = gridOnTop();
            list = &topWindow();
            hasBalance = rows.fieldIndex(u"BedRest") > 0;
            // The keys below open what is behind the cursor's row, so the balance must be read
            // from that same row.
            rows.placeCursor(1, (rows.rowCount() + 1) / 2);
            // Debit less credit, so one signed number covers both sides: a BesRest of 500 gives
            // -500, as do ledger lines with 200 in Bedehkar and 700 in Bestankar.
            balance = figureIn(rows.GetByField(u"BedRest", rows.currentRow())) -
                      figureIn(rows.GetByField(u"BesRest", rows.currentRow()));
        });
        if (!hasBalance) return;
        // F7 is tried only if Enter left the list on top, so the lines are summed from one ledger
        // at most.
        for (const char* key : {"Enter", "F7"}) {
            if (isLedger) break;
            m_she.presses(key).isIn({}).looks([&] {
                isLedger = &topWindow() != list;
                const GridTable& rows = gridOnTop();
                if (isLedger)
                    for (const int row : rows.dataRows())
                        found +=
                            figureIn(rows.GetByField(u"Bedehkar", row)) - figureIn(rows.GetByField(u"Bestankar", row));
            });
        }
        ledgers += isLedger;
        EXPECT_TRUE(isLedger);
        EXPECT_LT(std::abs(found - balance), 1) << isOfPeriod;
        m_she.presses("Esc").isIn({});
    }

    Bookkeeper& m_she;
};

TEST(ListFigures, AreThoseOfTheRowsOnShow) {
    const QTemporaryDir folder;
    // The databases must be filled before the bookkeeper starts in the folder. SUITE_LIST_LINES
    // sets the size of the book.
    ASSERT_EQ(QProcess::execute(SUITE_BUILD_DIR "/bin/makedata",
                                {"--data", folder.filePath("databases"), "--book",
                                 qEnvironmentVariable("SUITE_LIST_LINES", "3000"), "--all-business"}),
              0);
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [](Bookkeeper& she) {
        Reader reader(she);
        // Each row comes as one text with its three columns parted by " | ", which reads takes as
        // its entry. Distinct keeps a list that several menus open with the same parameters from
        // being read twice.
        for (
            const QString& entry : she.books(
                "Select Distinct m.MenuEventP1,m.MenuEventP2,m.MenuEventP3 From VOK.dbo.MenuDesign m Join VOK.dbo.Objects o "
                "On o.Name=m.MenuEventP1 Where m.MenuEvent='ShowObject' And o.Type In (6,15)")) {
            SCOPED_TRACE(entry.toStdString());
            reader.reads(entry.split(" | "));
        }
        // The lower bounds catch a run that passes because its checks were skipped.
        EXPECT_GT(reader.lists, 30);
        EXPECT_GT(reader.filters, 25);
        EXPECT_GT(reader.ledgers, 10);
        EXPECT_GT(reader.opened, 25);
    });
}

}  // namespace
