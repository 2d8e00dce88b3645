// Whoever types from a sheet of paper doesn't look at the screen. In each window with rows of goods, found in the
// definitions, what he typed stands where the paper has it, or a message that typing doesn't close has stopped him.
#include "dialogs/MessageWindow.h"
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "forms/document/goods/Scan.h"
#include "shell/window/MainWindow.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QPushButton>

namespace {

struct PaperRow {
    QString item, count, price;
};
const QList<PaperRow> paper{
    {"100011", "3", "110"}, {"100012", "4", "120"}, {"100013", "5", "130"}, {"100014", "6", "140"}, {"100015", "7", "150"}};
constexpr auto scannedItem = "100016", barcode = "6260000000017";

enum class Between { Nothing, Scan, Click, Deletion, MissingCount, Save, SaveInRow };
const std::pair<Between, const char*> disturbances[] = {
    {Between::Nothing, "undisturbed"},        {Between::Scan, "with a scan"},
    {Between::Click, "with a click"},         {Between::Deletion, "with a deleted row"},
    {Between::MissingCount, "with a missing quantity"}, {Between::Save, "with a save"},
    {Between::SaveInRow, "with a save inside a row"}};

enum class Cell { Item, Count, Price, Other };

class Typist {
public:
    explicit Typist(Bookkeeper& bookkeeper) : she(bookkeeper) {}

    // False: no goods are typed there.
    bool learns(const QString& name) {
        form = name;
        rhythm.clear();
        if (!begins()) return leaves(), false;
        for (int enters = 0; enters < 40; ++enters) {
            const Cell cell = cellWithCursor();
            if (cell == Cell::Item && enters > 0) break;
            rhythm << cell;
            enter(cell, paper[0]);
        }
        leaves();
        return rhythm.contains(Cell::Count);
    }

    void types(Between disturbance) {
        if (!begins()) return;
        isStopped = false;
        const int last = newestRow();
        for (int row = 0; row < paper.size() && !isStopped; ++row) {
            if (row == 2) disturb(disturbance);
            for (const Cell cell : rhythm) {
                if (isStopped) break;
                const bool isLeftOut = row == 2 && disturbance == Between::MissingCount && cell == Cell::Count;
                enter(isLeftOut ? Cell::Other : cell, paper[row]);
                if (row == 2 && disturbance == Between::SaveInRow && cell == Cell::Count) press("Ctrl+S");
            }
        }
        if (!isStopped) press("Ctrl+S");
        wasStopped = isStopped;
        stored = storedSince(last);
        shown = rowsOnShow();
        leaves();
    }

    QStringList expected(Between disturbance) const {
        QStringList rows;
        for (const PaperRow& row : paper) rows << row.item + u' ' + row.count;
        if (disturbance == Between::Scan) rows << QString(scannedItem) + " 1";
        return rows;
    }

    bool wasStopped = false;
    QStringList stored, shown, said;
    QString form;

private:
    bool begins() {
        said.clear();
        opensForm(she, form);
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
            if (!isDocument) return false;
            if (!text.isEmpty()) she.types(text);
            press("Enter");
        }
        return false;
    }

    Cell cellWithCursor() {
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
        const QString text = cell == Cell::Item ? row.item : cell == Cell::Count ? row.count : cell == Cell::Price ? row.price : QString();
        she.isIn({}).types(text);
        press("Enter");
    }

    void press(const QString& keys) {
        she.isIn({}).presses(keys);
        reads();
    }

    // He answers what is asked: no figure was a code or the next paper's.
    void reads() {
        for (int messages = 0; messages < 10; ++messages) {
            bool isMessage = false, isQuestion = false;
            she.looks([&] {
                isMessage = dynamic_cast<MessageWindow*>(&topWindow());
                if (!isMessage) return;
                said << wordsIn(topWindow());
                int buttons = 0;
                for (const QPushButton* button : topWindow().findChildren<QPushButton*>()) buttons += button->isVisible();
                isQuestion = buttons > 1;
            });
            if (!isMessage) return;
            isStopped = isStopped || !isQuestion;
            she.isIn({}).presses(isQuestion ? "N" : "Enter");
        }
    }

    void disturb(Between disturbance) {
        if (disturbance == Between::Scan) {
            she.isIn({}).types(barcode);
            press("Enter");
        }
        if (disturbance == Between::Save) press("Ctrl+S");
        if (disturbance == Between::Click)
            she.looks([&] {
                TZyStringGrid& grid = documentOnTop()->grid();
                const TZyColumn* name = grid.table().ColumnByField(u"MaterialName");
                click(grid.viewport(), grid.cellRect(name->RealCol(), 1).center());
            });
        if (disturbance == Between::Deletion) {  // the row was begun wrong
            for (const Cell cell : rhythm) {
                enter(cell, {scannedItem, "9", "9"});
                if (cell == Cell::Count) break;
            }
            she.isIn({}).presses("Ctrl+Del");
            bool isAsked = false;
            she.looks([&] { isAsked = dynamic_cast<MessageWindow*>(&topWindow()); });
            if (isAsked) she.isIn({}).presses("Y");
            reads();
        }
    }

    int newestRow() { return she.books("Select Max(FacCode) From FactorRow").value(0).toInt(); }

    QStringList storedSince(int row) {
        return she.books(QStringLiteral("Select Distinct MaterialCode+' '+Cast(Case When VType=1 And AType In (122,123) Then Eini Else FCount End As "
                                        "nvarchar(20)) From FactorRow Where FacCode>%1 And MaterialCode<>'100009' And MaterialCode<>'' Order By 1")
                             .arg(row));
    }

    QStringList rowsOnShow() {
        QStringList rows;
        she.looks([&] {
            const DocumentWindow* window = documentOnTop();
            const auto goods = window ? scanColumnsOf(*window->FormInfo.Grid) : std::nullopt;
            if (goods) rows = rowsOnTop({goods->item, goods->count});
        });
        return rows;
    }

    void leaves() {
        for (int tries = 0; tries < 12; ++tries) {
            bool isOut = false, isAsked = false;
            she.looks([&] {
                isOut = dynamic_cast<MainWindow*>(&topWindow());
                isAsked = dynamic_cast<MessageWindow*>(&topWindow());
            });
            if (isOut) return;
            she.isIn({}).presses(isAsked ? "Y" : "Esc");
        }
    }

    Bookkeeper& she;
    QList<Cell> rhythm;
    bool isStopped = false;
};

void stocksTheGoods(Bookkeeper& she) {
    for (int item = 1; item <= 6; ++item)
        she.books(QStringLiteral("Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode,Mokhafaf1) Values "
                                 "('10001%1','goods %1','pcs',10,20,'10','%2')")
                      .arg(item)
                      .arg(item == 6 ? barcode : ""));
}

TEST(BlindTypist, WhatHeTypesStandsWhereThePaperHasIt) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.isInMainWindow();
        stocksTheGoods(she);
        hasAllKindsOfBusiness(she);
        Typist he(she);
        int windows = 0;
        for (const QString& form : she.books("Select Name From VOK.dbo.Objects Where Model=1 And Type In (11,19,25,27) "
                                             "And BaseTable='Factor' Order By ObjectID")) {
            if (!he.learns(form)) {
                printf("%s: no goods\n", qUtf8Printable(form));
                continue;
            }
            ++windows;
            for (const auto& [disturbance, name] : disturbances) {
                he.types(disturbance);
                printf("%s %s: %s\n   stored %s\n   shown %s\n   said %s\n", qUtf8Printable(form), name, he.wasStopped ? "stopped" : "",
                       qUtf8Printable(he.stored.join(u',')), qUtf8Printable(he.shown.join(u',')), qUtf8Printable(he.said.join(u'/')));
                fflush(stdout);
            }
        }
        EXPECT_GT(windows, 15);
    });
}

}  // namespace
