// The order of column events, without a window. Columns are named A, B, C, D; every step writes one line into the log.
#include "toolkit/table/SelectionProtocol.h"

#include "support/QtPrinters.h"

#include <gtest/gtest.h>

namespace {

// Window and face in one: what the table and the protocol report comes back here and lands in one
// log, so the tests compare the order of scripts, footers and messages, not just their presence.
struct Form : GridWindow, TableFace {
    explicit Form(int columns = 4, TableKind kind = TableKind::RecordGrid) : table(kind), protocol(table, *this) {
        table.addColumn().Title = "Row";
        for (int index = 1; index <= columns; ++index) {
            TZyColumn& column = table.addColumn();
            column.FieldName = column.DisplayName = column.Title = QChar(u'A' + index - 1);
            column.OnEnterColumn = script("enter");
            column.OnExitColumn = script("exit");
        }
        table.setFace(this);
        table.setRowCount(4);
        table.OnEndRow = [this](TZyColumn& column, int, int row) {
            log << QString("end of row %1 in %2").arg(row).arg(column.DisplayName);
            return QString();
        };
        // Scripts run only with this set; NothingRunsWhileAFormLoads turns it off again.
        table.FirstShow = true;
    }
    // Members go in reverse order, so the table outlives the log, the editor and the protocol.
    // Without a face it cannot call back into what is already gone.
    ~Form() override { table.setFace(nullptr); }

    // The handler logs the cell as it is at that moment and answers with the same value, unless
    // answers has an entry. An empty entry counts too and clears the cell. Only the pointer name
    // is kept, so pass a literal.
    TEventEdit script(const char* name) {
        return [this, name](TZyColumn& column, int, int row) {
            const QString value = column.ValueRow(row);
            log << QString("%1 %2%3").arg(name, column.DisplayName).arg(row) + (value.isEmpty() ? "" : "=" + value);
            return answers.value(column.DisplayName + ' ' + name, value);
        };
    }
    TZyColumn& column(const char* name) { return *table.ColumnByName(QString(name)); }
    void type(const char* text) { editor = QString(text); }
    // Hands the log over and leaves it empty, so an expectation covers what happened since the
    // last call. Called alone, it discards the steps so far.
    QStringList steps() { return std::exchange(log, {}); }

    std::optional<QString> editorText() override { return editor; }
    void closeEditor() override { editor.reset(); }
    void openEditor() override { log << "open editor"; }
    void keepEditorOpen(bool) override {}
    void setKeyboard(TLanguage language) override { keyboard = language; }
    void showMessage(const QString& text) override { log << text; }
    void cellChanged(int, int) override {}
    void rowsChanged() override {}
    void columnsChanged() override {}
    void cursorMoved() override {}
    void footerChanged(TZyColumn& changed) override {
        log << "footer " + changed.DisplayName + "=" + changed.FooterResult;
    }
    void closeEditor(bool store) override {
        // The text must be taken over before the reset, after which editorText() has nothing to
        // give.
        if (store) protocol.finishEdit();
        editor.reset();
    }

    GridTable table;
    SelectionProtocol protocol;
    QStringList log;
    QHash<QString, QString> answers;  // "A exit" -> what the script answers
    std::optional<QString> editor;
    TLanguage keyboard = LaParent;
};

TEST(SelectionProtocol, ForwardsTheCellLeftComesFirstAndAnswersReplaceTheCells) {
    Form form;
    form.column("A").FooterKind = fkCount;
    form.answers = {{"A exit", "5000"}, {"B enter", ""}};
    form.table.SetByName(u"B", 1, "old");
    form.type("5");
    EXPECT_TRUE(form.protocol.select(2, 1));
    // The enter script of B still sees "old"; its empty answer replaces that afterwards. The
    // footer follows both scripts, so it counts the finished cells.
    EXPECT_EQ(form.steps(), (QStringList{"exit A1=5", "enter B1=old", "footer A=1"}));
    EXPECT_EQ(form.table.GetByName(u"A", 1), "5000");
    EXPECT_EQ(form.table.GetByName(u"B", 1), "");
    EXPECT_EQ(form.table.currentCol(), 2);
    EXPECT_TRUE(form.table.Modify);
}

// Going forwards out of a read-only or move-only cell runs neither script, not even the enter
// script of C. Going back, the flags change nothing, and both run as from an ordinary cell.
TEST(SelectionProtocol, FlagsOfTheCellLeftDecideWhatRuns) {
    const struct {
        bool readOnly, moveOnly, forwards;
        QStringList steps;
    } cases[] = {{false, false, true, {"exit B1", "enter C1"}},
                 {true, false, true, {}},
                 {false, true, true, {}},
                 {false, false, false, {"exit B1", "enter A1"}},
                 {true, false, false, {"exit B1", "enter A1"}},
                 {false, true, false, {"exit B1", "enter A1"}}};
    for (const auto& given : cases) {
        Form form;
        form.table.placeCursor(2, 1);
        form.column("B").ReadOnly = given.readOnly;
        form.column("B").MoveOnly = given.moveOnly;
        EXPECT_TRUE(form.protocol.select(given.forwards ? 3 : 1, 1));
        EXPECT_EQ(form.steps(), given.steps);
    }
}

TEST(SelectionProtocol, NothingRunsWhileAFormLoads) {
    Form form;
    form.table.FirstShow = false;
    form.type("7");
    form.protocol.select(2, 1);
    form.protocol.select(2, 2);
    EXPECT_EQ(form.steps(), QStringList());
    EXPECT_EQ(form.table.GetByName(u"A", 1), "7");
}

TEST(SelectionProtocol, StyledComboTakesOnlyItsItems) {
    Form form;
    TZyColumn& combo = form.column("B");
    combo.ColumnModel = EmComboBox;
    combo.Style = true;
    combo.PickList = {"one ", "two", "مرخصی"};
    form.table.placeCursor(2, 1);
    // Not an item of the list, so the way forwards, back and down is refused alike. IsMove goes
    // off, the cursor stays and no script runs.
    form.type("three");
    EXPECT_FALSE(form.protocol.select(3, 1));
    EXPECT_FALSE(form.protocol.select(1, 1));
    EXPECT_FALSE(form.protocol.select(2, 2));  // changed: Down is no way out either
    EXPECT_FALSE(combo.IsMove);
    EXPECT_EQ(form.table.currentCol(), 2);
    EXPECT_EQ(form.steps(), QStringList());

    form.type("one");
    EXPECT_TRUE(form.protocol.select(3, 1));
    EXPECT_TRUE(combo.IsMove);

    combo.OnExitColumn = nullptr;
    // Put in through the table, not typed. An unchanged wrong value bars the way forwards but
    // leaves the way back to A free, unlike one just typed.
    form.table.SetByName(u"B", 1, "three");
    form.table.placeCursor(2, 1);
    EXPECT_FALSE(form.protocol.select(3, 1));
    EXPECT_TRUE(form.protocol.select(1, 1));
    // The list has the Farsi Yeh, and the two must count as one letter.
    form.table.SetByName(u"B", 1, "مرخصي");  // an Arabic Yeh
    form.table.placeCursor(2, 1);
    EXPECT_TRUE(form.protocol.select(3, 1));
}

TEST(SelectionProtocol, RowChangeRunsTheExitScriptOfAChangedCellOnce) {
    Form form;
    form.column("C").FooterKind = fkCount;
    form.table.OnRowMoved = [&](int from, int to) { form.log << QString("row %1 to %2").arg(from).arg(to); };
    form.protocol.select(1, 2);
    EXPECT_EQ(form.steps(), (QStringList{"footer C=0", "row 1 to 2"}));

    // Typing makes the exit script due; it runs for row 2, the one left, ahead of the footer.
    // Going back to row 2 shows that it does not run again.
    form.type("12");
    form.protocol.select(1, 3);
    EXPECT_EQ(form.steps(), (QStringList{"exit A2=12", "footer C=0", "row 2 to 3"}));
    form.protocol.select(1, 2);
    EXPECT_EQ(form.steps(), (QStringList{"footer C=0", "row 3 to 2"}));

    form.type("14");
    // Stores 14 without running the exit script, which stays due. Clear() then drops it, while the
    // cursor is still in row 2.
    form.protocol.storeEditor();
    form.table.Clear();  // a new document: the cell edited before is gone
    form.protocol.select(1, 3);
    EXPECT_EQ(form.steps(), (QStringList{"footer C=0", "row 2 to 3"}));
    form.protocol.select(1, 2);
    form.steps();

    // With this flag a row change brings no script, no footer and no row event, though 13 is still
    // stored.
    form.table.NoExitColumn = true;
    form.type("13");
    form.protocol.select(1, 1);
    EXPECT_EQ(form.steps(), QStringList());
    EXPECT_EQ(form.table.GetByName(u"A", 2), "13");
}

TEST(SelectionProtocol, EnteredCellGetsItsDefaults) {
    Form form;
    TZyColumn& combo = form.column("B");
    combo.ColumnModel = EmComboBox;
    combo.ColumnType = EtNumber;
    combo.PickList = {"box", "bag"};
    // Runs in step with PickList: the cell keeps the code at the same place as the name. Entering
    // the empty cell takes the first pair, so B holds 10; typing "bag" stores 11.
    combo.IndexList = {"10", "11"};
    form.column("C").Default = "1";
    form.column("C").Language = laEnglish;
    form.column("D").ColumnType = EtDate;
    form.protocol.select(2, 1);
    EXPECT_EQ(form.table.GetByName(u"B", 1), "10");
    EXPECT_EQ(form.keyboard, laFarsi);
    form.type("bag");
    form.protocol.select(3, 1);
    EXPECT_EQ(form.table.GetByName(u"B", 1), "11");
    EXPECT_EQ(form.table.GetByName(u"C", 1), "1");
    EXPECT_EQ(form.keyboard, laEnglish);
    form.steps();
    form.protocol.select(4, 1);
    // C is left with its default, so its exit script sees 1. For the date column the editor opens
    // by itself, after the enter script.
    EXPECT_EQ(form.steps(), (QStringList{"exit C1=1", "enter D1", "open editor"}));
}

TEST(SelectionProtocol, WarnsOfAValueThatAnotherRowHolds) {
    Form form;
    form.column("A").IsShakhes = true;
    form.table.SetByName(u"A", 3, "77");
    form.protocol.select(2, 1);
    EXPECT_EQ(form.steps().size(), 2);  // empty cells are no duplicates
    form.protocol.select(1, 1);
    form.steps();
    // Row 3 already holds 77. The message naming that row comes ahead of the scripts, and select()
    // still succeeds: it warns and does not hold the cursor.
    form.type("77");
    EXPECT_TRUE(form.protocol.select(2, 1));
    EXPECT_EQ(form.steps().first(), "عبارت وارد شده تکراری می باشد\nردیف شماره: 3");
}

struct WalkCase {
    const char* name;
    const char* flags;  // one letter a column: e editable, r read-only, m move-only, s stays (IsMove off)
    int start;
    int col, row;
    QStringList steps;
};

class EnterWalk : public testing::TestWithParam<WalkCase> {};

TEST_P(EnterWalk, EndsAt) {
    const WalkCase& given = GetParam();
    Form form;
    // flags begins with A, which is column 1 because column 0 is the row title, hence index - 1.
    for (int index = 1; index <= 4; ++index) {
        TZyColumn& column = form.table.column(index);
        column.ReadOnly = given.flags[index - 1] == 'r';
        column.MoveOnly = given.flags[index - 1] == 'm';
        column.IsMove = given.flags[index - 1] != 's';
    }
    form.table.placeCursor(given.start, 1);
    form.protocol.enter();
    EXPECT_EQ(form.table.currentCol(), given.col);
    EXPECT_EQ(form.table.currentRow(), given.row);
    EXPECT_EQ(form.steps(), given.steps);
}

// The log shows the row handed to a script, not where the cursor ends: in EndOfRow the enter
// script of A runs for row 1 though the cursor lands in row 2. In OverReadOnly the scripts of B
// and C run while Enter passes over them. In Stays the cursor reaches B and is taken back to A.
const WalkCase walks[] = {
    {"NextField", "eeee", 1, 2, 1, {"exit A1", "enter B1"}},
    {"OverReadOnly", "erre", 1, 4, 1, {"exit A1", "enter B1", "exit B1", "enter B1", "exit C1", "enter C1"}},
    {"OverMoveOnly", "emee", 1, 3, 1, {"exit A1", "enter B1"}},
    {"Stays", "seee", 1, 1, 1, {"exit A1", "enter B1", "exit B1", "enter A1"}},
    {"EndOfRow", "eeee", 4, 1, 2, {"end of row 1 in D", "exit D1", "enter A1"}},
    {"EndOfRowOverReadOnly",
     "reer",
     3,
     2,
     2,
     {"exit C1", "enter D1", "exit D1", "enter D1", "end of row 1 in C", "exit D1", "enter A1", "exit A2"}},
};
INSTANTIATE_TEST_SUITE_P(Keys, EnterWalk, testing::ValuesIn(walks), [](const auto& given) { return given.param.name; });

TEST(SelectionProtocol, LastRowCommitsItsLastCellBeforeTheFormAppendsARow) {
    Form form;
    form.column("D").FooterKind = fkCount;
    form.table.placeCursor(4, 3);
    form.type("8");
    form.table.OnEndRow = [&](TZyColumn&, int, int row) {
        form.log << QString("end of row %1").arg(row);
        form.table.AppendRow();
        return QString();
    };
    form.protocol.enter();
    // A step to C and back makes the protocol leave D, so 8 has been through its exit script and
    // is counted before the handler appends a row.
    EXPECT_EQ(form.steps(),
              (QStringList{"exit D3=8", "enter C3", "exit C3", "enter D3=8", "footer D=1", "end of row 3"}));
    EXPECT_EQ(form.table.currentRow(), 4);
    EXPECT_EQ(form.table.currentCol(), 1);
}

TEST(SelectionProtocol, ScriptMayCloseTheForm) {
    for (const bool byEnter : {true, false}) {
        auto form = std::make_unique<Form>();
        // The reset destroys the table, the protocol and the column that owns this handler, so
        // nothing captured is used after it. When the script returns, the protocol must notice
        // that and touch none of its members.
        form->column("A").OnExitColumn = [&](TZyColumn&, int, int) {
            form.reset();
            return QString("gone");
        };
        if (byEnter)
            form->protocol.enter();
        else
            EXPECT_FALSE(form->protocol.select(2, 1));
        EXPECT_EQ(form, nullptr);
    }
}

TEST(SelectionProtocol, AnswerGoesToTheRecordItWasMadeFor) {
    Form form;
    form.table.SetByName(u"A", 2, "second");
    form.column("A").OnExitColumn = [&](TZyColumn&, int, int row) {
        // Deleting row 1 moves "second" up into its place. The answer belonged to the deleted
        // record, so writing it by row number would overwrite the wrong one.
        form.table.DelRow(row);
        return QString("first");
    };
    form.protocol.select(2, 1);
    EXPECT_EQ(form.table.GetByName(u"A", 1), "second");
}

TEST(SelectionProtocol, KeysOfLockedAndSpecialCells) {
    Form form;
    // character() may change the key in place, so it needs a variable: the Arabic Kaf becomes the
    // Farsi one.
    QChar kaf(0x0643), letter(u'x'), blank(u' ');
    EXPECT_EQ(form.protocol.character(kaf), KeyAnswer::Edit);
    EXPECT_EQ(kaf, QChar(0x06A9));

    form.column("A").ColumnType = EtBoolean;
    form.table.SetByName(u"A", 1, "");
    EXPECT_EQ(form.protocol.character(letter), KeyAnswer::Done);
    EXPECT_EQ(form.table.GetByName(u"A", 1), "");
    form.protocol.character(blank);
    EXPECT_EQ(form.table.GetByName(u"A", 1), "-");
    form.column("A").TitleFilter = "NoClick";
    form.protocol.toggleCheck();
    EXPECT_EQ(form.table.GetByName(u"A", 1), "-");

    form.column("A").ColumnType = EtText;
    // A "-" in the column named LOCK locks the row, and "Lock" finds that column too. Typing and
    // editing are refused, but Enter still moves on to B.
    form.column("D").DisplayName = "LOCK";
    form.table.SetByName(u"Lock", 1, "-");
    EXPECT_EQ(form.protocol.character(letter), KeyAnswer::Ignored);
    EXPECT_FALSE(form.protocol.canEdit());
    form.protocol.enter();
    EXPECT_EQ(form.table.currentCol(), 2);
}

TEST(SelectionProtocol, AnExitScriptThatFailedIsStillDue) {
    Form form;
    form.column("A").OnExitColumn = [](TZyColumn&, int, int) -> QString { throw std::runtime_error("busy"); };
    form.type("7");
    // The exception passes through select(), and the script counts as not run. The same move is
    // then tried again, and "exit A1=7" can appear only if the script was still due.
    EXPECT_THROW(form.protocol.select(1, 2), std::runtime_error);
    form.column("A").OnExitColumn = form.script("exit");
    EXPECT_TRUE(form.protocol.select(1, 2));
    EXPECT_EQ(form.steps(), QStringList{"exit A1=7"});
}

// The typed 0 makes the exit script of row 1 due, and it deletes that row before the operation is
// done. Row numbers must then follow their records: DelRow(3) takes record 3, by then in row 2,
// and leaves "2". MoveRow(1, 3) finds its record gone and moves nothing.
TEST(SelectionProtocol, RowOperationsFollowTheirRowWhenTheExitScriptDeletesOne) {
    const std::pair<std::function<void(GridTable&)>, const char*> cases[] = {
        {[](GridTable& table) { table.DelRow(3); }, "2"},       {[](GridTable& table) { table.DelRow(2); }, "3"},
        {[](GridTable& table) { table.MoveRow(3, 2); }, "3,2"}, {[](GridTable& table) { table.MoveRow(1, 3); }, "2,3"},
        {[](GridTable& table) { table.AppRow(4); }, "2,3,"},    {[](GridTable& table) { table.AppRow(3); }, "2,,3"}};
    for (const auto& [operation, wanted] : cases) {
        Form form;
        for (int row = 1; row <= 3; ++row) form.table.SetByName(u"B", row, QString::number(row));
        form.column("A").OnExitColumn = [&](TZyColumn&, int, int row) { return form.table.DelRow(row), QString(); };
        form.type("0");
        operation(form.table);
        QStringList left;
        for (int row = 1; row < form.table.rowCount(); ++row) left << form.table.GetByName(u"B", row);
        EXPECT_EQ(left.join(','), wanted);
    }
}

TEST(SelectionProtocol, LeavingTheGridAfterTypingCompletesTheEntry) {
    Form form;
    form.table.AdvOptions |= EnterNext;
    form.protocol.focusLeft();
    EXPECT_EQ(form.steps(), QStringList());
    form.type("3");
    // type() only fills the editor; this call tells the protocol that somebody typed. Without it
    // focusLeft() did nothing above; after it the cursor goes on to B.
    form.protocol.edited();
    form.protocol.focusLeft();
    EXPECT_EQ(form.steps(), (QStringList{"exit A1=3", "enter B1"}));
}

TEST(SelectionProtocol, TransposedGridRunsTheScriptsOfTheFieldArrivedAt) {
    // Fields run downwards here, so row 2 is field B, and the record has index 0. Both scripts run
    // for B, the field arrived at, and not for A, which was left.
    Form form(3, TableKind::Transposed);
    form.type("x");
    form.protocol.select(1, 2);
    EXPECT_EQ(form.steps(), (QStringList{"exit B2", "enter B2"}));
    EXPECT_EQ(form.table.GetByName(u"A", 0), "x");
    form.protocol.enter();
    form.steps();
    form.protocol.enter();
    EXPECT_EQ(form.steps(), QStringList{"end of row 3 in C"});
}

}  // namespace
