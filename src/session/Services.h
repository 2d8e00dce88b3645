// Everything that lower folders ask of the windows and services above them, in one struct. The program installs the
// real ones; one that nobody has installed throws. Tests start from silent ones (tests/support/FakeServices.h).
#pragma once

#include "session/Opening.h"
#include "session/Prompts.h"
#include "session/Texts.h"
#include "session/Windows.h"

#include <QString>
#include <QStringList>

#include <functional>

class GridTable;
class TFormInfo;
class TZyColumn;
class TZyColumnList;
class VoucherPicker;
struct MenuEvent;
enum TFormMode : int;

enum class BoxIcon { Warning, Error, Information, Question };
enum class BoxButtons { One = 1, OneOrOpen = 2, YesNo = 3, YesNoCancel = 11 };
enum BoxAnswer { AnswerCancel = 2, AnswerYes = 6, AnswerNo = 7 };

class MessageBoxes {
public:
    virtual ~MessageBoxes() = default;
    // defaultButton: 1 No, 3 Cancel, else Yes. An empty title takes the stock title of the icon.
    virtual int show(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons,
                     int defaultButton) = 0;
};

class WaitBoxes {
public:
    virtual ~WaitBoxes() = default;
    virtual void open(int maximum) = 0;
    virtual void step(int value, const QString& caption) = 0;  // closes itself when value equals the maximum
    virtual void close() = 0;
    // The second gauge, for the rows within a step. It neither opens nor closes the box.
    virtual void startRows(int /*count*/) {}
    virtual void stepRows(int /*row*/) {}
};

class Alerts {
public:
    virtual ~Alerts() = default;
    virtual void show(const QString& text, const QString& header, bool error) = 0;  // returns at once
};

class Definitions {
public:
    virtual ~Definitions() = default;
    virtual QString open(const QString& name, const QString& option1, const QString& option2,
                         const Opening& opening) = 0;
    virtual QString open(int objectId, const QString& option1, const QString& option2, const Opening& opening) = 0;
    // The main window's own commands, then the function library.
    virtual QString run(const QString& action, const QString& p1, const QString& p2, const QString& p3) = 0;
};

class BackupQuestions {
public:
    virtual ~BackupQuestions() = default;
    virtual QString chooseFile(const QString& title, const QString& folder) = 0;  // "" when nothing was chosen
    virtual QString newPassword() = 0;                                            // "" for none
    virtual QString password(const QString& file) = 0;                            // "" gives up
};

enum class CellDetail { OneValue, TenPictures, TenFiles };

struct Services {
    // Never null or empty. A new one also gets its line in standIns() of Services.cpp.
    MessageBoxes* messages = nullptr;
    WaitBoxes* waiting = nullptr;
    Alerts* alerts = nullptr;
    Definitions* definitions = nullptr;
    Prompts* prompts = nullptr;
    BackupQuestions* backupQuestions = nullptr;
    Vouchers* vouchers = &noVouchers();
    Documents* documents = &noDocuments();
    // The pictures, long text or media of one cell; answers the cell's new text.
    std::function<QString(CellDetail kind, TZyColumn& column, int col, int row)> editCell;
    // Shows the columns as one editable record. True: confirmed, the values are in the columns.
    std::function<bool(const QString& caption, TZyColumnList& record, TFormMode mode)> editRecord;
    std::function<QString(TFormInfo& form, GridTable& grid)> chooseColumns;  // field names as one text
    std::function<void(const MenuEvent& event)> menuOpened;      // a definition, from the menus of the main window
    std::function<void(const QString& statement)> sendToMirror;  // the remote copy of the books

    // Questions that their folder asks in a window of its own. Empty, unless a test answers in the user's place.
    std::function<int(VoucherPicker& picker)> voucherDialog;  // the modal result 1, 2, 3 or 5
    std::function<void(const QString& title, const QStringList& lines)> findingsViewer;
};
Services& services();
Services missingServices();  // services() begins with these: each call throws the name of the service that is missing
Services silentServices();   // for tests and measurements: each call does nothing and gives the careful answer

// The everyday calls.
int ShowDialogBox(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons, int defaultButton = 0);
void ShowInfoBox(const QString& text);
// A message that names a file and offers to open it: its folder is one that desktops hide.
void tellOfFile(const QString& text, const QString& file);
// Questions with Yes and No. Whoever types from paper answers with Enter, unread. So the button in front is the answer
// that nearly everybody needs, unless a wrong Yes loses something for good. The program asks nothing that it knows.
bool confirm(const QString& question, const QString& title = {}, BoxIcon icon = BoxIcon::Question);       // No in front
bool confirmUsual(const QString& question, const QString& title = {}, BoxIcon icon = BoxIcon::Question);  // Yes
int ShowConfirmBox(int kind);  // 1 delete question, 3 notice, else save question
void ShowWaitBox(int maximum);
void StepWaitBox(int value);
void SetWaitDProgressText(int value, const QString& caption);
void CloseWaitBox();
void ShowAlert(const QString& text, const QString& header = {});
void ShowAlertErr(const QString& text, const QString& header = {});
bool documentWindowShows();  // a document or voucher window
QString ShowObject(const QString& name, const QString& option1 = {}, const QString& option2 = {},
                   const Opening& opening = {});
QString ShowObject(int objectId, const QString& option1 = {}, const QString& option2 = {}, const Opening& opening = {});

// Closes the wait box on every way out of a scope.
class WaitBoxGuard {
public:
    explicit WaitBoxGuard(int maximum) { ShowWaitBox(maximum); }
    ~WaitBoxGuard() { CloseWaitBox(); }
    WaitBoxGuard(const WaitBoxGuard&) = delete;
    WaitBoxGuard& operator=(const WaitBoxGuard&) = delete;
};
