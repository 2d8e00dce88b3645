// Any document's window, found in the definitions, and what is typed there into a cell or field that nobody named.
#pragma once

#include <QString>

#include <optional>

class Bookkeeper;
class DocumentWindow;
class GridTable;
class TFormInfo;
class TZyColumn;

inline constexpr int wantedRows = 3;  // of each paper

void hasAllKindsOfBusiness(Bookkeeper& she);  // with goods, parties and stock for them
void opensForm(Bookkeeper& she, const QString& form, const QString& option1 = {}, const QString& option2 = {});

void leavesAll(Bookkeeper& she);  // down to the main window, whatever is lost

struct ReadMessage {
    QString words;
    bool isQuestion;
};
std::optional<ReadMessage> messageOnTop();

DocumentWindow* documentOnTop();  // null: another window is
const TZyColumn* columnWithCursor(TFormInfo& form);
QString textFor(const TZyColumn& field, const GridTable& rows);  // where the cursor is; "": it is only passed
