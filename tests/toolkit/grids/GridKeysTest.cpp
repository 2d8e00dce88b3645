// A person at the record grid: every entry, move and choice by real key events, as in a sales document.
#include "session/Session.h"
#include "support/FakeServices.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QClipboard>
#include <QDialog>
#include <QLineEdit>
#include <QScopedValueRollback>
#include <QScreen>
#include <QShortcut>

namespace {

// Columns: Code, Count, Fee, Amount (calculated, read-only), Unit (combo of codes), Date, Done (tick).
class GridKeys : public testing::Test {
protected:
    // Makes a document with one empty row. Column 0 has no name, so Code is column 1 and Done is
    // column 7, the numbers that the tests pass to go(). Row 0 is the title, which is why a row
    // count of 2 leaves a single row to type in.
    void SetUp() override {
        installLook();
        GridTable& table = grid.table();
        table.addColumn();
        add("Code", EtText);
        add("Count", EtNumber);
        add("Fee", EtCurency);
        add("Amount", EtCurency).ReadOnly = true;
        TZyColumn& unit = add("Unit", EtNumber);
        unit.ColumnModel = EmComboBox;
        unit.DefaultCombo = false;
        unit.PickList = QStringList{"عدد", "بسته", "کارتن"};
        // Names and codes belong together by position: choosing the second name stores 11. Both
        // lists must keep the same order and length.
        unit.IndexList = QStringList{"10", "11", "12"};
        add("Date", EtDate);
        add("Done", EtBoolean).ColumnModel = EmCheckbox;
        // Only this script counts in exits, so a test sees how often Count was left with an entry.
        // It returns the value that the cell has already, which leaves the typed figure as it is.
        table.ColumnByField(u"Count")->OnExitColumn = [this](TZyColumn& column, int, int row) {
            ++exits;
            calculate(row);
            return column.ValueRow(row);
        };
        table.ColumnByField(u"Fee")->OnExitColumn = [this](TZyColumn& column, int, int row) {
            calculate(row);
            return column.ValueRow(row);
        };
        // The row count includes the title, so with one row the cursor is at 1 and the count is 2:
        // that is the last row, and another is appended. In a row further up nothing is added.
        table.OnEndRow = [this](TZyColumn&, int, int) {
            if (grid.table().currentRow() == grid.table().rowCount() - 1) grid.table().AppendRow();
            return QString();
        };
        table.AdvOptions |= EnterNext;
        table.setRowCount(2);
        table.Clear();
        table.FirstShow = true;
        // The grid takes its direction from the window, so the next column lies to the left and
        // Key_Left raises the column number.
        window.setLayoutDirection(Qt::RightToLeft);
        window.resize(800, 300);
        grid.setGeometry(0, 0, 800, 260);
        other.setGeometry(0, 265, 200, 24);
        QApplication::setDoubleClickInterval(0);  // whoever clicks has looked at the rows
        activate(&grid);
    }
    // The interval belongs to the application and would stay 0 for tests that run later in the
    // same process.
    void TearDown() override { QApplication::setDoubleClickInterval(usual); }

    TZyColumn& add(const char* name, TVelmoraEditorType type) {
        TZyColumn& column = grid.table().addColumn();
        // One name serves as field and title, so the field that GetByField looks for is the name
        // given here.
        column.FieldName = column.DisplayName = column.Title = name;
        column.ColumnType = type;
        return column;
    }
    // Amount is read-only for the user and is filled only from here: 12 in Count and 1500 in Fee
    // give 18000, stored with its separators. Expected values must go through FormatThousands as
    // well.
    void calculate(int row) {
        GridTable& table = grid.table();
        const double amount =
            CleanTextToReal(table.GetByField(u"Count", row)) * CleanTextToReal(table.GetByField(u"Fee", row));
        table.SetByField(u"Amount", row, FormatThousands(QString::number(amount)));
    }
    QString cell(const char* field, int row) const { return grid.table().GetByField(QString(field), row); }
    QPoint cursor() const { return {grid.table().currentCol(), grid.table().currentRow()}; }
    // Moves the cursor without keys. The events are processed because a move may leave work for
    // later, such as opening an editor. A failed ASSERT leaves only this helper, and the test that
    // called it runs on.
    void go(int col, int row) {
        ASSERT_TRUE(grid.table().select(col, row));
        QApplication::processEvents();
    }

    // The window must stand before its two children. Members are destroyed in reverse order, so
    // the children go first and sign off from their parent; otherwise the window would delete
    // objects that are members here.
    QWidget window;
    TZyStringGrid grid{&window};
    QLineEdit other{&window};
    int exits = 0;
    // Read when the fixture is constructed, before SetUp sets the interval to 0. Read any later,
    // it would give TearDown that 0.
    const int usual = QApplication::doubleClickInterval();
};

TEST_F(GridKeys, TypesTwoRowsOfADocument) {
    typeText("A4-80");
    typeKey(Qt::Key_Return);
    typeText("12");
    typeKey(Qt::Key_Return);
    typeText("1500");
    EXPECT_TRUE(grid.isEditing());
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Code", 1), "A4-80");
    EXPECT_EQ(cell("Fee", 1), FormatThousands("1500"));
    EXPECT_EQ(cell("Amount", 1), FormatThousands("18000"));
    EXPECT_EQ(cursor(), QPoint(5, 1));  // past the calculated column

    // Nothing is chosen in Unit, so this Enter only passes on to the date.
    typeKey(Qt::Key_Return);
    typeText("05");
    typeKey(Qt::Key_Return);
    typeKey(Qt::Key_Space);
    // A tick is stored as a minus sign, and an empty text means no tick.
    EXPECT_EQ(cell("Done", 1), "-");
    // Enter in the last column ends the row. OnEndRow finds the cursor in the last row, 1 of 2,
    // and appends one, so the cursor can go to the first field of row 2.
    typeKey(Qt::Key_Return);
    EXPECT_EQ(grid.table().rowCount(), 3);
    EXPECT_EQ(cursor(), QPoint(1, 2));
    typeText("B");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Code", 2), "B");
    EXPECT_TRUE(grid.table().Modify);
}

TEST_F(GridKeys, ArrowsFollowTheReadingDirection) {
    typeKey(Qt::Key_Left);
    EXPECT_EQ(cursor(), QPoint(2, 1));
    typeKey(Qt::Key_Right);
    EXPECT_EQ(cursor(), QPoint(1, 1));
    // The direction changes while the grid is in use and must count from the next key on: Right
    // now leads from column 1 to 2, where Left did before.
    window.setLayoutDirection(Qt::LeftToRight);
    typeKey(Qt::Key_Right);
    EXPECT_EQ(cursor(), QPoint(2, 1));
    typeKey(Qt::Key_End);
    EXPECT_EQ(cursor(), QPoint(7, 1));
}

TEST_F(GridKeys, LeavingATypedCellWithAnArrowRunsItsScriptOnce) {
    // The Down key below needs a second row to go to.
    grid.table().AppendRow();
    grid.table().SetByField(u"Fee", 1, "100");
    go(2, 1);
    // Getting to the cell is no part of what is counted.
    exits = 0;
    typeText("7");
    typeKey(Qt::Key_Shift);
    EXPECT_EQ(exits, 0);  // still typing
    // An arrow ends an entry that began by typing. The script runs before the move is over and
    // finds 7 and 100, hence 700.
    typeKey(Qt::Key_Down);
    EXPECT_EQ(exits, 1);
    EXPECT_EQ(cell("Amount", 1), "700");
    EXPECT_EQ(cursor(), QPoint(2, 2));
    typeKey(Qt::Key_Up);
    EXPECT_EQ(exits, 1);  // nothing was typed
}

TEST_F(GridKeys, EscapeTakesBack) {
    grid.table().SetByField(u"Code", 1, "old");
    typeText("new");
    typeKey(Qt::Key_Escape);
    EXPECT_FALSE(grid.isEditing());
    // Enter leaves the cell after the entry was given up. If any of it had survived, it would be
    // stored now.
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Code", 1), "old");
}

TEST_F(GridKeys, DeleteAndBackspaceEmptyACell) {
    for (const int key : {Qt::Key_Delete, Qt::Key_Backspace}) {
        grid.table().SetByField(u"Code", 1, "old");
        // Enter has moved on to Count in the first turn, so the second key must be brought back to
        // Code.
        go(1, 1);
        typeKey(key);
        typeKey(Qt::Key_Return);
        EXPECT_EQ(cell("Code", 1), "");
    }
}

TEST_F(GridKeys, PickListStoresTheCode) {
    go(5, 1);
    // A combo opens its editor as soon as the cursor arrives, but its list waits for F2.
    EXPECT_TRUE(grid.isEditing());
    typeKey(Qt::Key_F2);
    ASSERT_TRUE(QApplication::activePopupWidget());
    // The first item is marked when the list of an empty cell opens, so one Down reaches the
    // second, whose code is 11.
    typeKey(Qt::Key_Down);
    typeKey(Qt::Key_Return);
    EXPECT_FALSE(QApplication::activePopupWidget());
    EXPECT_EQ(cell("Unit", 1), "11");
    EXPECT_EQ(cursor(), QPoint(5, 1));  // the Enter that chose doesn't walk on
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cursor(), QPoint(6, 1));
    EXPECT_EQ(cell("Unit", 1), "11");
}

TEST_F(GridKeys, AClickBesideAPickListClosesIt) {
    go(5, 1);
    typeKey(Qt::Key_F2);
    ASSERT_TRUE(QApplication::activePopupWidget());
    // The click falls on the cell itself, outside the list. It closes the list and chooses
    // nothing, so the Enter that follows stores no code.
    click(grid.viewport(), grid.cellRect(5, 1).center());
    EXPECT_FALSE(QApplication::activePopupWidget());
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Unit", 1), "");
}

TEST_F(GridKeys, F2KeepsTheArrowsInTheText) {
    typeText("13");
    typeKey(Qt::Key_F2);
    // After F2, Home and the arrows move the caret and not the cursor of the grid. The caret ends
    // behind the 1, and the 2 goes between 1 and 3.
    typeKey(Qt::Key_Home);
    typeKey(Qt::Key_Right);
    typeText("2");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Code", 1), "123");
}

TEST_F(GridKeys, F2GoesOnAtTheEndOfTheText) {
    // The first pair is spelt out because the type of the whole list is deduced from it; the
    // others are converted to it.
    for (const auto& [field, column] : {std::pair("Code", 1), {"Count", 2}, {"Fee", 3}}) {
        grid.table().SetByField(QString(field), 1, "200");
        go(column, 1);
        // F2 opens the old text unmarked with the caret at its end, so 0 makes 2000 of 200. Typing
        // without F2 would start a new text.
        typeKey(Qt::Key_F2);
        typeText("0");
        typeKey(Qt::Key_Return);
        EXPECT_EQ(StripSeparators(cell(field, 1)), "2000") << field;
    }
}

TEST_F(GridKeys, ARefusedFigureIsReplacedByTypingAndMendedByBackspace) {
    for (const auto& [field, column] : {std::pair("Count", 2), {"Fee", 3}}) {
        // The first text says how the refused 5k is mended, and the second what is then stored.
        // The two control characters only stand for keys: Backspace takes the k and leaves 5,
        // Delete takes the whole text.
        for (const auto& [mended, figure] : {std::pair("5000", "5000"), {"\b", "5"}, {"\x7f", ""}}) {
            go(column, 1);
            typeText("5k");
            typeKey(Qt::Key_Return);
            *mended == '\b'     ? typeKey(Qt::Key_Backspace)
            : *mended == '\x7f' ? typeKey(Qt::Key_Delete)
                                : typeText(mended);
            typeKey(Qt::Key_Return);
            EXPECT_EQ(StripSeparators(cell(field, 1)), figure) << field;
        }
    }
}

TEST_F(GridKeys, ControlAMarksTheTextOfTheCellWithTheCursor) {
    // Code is filled as well, so that keys which went to the first cell instead of the one with
    // the cursor would show there.
    grid.table().SetByField(u"Code", 1, "200001");
    grid.table().SetByField(u"Count", 1, "5");
    go(2, 1);
    typeKey(Qt::Key_A, Qt::ControlModifier);
    typeText("7");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Code", 1), "200001");
    EXPECT_EQ(cell("Count", 1), "7");
}

TEST_F(GridKeys, WhatIsNoNumberStaysInTheCellToBeMended) {
    for (const auto& [field, column] : {std::pair("Count", 2), std::pair("Fee", 3)}) {
        // Besides broken figures there is a proper one, -5: a column takes a minus only if its
        // Editmask has one, and neither of these does.
        for (const char* typed : {".", "-", "-5", "a5", "ش5", "5o00"}) {
            grid.table().SetByField(QString(field), 1, "1850000");
            go(column, 1);
            typeText(typed);
            typeKey(Qt::Key_Return);
            // The refused text stays in the editor only. The stored figure is untouched, and the
            // cursor hasn't moved, although Enter was pressed.
            EXPECT_EQ(StripSeparators(cell(field, 1)), "1850000") << field << typed;
            EXPECT_EQ(cursor(), QPoint(column, 1)) << field << typed;
            EXPECT_TRUE(grid.isEditing()) << field << typed;
            // The entry must be given up first, since a cell with a refused text doesn't let the
            // cursor go.
            typeKey(Qt::Key_Escape);
            go(1, 1);
        }
    }
    grid.table().SetByField(u"Count", 1, "1.5");
    go(2, 1);
    // A point alone is refused above, but with a digit behind it the figure is completed to 0.5.
    // It also replaces the 1.5 and isn't added to it.
    typeText(".5");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Count", 1), "0.5");
}

TEST_F(GridKeys, AWholeDateCanBeErased) {
    grid.table().SetByField(u"Date", 1, "1404/05/06");
    go(6, 1);
    typeKey(Qt::Key_A, Qt::ControlModifier);
    typeKey(Qt::Key_Delete);
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Date", 1), "");
    // Enter has gone on to the tick, so the cursor must return to the date.
    go(6, 1);
    // Typing begins at the month, so four digits fill month and day, and the two open digits of
    // the year stay blank in what is stored.
    typeText("0730");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Date", 1), "13  /07/30");
}

TEST_F(GridKeys, F2InADateOpensTheCalendarOnTheDayThatStandsThere) {
    const QDate today = QDate::currentDate();
    const QString tomorrow = dateText(shamsiDay(today.addDays(1))),
                  gregorian = today.addDays(1).toString(QStringLiteral("yyyy/MM/dd"));
    const struct {
        bool storesGregorian;
        QString workingDate, expected;
    } books[] = {{false, "1405/01/31", tomorrow}, {true, "1405/01/31", gregorian}, {false, "2026/04/20", gregorian}};
    // Either the setting or a Gregorian working date makes the stored date Gregorian. The third
    // book has the setting off, and its working date of 2026 decides.
    for (const auto& [storesGregorian, workingDate, expected] : books) {
        // Both values are put back at the end of each turn, so one book can't colour the next or a
        // later test.
        const QScopedValueRollback mode(session().GregorianDateMode, storesGregorian);
        const QScopedValueRollback working(session().WorkingDate, workingDate);
        ModalAnswers answers;
        answers.then("the calendar", [](QWidget&) {
            typeKey(Qt::Key_Left);  // Saturday stands on the right
            typeKey(Qt::Key_Return);
        });
        // The calendar must open on the day chosen before, tomorrow. Enter alone keeps it; had the
        // calendar begun with today again, the cell would fall back by a day.
        answers.then("the calendar again", [](QWidget&) { typeKey(Qt::Key_Return); });
        grid.table().SetByField(u"Date", 1, "");  // an empty one begins with today
        go(6, 1);
        for (const int key : {Qt::Key_F2, Qt::Key_F2, Qt::Key_Return}) {
            typeKey(key);
            QWidget* focused = QApplication::focusWidget();  // none behind a window that was closed
            activate(focused ? focused : &grid);
        }
        EXPECT_EQ(cell("Date", 1), expected);
    }
}

TEST_F(GridKeys, DateTypedFromTheMonthOn) {
    go(6, 1);
    typeText("0415");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Date", 1), "13  /04/15");
    EXPECT_EQ(cursor(), QPoint(7, 1));
}

TEST_F(GridKeys, WhatIsNotTypedOfADateIsThatOfTheWorkingDate) {
    const QScopedValueRollback today(session().WorkingDate, QString("1405/07/30"));
    // With 2 typing begins at the day: 15 replaces the 30, and year and month come from the
    // working date. All eight digits make a whole date, which owes nothing to it.
    const QScopedValueRollback caret(session().DateCursorState, 2);
    const std::pair<const char*, const char*> typed[] = {{"15", "1405/07/15"}, {"14060231", "1406/02/31"}};
    for (const auto& [keys, date] : typed) {
        grid.table().SetByField(u"Date", 1, "");
        // Going away first makes the next step a real arrival, so the editor opens on the emptied
        // cell.
        go(1, 1);
        go(6, 1);
        typeText(keys);
        typeKey(Qt::Key_Return);
        EXPECT_EQ(cell("Date", 1), date);
    }
    // With 1 typing begins at the month. The day would be the 30th of the working date, but month
    // 12 of 1405 has 29 days, so the last of them is taken. The rollback above restores this
    // value, too.
    session().DateCursorState = 1;
    grid.table().SetByField(u"Date", 1, "");
    go(1, 1);
    go(6, 1);
    typeText("12");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Date", 1), "1405/12/29");
}

TEST_F(GridKeys, AnAmountIsMendedWhereTheCaretStands) {
    grid.table().SetByField(u"Fee", 1, FormatThousands("1250000"));
    go(3, 1);
    typeKey(Qt::Key_F2);
    typeKey(Qt::Key_Home);
    // The caret now stands behind the 1 of 1250000. The separators shift as the 7 comes in, but
    // the digits must keep their order and give 17250000.
    typeKey(Qt::Key_Right);
    typeText("7");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Fee", 1), FormatThousands("17250000"));
}

TEST_F(GridKeys, PastedValuesAreTakenWholeOrNotAtAll) {
    const struct {
        int col;
        const char *field, *before, *pasted, *after;
    } cases[] = {{3, "Fee", "5", "12345678901234567", "5"},
                 {3, "Fee", "5", "1.25.000", "5"},
                 {3, "Fee", "5", "\u200f-12,500.5 ریال", "-12500.5"},
                 {3, "Fee", "5", "-£1,250.5", "-1250.5"},
                 {3, "Fee", "5", "£ (1,250.5)", "-1250.5"},
                 {3, "Fee", "5", "£ -  ", ""},
                 {3, "Fee", "5", "$5 $600", "5"},
                 {3, "Fee", "5", "$5/$50", "5"},
                 {3, "Fee", "5", "12,50", "5"},
                 {6, "Date", "1403/12/30", "1404/12/30", "1403/12/30"},
                 {6, "Date", "1403/12/30", "۱۴۰۴/۱/۵", "1404/01/05"}};
    // Without this the column would refuse the negative amounts among the cases.
    grid.table().ColumnByField(u"Fee")->Editmask = "-";
    for (const auto& given : cases) {
        grid.table().SetByField(QString(given.field), 1, given.before);
        go(1, 1);
        go(given.col, 1);
        // With the editor open the text goes through the rules of the entry and not through the
        // pasting of blocks.
        grid.showEditor();
        QApplication::clipboard()->setText(given.pasted);
        typeKey(Qt::Key_V, Qt::ControlModifier);
        typeKey(Qt::Key_Return);
        const QString stored = cell(given.field, 1);
        EXPECT_EQ(given.col == 3 ? StripSeparators(stored) : stored, given.after) << given.pasted;
    }
}

TEST_F(GridKeys, LengthLimitsTypingNotStoredAmounts) {
    // The limit counts digits and not separators: of eleven typed digits the first nine stay. A
    // stored amount of ten digits passes through the open editor uncut.
    grid.table().ColumnByField(u"Fee")->MaxLength = 9;
    grid.table().SetByField(u"Fee", 1, FormatThousands("1234567890"));
    go(3, 1);
    grid.showEditor();
    typeKey(Qt::Key_Tab);
    EXPECT_EQ(cell("Fee", 1), FormatThousands("1234567890"));
    go(3, 1);
    typeText("12345678901");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Fee", 1), FormatThousands("123456789"));
}

TEST_F(GridKeys, ArabicLettersBecomePersian) {
    // The typed and the expected text look alike but consist of different characters. Keep both
    // literals exactly as they are, since a tool that unifies such letters would leave nothing to
    // test.
    typeText("كى");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Code", 1), "کي");
}

// "é" by the compose key: the grid gets such letters only if it lets input methods in.
TEST_F(GridKeys, ALetterOfSeveralKeysStartsAnEntry) {
    QInputMethodQueryEvent query(Qt::ImEnabled);
    QApplication::sendEvent(&grid, &query);
    EXPECT_TRUE(query.value(Qt::ImEnabled).toBool());
    // No editor is open yet, so the composed letter is sent to the grid itself. It must open the
    // entry with it, and the t is then added behind it instead of starting anew.
    QInputMethodEvent composed;
    composed.setCommitString("é");
    QApplication::sendEvent(&grid, &composed);
    typeText("t");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Code", 1), "ét");
}

// Input methods of the desktop deliver whole texts so, and some each digit.
TEST_F(GridKeys, DigitsOfAnInputMethodFollowTheRulesOfTheirColumn) {
    const auto commits = [](const QString& text) {
        for (const QChar letter : text) {
            QInputMethodEvent finished;
            finished.setCommitString(letter);
            // The focus is asked for anew with each letter, because the first one opens an editor,
            // which takes the rest.
            QApplication::sendEvent(QApplication::focusWidget(), &finished);
        }
        typeKey(Qt::Key_Return);
    };
    session().WorkingDate = "1405/01/31";
    commits("کالای۱۲");
    commits("۳");
    commits("۱۲۵۰");
    // Passes over Unit, where nothing is entered.
    typeKey(Qt::Key_Return);
    commits("۱۴۰۵۰۲۱۵");
    EXPECT_EQ(cell("Code", 1), "کالای12");
    EXPECT_EQ(cell("Count", 1), "3");
    EXPECT_EQ(cell("Fee", 1), FormatThousands("1250"));
    EXPECT_EQ(cell("Date", 1), "1405/02/15");
}

TEST_F(GridKeys, LockedRowsOnlyLetMove) {
    // A row is locked by the tick in its field Lock. The column is hidden and still counts.
    // Neither typing nor F2 opens an editor then, while arrows go on working.
    add("Lock", EtBoolean).setVisible(false);
    grid.table().SetByField(u"Lock", 1, "-");
    typeText("x");
    typeKey(Qt::Key_F2);
    EXPECT_FALSE(grid.isEditing());
    EXPECT_EQ(cell("Code", 1), "");
    typeKey(Qt::Key_Left);
    EXPECT_EQ(cursor(), QPoint(2, 1));
}

TEST_F(GridKeys, AnotherControlTakesTheTypedTextAWindowDoesNot) {
    go(2, 1);
    typeText("9");
    QDialog dialog;
    // Another window takes the keyboard, but the entry stays open and no script runs, so a message
    // or a search can be answered in the middle of typing.
    activate(&dialog);
    EXPECT_TRUE(grid.isEditing());
    EXPECT_EQ(exits, 0);
    dialog.hide();
    activate(&window);
    // Another field of the same window ends the entry: the 9 is stored, the script runs once, and
    // the focus stays where it went.
    other.setFocus();
    QApplication::processEvents();
    EXPECT_EQ(cell("Count", 1), "9");
    EXPECT_EQ(exits, 1);
    EXPECT_TRUE(other.hasFocus());
}

// Typing answers no message. A click elsewhere brings it once the cursor is back: another field must not get the keys.
TEST_F(GridKeys, WhatIsNoNumberIsToldHoweverItsCellIsLeft) {
    FakeServices office;
    // The first three ways keep the keyboard in the grid. The last two give it to the other field,
    // twice, because being sent back once must not let the second attempt through.
    const std::function<void()> ways[] = {[] { typeKey(Qt::Key_Return); }, [] { typeKey(Qt::Key_Left); },
                                          [&] { grid.finishEdit(); }, [&] { other.setFocus(); },
                                          [&] { other.setFocus(); }};
    go(2, 1);
    typeText("6+");
    int told = 0;
    for (const auto& leave : ways) {
        leave();
        // If the focus is still in the grid, the message has come at once and the count is one
        // higher already. If the other field has it, the message waits until events have run and
        // the cursor is back.
        const bool isBack = !other.hasFocus();
        EXPECT_EQ(office.messages.size(), told + isBack);
        QApplication::processEvents();
        EXPECT_EQ(office.messages.size(), ++told);
        const auto* editor = qobject_cast<QLineEdit*>(QApplication::focusWidget());
        ASSERT_TRUE(editor && editor != &other);
        EXPECT_EQ(editor->text(), "6+");
        // With the text marked, the Backspace below would take all of it and not only the plus.
        EXPECT_FALSE(editor->hasSelectedText());
    }
    typeKey(Qt::Key_Backspace);
    typeKey(Qt::Key_Return);
    EXPECT_EQ(office.messages.size(), told);
    EXPECT_EQ(cell("Count", 1), "6");
}

TEST_F(GridKeys, ACommandOfTheWindowSeesWhatIsBeingTyped) {
    QString seen;
    QShortcut save(QKeySequence("Ctrl+S"), &window);
    QObject::connect(&save, &QShortcut::activated, &window, [&] { seen = cell("Amount", 1); });
    grid.table().SetByField(u"Fee", 1, "10");
    go(2, 1);
    typeText("4");
    // Qt asks the focused widget this before a shortcut fires, and the grid takes it as the moment
    // to store the 4. The event is sent by hand, so the signal of the shortcut has to be emitted
    // by hand as well.
    QKeyEvent question(QEvent::ShortcutOverride, Qt::Key_S, Qt::ControlModifier);
    QApplication::sendEvent(QApplication::focusWidget(), &question);
    Q_EMIT save.activated();
    EXPECT_EQ(seen, "40");
    EXPECT_FALSE(grid.isEditing());  // the command may have moved the rows
    // The entry was closed, so typing begins a new one: the cell gets 5 and not 45.
    typeText("5");
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Count", 1), "5");
}

TEST_F(GridKeys, ADoubleClickTakesAllOfAFigureButAWordOfAText) {
    // Makes two typed digits count as the day, which the date below relies on.
    const QScopedValueRollback caret(session().DateCursorState, 2);
    const auto clicksAndTypes = [this](int col, const QString& typed, const QString& anew) {
        go(col, 1);
        typeText(typed);
        doubleClick(grid.viewport(), grid.cellRect(col, 1).center());
        typeText(anew);
        typeKey(Qt::Key_Return);
        return grid.table().cell(col, 1);
    };
    EXPECT_EQ(clicksAndTypes(2, "12.5", "13"), "13");
    EXPECT_EQ(clicksAndTypes(3, "1200000", "34"), "34");
    // The 15 goes to the day, while year and month stay as they were typed.
    EXPECT_EQ(clicksAndTypes(6, "14051030", "15"), "1405/10/15");
    // Only the word under the mouse is replaced, so at least one of the three remains.
    EXPECT_TRUE(clicksAndTypes(1, "ink ink ink", "red").contains("ink"));
}

TEST_F(GridKeys, TabWalksThroughTheCellsAndOut) {
    go(3, 1);
    typeKey(Qt::Key_Tab);
    EXPECT_EQ(cursor(), QPoint(5, 1));  // past the calculated column
    typeKey(Qt::Key_Tab);
    typeKey(Qt::Key_Tab);  // the tick behind the date takes no text
    EXPECT_TRUE(other.hasFocus());
    typeKey(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(grid.hasKeyboard());

    // Nothing lies below row 1, so reaching row 2 shows that Tab has appended it. Without
    // CanExtend the same key has just left the grid.
    go(1, 1);
    grid.table().AdvOptions |= CanExtend;
    typeText("pen");
    go(6, 1);
    typeKey(Qt::Key_Tab);
    EXPECT_EQ(cursor(), QPoint(1, 2));
}

TEST_F(GridKeys, ControlAloneGoesOn) {
    grid.table().AppendRow();
    go(2, 1);
    typeText("3");
    // Ctrl pressed and released with no other key works like Enter: it stores the entry and goes
    // on.
    typeKey(Qt::Key_Control);
    EXPECT_EQ(cell("Count", 1), "3");
    EXPECT_EQ(cursor(), QPoint(3, 1));
}

// A window takes the Del of Ctrl+Del before the cell hears of it. A quick hand presses Ctrl before the digit is up.
TEST_F(GridKeys, TheControlOfACommandStays) {
    go(2, 1);
    typeText("3");
    // Sends single events, since a shortcut of the window keeps the press itself from the cell,
    // which sees only the question before it and the releases after it.
    const auto send = [](QEvent::Type type, int key, Qt::KeyboardModifiers held) {
        QKeyEvent event(type, key, held);
        QApplication::sendEvent(QApplication::focusWidget(), &event);
    };
    const QEvent::Type question = QEvent::ShortcutOverride;  // comes before each press
    send(question, Qt::Key_Control, Qt::ControlModifier);
    // A second key asked for while Ctrl is down makes it part of a command, so its release must
    // not move the cursor.
    send(question, Qt::Key_Delete, Qt::ControlModifier);
    send(QEvent::KeyRelease, Qt::Key_Delete, Qt::ControlModifier);
    send(QEvent::KeyRelease, Qt::Key_Control, Qt::NoModifier);
    EXPECT_EQ(cursor(), QPoint(2, 1));

    send(question, Qt::Key_Control, Qt::ControlModifier);
    // The 3 was pressed before Ctrl, and only its release falls in between. That is no command, so
    // Ctrl still goes on to the next cell.
    send(QEvent::KeyRelease, Qt::Key_3, Qt::ControlModifier);
    send(QEvent::KeyRelease, Qt::Key_Control, Qt::NoModifier);
    EXPECT_EQ(cursor(), QPoint(3, 1));
}

// Ctrl+S may end a scan, and the keyboard's language may change within a word.
TEST_F(GridKeys, AMereModifierEndsNoTyping) {
    go(2, 1);
    typeText("1");
    // Key 0 stands for a press that names no key. None of these may empty the collected text, or
    // only the 2 would be left of 12.
    for (const int key : {int(Qt::Key_Shift), int(Qt::Key_Control), int(Qt::Key_CapsLock), int(Qt::Key_AltGr), 0}) {
        QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier);
        QApplication::sendEvent(QApplication::focusWidget(), &press);
    }
    typeText("2");
    EXPECT_EQ(typedKeys().text, "12");
}

TEST_F(GridKeys, ARefusedComboKeepsTheCursor) {
    TZyColumn* unit = grid.table().ColumnByField(u"Unit");
    unit->Style = true;
    // 77 is none of the codes 10, 11 and 12, so the cell can't be left until an item is chosen
    // from its list.
    grid.table().SetByField(u"Unit", 1, "77");
    go(5, 1);
    typeKey(Qt::Key_Left);
    EXPECT_EQ(cursor(), QPoint(5, 1));
    EXPECT_FALSE(unit->IsMove);
    typeKey(Qt::Key_F2);
    typeKey(Qt::Key_Return);
    typeKey(Qt::Key_Left);
    EXPECT_EQ(cursor(), QPoint(6, 1));
}

TEST_F(GridKeys, WhatIsChosenFromAListStaysInItsCellAfterTyping) {
    TZyColumn* code = grid.table().ColumnByField(u"Code");
    code->ColumnModel = EmComboBox;
    // There is no list of codes here, so the name itself is stored. The Enter that chooses it must
    // neither bring back the typed 620 nor carry it into the next cell.
    code->PickList = QStringList{"متر", "لیتر"};
    typeText("620");
    for (const int key : {Qt::Key_F2, Qt::Key_Down, Qt::Key_Return}) typeKey(key);
    EXPECT_EQ(cell("Code", 1), "لیتر");
    EXPECT_EQ(cell("Count", 1), "");
}

TEST_F(GridKeys, BlocksComeFromAndGoToASpreadsheet) {
    // Tabs part columns and line ends part rows, beginning at the cursor. Three lines need two
    // rows more than there are, which makes 4 with the title; the line end at the close adds none.
    QApplication::clipboard()->setText("A\t2\t1,500\nB\t۳\t250\nC\tx\t10\n");
    typeKey(Qt::Key_V, Qt::ControlModifier);
    ASSERT_EQ(grid.table().rowCount(), 4);
    // 2 times 1500: the scripts of pasted cells have run as after typing.
    EXPECT_EQ(cell("Amount", 1), FormatThousands("3000"));
    EXPECT_EQ(cell("Count", 2), "3");
    // A value that doesn't fit is left out alone; the cells before and behind it in the same line
    // are still filled.
    EXPECT_EQ(cell("Count", 3), "");  // "x" is no number
    EXPECT_EQ(cell("Code", 3), "C");
    EXPECT_EQ(cursor(), QPoint(1, 1));

    // Marks two rows by three columns. They are copied without separators and without a line end
    // at the close.
    for (const int key : {Qt::Key_Down, Qt::Key_Left, Qt::Key_Left}) typeKey(key, Qt::ShiftModifier);
    typeKey(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QApplication::clipboard()->text(), "A\t2\t1500\nB\t3\t250");
}

TEST_F(GridKeys, HiddenRowsAreNeitherCopiedNorPastedInto) {
    QApplication::clipboard()->setText("A\nB\nC\n");
    typeKey(Qt::Key_V, Qt::ControlModifier);
    grid.table().setRowHidden(2, true);
    // One step passes over the hidden row, so the block reaches from row 1 to row 3.
    typeKey(Qt::Key_Down, Qt::ShiftModifier);
    typeKey(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QApplication::clipboard()->text(), "A\nC");

    QApplication::clipboard()->setText("D\nE\n");
    typeKey(Qt::Key_V, Qt::ControlModifier);
    // Read downwards: D and E went to the visible rows 1 and 3, and the hidden B was not touched.
    EXPECT_EQ(cell("Code", 1) + cell("Code", 2) + cell("Code", 3), "DBE");
}

// The editor of a date opens by itself; cells around it are exchanged as everywhere else.
TEST_F(GridKeys, DatesAreCopiedAndPastedWhole) {
    go(6, 1);
    ASSERT_TRUE(grid.isEditing());
    // One value that ends a line still counts as one value. Its Persian digits and dashes become
    // the stored form.
    QApplication::clipboard()->setText("۱۴۰۵-۰۲-۱۷\n");
    typeKey(Qt::Key_V, Qt::ControlModifier);
    typeKey(Qt::Key_Return);
    EXPECT_EQ(cell("Date", 1), "1405/02/17");

    go(6, 1);
    // Nothing was marked in the open editor, yet the whole date is copied.
    typeKey(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QApplication::clipboard()->text(), "1405/02/17");

    // Two columns and two rows make this a block, although an editor is open. The x becomes a
    // tick, and the second line gets a row of its own.
    QApplication::clipboard()->setText("1405/03/01\tx\n1405/03/02\t\n");
    typeKey(Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(cell("Date", 1) + cell("Done", 1), "1405/03/01-");
    EXPECT_EQ(cell("Date", 2), "1405/03/02");
}

TEST_F(GridKeys, APastedValueRunsItsScriptHoweverTheCellIsLeft) {
    // Each way must run the script before anything reads the row. The third only asks about a
    // shortcut, as Qt does before a command runs. Leaving for the other field comes last, since it
    // takes the keyboard from the grid.
    const std::function<void()> ways[] = {[&] { grid.finishEdit(); }, [&] { typeKey(Qt::Key_F5); },
                                          [&] {
                                              QKeyEvent question(QEvent::ShortcutOverride, Qt::Key_F5, {});
                                              QApplication::sendEvent(&grid, &question);
                                          },
                                          [&] { other.setFocus(); }};
    TZyColumn* amount = grid.table().ColumnByField(u"Amount");
    amount->FooterKind = fkSum;
    grid.table().SetByField(u"Fee", 1, "100");
    go(2, 1);
    int count = 0;
    for (const auto& leave : ways) {
        QApplication::clipboard()->setText(QString::number(++count));
        typeKey(Qt::Key_V, Qt::ControlModifier);
        leave();
        // The pasted 1 to 4 give 100 to 400. These stay below a thousand, so the plain number
        // equals the formatted text.
        EXPECT_EQ(cell("Amount", 1), QString::number(count * 100));
        EXPECT_EQ(amount->FooterResult, cell("Amount", 1));
        // One more with each paste: the script has run once, neither skipped nor repeated.
        EXPECT_EQ(exits, count);
    }
}

TEST_F(GridKeys, PasteTicksOnlyWhatAClickCould) {
    GridTable& table = grid.table();
    add("Lock", EtBoolean);
    const auto paste = [&](int col, const char* text) {
        go(col, 1);
        QApplication::clipboard()->setText(text);
        typeKey(Qt::Key_V, Qt::ControlModifier);
        return table.cell(col, 1);
    };
    table.Readonly = true;
    EXPECT_EQ(paste(7, "1"), "");
    table.Readonly = false;
    table.setRowCanEdit(1, false);
    EXPECT_EQ(paste(7, "1"), "");
    table.setRowCanEdit(1, true);
    // The first tick in Lock is allowed and locks the row. From then on Done refuses its tick, and
    // Lock itself can't be cleared by pasting 0.
    EXPECT_EQ(paste(8, "1"), "-");
    EXPECT_EQ(paste(7, "1"), "");
    EXPECT_EQ(paste(8, "0"), "-");
}

TEST_F(GridKeys, PastedNumbersKeepTheirValue) {
    const std::pair<const char*, const char*> cases[] = {{"-500", "-500"},   {"(1,500)", "-1500"}, {"1,500-", "-1500"},
                                                         {"1.5E+3", "1500"}, {"12a", "2"},         {"(12", "2"}};
    grid.table().ColumnByField(u"Fee")->Editmask = "-";
    for (const auto& [pasted, stored] : cases)
        for (const int col : {2, 3})
            for (const bool open : {false, true}) {
                // Only Fee has the mask for a minus. In Count a pasted -500 is refused, and the 2
                // from before stays, whether the editor is open or not.
                const bool isTyped = col == 3 || *stored != '-';  // elsewhere typing refuses a minus, too
                grid.table().setCell(col, 1, "2");
                go(col, 1);
                if (open) grid.showEditor();
                QApplication::clipboard()->setText(pasted);
                typeKey(Qt::Key_V, Qt::ControlModifier);
                // Leaving the cell ends the entry of the open editor, so that both ways can be
                // compared in the table.
                go(1, 1);
                EXPECT_EQ(StripSeparators(grid.table().cell(col, 1)), isTyped ? stored : "2") << pasted << col << open;
            }
}

// As in typing: half a kilo more, but thousands in money. Where that has decimals, only its typist knows.
TEST_F(GridKeys, APastedSlashIsWhatATypedOneIs) {
    constexpr int count = 2, fee = 3;
    // With no decimals the slash in Fee parts thousands, and both ways give 12500. With decimals
    // it could mean either: typing makes it a decimal point, while a paste is refused and leaves
    // the cell empty. In Count it is a decimal point throughout.
    const struct {
        int decimals, col;
        const char *typed, *pasted;
    } cases[] = {{0, count, "12.500", "12.500"},
                 {0, fee, "12500", "12500"},
                 {2, count, "12.500", "12.500"},
                 {2, fee, "12.500", ""},
                 {3, fee, "12.500", ""}};
    for (const auto& [decimals, col, typed, pasted] : cases)
        for (const bool isPasted : {true, false}) {
            numberFormat() = {.thousands = u',', .roundFactor = decimals};
            grid.table().setCell(col, 1, {});
            go(col, 1);
            QApplication::clipboard()->setText("۱۲/۵۰۰");
            isPasted ? typeKey(Qt::Key_V, Qt::ControlModifier) : typeText("۱۲/۵۰۰");
            go(1, 1);
            EXPECT_EQ(StripSeparators(grid.table().cell(col, 1)), isPasted ? pasted : typed) << decimals << col;
        }
    // The format is shared by the whole program, so it must not outlive this test.
    numberFormat() = {};
}

TEST_F(GridKeys, AColumnThatComesIntoViewHasItsTotal) {
    TZyColumn* fee = grid.table().ColumnByField(u"Fee");
    fee->FooterKind = fkSum;
    fee->setVisible(false);
    QApplication::processEvents();
    // The value changes while the column is hidden, and the events in between let any delayed work
    // run in that state. The total must still be right once the column shows.
    fee->setValueRow(1, "100");
    QApplication::processEvents();
    fee->setVisible(true);
    QApplication::processEvents();
    EXPECT_EQ(fee->FooterResult, "100");
}

TEST_F(GridKeys, TotalsFollowDeletedRows) {
    GridTable& table = grid.table();
    TZyColumn* fee = table.ColumnByField(u"Fee");
    fee->FooterKind = fkSum;
    table.AppendRow();
    fee->setValueRow(1, "100");
    fee->setValueRow(2, "300");
    table.CalCulateFooter();
    // Row 1 goes twice: first the 100, which leaves 300, then the 300, which has moved up. An
    // empty sum reads 0 and not an empty text.
    for (const char* left : {"300", "0"}) {
        table.DelRow(1);
        QApplication::processEvents();
        EXPECT_EQ(fee->FooterResult, left);
    }
}

TEST_F(GridKeys, F2RunsOneScript) {
    QStringList ran;
    const auto script = [&](const char* answer) {
        // The comma notes the call first and then returns the answer, which becomes the value of
        // the cell. The answer is captured by value because the parameter is gone when the script
        // runs.
        return [&ran, answer](TZyColumn&, int, int) { return ran << answer, QString(answer); };
    };
    grid.table().ColumnByField(u"Count")->OnButtonClick = script("9");
    grid.table().ColumnByField(u"Unit")->OnButtonClick = script("10");
    grid.table().ColumnByField(u"Unit")->OnDrawClick = script("12");
    go(2, 1);
    typeKey(Qt::Key_F2);
    // The first F2 in Count only opens the editor; the script waits for the second.
    EXPECT_TRUE(grid.isEditing() && ran.isEmpty());
    typeKey(Qt::Key_F2);
    go(5, 1);
    // The editor of Unit is open on arrival, so one F2 is enough. Of its two scripts only
    // OnDrawClick runs, and the Escape behind it doesn't take the 12 back.
    typeKey(Qt::Key_F2);
    typeKey(Qt::Key_Escape);
    EXPECT_EQ(ran, (QStringList{"9", "12"}));
    EXPECT_EQ(cell("Count", 1) + ' ' + cell("Unit", 1), "9 12");
}

TEST_F(GridKeys, TheNameOfAnItemBecomesItsCode) {
    // The name is looked up in PickList and its code is stored, here the third, 12.
    grid.table().SetByField(u"Unit", 1, "کارتن");
    EXPECT_EQ(cell("Unit", 1), "12");
}

TEST_F(GridKeys, MouseTicksSortsAndResizes) {
    int titles = 0, sizes = 0;
    grid.table().OnTitleClick = [&](TZyColumn& column, int col, int row) {
        EXPECT_EQ(cell("Fee", 1), "12");  // before its row moves
        EXPECT_EQ(column.FieldName, "Count");
        EXPECT_EQ(QPoint(col, row), QPoint(2, 0));
        ++titles;
        return QString();
    };
    grid.table().OnResizeColumn = [&] { ++sizes; };
    click(grid.viewport(), grid.cellRect(7, 1).center());
    EXPECT_EQ(cell("Done", 1), "-");
    go(3, 1);
    typeText("12");
    click(grid.viewport(), grid.cellRect(2, 0).center());
    EXPECT_EQ(titles, 1);
    // OnResizeColumn has been called twice after two clicks, although no width was dragged.
    EXPECT_EQ(sizes, 2);
    const QRect title = grid.cellRect(2, 0);
    const auto send = [&](QEvent::Type type, int x) {
        const QPoint position(x, title.center().y());
        QMouseEvent event(type, position, grid.viewport()->mapToGlobal(position), Qt::LeftButton, Qt::LeftButton, {});
        QApplication::sendEvent(grid.viewport(), &event);
    };
    // From right to left a column ends at its left edge, so dragging that edge 15 to the left
    // widens Count from 70 to 85. A press there is no click on the title, and titles stays 1.
    send(QEvent::MouseButtonPress, title.left());
    send(QEvent::MouseMove, title.left() - 15);
    send(QEvent::MouseButtonRelease, title.left() - 15);
    EXPECT_EQ(grid.table().ColumnByField(u"Count")->Width, 85);
    EXPECT_EQ(titles, 1);
}

TEST_F(GridKeys, AMenuOpensOnTheRowThatItIsAbout) {
    grid.setContextMenuPolicy(Qt::CustomContextMenu);
    grid.table().AppendRow();
    go(2, 1);
    const QPointF place = grid.cellRect(2, 2).center();
    // Only the press is sent: the cursor must be on the row under the mouse before a menu opens.
    QMouseEvent press(QEvent::MouseButtonPress, place, grid.viewport()->mapToGlobal(place), Qt::RightButton,
                      Qt::RightButton, {});
    QApplication::sendEvent(grid.viewport(), &press);
    EXPECT_EQ(grid.table().currentRow(), 2);
}

// Else its names are far from their figures on a wide screen, and totals shrink.
TEST_F(GridKeys, AListSharesTheRoomThatItHasToSpare) {
    TZyStringGrid list(&window);
    GridTable& table = list.table();
    for (const auto& [field, type, width] :
         {std::tuple{"", EtText, 40}, {"Name", EtText, 180}, {"Fee", EtCurency, 90}, {"Days", EtNumber, 60}}) {
        TZyColumn& column = table.addColumn();
        column.FieldName = QString(field);
        column.ColumnType = type;
        column.Width = width;
        if (type == EtCurency) column.FooterKind = fkSum;
    }
    table.setRowCount(2);
    table.setCell(2, 1, "11228412586600");
    // The columns were set up directly, and this tells the grid to lay them out anew.
    table.columnsChanged();
    // The width on the screen, which may differ from the Width that the column keeps. The checks
    // below tell the two apart.
    const auto widthOf = [&](int col) { return list.cellRect(col, 1).width(); };
    const auto isFull = [&] { return widthOf(0) + widthOf(1) + widthOf(2) + widthOf(3) == list.viewport()->width(); };
    list.resize(520, 200);
    list.show();
    QApplication::processEvents();
    // The sum has fourteen digits and needs more than the 90 given to Fee, so the column grows
    // until its total can be read.
    const int total = widthOf(2);
    EXPECT_GT(total, 120);
    EXPECT_EQ(widthOf(3), 60);
    EXPECT_TRUE(isFull());
    // Less than the 370 that the columns ask for together. Only the name gives way, down to 100 at
    // the least.
    list.resize(350, 200);  // the name makes room
    EXPECT_EQ(widthOf(2), total);
    EXPECT_TRUE(widthOf(1) >= 100 && isFull()) << widthOf(1);
    list.resize(1200, 200);
    const int name = widthOf(1), fee = widthOf(2), days = widthOf(3);
    EXPECT_TRUE(name > 440 && name < 700 && fee > total && days > 60 && isFull()) << name << ' ' << fee << ' ' << days;

    const QRect title = list.cellRect(3, 0);
    const auto send = [&](QEvent::Type type, int x) {
        const QPoint position(x, title.center().y());
        QMouseEvent event(type, position, list.viewport()->mapToGlobal(position), Qt::LeftButton, Qt::LeftButton, {});
        QApplication::sendEvent(list.viewport(), &event);
    };
    send(QEvent::MouseButtonPress, title.left());
    // Moves pixel by pixel, as a hand does. If each step shared out the room anew, the differences
    // would add up, and neither the 15 nor the width of Fee would come out exactly.
    for (int travel = 1; travel <= 15; ++travel) send(QEvent::MouseMove, title.left() - travel);
    send(QEvent::MouseButtonRelease, title.left() - 15);
    EXPECT_EQ(widthOf(3), days + 15);
    EXPECT_EQ(widthOf(2), fee);
    // The 60 it had and the 15 dragged, without the extra room of this wide window.
    EXPECT_EQ(table.column(3).Width, 75);  // what this screen gave is no part of it
    const QPoint edge(list.cellRect(1, 0).left(), title.center().y());
    drag(list.viewport(), edge, edge + QPoint(widthOf(1) - 200, 0));
    EXPECT_EQ(widthOf(1), 200);
    EXPECT_EQ(table.column(1).Width, 180);  // and goes first

    table.AdvOptions |= EnterNext;  // where rows are typed, columns stay
    table.columnsChanged();
    EXPECT_EQ(widthOf(2), 90);
    EXPECT_EQ(widthOf(3), 75);
}

TEST_F(GridKeys, RepaintingOnlyWhatChangedLeavesNothingStaleOnTheScreen) {
    grid.table().ColumnByField(u"Amount")->FooterKind = fkSum;
    grid.table().columnsChanged();
    const auto expectFresh = [&](const char* step) {
        QApplication::processEvents();
        // Takes what really stands on the screen, while grab() below paints the whole window anew.
        // They are equal only if each partial repaint covered all that had changed. Both go to one
        // format, so only colours are compared.
        const QImage shown = window.screen()->grabWindow(window.winId()).toImage();
        EXPECT_TRUE(shown.convertToFormat(QImage::Format_RGB32) ==
                    window.grab().toImage().convertToFormat(QImage::Format_RGB32))
            << step;
    };
    for (int row = 0; row < 12; ++row) {  // more than the window shows
        // Six entries fill a row, since Enter passes over Amount. The last one ends the row and
        // appends the next, and each row adds 4500 to the total at the foot.
        for (const char* text : {"A7", "3", "1500", "", "", ""}) {
            typeText(text);
            typeKey(Qt::Key_Return);
            if (!grid.isEditing()) expectFresh("typing");  // an editor's caret blinks
        }
    }
    for (const int key : {Qt::Key_Up, Qt::Key_Left, Qt::Key_PageUp, Qt::Key_Down, Qt::Key_Down}) {
        typeKey(key);
        expectFresh("moving");
    }
    // The cursor is not in this row, so the change of colour alone has to bring about its
    // repainting.
    grid.table().setRowColor(cursor().y() + 2, 0x00FFFF);
    expectFresh("a row's colour");
}

}  // namespace
