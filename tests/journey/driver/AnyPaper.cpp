/*
 * Fills in document forms without knowing them beforehand: it asks the open form which column has
 * the cursor, derives a text from that column's properties and presses Enter, until the form
 * counts as complete. The texts typed are returned, so the same paper can be written again.
 * Windows are inspected only inside she.looks, and keys are pressed between those looks, with
 * messages and list previews cleared after each entry. The codes it types rely on the rows that
 * hasAllKindsOfBusiness puts into the books.
 */
#include "AnyPaper.h"

#include "Bookkeeper.h"
#include "Screen.h"
#include "dialogs/MessageWindow.h"
#include "forms/document/DocumentWindow.h"
#include "session/Services.h"
#include "shell/window/MainWindow.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpression>

// Has to run before papers are written, since textFor types codes such as 100001 and looks up
// branches 10, 103 and 90 that are filled here.
void hasAllKindsOfBusiness(Bookkeeper& she) {
    she.isInMainWindow();
    // The order counts: the FactorRow insert selects from Material, so the goods must be there
    // before they get their 1000 in stock. In the first statement And binds tighter than Or, so
    // the list of exceptions limits only the entries under 1700.
    for (
        const char* statement :
        {"Update Dictionary Set DicValue='yes' Where DicName='MultiAnbar' Or DicParent=1700 And DicName Not In "
         "('CommPort','ShowCallers','UseTerminal','UseDisplay')",
         "Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','depot')",
         "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','lamp','pcs',100,200,'10'),"
         "('100002','clock','pcs',50,90,'10'),('100003','phone','pcs',900,1000,'10'),('100009','set','pcs',10,20,'10')",
         "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103050','Reza','103'),('301050','Mehr','301')",
         "Insert Into SubjectFree (SubjectFreeCode,SubjectFreeName,SubjectFreeType,ParentCode) Values "
         "('90','members',0,'0'),('90001','Ali',1,'90')",
         "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign,Fi,Price,FactorDate) "
         "Select 1405,1,114,'101',MaterialCode,1000,1000,10,10000,'1405/01/01' From Material Where ParentCode='10'",
         "Alter Table FactorRow Add RentDays float", "Alter Table FactorRowDel Add RentDays float"})
        she.books(statement);
}

namespace {

// Finds the highest code in a branch that is not itself a parent: of the seeded goods under 10
// that is 100009. IsNull is needed because a single null in the list would make Not In match
// nothing. Without a match the result is an empty string.
QString lastCode(const QString& table, const QString& branch) {
    return inBooks(QString("Select Top 1 %1Code From %1 Where %1Code Like '%2%' And %1Code Not In "
                           "(Select IsNull(ParentCode,'') From %1) Order By 1 Desc")
                       .arg(table, branch))
        .value(0);
}

// The number of a cheque that this box may fetch: its script names the view.
QString nextCheque(const TZyColumn& box, const GridTable& rows) {
    // Captures the word between "ChequeNo;" and the next dash, which becomes the name in the From
    // clause.
    static const QRegularExpression view("ChequeNo;(\\w+)-");
    QStringList numbers = inBooks("Select Distinct FC16 From " + view.match(box.OnExit.Param1).captured(1) +
                                  " Where FC16<>'' Order By 1");
    // A cheque already in the grid is not offered twice. Once all are used, the result is empty.
    for (const int row : rows.dataRows()) numbers.removeAll(rows.GetByField(u"FC16", row));
    return numbers.value(0);
}

// An empty text still presses Enter, which leaves the field as it is. Messages are answered before
// returning, so that the next entry does not land in one.
void types(Bookkeeper& she, const QString& text) {
    she.isIn({});
    if (!text.isEmpty()) she.types(text);
    she.presses("Enter");
    answers(she);
}

}  // namespace

// Cheques that are received or issued go on in the other papers.
bool isComplete(const TFormInfo& form, const TZyColumn& field) {
    const GridTable& rows = *form.Grid;
    // True for a form with no ChequeNo in its master part and no MaterialCode in its rows.
    const bool bringsCheques = !form.MasterColumn.LocateField(u"ChequeNo") && !rows.LocateField(u"MaterialCode");
    if (field.FieldName == u"ChequeNo") return !rows.GetByField(u"FC16", wantedRows).isEmpty();
    // Such a form with FC16 in its rows goes on five times as long. With wantedRows at 2, the
    // cursor would have to pass row 10 and not row 2. A master field does not complete the form
    // here, whatever the row.
    const int wanted = rows.LocateField(u"FC16") && bringsCheques ? 5 * wantedRows : wantedRows;
    return field.Grid() == &rows && rows.currentRow() > wanted;
}

// The order of the checks is the rule: the first that fits decides. An empty result means that
// Enter alone is pressed.
QString textFor(const TZyColumn& field, const GridTable& rows) {
    // Static, so the numbers go on from paper to paper and do not repeat within a run; the first
    // is 1001.
    static int number = 1000;
    const QString &name = field.FieldName, picker = field.OnButton.Param1.section(u'-', 0, 0);
    const bool isInRows = field.Grid() == &rows;
    // Comes before the check for filled fields, so a cheque is fetched even if the box still holds
    // a value.
    if (name == u"ChequeNo") return nextCheque(field, rows);
    static const QRegularExpression isEmpty("^(0|.*/00)?$");  // an empty date may have its year and month already
    // A value such as 12 is kept, while 0, nothing or 1405/05/00 counts as still to be filled.
    if (field.ReadOnly || !isEmpty.match(field.Value().trimmed()).hasMatch()) return {};
    // Each row gets other goods: row 1 types 100001 and row 3 types 100003.
    if (isInRows && name == u"MaterialCode") return QStringLiteral("10000%1").arg(rows.currentRow());
    // Pay for a day is a small part of what is entered.
    if (isInRows && name == u"Fi")
        return rows.LocateField(u"MaterialCode") ? QStringLiteral("12.5") : QStringLiteral("36500");
    if (name == u"FCount" || name == u"Eini") return QStringLiteral("4");
    // Fields that may stay empty are skipped from here on, except the goods picker. Those handled
    // above, such as FCount, are filled even so.
    if (field.IsNull && picker != u"kala") return {};
    if (picker == u"kala") return lastCode("Material", "10");
    // Param2 names the branch if it is a number other than 0, as 301 would; otherwise 103 is used.
    if (picker == u"subject") return lastCode("Subject", field.OnButton.Param2.toInt() ? field.OnButton.Param2 : "103");
    if (picker == u"anbarcolselect") return lastCode("AnbarCol", "10");  // 999 is there once goods were consigned
    if (name == u"SubjectFreeCode") return lastCode("SubjectFree", "90");
    if (field.isDate() || name == u"FC14") return QStringLiteral("1405/05/20");
    if (name == u"Price" || name == u"C1") return isInRows ? QStringLiteral("1000") : QStringLiteral("3000");
    return QString::number(field.isNumber() ? wantedRows : ++number);
}

// The call is queued, so the look can end before ShowObject runs, even if that keeps its own event
// loop going. The texts are captured by copy because the call may outlive these references.
void opensForm(Bookkeeper& she, const QString& form, const QString& option1, const QString& option2) {
    she.looks(
        [=] { QMetaObject::invokeMethod(qApp, [=] { ShowObject(form, option1, option2); }, Qt::QueuedConnection); });
    she.isIn({});
}

QStringList documentForms(Bookkeeper& she) {
    return she.books("Select Name From VOK.dbo.Objects Where Model=1 And Type In (11,19) Order By ObjectID");
}

// Answers a message with Y and leaves other windows with Esc until the main window is on top, in
// at most twelve rounds.
void leavesAll(Bookkeeper& she) {
    for (int tries = 0; tries < 12; ++tries) {
        bool isOut = false, isAsked = false;
        she.looks([&] {
            isOut = dynamic_cast<MainWindow*>(&topWindow());
            isAsked = messageOnTop().has_value();
        });
        if (isOut) return;
        she.isIn({}).presses(isAsked ? "Y" : "Esc");
    }
}

// Empty unless a message is on top. Hidden buttons are not counted, so a message showing one
// button gives false and one showing two gives true.
std::optional<ReadMessage> messageOnTop() {
    const auto* message = dynamic_cast<MessageWindow*>(&topWindow());
    if (!message) return {};
    const QList<QPushButton*> buttons = message->findChildren<QPushButton*>();
    return ReadMessage{wordsIn(*message), std::ranges::count_if(buttons, &QWidget::isVisible) > 1};
}

DocumentWindow* documentOnTop() {
    return dynamic_cast<DocumentWindow*>(&topWindow());
}

// The prefix "Master." is seven characters long, so "Master.C2" looks up C2 in the master part. A
// name without it is looked up in the grid.
const TZyColumn* columnWithCursor(TFormInfo& form) {
    const QString place = fieldWithCursor();
    return place.startsWith(u"Master.") ? form.MasterColumn.ColumnByField(place.mid(7))
                                        : form.Grid->ColumnByField(place);
}

// Writes until isComplete agrees, or until no document or no known column has the cursor. The
// limit of 400 entries ends a paper whose cursor never gets that far.
QStringList writesPaper(Bookkeeper& she) {
    constexpr int mostSteps = 400;
    QStringList typed;
    while (typed.size() < mostSteps) {
        bool isDone = false;
        QString text;
        // Window and column are used only within this look; just the flag and the text leave it,
        // since the typing that follows may close the window.
        she.looks([&] {
            DocumentWindow* window = documentOnTop();
            const TZyColumn* field = window ? columnWithCursor(window->FormInfo) : nullptr;
            isDone = !field || isComplete(window->FormInfo, *field);
            if (!isDone) text = textFor(*field, *window->FormInfo.Grid);
        });
        if (isDone) break;
        types(she, text);
        // Empty texts are kept too, as each stands for one Enter. Without them writesAgain would
        // type into the wrong fields.
        typed << text;
    }
    return typed;
}

// Types blindly, so the form must take the cursor through the same fields as when the texts were
// collected.
void writesAgain(Bookkeeper& she, const QStringList& texts) {
    for (const QString& text : texts) types(she, text);
}

TakenList takesList(Bookkeeper& she, const QString& way) {
    TakenList taken;
    QPointer<QWidget> opener;  // a file's chooser is gone by the time
    she.looks([&] {
        opener = topWindow().parentWidget();
        taken.isShown = topWindow().objectName() == u"ListPreview";
        QList<QRadioButton*> ways = topWindow().findChildren<QRadioButton*>();
        // Empties the list when no list preview is on top, so no button of another window is
        // clicked.
        ways.removeIf([&](const QRadioButton* offered) { return !taken.isShown || !offered->isVisible(); });
        const auto wanted = std::ranges::find(ways, way, &QRadioButton::text);
        if (ways.isEmpty()) return;
        // Falls back to the first visible way if the wanted one is not offered; taken.way tells
        // which was really chosen.
        QRadioButton* chosen = wanted == ways.end() ? ways.front() : *wanted;
        chosen->click();
        taken.way = chosen->text();
    });
    if (!taken.isShown) return taken;
    she.isIn({}).presses("Enter");
    she.looks([&] {  // without a screen nobody else does
        if (opener) opener->window()->activateWindow();
    });
    return taken;
}

// Clears list previews and messages until neither is on top, and returns the words of the
// messages. Both kinds count towards the twelve rounds.
QStringList answers(Bookkeeper& she) {
    QStringList said;
    for (int tries = 0; tries < 12; ++tries) {
        if (takesList(she).isShown) continue;
        bool isAsked = false;
        she.looks([&] {
            isAsked = dynamic_cast<MessageWindow*>(&topWindow());
            if (isAsked) said << wordsIn(topWindow());
        });
        if (!isAsked) break;
        // Changes keys from round to round, so a message that stays after Y gets Enter next.
        she.isIn({}).presses(tries % 2 == 0 ? "Y" : "Enter");
    }
    // A message that needed both keys was read twice.
    said.removeDuplicates();
    return said;
}

// Goes back with Esc to the given window, or to the main window if it is null. The pointer is only
// compared, never followed. Unlike leavesAll, it has answers deal with what each Esc brings up,
// list previews included.
void leavesTo(Bookkeeper& she, const QWidget* window) {
    for (int tries = 0; tries < 12; ++tries) {
        bool isThere = false;
        she.looks(
            [&] { isThere = window ? &topWindow() == window : dynamic_cast<MainWindow*>(&topWindow()) != nullptr; });
        if (isThere) break;
        she.isIn({}).presses("Esc");
        answers(she);
    }
}
