// Any document's window, found in the definitions, and what is typed there into a cell or field that nobody named.
#pragma once

#include <QStringList>

#include <optional>

class Bookkeeper;
class DocumentWindow;
class GridTable;
class QWidget;
class TFormInfo;
class TZyColumn;

inline constexpr int wantedRows = 3;  // rows that each paper gets

void hasAllKindsOfBusiness(Bookkeeper& she);  // with goods, parties and stock for them
void opensForm(Bookkeeper& she, const QString& form, const QString& option1 = {}, const QString& option2 = {});
QStringList documentForms(Bookkeeper& she);

void leavesAll(Bookkeeper& she);  // down to the main window, whatever is lost

struct ReadMessage {
    QString words;
    bool isQuestion;
};
std::optional<ReadMessage> messageOnTop();

DocumentWindow* documentOnTop();  // null: the window on top is no document
const TZyColumn* columnWithCursor(TFormInfo& form);
// Text to type into the field with the cursor; "": Enter passes the field.
QString textFor(const TZyColumn& field, const GridTable& rows);

// true: the paper is complete once the cursor is in `field`
bool isComplete(const TFormInfo& form, const TZyColumn& field);

// Writes and saves a new paper in the window on top. Answers the typed texts, each entered by Enter.
QStringList writesPaper(Bookkeeper& she);
void writesAgain(Bookkeeper& she, const QStringList& texts);

// Takes the pasted list that is on show as it is proposed. `way`: what happens to rows that are there already, else the
// first one offered. Answers whether a list was shown, and the way that was taken.
struct TakenList {
    bool isShown = false;
    QString way = {};
};
TakenList takesList(Bookkeeper& she, const QString& way = {});

QStringList answers(Bookkeeper& she);                             // all questions with yes; what she was told
void leavesTo(Bookkeeper& she, const QWidget* window = nullptr);  // null: the main window
