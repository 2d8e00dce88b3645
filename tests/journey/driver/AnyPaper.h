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

inline constexpr int wantedRows = 3;  // of each paper

void hasAllKindsOfBusiness(Bookkeeper& she);  // with goods, parties and stock for them
void opensForm(Bookkeeper& she, const QString& form, const QString& option1 = {}, const QString& option2 = {});
QStringList documentForms(Bookkeeper& she);

void leavesAll(Bookkeeper& she);  // down to the main window, whatever is lost

struct ReadMessage {
    QString words;
    bool isQuestion;
};
std::optional<ReadMessage> messageOnTop();

DocumentWindow* documentOnTop();  // null: another window is
const TZyColumn* columnWithCursor(TFormInfo& form);
QString textFor(const TZyColumn& field, const GridTable& rows);  // where the cursor is; "": it is only passed

bool isComplete(const TFormInfo& form, const TZyColumn& field);  // the paper, once the cursor is there

// A new one in the window on top, up to its save. Answers what was typed, each text with Enter.
QStringList writesPaper(Bookkeeper& she);
void writesAgain(Bookkeeper& she, const QStringList& texts);

QStringList answers(Bookkeeper& she);                             // all questions with yes; what she was told
void leavesTo(Bookkeeper& she, const QWidget* window = nullptr);  // null: the main window
