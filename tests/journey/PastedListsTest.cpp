// Whoever has a spreadsheet pastes it: codes, names and figures, or codes and figures alone. In each window of the
// menus whose rows begin with codes, a figure lands where it does in a shop with nothing but goods and people, whatever
// the rows know by themselves and whatever columns other kinds of business bring.
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/frame/FormFrame.h"
#include "monkey/Dice.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QLocale>

#include <gtest/gtest.h>

#include <ranges>

namespace {

// An empty code is the sign that a window is passed over: its rows don't begin with codes, its
// grid is read-only, or nothing was found that could be typed there.
struct Listed {
    QString field, code, name;
    bool isPriced = false;
};

// Where the rows are known already, the first of them.
Listed whatRowsBeginWith(GridTable& rows) {
    // Rows count as beginning with codes when the first column is neither a number nor a date and
    // the second is a read-only text, as a name is that the window fills in from the code.
    const TZyColumn *code = rows.ColumnByCol(1), *name = rows.ColumnByCol(2);
    const bool isListed = code && name && !code->isNumber() && !code->isDate() && name->ReadOnly && !name->isNumber();
    if (!isListed || rows.Readonly) return {};
    // Where the price column is visible, a second figure is pasted behind the quantity, so the
    // caller has to know it beforehand.
    const TZyColumn* price = rows.ColumnByField(u"Fi");
    const bool isPriced = price && price->Visible();
    // A code column that can't be typed in belongs to rows that stand there already, so code and
    // name are read from row 1. In the other windows they come from the books.
    if (code->ReadOnly) return {code->FieldName, rows.cell(code->index(), 1), rows.cell(name->index(), 1), isPriced};
    const bool areGoods = roleOf(*code).table == u"Material";
    const QString table = areGoods ? "Material" : "Subject", group = areGoods ? "10" : code->OnButton.Param2;
    // The highest code of the group is taken. Goods are looked for under 10, people under the
    // group of the column's own button, or under 103 where that is no number above 1.
    const QStringList found = inBooks(sql("Select Top 1 %i,%i From %i Where ParentCode=%s Order By 1 Desc",
                                          table + "Code", table + "Name", table, group.toInt() > 1 ? group : "103"));
    // A row of the books arrives as one text, such as "100002 | tea". If nothing was found,
    // value(0) is empty and so is the code, and the window is left out like one without codes.
    const QStringList parts = found.value(0).split(" | ");
    return {code->FieldName, parts.value(0), parts.value(1), isPriced};
}

// Codes of two things that the column takes; none where it takes numbers or names that are new.
QStringList twoCodesFor(const TZyColumn& column) {
    // A column that finds goods is served from Material whatever table its role names. An empty
    // table means that no known code belongs there.
    const QString table = roleOf(column).findsGoods ? "Material" : roleOf(column).table;
    if (column.ReadOnly || table.isEmpty()) return {};
    const int group = column.OnButton.Param2.toInt();
    // Fewer than two may come back, so the caller checks the size before it builds a list. The
    // higher code stands first, and the expected rows keep that order.
    return inBooks(sql("Select Top 2 %i From %i Where ParentCode=%s Order By 1 Desc", table + "Code", table,
                       table == "Material" ? "10" : QString::number(group > 1 ? group : 103)));
}

// The two pairs share no figure, so a 41 or 42 in the rows can only have come from the second
// list. The first line of a list has 21 and later 41, the second 22 and later 42.
const QStringList figures{"21", "22"}, corrected{"41", "42"};

// A list for the window's rows: under its own titles, all that a row needs. "": its rows take no figures.
QString listFor(GridTable& rows, const QStringList& codes) {
    // Index 0 is never a place for figures, and a combo isn't either, though its column may be a
    // number.
    const auto takesFigures = [&](int index) {
        const TZyColumn& column = rows.column(index);
        return index > 0 && column.isNumber() && !column.ReadOnly && !column.isCombo();
    };
    // Tells whether a figure column must be filled. If one must, the optional ones stay out of the
    // list. If none must, the first figure column on the screen is taken, so that there is
    // something to correct.
    const bool needsFigure = std::ranges::any_of(
        rows.screenColumns(), [&](int index) { return takesFigures(index) && !rows.column(index).IsNull; });
    bool hasFigures = false;
    QStringList lines{rows.ColumnByCol(1)->Title};
    // There may be no more than two codes, because the lines below take their figures by position
    // from a list of two.
    lines << codes;
    for (const int index : rows.screenColumns()) {
        const TZyColumn& column = rows.column(index);
        // hasFigures ends the search for an optional figure after the first one. With optional
        // quantity and price columns the list gets the quantity alone; if both are required, both
        // get the same figure.
        const bool isWanted = !column.IsNull || (!needsFigure && !hasFigures && takesFigures(index));
        // The code column is left out here because it opens the lines already, and read-only
        // columns fill themselves.
        if (index == 0 || column.ReadOnly || column.RealCol() == 1 || !isWanted) continue;
        lines[0] += u'\t' + column.Title;
        hasFigures = hasFigures || takesFigures(index);
        for (int line = 1; line < lines.size(); ++line)
            lines[line] += u'\t' + (takesFigures(index) ? figures[line - 1] : textFor(column, rows));
    }
    // Without a figure a second paste couldn't be told from the first, so such a window gets no
    // list at all.
    return hasFigures ? lines.join(u'\n') : QString();
}

// Codes of the rows on top, each with the corrected figure that it has.
QStringList rowsOnTopWith(const QStringList& listed) {
    // A row becomes its code, followed by those of the listed figures that it has: "100002 41".
    // With nothing listed the bare codes come back, which pastesTwice uses to see whether rows are
    // left after saving.
    QStringList found;
    GridTable& rows = gridOnTop();
    for (const int row : rows.dataRows()) {
        QString text = rows.cell(rows.RealToColumn(1), row);
        if (text.isEmpty()) continue;
        for (const QString& figure : listed)
            if (std::ranges::any_of(rows.screenColumns() | std::views::drop(1), [&](int index) {
                    // Read-only columns don't count, or a sum that happens to be 41 would pass for
                    // a corrected quantity. A figure that stands in several columns of a row is
                    // still named once.
                    return !rows.column(index).ReadOnly && rows.cell(index, row) == figure;
                }))
                text += u' ' + figure;
        found << text;
    }
    return found;
}

// Fills the fields above the rows one by one, with Enter after each, until the cursor is in the
// window's own grid. It also ends where no field has the cursor or the top window is no form.
// After 40 steps it gives up silently, so callers can't take it as proof that the rows were
// reached.
void goesToRows(Bookkeeper& she) {
    for (int steps = 0; steps < 40; ++steps) {
        bool isInRows = true;
        QString text;
        she.looks([&] {
            auto* window = dynamic_cast<FormFrame*>(&topWindow());
            const TZyColumn* field = window ? columnWithCursor(window->FormInfo) : nullptr;
            // The field is compared by its grid, since the fields above the rows are columns too,
            // but of another grid.
            isInRows = !field || field->Grid() == window->FormInfo.Grid;
            if (!isInRows) text = textFor(*field, *window->FormInfo.Grid);
        });
        if (isInRows) return;
        she.isIn({});
        // A field for which there is no text is passed with Enter alone.
        if (!text.isEmpty()) she.types(text);
        she.presses("Enter");
        answers(she);
    }
}

// Pastes the list again. It doesn't begin the next paper; asked whether it corrects its rows, she says so or not.
// Answers whether both lists must stand there now.
bool pastesAgain(Bookkeeper& she, bool corrects) {
    const QString below = "Add below them";
    bool isAdded = false;
    she.isIn({}).presses("Ctrl+V");
    // A paste may bring several questions, the list and messages in turn. Each round settles one,
    // and the loop ends as soon as neither is there, or after six.
    for (int tries = 0; tries < 6; ++tries) {
        if (const TakenList list = takesList(she, corrects ? "Correct the same ones" : below); list.isShown) {
            // What counts is the way that was really taken, not the one wished for, so the
            // expected rows follow the window. One list put below is enough.
            isAdded = isAdded || list.way == below;
            continue;
        }
        std::optional<ReadMessage> message;
        she.looks([&] { message = messageOnTop(); });
        if (!message) break;
        // Only the question about beginning the next paper gets a no, because a new paper would
        // hide the rows that are to be corrected. Other messages get a yes.
        she.isIn({}).presses(message->words.contains("begin the next one") ? "N" : "Y");
    }
    return isAdded;
}

// Both sides are written as rowsOnTopWith writes them, so they can be compared as text, order
// included.
struct ListedAgain {
    QStringList expected, found;  // empty: the window takes no such lists
};

// A list is pasted and saved, gets other figures in the spreadsheet, and is pasted and saved again.
ListedAgain pastesTwice(Bookkeeper& she, const QString& form, bool corrects) {
    QString list;
    QStringList codes;
    ListedAgain rows;
    opensForm(she, form);
    answers(she);
    goesToRows(she);
    she.looks([&] {
        auto* window = dynamic_cast<FormFrame*>(&topWindow());
        // Returning here leaves the list empty, so nothing is pasted and expected stays empty. The
        // window is still left properly at the end.
        if (!window || !window->grid().isVisible() || window->grid().table().Readonly) return;
        const TZyColumn* code = window->grid().table().ColumnByCol(1);
        codes = code ? twoCodesFor(*code) : QStringList();
        // Both listFor and the corrected figures count on exactly two codes.
        if (codes.size() == 2) list = listFor(window->grid().table(), codes);
        if (!list.isEmpty()) rows.expected = {codes[0] + u' ' + corrected[0], codes[1] + u' ' + corrected[1]};
        QApplication::clipboard()->setText(list);
    });
    if (!list.isEmpty()) {
        she.isIn({}).presses("Ctrl+V");
        answers(she);
        she.isIn({}).presses("Ctrl+S");
        answers(she);
        she.looks([&] {
            if (rowsOnTopWith({}).isEmpty()) rows.expected.clear();  // a counter begins the next sale by itself
            // The tab in front keeps the codes as they are, since they begin their lines and
            // follow no tab. "100002⇥21" becomes "100002⇥41", and a code beginning with 21 isn't
            // touched.
            for (int line = 0; line < 2; ++line) list.replace(u'\t' + figures[line], u'\t' + corrected[line]);
            QApplication::clipboard()->setText(list);
        });
        const bool isAdded = pastesAgain(she, corrects);
        she.isIn({}).presses("Ctrl+S");
        answers(she);
        // Where both lists stand, the first one still has 21 and 22, which aren't among the
        // corrected figures, so its rows show as bare codes: "A", "B", "A 41", "B 42". This must
        // wait until expected has been cleared for windows that came back empty.
        if (isAdded && !rows.expected.isEmpty()) rows.expected = codes + rows.expected;
        she.looks([&] { rows.found = rowsOnTopWith(corrected); });
    }
    leavesAll(she);
    return rows;
}

// Each window is opened once in a run where she corrects and once in a run where she adds. The
// program speaks language 2 because the answers and messages are recognised by their English
// words.
TEST(PastedLists, ASecondListCorrectsItsRowsOrStandsBelowThemAsSheSays) {
    int windows = 0, added = 0;
    for (const bool corrects : {true, false})
        Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
            hasAllKindsOfBusiness(she);
            // A column whose group has fewer than two people is left out by twoCodesFor. These
            // rows bring two to group 108 and one each to 103 and 301.
            she.books(
                "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values "
                "('108050','Nina','108'),('108051','Omar','108'),('103051','Rosa','103'),('301051','Sol','301')");
            // Distinct, so that a window that several menu entries open is tried once in a run.
            for (const QString& form :
                 she.books("Select Distinct o.Name From VOK.dbo.Objects o Join VOK.dbo.MenuDesign m On "
                           "m.MenuEventP1=o.Name Where m.MenuEvent='ShowObject' And o.Type<>5 Order By 1")) {
                const auto [expected, found] = pastesTwice(she, form, corrects);
                if (expected.isEmpty()) continue;
                ++windows;
                // Expected has two rows after a correction and four when both lists stand, so more
                // than two means added.
                added += expected.size() > 2;
                EXPECT_EQ(found.join(", ").toStdString(), expected.join(", ").toStdString())
                    << qPrintable(form) << (corrects ? ": corrected" : ": added");
            }
        });
    // Windows that take no list are skipped without a complaint, so these floors keep the test
    // from passing on nothing. A window that takes lists in both runs counts twice.
    EXPECT_GT(windows, 60);
    EXPECT_GT(added, 3);
}

// Marks a figure that neither reached one column nor was told of. It differs from the empty text,
// which says that the window has no codes.
const QString lost = "lost";

// "7 FCount, 8 Fi"; "" where rows don't begin with codes. A figure that is no code where one belongs he reads of.
QString placesOfFigures(Bookkeeper& she, const QString& form, bool hasNames) {
    Listed listed;
    QStringList typed, places;
    opensForm(she, form);
    answers(she);
    she.looks([&] {
        auto* window = dynamic_cast<FormFrame*>(&topWindow());
        if (window && window->grid().isVisible()) listed = whatRowsBeginWith(window->grid().table());
    });
    if (!listed.code.isEmpty()) {
        typed = listed.isPriced ? QStringList{"7", "8"} : QStringList{"7"};
        // The paste starts at the code in row 1, and that is the row read afterwards.
        she.clicks(listed.field, 1);
        answers(she);
        she.looks([&] {
            QStringList texts{listed.code};
            if (hasNames) texts << listed.name;
            // One line without titles, such as "100002⇥tea⇥7⇥8", or "100002⇥7⇥8" without the name.
            // The window has to find out by itself whether a name is there.
            QApplication::clipboard()->setText((texts + typed).join(u'\t'));
        });
        she.isIn({}).presses("Ctrl+V");
        const bool isTold = answers(she).join(u'\n').contains(u"Nothing was found");
        bool isAsked = false;
        she.looks([&] { isAsked = topWindow().objectName() == u"ListPreview"; });
        if (isAsked) she.isIn({}).presses("Esc");  // only she knows where it goes
        she.looks([&] {
            GridTable& rows = gridOnTop();
            // The figures are looked for in the columns of row 1 that are visible and can be typed
            // in, so one that went to a hidden column isn't found and counts as lost.
            for (const QString& figure : typed)
                for (int index = 1; index < rows.columnCount(); ++index)
                    if (const TZyColumn& column = rows.column(index); !column.ReadOnly && column.TitleName.isEmpty() &&
                                                                      column.Visible() && rows.cell(index, 1) == figure)
                        places << figure + u' ' + column.FieldName;
        });
        // A message or a preview outweighs whatever stands in the row. Otherwise each figure needs
        // its place, and a 7 found in two columns makes the count wrong just as a missing one
        // does.
        if (isTold || isAsked) places = QStringList{"told"};
        if (!isTold && !isAsked && places.size() != typed.size()) places = QStringList{lost};
    }
    leavesAll(she);
    return places.join(", ");
}

TEST(PastedLists, AFigureLandsInItsColumnWithNamesAndWithout) {
    // Four results go into the set of each window: with all kinds of business and without, with
    // names and without. Equal results fall together, so a set of one means that they agree.
    QMap<QString, QSet<QString>> places;
    for (const bool hasAll : {false, true})
        Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
            hasAllKindsOfBusiness(she);
            she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('108050','Nina','108')");
            // And binds before Or here: MultiAnbar becomes no whatever it was, while under 1700
            // only the entries that say yes are changed.
            if (!hasAll)
                she.books(
                    "Update Dictionary Set DicValue='no' Where DicName='MultiAnbar' Or DicParent=1700 And "
                    "DicValue='yes'");
            for (const QString& form : she.books(
                     "Select Distinct o.Name From VOK.dbo.Objects o Join VOK.dbo.MenuDesign m On m.MenuEventP1=o.Name "
                     "Where m.MenuEvent='ShowObject' And o.Type In (0,11,19,20,22,25,27,28) Order By 1"))
                for (const bool hasNames : {true, false}) places[form] << placesOfFigures(she, form, hasNames);
        });
    int windows = 0;
    for (const auto& [form, found] : places.asKeyValueRange()) {
        EXPECT_EQ(found.size(), 1) << qPrintable(form + ": " + found.values().join(" or "));
        // Needed beside the check above, since a figure lost in all four cases would also leave a
        // set of one.
        EXPECT_FALSE(found.contains(lost)) << qPrintable(form);
        // Windows that don't begin with codes agree on the empty text and would pass unnoticed, so
        // only the others count towards the floor.
        if (!found.contains(QString())) ++windows;
    }
    EXPECT_GT(windows, 35);
}

// A sheet of somebody who has never seen this program.
class ForeignSheet {
public:
    // The habits are rolled in the order in which the members are declared. Changing that order
    // changes the sheets that a seed gives. The dice are kept by reference and must outlive the
    // sheet.
    explicit ForeignSheet(Dice& dice)
        : m_dice(dice),
          m_hasTitles(dice.below(2)),
          m_hasNames(dice.below(2)),
          m_isPersian(dice.below(2)),
          m_hasRemarks(dice.below(2)),
          m_hasDashes(dice.below(2)) {}

    QString text(const QList<QStringList>& rows, const QStringList& titles) {
        QStringList lines;
        if (m_hasTitles) lines << line(titles, "Remark");
        for (const QStringList& row : rows) {
            // About one row in three has a remark. It is rolled even if the sheet has no column
            // for remarks, so that habit doesn't shift the rolls that follow.
            lines << line(row, m_dice.below(3) ? "" : "by Reza");
            // Now and then a row of nothing but tabs follows, as empty rows of a spreadsheet do
            // when copied.
            if (m_dice.below(4) == 0) lines << QString(row.size(), u'\t');
        }
        return lines.join(u'\n') + u'\n';
    }

private:
    QString line(QStringList cells, const QString& remark) {
        // Only cells from the third on are changed, so the name 6204 isn't grouped like a figure.
        // 1500 becomes "1,500", and an empty cell becomes a dash if the sheet has them. Titles are
        // no numbers and stay.
        for (int across = 2; across < cells.size(); ++across)
            if (const int number = cells[across].toInt())
                cells[across] = QLocale(QLocale::English).toString(number);
            else if (cells[across].isEmpty() && m_hasDashes)
                cells[across] = " -   ";
        // This comes after the grouping because toInt doesn't read Persian digits. Codes and
        // digits in names are changed as well: 100001 becomes ۱۰۰۰۰۱.
        if (m_isPersian)
            for (QString& cell : cells)
                for (QChar& letter : cell)
                    if (letter.isDigit()) letter = QChar(u'۰' + letter.digitValue());
        // The name goes only now, because the loop above counts on the figures beginning at the
        // third cell. The remark comes last for the same reason.
        if (!m_hasNames) cells.removeAt(1);
        if (m_hasRemarks) cells << remark;
        return cells.join(u'\t');
    }

    Dice& m_dice;
    bool m_hasTitles, m_hasNames, m_isPersian, m_hasRemarks, m_hasDashes;
};

// SUITE_PASTED_SEED and SUITE_PASTED_SHEETS make other and more of them.
TEST(PastedLists, AFirmsFirstSheetsSayTheSameHoweverTheyAreWritten) {
    // Without the variables the seed is 0 and eight sheets are made, so an ordinary run repeats
    // itself. Asking for fewer than eight still gives eight.
    Dice dice(qEnvironmentVariableIntValue("SUITE_PASTED_SEED"));
    const int sheets = std::max(qEnvironmentVariableIntValue("SUITE_PASTED_SHEETS"), 8);
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        // The name 6204 is there on purpose for the test: it looks like a figure and stands right
        // beside the code.
        she.isInMainWindow().books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values "
            "('100001','lamp','pcs',100,200,'10'),('100002','6204','pcs',50,90,'10'),('100003','tea','kg',50,90,'10')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values "
            "('103050','Reza','103'),('103051','Sara','103'),('301050','Mehr','301')");
        // Multiples of 1000, so that the sheet writes them with commas. The added 1 keeps zero
        // out.
        const auto amount = [&] { return QString::number(1000 * (1 + dice.below(5000))); };
        for (int sheet = 0; sheet < sheets; ++sheet) {
            const QStringList debts{amount(), amount(), amount()}, prices{amount(), amount(), amount()};
            // Expected follows fields and not the titles: names are missing, and an empty side
            // stays as an empty cell, as in "301050 |  | 7000".
            const struct {
                QString form, fields;
                QStringList titles;
                QList<QStringList> rows;
                QStringList expected;
            } windows[] = {
                {"OpeningBalances",
                 "SubjectCode | Bedehkar | Bestankar",
                 {"Code", "Name", "Debit", "Credit"},
                 {{"103050", "Reza", debts[0], ""}, {"301050", "Mehr", "", debts[1]}, {"103051", "Sara", debts[2], ""}},
                 {"103050 | " + debts[0] + " | ", "301050 |  | " + debts[1], "103051 | " + debts[2] + " | "}},
                {"OpeningStock",
                 "MaterialCode | FCount | Fi",
                 {"Code", "Name", "Quantity", "Price"},
                 {{"100001", "lamp", "12", prices[0]}, {"100002", "6204", "1500", prices[1]}},
                 {"100001 | 12 | " + prices[0], "100002 | 1500 | " + prices[1]}},
                {"GoodsPictures",
                 "MaterialCode | M3",
                 {"Code", "Name", "Price"},
                 {{"100001", "lamp", prices[0]}, {"100002", "6204", prices[1]}, {"100003", "tea", prices[2]}},
                 {"100001 | " + prices[0], "100002 | " + prices[1], "100003 | " + prices[2]}}};
            for (const auto& [form, fields, titles, rows, expected] : windows) {
                // A new sheet for each window, so one round may mix titles, digits and dashes
                // differently in its three windows.
                const QString text = ForeignSheet(dice).text(rows, titles);
                QStringList found;
                opensForm(she, form);
                she.looks([&] { QApplication::clipboard()->setText(text); });
                she.presses("Ctrl+V");
                she.looks([&] {});
                const QStringList said = answers(she);
                // Rows are read only if nothing was said. A message takes their place in the
                // comparison and so shows up in the failure.
                if (said.isEmpty()) she.looks([&] { found = rowsOnTop(fields.split(" | ")); });
                // The expected figures are written without commas.
                for (QString& row : found) row.remove(u',');
                EXPECT_EQ((said + found).join(u'\n').toStdString(), expected.join(u'\n').toStdString())
                    << qPrintable(form + '\n' + text);
                leavesAll(she);
            }
        }
    });
}

}  // namespace
