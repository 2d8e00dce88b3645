// The frame of each window with a stored definition: opening, the strips around the data, menus, keys, column events,
// closing. Each kind of window adds its own part by the hooks below. An object serves a single opening.
//
//     title strip · tool strip · masterTop · gridTop · [ grid and what the kind puts beside it ] · gridBottom ·
//     masterBottom · key strip · status strip
#pragma once

#include "actions/engines/rows/CellSearch.h"
#include "formbuilder/layout/FormBuilders.h"
#include "forms/FormWindow.h"
#include "forms/frame/FormProfile.h"
#include "forms/frame/FrameBars.h"
#include "forms/frame/OutdatedForm.h"
#include "forms/frame/SettingsOfNow.h"
#include "forms/frame/Typist.h"
#include "forms/frame/UnheardKeys.h"
#include "toolkit/table/PastedInto.h"
#include "toolkit/table/TypedKeys.h"

#include <QPointer>
#include <QTimer>

#include <array>
#include <functional>
#include <vector>

class QBoxLayout;
class QEventLoop;
class QMenu;
class QToolButton;
class TZyStringGrid;

struct ToolButton {
    const char* icon;
    Phrase hint;
    Step step;                         // shown only when the window or the library knows this command
    const char16_t* option = nullptr;  // if an option is named, it must say "yes"
};

class FormFrame : public FormWindow, public CommandWindow, public SearchedWindow {
public:
    explicit FormFrame(const FormProfile& profile);  // `profile` lives as long as the program
    ~FormFrame() override;

    // Takes over the period of the window that opened this one, which scripts name until the user has answered this
    // window's own filter.
    void openedFrom(const Opening& opening) override;
    // prepare(), load(), showWindow(). Other ways to open a window put their own step in the middle.
    QString showForm(int objectId, const QString& option1, const QString& option2) override;
    bool prepare(int objectId, const QString& option1, const QString& option2);  // false: the user may not view it
    enum class Showing { Modal, OnTop, ModalOnTop };
    void showWindow(Showing showing = Showing::Modal);  // a modal window returns when it is closed

    // Runs the event of a key, menu entry or button. The cell being typed is stored first, and an error is shown once.
    void runEvent(const Step& step);
    bool knows(const QString& command) const;
    bool isRunningEvent() const { return m_events > 0; }
    bool hasRefusedText() const;  // the field with the cursor refuses its text
    bool isBusy() const;          // with an event, a dialog or a half-typed text: what a timer starts must wait
    void repeat(const Step& step, int milliseconds);  // until the window closes, while the user does nothing else in it
    void takeSettings();                              // takes options and rights anew, for the next paper
    void presetPanel() const { m_settings.presetPanel(); }  // fields above the rows get what the form proposes

    template <class KindCall, class Work>
    auto withCall(const Work& work) {  // does the work of a command outside of commands
        QString result;
        Call plain{*this, FormInfo, {}, {}, {}, result};
        KindCall call(plain);
        return work(call);
    }

    QString Answer;  // answer of showForm()

    TZyStringGrid& grid() const { return *m_grid; }
    TitleStrip& titleStrip() const { return *m_title; }
    ToolStrip& toolStrip() const { return *m_tools; }
    KeyStrip& keyStrip() const { return *m_keys; }
    StatusStrip& statusStrip() const { return *m_status; }
    Typist& typist() { return m_typist; }
    void setTitle(const QString& title);

    // CommandWindow
    In profile() const override { return m_profile.profile; }
    const ScriptPolicy& scriptPolicy() const override { return *m_profile.scripts; }
    void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                    QString& result) override;
    QWidget* widget() override { return this; }
    const FormPanels& panels() const override { return m_panels; }
    void refreshEditors() override;
    bool focusField(const QString& name) override;
    void focusCell(const QString& field, int row) override;
    void showProblem(const QString& text) override { m_status->setProblem(text); }
    void showNotice(const QString& text) override { m_status->setNotice(text); }
    void closeWindow() override;

protected:
    // The hooks of a kind, in the order in which they run.
    virtual void adjustContext() {}  // the definition is read, nothing is built
    virtual FormLayout buildLayout();
    virtual std::vector<ToolButton> toolButtons() const;
    virtual void built() {}  // commands run from here on
    virtual bool load();     // the load event; false: the window isn't shown
    virtual Showing showing() const { return Showing::Modal; }
    virtual void shown();                                     // the window is on show; places the cursor
    virtual bool takeKey(const QKeyEvent&) { return false; }  // before the definition's keys and the focused control
    virtual QString runColumnEvent(TZyColumn& column, int col, int row);  // answers the cell's text
    virtual void picked(const TZyColumn&, const QString&) {
    }  // this code, from a list; the cell or field isn't left yet
    virtual bool mayClose() { return true; }
    virtual void closed() {}

    // For windows in whose rows somebody types
    bool directTyping(const QKeyEvent& key);  // sends a key where it belongs; true: the key is done with
    bool beginsTyping() const;                // nothing of the next entry was typed yet
    bool isBehindKey(const char* key, const Step& step) const;  // the definition's event of this key is the step
    bool leaveTypedField();   // runs the field's scripts; false: the field keeps the cursor
    virtual void addRow() {}  // adds a row at the end, as Enter in the last cell does
    // Before a cell or field sees what was typed into it; no column: nothing could be typed there.
    virtual bool takeScan(const TZyColumn*, const QString&) { return false; }
    virtual bool awaitsNextPaper() { return false; }  // the cursor waits behind a save, in the field that begins it
    virtual bool beginsWithList() { return false; }   // the next paper has begun with a list that is pasted there
    virtual int untouchedFrom() const { return 0; }  // first row that isn't begun; 0: the user is in the midst of a row
    PastedInto pastedInto() override;
    virtual void markSaved() {}  // the data on show count as stored from now on
    virtual bool isInFront() const { return isVisible(); }

    QString Option1, Option2;
    FormFrame* opener() const { return dynamic_cast<FormFrame*>(m_before.data()); }  // none: the desk, or a dialog
    const FormLayout& formLayout() const { return m_layout; }
    TEventEdit columnHandler();
    void hearCells(GridTable& table);
    bool isOnPanel(const TZyColumn& column) const;    // a field above or below the grid
    QBoxLayout& column() const { return *m_column; }  // layout of all strips and panels, which may get further ones
    QBoxLayout& middle() const { return *m_middle; }  // the row in which the grid stands
    void addBackground();                             // the definition's picture, beside the grid
    // A button of the kind's own, beside those that run commands.
    void addTool(const char* icon, const Phrase& hint, const std::function<void()>& run);
    void exportRows(QString file = {});  // into a sheet; without a name, a new file in the export folder
    void popUpMenu();

    void closeEvent(QCloseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

    OutdatedForm m_outdated;
    SettingsOfNow m_settings;
    int m_commands = 0;  // number of commands that run inside each other, if counted

private:
    void buildMenus();
    void buildToolbar();
    void place();
    void liftAboveThis(const QWidget& opened) const;
    bool pressKey(const QKeyEvent& event);
    bool isTyping(const QKeyEvent& event) const;
    bool pastesIntoRows(const QKeyEvent& key);
    bool focusFieldOfKey(const QString& key);
    bool walkFields(const QKeyEvent& enter);
    bool renewUntouched();
    std::array<QWidget*, 4> fieldPanels() const;

    const FormProfile& m_profile;
    QBoxLayout *m_column, *m_middle;
    TitleStrip* m_title;
    ToolStrip* m_tools;
    TZyStringGrid* m_grid;
    Typist m_typist;
    UnheardKeys m_unheard;
    KeyStrip* m_keys;
    StatusStrip* m_status;
    FormPanels m_panels;
    FormLayout m_layout;
    QMenu *m_menu, *m_gridMenu;
    MenuActions* m_actions = nullptr;
    bool m_hasToolbar = false;
    QToolButton* m_magnifier = nullptr;
    QPointer<QWidget> m_typedIn;  // a field whose scripts haven't seen its text yet
    QEventLoop* m_loop = nullptr;
    QPointer<QWidget> m_before;                  // the window that had the keyboard when this one opened
    const TypedKeys m_keysBefore = typedKeys();  // what was typed there last
    int m_events = 0;
    QTimer m_repeats;
    Step m_repeated;
    bool m_closedUnseen = false;  // the load event has closed the window
};

void repeatStep(Call& call);  // the command "Timer"

// The buttons that most windows have.
namespace Tools {
extern const ToolButton find, findNext, findPrior, help, hotKeys;
}
