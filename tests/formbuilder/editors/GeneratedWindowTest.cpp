// Definitions as live windows: typed into by keys, and drawn into build/pictures/.
#include "formbuilder/PanelWindow.h"

#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/editors/ZyComboBox.h"
#include "formbuilder/editors/ZyMultiEdit.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/table/ColumnProperties.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QContextMenuEvent>
#include <QDropEvent>
#include <QInputMethodEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QWindow>

#include <gtest/gtest.h>

namespace {

// Ids of stored definitions, passed to PanelWindow to be built. The test of places goes through
// all three, and most of the typing is done in the sale invoice.
constexpr int saleInvoice = 5101, purchaseInvoice = 5102, voucher = 5120;

// The company is opened anew for each test, as gtest makes a fresh fixture object every time.
// Windows are locals of the test bodies, so they are gone before the company is closed.
class GeneratedWindowTest : public testing::Test {
protected:
    OpenCompany company;
};

// Finds the control by name and then asks for its editor side, so a control that holds no column
// counts as missing too. The reference belongs to the window.
ColumnEditor& editorOf(PanelWindow& window, const char* name) {
    ColumnEditor* found = columnEditor(FindControlByName(&window, QString::fromLatin1(name)));
    // Throwing ends the test at once with the field's name in the message, where a null pointer
    // would crash the whole run.
    if (!found) throw std::runtime_error(std::string("no field ") + name);
    return *found;
}

// Activating comes first because the new text is to replace the old one: "." typed over 900,000
// leaves "." alone. To go on typing at the cursor, call typeText without this.
void type(PanelWindow& window, const char* name, const QString& text) {
    activate(editorOf(window, name).widget());
    typeText(text);
}

// From the menu that the right button opens on the field with the cursor.
void takeFromMenu(const QString& entry) {
    // The event goes straight to the widget with the cursor, so a field must be activated before.
    // The menu has to be open when sendEvent returns, since its entries are picked right after.
    QContextMenuEvent click(QContextMenuEvent::Mouse, {}, {});
    QApplication::sendEvent(QApplication::focusWidget(), &click);
    QWidget* menu = QApplication::activePopupWidget();
    // Compared by part of the text, because Qt's own entries also carry an ampersand and a
    // shortcut, as in "&Paste" with Ctrl+V behind it.
    for (QAction* action : menu->actions())
        if (action->text().contains(entry)) action->trigger();
    // Triggering an action from code leaves the menu open, and an open popup would take the keys
    // typed next.
    menu->close();
}

}  // namespace

// Nothing is compared here: the result is two pictures of each invoice, a wide one with the cursor
// in the grid and a narrow one with the cursor in the note.
TEST_F(GeneratedWindowTest, InvoicesAsPictures) {
    for (const auto& [id, name] :
         {std::pair(saleInvoice, "sale-invoice"), std::pair(purchaseInvoice, "purchase-invoice")}) {
        PanelWindow window(id);
        GridTable& rows = window.grid->table();
        const QStringList fields = {"MaterialCode", "MaterialName", "MaterialUnit", "FCount", "Fi", "Price"};
        const QList<QStringList> lines = {
            {"110205", "خودکار آبی 0/7 میلی‌متری، بستهٔ 50 تایی", "بسته", "36", "487600",
             "17553600"},
            {"A4-8010", "کاغذ تحریر آ4 (A4) 80 گرمی", "بسته", "120", "1250000", "150000000"},
            {"110231", "ماژیک وایت‌برد مشکی", "عدد", "48", "93400", "4483200"}};
        rows.setRowCount(int(lines.size()) + 1);
        for (int row = 0; row < lines.size(); ++row)
            for (int field = 0; field < fields.size(); ++field)
                rows.SetByField(fields[field], row + 1, lines[row][field]);
        // Only after all cells are filled, since the footer is worked out from them.
        rows.CalCulateFooter();
        // The sum of the three lines: 17553600 + 150000000 + 4483200 = 172036800. Whoever changes
        // a line must change this too, or header and grid disagree in the picture.
        window.form.MasterColumn.SetByName(u"SumFactor", 0, QStringLiteral("172036800"));
        window.form.MasterColumn.SetByName(u"SubjectName", 0,
                                           QStringLiteral("فروشگاه لوازم‌التحریر سپهر"));
        // SetByName has written to the columns; these calls bring the values into the fields of
        // both panels.
        UpdatePanelEditors(window.panels.masterTop);
        UpdatePanelEditors(window.panels.masterBottom);
        activate(window.grid);
        savePicture(&window, QString::fromLatin1(name));
        activate(editorOf(window, "TxtFactorNote").widget());
        window.resize(1000, 560);
        savePicture(&window, QString::fromLatin1(name) + QStringLiteral("-narrow"));
    }
}

// Who types on behind a day that can't be read may be in an amount when the day takes the cursor back.
TEST_F(GeneratedWindowTest, TwoRefusedFieldsDontTakeTheCursorFromEachOther) {
    PanelWindow window(saleInvoice);
    // A cast to a reference throws when the field is of another class, so the signal below is
    // surely there to connect to.
    auto& day = dynamic_cast<TZyMultiEdit&>(*editorOf(window, "TxtFactorDate").widget());
    auto& discount = dynamic_cast<TZyMultiEdit&>(*editorOf(window, "TxtT0").widget());
    int refusals = 0;
    for (TZyMultiEdit* field : {&day, &discount})
        QObject::connect(field, &TZyMultiEdit::refused, field, [&] { ++refusals; });
    // Three digits are no day, so the field refuses them as soon as the cursor leaves.
    type(window, "TxtFactorDate", "123");
    discount.setFocus();
    // sendEvent delivers at once, before the event loop turns. So the amount already holds a
    // letter, and would have its own reason to refuse, when the day calls the cursor back.
    QKeyEvent letter(QEvent::KeyPress, Qt::Key_X, Qt::NoModifier, "x");
    QApplication::sendEvent(&discount, &letter);
    // Up to 50 rounds of about 10 ms, half a second in which two fields pulling at the cursor
    // would show themselves by more refusals.
    for (int round = 0; round < 50; ++round) QApplication::processEvents(QEventLoop::AllEvents, 10);
    // The one refusal is the day's. A second would mean that the amount refused as well when it
    // lost the cursor.
    EXPECT_EQ(refusals, 1);
    EXPECT_TRUE(day.hasFocus());
}

// Nine windows, three definitions in three widths. In each, a visible field must lie wholly within
// its parent and must not overlap another field of the same panel.
TEST_F(GeneratedWindowTest, FieldsStandInsideTheirPanelAndApart) {
    for (const int id : {saleInvoice, purchaseInvoice, voucher})
        for (const int width : {1366, 1000, 800}) {
            PanelWindow window(id, {width, 560});
            activate(window.grid);
            for (const QWidget* panel : {window.panels.masterTop, window.panels.masterBottom}) {
                // Begun anew for each panel, because geometry counts from the parent: fields of
                // two panels may have equal coordinates without touching.
                QRegion taken;
                for (QWidget* control : panel->findChildren<QWidget*>()) {
                    // Labels and inner widgets hold no column and are passed over, and so are
                    // hidden fields, whose geometry means nothing.
                    if (!columnEditor(control) || !control->isVisible()) continue;
                    EXPECT_TRUE(control->parentWidget()->rect().contains(control->geometry()))
                        << id << ' ' << control->objectName().toStdString() << " at " << width;
                    EXPECT_FALSE(taken.intersects(control->geometry()))
                        << id << ' ' << control->objectName().toStdString() << " at " << width;
                    // Added after the check, or the field would be found to overlap itself.
                    taken += control->geometry();
                }
            }
        }
}

// 683 is half of 1366. The fields don't fit then, and a field out of sight must come into view
// when it gets the cursor.
TEST_F(GeneratedWindowTest, InHalfAScreenTheFieldsFollowTheCursor) {
    PanelWindow window(saleInvoice, {683, 560});
    activate(window.grid);
    QWidget& name = *editorOf(window, "TxtSubjectName").widget();
    // A precondition: if the field were visible from the start, the loop below would pass without
    // anything having moved.
    EXPECT_TRUE(name.visibleRegion().isEmpty()) << "there is room for all: the test needs a narrower window";
    // Two fields, so that the view has to move to the first and then to follow the cursor on to
    // the other.
    for (const char* field : {"TxtSubjectName", "TxtFactorNum"}) {
        QWidget& editor = *editorOf(window, field).widget();
        editor.setFocus();
        QApplication::processEvents();
        // The whole field must be seen: a visible part that is smaller than the field's own
        // rectangle fails.
        EXPECT_EQ(editor.visibleRegion().boundingRect(), editor.rect()) << field;
    }
}

// Lam with Alef are one key of Arabic keyboards, and come by the input method. So does all that some desktops type.
TEST_F(GeneratedWindowTest, NoInputMethodWritesWhereKeysCannot) {
    PanelWindow window(saleInvoice);
    QInputMethodEvent letters;
    letters.setCommitString("لا");
    // Sent to the field directly, whether or not it has the cursor or asks for an input method. So
    // the field itself has to turn the letters away.
    QApplication::sendEvent(editorOf(window, "TxtSubjectName").widget(), &letters);
    EXPECT_EQ(editorOf(window, "TxtSubjectName").shownText(), "");
}

// Last row and column of a field's text in its picture.
static QPoint endOfText(QWidget& field) {
    const QImage picture = field.grab().toImage();
    QPoint end;
    // Three pixels at each edge are left out, so that the frame isn't taken for text. Rows are
    // read downwards, so the last dark one stays in y.
    for (int y = 3; y < picture.height() - 3; ++y)
        for (int x = 3; x < picture.width() - 3; ++x)
            if (qGray(picture.pixel(x, y)) < 128) end = {std::max(end.x(), x), y};
    return end;
}

TEST_F(GeneratedWindowTest, MoneyHasItsCentsOnTheScreenAloneAndWhereTypedOnesStand) {
    // The number format is shared by the whole program. The rollback puts the old value back at
    // the end, after the window is destroyed, so that later tests see their usual amounts.
    const QScopedValueRollback cents(numberFormat().roundFactor, 2);
    PanelWindow window(saleInvoice);
    window.form.MasterColumn.SetByName(u"C2", 0, QStringLiteral("12.5"));
    UpdatePanelEditors(window.panels.masterBottom);
    // The cursor goes to the grid, so that the amount is drawn as a field at rest.
    activate(window.grid);
    auto& field = dynamic_cast<QLineEdit&>(*editorOf(window, "TxtC2").widget());
    // Measured while the text is still "12.5", so what is drawn beyond it comes from painting
    // alone.
    const QPoint drawn = endOfText(field);
    EXPECT_EQ(field.text(), "12.5");
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.C2")), "12.5");
    // Now the second decimal is really in the text. The drawing must end at the same place as
    // before, or amounts with and without typed cents would not stand in line.
    field.setText(QStringLiteral("12.50"));
    EXPECT_EQ(endOfText(field).y(), drawn.y());
    EXPECT_NEAR(endOfText(field).x(), drawn.x(), 1);  // Qt rounds there
}

// One long session in the header of a single window. The steps build on each other: values, cursor
// and script answers left by one are the start of the next, so their order matters.
TEST_F(GeneratedWindowTest, KeysFillTheHeader) {
    PanelWindow window(saleInvoice);
    type(window, "TxtC2", QStringLiteral("1250000"));
    EXPECT_EQ(editorOf(window, "TxtC2").shownText(), FormatThousands(QStringLiteral("1250000")));
    // The value follows each key, before the field is left, and holds the separators too. Who
    // calculates with it must strip them first.
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.C2")), FormatThousands(QStringLiteral("1250000")));
    EXPECT_TRUE(window.form.MasterColumn.Modify);

    // Down leaves the field: its script runs once and its answer is what the field shows.
    window.answers[QStringLiteral("C2")] = QStringLiteral("900000");
    typeKey(Qt::Key_Down);
    // The whole filtered list is compared, so a second run of the exit script, or any other event
    // of C2, fails here.
    EXPECT_EQ(window.events.filter(QStringLiteral("C2")), QStringList(QStringLiteral("OnExitColumn C2")));
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.C2")), FormatThousands(QStringLiteral("900000")));
    EXPECT_EQ(QApplication::focusWidget()->objectName(), QStringLiteral("TxtC3"));

    // What is no number stays in its field with the cursor behind it, and the amount is what it was until it is mended.
    type(window, "TxtC2", QStringLiteral("."));
    typeKey(Qt::Key_Down);
    EXPECT_EQ(editorOf(window, "TxtC2").shownText(), QStringLiteral("."));
    EXPECT_EQ(QApplication::focusWidget()->objectName(), QStringLiteral("TxtC2"));
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.C2")), FormatThousands(QStringLiteral("900000")));
    // While the answer stands, leaving the field would write 900000 over whatever is typed.
    window.answers.remove(QStringLiteral("C2"));
    // Takes the "." away. Without it the next digits would stand behind the point.
    typeKey(Qt::Key_Backspace);
    typeText(QStringLiteral("800000"));
    typeKey(Qt::Key_Down);
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.C2")), FormatThousands(QStringLiteral("800000")));
    EXPECT_EQ(QApplication::focusWidget()->objectName(), QStringLiteral("TxtC3"));

    const auto commit = [](const QString& text) {  // as some keyboards deliver letters
        QInputMethodEvent letters;
        letters.setCommitString(text);
        QApplication::sendEvent(QApplication::focusWidget(), &letters);
    };
    const QString before = window.form.GetValue(QStringLiteral("Master.C3"));
    // Persian digits become 7 and 5 but the x stays. Dropping it would turn a mistyped text into
    // the valid amount 75.
    commit(QStringLiteral("۷x۵"));
    EXPECT_EQ(editorOf(window, "TxtC3").shownText(), QStringLiteral("7x5"));  // never cleaned to another number
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.C3")), before);
    // From "7x5" to "7x" to "7"; the digit committed next makes it 75, a number again, and the
    // value follows.
    typeKey(Qt::Key_Backspace);
    typeKey(Qt::Key_Backspace);
    commit(QStringLiteral("۵"));
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.C3")), QStringLiteral("75"));

    // The letters of an Arabic keyboard become Persian, and a new text replaces the old one.
    type(window, "TxtFactorNote", QStringLiteral("كالا"));
    EXPECT_EQ(editorOf(window, "TxtFactorNote").shownText(), QStringLiteral("کالا"));

    // Kept for a second look further down: the cursor is behind the text after typing, and at the
    // beginning once the field is left.
    const auto* note = dynamic_cast<QLineEdit*>(editorOf(window, "TxtFactorNote").widget());
    EXPECT_EQ(note->cursorPosition(), note->text().size());

    // Codes are found whatever keyboard or program they come from.
    type(window, "TxtSubjectCode", QStringLiteral("۱۰۳٠٠۲"));
    EXPECT_EQ(note->cursorPosition(), 0);  // a long text shows its beginning
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.SubjectCode")), QStringLiteral("103002"));
    // Cells copied from other programs often bring a line break along. It must not become part of
    // the code.
    QGuiApplication::clipboard()->setText(QStringLiteral("۱۰۳۰۰۱\r\n"));
    typeKey(Qt::Key_A, Qt::ControlModifier);
    typeKey(Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.SubjectCode")), QStringLiteral("103001"));
    QGuiApplication::clipboard()->setText(QStringLiteral("1405/02/17"));
    activate(editorOf(window, "TxtFactorDate").widget());
    typeKey(Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.FactorDate")), QStringLiteral("1405/02/17"));

    // So does the menu of the right button.
    QGuiApplication::clipboard()->setText(QStringLiteral("1405/03/18"));
    takeFromMenu(QStringLiteral("Paste"));
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.FactorDate")), QStringLiteral("1405/03/18"));

    // What is dragged from another program doesn't land in the middle of the day.
    QMimeData dragged;
    dragged.setText(QStringLiteral("25"));
    const QWidget* date = QApplication::focusWidget();
    // The events go to the native window, which hands them on to the widget under the point. So
    // the point is counted from the window, not from the field.
    const QPoint place = date->mapTo(&window, date->rect().center());
    QDragEnterEvent comes(place, Qt::CopyAction, &dragged, Qt::LeftButton, {});
    QDropEvent falls(place, Qt::CopyAction, &dragged, Qt::LeftButton, {});
    // The order matters: Qt drops on the widget that was entered before.
    for (QEvent* event : {static_cast<QEvent*>(&comes), static_cast<QEvent*>(&falls)})
        QApplication::sendEvent(window.windowHandle(), event);
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.FactorDate")), QStringLiteral("1405/03/18"));
}

TEST_F(GeneratedWindowTest, UndoGoesBackToTheTextWithWhichTheCursorCame) {
    PanelWindow window(saleInvoice);
    for (const bool byKey : {true, false}) {
        type(window, "TxtSubjectCode", QStringLiteral("103002"));
        // Leaving and coming back makes 103002 the text with which the cursor came; what was typed
        // before that is no longer to be undone.
        activate(editorOf(window, "TxtFactorNote").widget());
        activate(editorOf(window, "TxtSubjectCode").widget());
        typeText(QStringLiteral("9"));
        // Twice on purpose: the first takes back the 9, and the second must not go beyond 103002
        // to an older text.
        for (int times = 0; times < 2; ++times)
            byKey ? typeKey(Qt::Key_Z, Qt::ControlModifier) : takeFromMenu(QStringLiteral("Undo"));
        EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.SubjectCode")), QStringLiteral("103002")) << byKey;
    }
}

TEST_F(GeneratedWindowTest, KeysFillARowOfTheGrid) {
    PanelWindow window(saleInvoice);
    GridTable& rows = window.grid->table();
    // Added to the options already set. With it Enter leads on to the next cell that can be typed
    // in, which the check of FCount below relies on.
    rows.AdvOptions |= EnterNext;
    rows.placeCursor(1, 1);
    rows.FirstShow = true;
    activate(window.grid);
    // The script's answer wins over what was typed: 11 goes in, and the cell holds 110205.
    window.answers[QStringLiteral("MaterialCode")] = QStringLiteral("110205");
    typeText(QStringLiteral("11"));
    typeKey(Qt::Key_Return);
    EXPECT_TRUE(window.events.contains(QStringLiteral("OnExitColumn MaterialCode")));
    EXPECT_EQ(rows.GetByField(u"MaterialCode", 1), QStringLiteral("110205"));
    EXPECT_EQ(rows.ColumnByCol(rows.currentCol())->FieldName, QStringLiteral("FCount"));  // past what can't be typed
    typeText(QStringLiteral("36"));
    typeKey(Qt::Key_Return);
    EXPECT_EQ(rows.GetByField(u"FCount", 1), QStringLiteral("36"));
}

TEST_F(GeneratedWindowTest, DatesAreTypedOverAndEnteredOnce) {
    session().DateCursorState = 1;  // typing starts in the month
    PanelWindow window(saleInvoice);
    QWidget* date = editorOf(window, "TxtFactorDate").widget();
    EXPECT_EQ(editorOf(window, "TxtFactorDate").shownText(), QStringLiteral("1405/01/31"));
    // With the cursor in the month the digits overwrite 01 and 31 and step over the slash, so 0725
    // makes 1405/07/25 and the year stays.
    type(window, "TxtFactorDate", QStringLiteral("0725"));
    EXPECT_EQ(editorOf(window, "TxtFactorDate").shownText(), QStringLiteral("1405/07/25"));

    // A changed date takes the keyboard back and sends Enter, so that the window's Enter key does its work. Then the
    // cursor is where the user's key had led.
    int entered = 0;
    // Counts the Enter keys that reach the date. It returns false, so each event still goes on to
    // the field and nothing changes by watching.
    class Watcher : public QObject {
    public:
        explicit Watcher(int& count) : m_count(count) {}
        bool eventFilter(QObject*, QEvent* event) override {
            if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Return) ++m_count;
            return false;
        }
        int& m_count;
    } watcher(entered);
    date->installEventFilter(&watcher);
    typeKey(Qt::Key_Tab);
    // Lets work that was put off until after the key finish before it is counted.
    QApplication::processEvents();
    EXPECT_EQ(entered, 1);
    EXPECT_NE(QApplication::focusWidget(), date);
    // Left again without a change, the date sends no further Enter, so the count stays at 1.
    activate(date);
    typeKey(Qt::Key_Tab);
    QApplication::processEvents();
    EXPECT_EQ(entered, 1);

    ModalAnswers answers;
    // Prepared before F2 is pressed, because the calendar is modal and holds typeKey until it is
    // closed. Enter takes the day on which it opened, so the date stays the same.
    answers.then("the calendar", [](QWidget&) { typeKey(Qt::Key_Return); });
    activate(date);
    const QString day = editorOf(window, "TxtFactorDate").shownText();
    typeKey(Qt::Key_F2);
    EXPECT_EQ(editorOf(window, "TxtFactorDate").shownText(), day);
}

TEST_F(GeneratedWindowTest, PickerAnswersAndScriptsMayRebuildTheWindow) {
    PanelWindow window(saleInvoice);
    window.answers[QStringLiteral("SubjectCode")] = QStringLiteral("103002");
    activate(editorOf(window, "TxtSubjectCode").widget());
    typeKey(Qt::Key_F2);
    EXPECT_TRUE(window.events.contains(QStringLiteral("OnButtonColumn SubjectCode")));
    EXPECT_EQ(window.form.GetValue(QStringLiteral("Master.SubjectCode")), QStringLiteral("103002"));

    // The window is rebuilt while the field is still being left. The answer comes after that and
    // belongs to a field of the old build, so it must not be written into the new one.
    TEventEdit rebuild = [&](TZyColumn&, int, int) {
        window.build();
        return QStringLiteral("late");
    };
    window.form.MasterColumn.ColumnByName(u"SubjectCode")->OnExitColumn = rebuild;
    typeKey(Qt::Key_Down);
    QApplication::processEvents();
    // Looked up again, because a pointer from before the rebuild may not be valid.
    EXPECT_NE(editorOf(window, "TxtSubjectCode").shownText(), QStringLiteral("late"));
}

TEST_F(GeneratedWindowTest, PanelsExchangeValuesWithRows) {
    PanelWindow window(saleInvoice);
    GridTable& rows = window.grid->table();
    // Panel and row exchange values by field name. The note is given the name of a grid field,
    // FC3; the control itself is still called TxtFactorNote.
    for (int index = 0; index < window.form.MasterColumn.columnCount(); ++index)
        if (window.form.MasterColumn.column(index).FieldName == QLatin1String("FactorNote"))
            window.form.MasterColumn.column(index).FieldName = QStringLiteral("FC3");
    rows.setRowCount(3);
    rows.SetByField(u"FC3", 1, QStringLiteral("اول"));
    LoadPanelFromGrid(window.panels.masterTop, rows);
    EXPECT_EQ(editorOf(window, "TxtFactorNote").shownText(), QStringLiteral("اول"));
    auto* code = qobject_cast<QLineEdit*>(editorOf(window, "TxtSubjectCode").widget());
    for (int time = 0; time < 2; ++time) {  // also when it has the cursor already
        // setText drops the selection, so the text found selected below was selected by
        // FocusMarkedEditor in this round.
        code->setText(QStringLiteral("103001"));
        EXPECT_TRUE(FocusMarkedEditor(window.panels.masterTop, QStringLiteral("0")));
        EXPECT_EQ(code->selectedText(), QStringLiteral("103001"));
    }
    // No field of the lower panel carries this mark, and the answer says so instead of moving the
    // cursor.
    EXPECT_FALSE(FocusMarkedEditor(window.panels.masterBottom, QStringLiteral("0")));
    // Names are found in any case and with spaces around them; an unknown name gives null.
    EXPECT_EQ(FindControlByName(&window, QStringLiteral(" txtfactornote ")),
              editorOf(window, "TxtFactorNote").widget());
    EXPECT_EQ(FindControlByName(&window, QStringLiteral("TxtNothing")), nullptr);
}

TEST_F(GeneratedWindowTest, EnglishWindowsReadFromTheLeft) {
    // Language and direction are set before the window is built, since captions and places are
    // decided then.
    session().CurrentLanguageId = 2;
    session().BiDiModeText = QStringLiteral("LeftToRight");
    PanelWindow window(saleInvoice, {1000, 520});
    useTheme(true);
    const QWidget* date = FindControlByName(&window, QStringLiteral("TxtFactorDate"));
    const QWidget* label = FindControlByName(&window, QStringLiteral("LblFactorDate"));
    EXPECT_LT(label->geometry().right(), date->geometry().left());
    activate(editorOf(window, "TxtSubjectCode").widget());
    savePicture(&window, QStringLiteral("sale-invoice-english-dark"));
    // The theme belongs to the whole application, so it is set back for the tests that follow.
    useTheme(false);
}

TEST_F(GeneratedWindowTest, ShowsWhatIsWrittenByName) {
    PanelWindow window(saleInvoice);
    TZyColumn& price = window.form.MasterColumn.AddItem("Price", "Price", "", EtCurency);
    price.DisplayName = "Price";
    price.Default = "7";
    // Declared after the window, so it is destroyed first and takes itself off its parent, which
    // then doesn't delete it a second time.
    TZyMultiEdit header(price, &window);
    // Cleared so that the check below can tell: neither writing by name nor storing an unchanged
    // text counts as a change by the user.
    window.form.MasterColumn.Modify = false;
    window.form.SetValue("Master.Price", "12500");
    EXPECT_EQ(header.text(), FormatThousands(QString("12500")));
    header.storeValue();
    EXPECT_EQ(StripSeparators(window.form.GetValue(u"Master.Price")), "12500");
    // Empty stays empty. The column's default of 7 must not come back in the field or in the
    // value.
    window.form.SetValue("Master.Price", "");
    EXPECT_EQ(header.text() + window.form.GetValue(u"Master.Price"), "");
    EXPECT_FALSE(window.form.MasterColumn.Modify);

    TZyColumn& onTop = *window.form.Grid->ColumnByField(u"FC3");
    onTop.setRowTops(1);
    TZyMultiEdit top(onTop, &window);
    // "Top." reaches a grid column that stands above the grid, as "Master." reaches the header.
    window.form.SetValue("Top.FC3", "tea");
    EXPECT_EQ(top.text(), "tea");
    // No panel is allowed, and nothing happens.
    LoadPanelFromGrid(nullptr, *window.form.Grid);
}

TEST_F(GeneratedWindowTest, BehindAQuestionAnotherDocumentsPartyIsTypedOver) {
    PanelWindow window(saleInvoice);
    QWidget question;
    for (const bool isAsked : {false, true}) {
        auto* party = qobject_cast<QLineEdit*>(editorOf(window, "TxtSubjectCode").widget());
        activate(party);
        party->selectAll();
        // The cursor goes to another window. The party no longer has the focus, but is where it
        // returns when the question closes, so a new value must be selected there as well.
        if (isAsked) activate(&question);
        EXPECT_EQ(party->hasFocus(), !isAsked);
        const QString next = isAsked ? QStringLiteral("103003") : QStringLiteral("103002");
        window.form.MasterColumn.SetByName(u"SubjectCode", 0, next);
        UpdatePanelEditors(window.panels.masterTop);
        EXPECT_EQ(party->selectedText(), next);
    }
}

TEST_F(GeneratedWindowTest, TheFirstClickTakesTheWholeTextUnlessAPartIsMarked) {
    PanelWindow window(saleInvoice);
    auto* note = qobject_cast<QLineEdit*>(editorOf(window, "TxtFactorNote").widget());
    // Far wider than the field, so that a press in the middle lands on text and a drag of 60
    // pixels marks a part of it.
    note->setText(QString(200, u'm'));
    for (const bool isThere : {false, true}) {  // the cursor, by keyboard
        // A hand that trembles by one pixel still clicks, and the whole text is taken; after 60
        // pixels the marked part stays.
        for (const int travel : {0, 1, 60}) {
            activate(isThere ? note : editorOf(window, "TxtFactorNum").widget());
            const QPoint middle = note->rect().center();
            drag(note, middle, middle + QPoint(travel, 0));
            EXPECT_TRUE(note->hasSelectedText());
            EXPECT_EQ(note->selectedText() == note->text(), travel < 10) << travel;
            // The second click only places the cursor, so the selection goes.
            click(note, middle);
            EXPECT_FALSE(note->hasSelectedText());
            // The cursor leaves, so that the next round begins with a first click again.
            editorOf(window, "TxtFactorNum").widget()->setFocus();
        }
    }
}

TEST_F(GeneratedWindowTest, LimitsTypingButCutsNoStoredValue) {
    TZyColumnList header;
    for (const auto& [type, value] : {std::pair(EtCurency, QString("12500000000")), {EtText, QString(150, 'x')}}) {
        TZyColumn& column = header.addColumn();
        column.ColumnType = type;
        // Both values are too long for it: the amount has 11 digits but 14 characters with its
        // separators, the text has 150. Showing them must not shorten what is stored.
        column.MaxLength = 12;
        TZyMultiEdit editor(column, nullptr);
        column.setValue(value);
        editor.refresh();
        EXPECT_EQ(StripSeparators(column.Value()), value);
        column.setValue({});
        // One event with 15 characters, so the limit can't be kept by counting keys. The first 12
        // digits stay, and separators take no room from them.
        QKeyEvent typed(QEvent::KeyPress, Qt::Key_1, Qt::NoModifier, "123456789012345");
        QApplication::sendEvent(&editor, &typed);
        EXPECT_EQ(StripSeparators(column.Value()), "123456789012");
    }
}
