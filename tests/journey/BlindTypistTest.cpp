// Whoever types from a sheet of paper doesn't look at the screen. In each window with rows of goods, found in the
// definitions, what he typed stands where the paper has it, or a message that typing doesn't close has stopped him.
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "forms/document/goods/Scan.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

// Types the same five rows into window after window, in the way of someone who never looks up, and
// compares the result with the paper. The test takes the windows from the definitions; learns()
// tries one row in each and keeps the order of cells as the rhythm. types() replays that rhythm
// for all rows with one disturbance, and mistakes() then judges what was stored, or what was on
// show where a message stopped him. The three must be called in this order, as each works on what
// the one before left in the Typist.
struct PaperRow {
    QString item, count, price;
    // Gives "100011 3 110" with the price and "100011 3" without, the shape that storedSince() and
    // rowsOnShow() produce too, so that rows are compared as plain text.
    QString text(bool withPrice) const { return item + u' ' + count + (withPrice ? u' ' + price : QString()); }
};
// No two rows share an item, a count or a price, so a figure that lands in the wrong row or cell
// makes a text that the paper doesn't have.
const QList<PaperRow> paper{{"100011", "3", "110"},
                            {"100012", "4", "120"},
                            {"100013", "5", "130"},
                            {"100014", "6", "140"},
                            {"100015", "7", "150"}};
// Counted from 0: two rows (100011, 100012) are typed before the disturbance, and 100013 to 100015
// after it, so damage in either direction shows.
constexpr int disturbedRow = 2;
// The item isn't on the paper, so its row can be told from the typed ones. stocksTheGoods() gives
// the barcode to this item.
constexpr auto scannedItem = "100016", barcode = "6260000000017";

// MissingCount, SaveInRow and Arrows act inside the cell loop of types(); the others act in
// disturb(), before the third row is begun.
enum class Between { Nothing, Scan, Click, Deletion, MissingCount, Save, SaveInRow, Arrows, Correction };
const std::pair<Between, const char*> disturbances[] = {{Between::Nothing, "undisturbed"},
                                                        {Between::Scan, "with a scan"},
                                                        {Between::Click, "with a click"},
                                                        {Between::Deletion, "with a deleted row"},
                                                        {Between::MissingCount, "with a missing quantity"},
                                                        {Between::Save, "with a save"},
                                                        {Between::SaveInRow, "with a save inside a row"},
                                                        {Between::Arrows, "with rows ended by Down and PgDn"},
                                                        {Between::Correction, "with a row further up typed anew"}};

// Other is a cell for which the paper has no figure: enter() has no text for it and goes on with
// Enter.
enum class Cell { Item, Count, Price, Other };

class Typist {
public:
    explicit Typist(Bookkeeper& bookkeeper) : she(bookkeeper) {}

    // False: no goods are typed there.
    bool learns(const QString& name) {
        form = name;
        // Must be empty before begins(), which asks rowsOnShow(), and that reads the rhythm to
        // decide on the price column. What the last window left would also stay in front of the
        // new cells.
        rhythm.clear();
        if (!begins()) return leavesAll(she), false;
        // One trial row, cell by cell, until Enter arrives at an item again: a window with item,
        // count and price gives a rhythm of three. The cursor starts on an item, hence the check
        // for enters > 0. The limit ends the walk in a window that never comes back to one.
        for (int enters = 0; enters < 40; ++enters) {
            const Cell cell = cellWithCursor();
            if (cell == Cell::Item && enters > 0) break;
            rhythm << cell;
            enter(cell, paper[0]);
        }
        leavesAll(she);
        // Rows that name an item but let no quantity be typed are not what the paper is for.
        return rhythm.contains(Cell::Count);
    }

    void types(Between disturbance) {
        // Marks where the books end before he types; storedSince() takes the rows with a higher
        // FacCode. Text that is no number becomes 0, so all rows count then.
        const int lastRow = she.books("Select Max(FacCode) From FactorRow").value(0).toInt();
        if (!begins()) return;
        // Comes after begins(), whose own messages may have set it: only what stops him while he
        // types the rows shall count.
        isStopped = false;
        for (int row = 0; row < paper.size() && !isStopped; ++row) {
            if (row == disturbedRow) disturb(disturbance);
            for (const Cell cell : rhythm) {
                if (isStopped) break;
                // The arrow takes the place of Enter in the last cell that has a figure, and the
                // rest of the rhythm is dropped for this row. Rows 0, 2 and 4 end with Down, 1 and
                // 3 with PgDn.
                if (disturbance == Between::Arrows && cell == lastTypedCell()) {
                    endRowByArrow(cell, paper[row], row % 2 == 0 ? "Down" : "PgDn");
                    break;
                }
                const bool isForgotten =
                    row == disturbedRow && disturbance == Between::MissingCount && cell == Cell::Count;
                enter(isForgotten ? Cell::Other : cell, paper[row]);
                const bool savesHere = row == disturbedRow && disturbance == Between::SaveInRow && cell == Cell::Count;
                // When the save has already led to the next row, the remaining cells of this one
                // must not be typed, or its figures would land there.
                if (savesHere && !savesInRows()) break;
            }
        }
        if (!isStopped) press("Ctrl+S");
        stored = storedSince(lastRow);
        // Has to be read before leavesAll(), since it comes from the window itself.
        shown = rowsOnShow();
        leavesAll(she);
    }

    // All rows as the paper has them; where he was stopped, those that he had typed.
    QString mistakes(Between disturbance) const {
        // Where he was stopped nothing was saved by Ctrl+S at the end, so the screen counts,
        // without its last row, which he may not have finished.
        QStringList right, rows = isStopped ? shown.mid(0, shown.size() - 1) : stored, found;
        for (const PaperRow& row : paper) right << row.text(rhythm.contains(Cell::Price));
        // Item 100013 is dropped from both sides, so neither a proposed quantity nor an absent row
        // is a mistake, while the other four are still compared.
        if (disturbance == Between::MissingCount)  // a window may propose one
            for (QStringList* list : {&right, &rows})
                list->removeIf([](const QString& row) { return row.startsWith(paper[disturbedRow].item); });
        // One scan is one piece: "100016 1" is expected, and a stored "100016 1 20" is cut after
        // its second word.
        if (disturbance == Between::Scan) {
            right << QString(scannedItem) + " 1";
            for (QString& row : rows)
                if (row.startsWith(scannedItem)) row = row.section(u' ', 0, 1);  // at the list's price
        }
        // Foreign or altered rows are mistakes in any case. Absent ones are, as "no 100014 6 140",
        // only if he reached the end, for after a stop the later rows were never typed.
        for (const QString& row : rows)
            if (!right.contains(row)) found << row;
        for (const QString& row : right)
            if (!isStopped && !rows.contains(row)) found << "no " + row;
        return found.join(u", ");
    }

    bool isStopped = false;
    QStringList said;

private:
    // Opens the form and brings the cursor to an item cell. False if that fails, whereupon
    // learns() rules the window out.
    bool begins() {
        said.clear();
        opensForm(she, form);
        if (form == u"StockCount") press("Ctrl+PgUp");  // a second sheet of the day would ask whether it replaces that
        // More than one row means that a paper which is already stored has been opened. It is
        // deleted, and the question answered with Y by hand, since reads() would say N.
        if (rowsOnShow().size() > 1) {                  // the opening stock is one paper a year
            she.isIn({}).presses("Shift+Del");
            she.isIn({}).presses("Y");
            reads();
        }
        // Walks through the header with Enter and fills the fields for which textFor() has a text.
        // The limit ends the walk where no item cell ever comes.
        for (int enters = 0; enters < 60; ++enters) {
            if (cellWithCursor() == Cell::Item) return true;
            QString text;
            bool isDocument = false;
            she.isIn({}).looks([&] {
                DocumentWindow* window = documentOnTop();
                isDocument = window;
                if (const TZyColumn* field = window ? columnWithCursor(window->FormInfo) : nullptr)
                    text = textFor(*field, *window->FormInfo.Grid);
            });
            // Something other than a document lies on top, and typing on would go into that.
            if (!isDocument) return false;
            if (!text.isEmpty()) she.types(text);
            press("Enter");
        }
        return false;
    }

    Cell cellWithCursor() {
        // Stays Other when no document is on top or its grid has no goods columns, so callers need
        // not check for either.
        Cell cell = Cell::Other;
        she.looks([&] {
            const DocumentWindow* window = documentOnTop();
            const auto goods = window ? scanColumnsOf(*window->FormInfo.Grid) : std::nullopt;
            if (!goods) return;
            const QString field = fieldWithCursor();
            if (sameName(field, goods->item)) cell = Cell::Item;
            if (sameName(field, goods->count)) cell = Cell::Count;
            if (sameName(field, u"Fi")) cell = Cell::Price;
        });
        return cell;
    }

    void enter(Cell cell, const PaperRow& row) {
        const QString text = cell == Cell::Item    ? row.item
                             : cell == Cell::Count ? row.count
                             : cell == Cell::Price ? row.price
                                                   : QString();
        she.isIn({}).types(text);
        press("Enter");
    }

    // Where the next paper begins above the rows, Up leads back into the row, and Down to the next one. False: he goes
    // on with the next row.
    bool savesInRows() {
        // Asked before Ctrl+S, because the save may move the cursor. After a count with the price
        // still to come he is inside the row and goes on there; on the next row's item he is not.
        const bool isInsideRow = cellWithCursor() != Cell::Item;
        press("Ctrl+S");
        bool isInHeader = false;
        she.looks([&] { isInHeader = fieldWithCursor().startsWith(u"Master."); });
        if (isInHeader) press(isInsideRow ? "Up" : "Down");
        while (isInHeader && !isInsideRow && !isStopped && cellWithCursor() != Cell::Item) press("Enter");
        // In disturb() the answer doesn't matter, as he is at the start of a row there and no cell
        // of it is open.
        return isInsideRow || !isInHeader;
    }

    Cell lastTypedCell() const { return rhythm.contains(Cell::Price) ? Cell::Price : Cell::Count; }

    void endRowByArrow(Cell cell, const PaperRow& row, const QString& arrow) {
        she.isIn({}).types(cell == Cell::Price ? row.price : row.count);
        // The arrow may arrive in a cell without a figure. Enter leads on from there, so that the
        // next row starts where the rhythm expects it.
        press(arrow);
        while (!isStopped && cellWithCursor() == Cell::Other) press("Enter");
    }

    // Reads what the keys have brought up, so the next figure can't end in a message. Keys whose
    // question needs a Y go to she.presses() directly instead.
    void press(const QString& keys) {
        she.isIn({}).presses(keys);
        reads();
    }

    // He answers what is asked: no figure was a code or the next paper's.
    void reads() {
        // The limit keeps a message that returns after each answer from holding the test forever.
        for (int messages = 0; messages < 10; ++messages) {
            std::optional<ReadMessage> message;
            bool asksOfCount = false;
            she.looks([&] {
                asksOfCount = topWindow().windowTitle().contains("The count and the books");
                message = messageOnTop();
            });
            if (asksOfCount) {  // what is billed later, and what moved since
                she.isIn({}).presses("Enter");
                continue;
            }
            if (!message) return;
            said << message->words;
            // A question is answered with N and he types on; a message without a choice stops him
            // for good, and later questions don't undo that.
            isStopped = isStopped || !message->isQuestion;
            she.isIn({}).presses(message->isQuestion ? "N" : "Enter");
        }
    }

    void disturb(Between disturbance) {
        if (disturbance == Between::Scan) {
            she.isIn({}).types(barcode);
            press("Enter");
        }
        if (disturbance == Between::Save) savesInRows();
        if (disturbance == Between::Correction) {
            for (int up = 0; up < disturbedRow; ++up) press("Up");
            // The same figures again: row 0 should look as before, so each change that this causes
            // elsewhere counts as a mistake.
            for (const Cell cell : rhythm) enter(cell, paper[0]);
        }
        if (disturbance == Between::Click)
            she.looks([&] {
                // The click goes to the name in the first row, away from the cell where he was
                // about to type.
                TZyStringGrid& grid = documentOnTop()->grid();
                const TZyColumn* name = grid.table().ColumnByField(u"MaterialName");
                click(grid.viewport(), grid.cellRect(name->RealCol(), 1).center());
            });
        if (disturbance == Between::Deletion) {  // the row was begun wrong
            // Types an item that isn't on the paper up to its count and deletes it. If the row
            // survived, "100016 9" would turn up among the mistakes.
            for (const Cell cell : rhythm) {
                enter(cell, {scannedItem, "9", "9"});
                if (cell == Cell::Count) break;
            }
            she.isIn({}).presses("Ctrl+Del");
            bool isAsked = false;
            she.looks([&] { isAsked = messageOnTop().has_value(); });
            // Must be said before reads(), which would answer N and leave the row standing.
            if (isAsked) she.isIn({}).presses("Y");
            reads();
        }
    }

    // Counts and transfers store each row twice, productions one for what comes out.
    QStringList storedSince(int row) {
        const QString price = rhythm.contains(Cell::Price) ? "+' '+Cast(Fi As nvarchar(20))" : "";
        // Distinct makes one of the rows that are stored twice. IsNull keeps a row without a
        // quantity visible as "100013 ", where Null would swallow the whole text.
        return she.books(
            "Select Distinct MaterialCode+' '+IsNull(Cast(Case When VType=1 And AType In (122,123) Then Eini Else "
            "FCount End As nvarchar(20)),'')" +
            price + " From FactorRow Where AType<>113 And MaterialCode<>'' And FacCode>" + QString::number(row));
    }

    QStringList rowsOnShow() {
        QStringList rows;
        she.looks([&] {
            const DocumentWindow* window = documentOnTop();
            const auto goods = window ? scanColumnsOf(*window->FormInfo.Grid) : std::nullopt;
            if (!goods) return;
            QStringList cells{goods->item, goods->count};
            if (rhythm.contains(Cell::Price)) cells << "Fi";
            // "100011 | 3 | 1,110" would become "100011 3 1110", as on paper, without separators.
            rows = rowsOnTop(cells).replaceInStrings(u" | ", u" ").replaceInStrings(u",", u"");
        });
        return rows;
    }

    Bookkeeper& she;
    QString form;
    // The cells of one row in the order in which Enter visits them, filled by learns(). Whether it
    // contains Price decides if prices are compared.
    QList<Cell> rhythm;
    QStringList stored, shown;
};

// One more than the paper has, which productions make. Others' goods lie there, too, and ours at customers.
void stocksTheGoods(Bookkeeper& she) {
    // Makes 100011 to 100017: five for the paper, 100016 for the scanner, which alone gets the
    // barcode, and one more.
    for (int item = 1; item <= 7; ++item)
        she.books(
            QStringLiteral("Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode,Mokhafaf1) Values "
                           "('10001%1','goods %1','pcs',10,20,'10','%2')")
                .arg(item)
                .arg(item == 6 ? barcode : ""));
    hasAllKindsOfBusiness(she);
    // First 1000 pieces of each item for each subject under 103 and 301, then 1000 of each in
    // stock, so that quantities up to 9 don't run out.
    for (const char* statement :
         {"Insert Into CarriedConsignment (SanadYear,AType,SubjectCode,MaterialCode,Amount) "
          "Select 1405,Case s.ParentCode When '103' Then 42 Else 221 End,SubjectCode,MaterialCode,1000 "
          "From Material m Cross Join Subject s Where m.ParentCode='10' And s.ParentCode In ('103','301')",
          "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign,FactorDate) "
          "Select 1405,1,114,'999',MaterialCode,1000,1000,'1405/01/01' From Material Where ParentCode='10'"})
        she.books(statement);
}

TEST(BlindTypist, WhatHeTypesStandsWhereThePaperHasIt) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.isInMainWindow();
        stocksTheGoods(she);
        Typist he(she);
        int windows = 0;
        for (const QString& form : she.books("Select Name From VOK.dbo.Objects Where Model=1 And Type In (11,19,25,27) "
                                             "And BaseTable='Factor' Order By ObjectID")) {
            if (!he.learns(form)) continue;
            ++windows;
            she.books(  // a count leaves no more than he counted
                "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign,FactorDate) "
                "Select 1405,1,114,'101',MaterialCode,1000,1000,'1405/01/01' From Material Where ParentCode='10'");
            for (const auto& [disturbance, name] : disturbances) {
                for (const char* table : {"Factor", "FactorRow"})  // else the same paper seems entered twice
                    she.books(QString("Update %1 Set FactorDate='1405/01/01'").arg(table));
                he.types(disturbance);
                const std::string where = form.toStdString() + ' ' + name + ": " + he.said.join(u" / ").toStdString();
                EXPECT_EQ(he.mistakes(disturbance).toStdString(), "") << where;
                // Without a disturbance, and with a scan, a deleted row or a save between rows, he
                // must get to the end. The other disturbances may end in a message, if what he
                // typed until then is right.
                const bool mayStop = disturbance != Between::Nothing && disturbance != Between::Scan &&
                                     disturbance != Between::Deletion && disturbance != Between::Save;
                EXPECT_TRUE(mayStop || !he.isStopped) << where;
            }
        }
        // Without this the test would also pass if the query or learns() found no window at all.
        EXPECT_GT(windows, 15);
    });
}

}  // namespace
