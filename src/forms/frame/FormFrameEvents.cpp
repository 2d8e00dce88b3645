// Commands, keys, menus and column events. The window sees a key before the control that has the focus.
#include "forms/frame/FormFrame.h"

#include "actions/engines/codes/CodedTable.h"
#include "actions/engines/rows/ProposedRow.h"
#include "actions/library/Library.h"
#include "catalog/CurrencyNames.h"
#include "catalog/DmLocal.h"
#include "catalog/users/ActionLog.h"
#include "dialogs/BackgroundWait.h"
#include "dialogs/details/ListPreview.h"
#include "dialogs/keyboard/KeyLetters.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/editors/ZyMultiEdit.h"
#include "formbuilder/layout/ColumnRole.h"
#include "formbuilder/layout/HotKeys.h"
#include "formbuilder/layout/MenuWidgets.h"
#include "formbuilder/lookup/CodeSearch.h"
#include "formbuilder/lookup/CodesInBooks.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/GridInplaceEdit.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Icons.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <QTimer>
#include <QToolButton>
#include <QWindow>

namespace {

constexpr std::pair<QStringView, TEvents TZyColumn::*> columnScripts[] = {
    {u"OnEnterColumn", &TZyColumn::OnEnter},   {u"OnExitColumn", &TZyColumn::OnExit},
    {u"OnButtonColumn", &TZyColumn::OnButton}, {u"OnClickColumn", &TZyColumn::OnClick},
    {u"OnDarwColumn", &TZyColumn::OnDraw},
};

bool changesText(const QKeyEvent& event) {
    return !IsCommandKey(event.key(), event.modifiers() & ~Qt::ShiftModifier) || event.matches(QKeySequence::Paste) ||
           event.matches(QKeySequence::Cut);
}

bool isReadOnlyField(QWidget* widget) {
    const ColumnEditor* editor = columnEditor(widget);
    return editor && editor->column().ReadOnly;
}

bool refusesItsText(const QWidget* widget) {
    const auto* edit = qobject_cast<const TZyMultiEdit*>(widget);
    return edit && edit->isRefused();
}

}  // namespace

bool FormFrame::isBehindKey(const char* key, const Step& step) const {
    const std::optional<MenuEvent> event = keyEvent(FormInfo, QString::fromLatin1(key));
    return event && event->name == step.name && event->param1 == step.p1;
}

void FormFrame::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                           QString& result) {
    if (!FormInfo.ActionActive || name.trimmed().isEmpty()) return;
    const EscEndsReading impatient;
    const Typist::Running running(m_typist, Typist::Running::Command);
    if (m_profile.commands().run(profile(), *this, name, p1, p2, p3, result)) return;
    if (m_profile.asksLibrary || name == u"Cal")  // the calculator has its key in every window
        RunAction(*this, name, p1, p2, p3, result);
    else
        logUnknownCommand(*this, name);
}

bool FormFrame::knows(const QString& command) const {
    return m_profile.commands().find(profile(), command) ||
           (m_profile.asksLibrary && libraryCommands().find(In::Library, command));
}

// Keys and buttons leave the focus where it is, so the field being typed hasn't been left yet. Leaving and entering it
// again runs its scripts. False: it refuses its text, or a script keeps the cursor there. A box for numbers of cheques
// keeps it for the next one, too, but has done its work once the number has brought a row.
bool FormFrame::leaveTypedField() {
    if (hasRefusedText()) m_typedIn = focusWidget();
    const QPointer<QWidget> field = std::exchange(m_typedIn, nullptr);
    if (!field || !field->hasFocus()) return true;
    columnEditor(field)->storeValue();
    columnEditor(field)->column().IsMove = true;
    const int rowsBefore = m_grid->table().rowCount();
    field->clearFocus();
    if (field && !focusWidget()) field->setFocus(Qt::OtherFocusReason);
    if (!field || m_grid->table().rowCount() > rowsBefore) return true;
    return columnEditor(field)->column().IsMove && !refusesItsText(field);
}

bool FormFrame::hasRefusedText() const {
    return refusesItsText(focusWidget());
}

bool FormFrame::isBusy() const {
    const QWidget* modal = QApplication::activeModalWidget();
    return isRunningEvent() || m_commands > 0 || (modal && modal != this) || QApplication::activePopupWidget() ||
           m_grid->isEditing() || (m_typedIn && m_typedIn == focusWidget());
}

void FormFrame::repeat(const Step& step, int milliseconds) {
    m_repeated = step;
    milliseconds > 0 && !step.name.isEmpty() ? m_repeats.start(milliseconds) : m_repeats.stop();
}

// Repeats a step by a timer. The step's values are those of now, not those of each tick.
void repeatStep(Call& call) {
    if (call.packed.size() > 0 && call.packed.size() != 3) call.p3.clear();
    const Items names = itemsOf(call.p3, u"-");
    const auto valueOf = [&](int index) { return names.value(index).isEmpty() ? QString() : call.value(names[index]); };
    dynamic_cast<FormFrame&>(call.window)
        .repeat({call.p2.trimmed(), valueOf(0), valueOf(1)}, int(CleanTextToInt64(call.p1)));
}

// Takes options and rights anew for the next paper or sheet, since a till's window stays open all day.
void FormFrame::takeSettings() {
    m_outdated.tell(FormInfo);
    m_settings.take(1);
    const TUserAccess now = DmLocal().GetUserAccess(FormInfo.ObjectId);
    UserAccess = now.CanView ? now : TUserAccess{.CanView = false};
}

// Takes options anew for a paper or row that isn't begun yet: the last one may have ended yesterday, or before the rate
// of VAT changed. True: the user was told something first.
bool FormFrame::renewUntouched() {
    const int first = untouchedFrom();
    if (first == 0) return false;
    const bool isTold = m_outdated.tell(FormInfo);
    if (m_settings.take(first)) {
        refreshEditors();
        markSaved();
    }
    return isTold;
}

void FormFrame::runEvent(const Step& step) {
    const QScopedValueRollback running(m_events, m_events + 1);
    try {
        const bool leaves = step.name == u"Close";  // half a code must not keep the user from leaving
        // What a cell has refused is deleted with its row or paper. Until he has said yes, it stays.
        const bool deletesRow = isBehindKey("Ctrl+Del", step), deletes = deletesRow || isBehindKey("Shift+Del", step);
        const bool deletesFault = deletes && m_grid->protocol().hasEdit() && m_grid->protocol().hasFault();
        GridTable& rows = m_grid->table();
        if (deletesFault && deletesRow && holdsOnlyProposals(rows, rows.currentRow()))
            return rows.face()->closeEditor(false);  // in an empty row, Ctrl+Del would delete the row above
        const bool ignoresCells = leaves || deletesFault;
        if (!ignoresCells && !m_grid->finishEdit()) return typist().keepsChanges();
        if (!ignoresCells && !leaveTypedField()) return;
        scriptState().ScriptContinue = scriptState().ListActionsEnabled = true;  // a refusal ended the last event only
        QString result;
        ActionForm(step.name, step.p1, step.p2, step.p3, result);
        refreshEditors();
    } catch (const std::exception& error) {
        showError(error);
    }
}

void FormFrame::buildMenus() {
    const auto runEntry = [this](int menuCode) {
        const std::optional<MenuEvent> entry = menuEvent(FormInfo, menuCode);
        if (!entry || entry->name.isEmpty()) return;
        WriteActionLog(FormInfo, entry->Caption);
        runEvent({entry->name, entry->param1, entry->param2, entry->param3});
    };
    if (m_actions) {  // another definition takes the window over
        m_menu->clear();
        m_gridMenu->clear();
        m_actions->deleteLater();
        for (QAbstractButton* key : m_keys->findChildren<QAbstractButton*>()) key->hide(), key->deleteLater();
    }
    m_actions = new MenuActions(this, runEntry, storedIcon);
    fillMenu(m_menu, menuEntries(FormInfo, MenuKind::Popup), *m_actions);
    fillMenu(m_gridMenu, menuEntries(FormInfo, MenuKind::Main), *m_actions);
    m_grid->setContextMenuPolicy(m_gridMenu->isEmpty() ? Qt::NoContextMenu : Qt::CustomContextMenu);
    for (const MenuEntry& entry : keyButtons(FormInfo))
        m_keys->addKey(entry.ShortCut, entry.Caption, [runEntry, code = entry.MenuCode] { runEntry(code); });
    if (!keyEvent(FormInfo, QStringLiteral("Esc"))) m_keys->addClosingKey([this] { runEvent({"Close"}); });
    m_tools->menuButton()->setEnabled(!m_menu->isEmpty());
}

void FormFrame::popUpMenu() {
    if (m_menu->isEmpty()) return;
    const QToolButton* button = m_tools->menuButton();
    m_menu->popup(button->mapToGlobal(isRightToLeft() ? button->rect().bottomRight() : button->rect().bottomLeft()));
    QApplication::postEvent(m_menu, new QKeyEvent(QEvent::KeyPress, Qt::Key_Down, Qt::NoModifier));
}

// A modal window blocks one that stays on top, so it must not lie below that, also after a click there. The window
// manager keeps one without a parent above all others of the program; as a child it would be minimised with its parent,
// and the main window would wait for what nobody sees.
void FormFrame::liftAboveThis(const QWidget& opened) const {
    QWindow* window = opened.windowHandle();
    const bool floats = isVisible() && windowFlags().testFlag(Qt::WindowStaysOnTopHint);
    if (!window || !opened.isModal() || !floats) return;
    window->setFlag(Qt::WindowStaysOnTopHint);
    window->setTransientParent(nullptr);
}

bool FormFrame::eventFilter(QObject* watched, QEvent* event) {
    if (m_settings.areDue(*this, watched, *event) && renewUntouched()) return true;
    if (event->type() == QEvent::Show && watched->isWidgetType() && static_cast<QWidget*>(watched)->isWindow())
        liftAboveThis(*static_cast<QWidget*>(watched));
    if (event->type() == QEvent::ContextMenu && watched == focusWidget() && columnEditor(focusWidget()))
        m_typedIn = focusWidget();  // the field's menu may paste or cut
    if (event->type() == QEvent::MouseButtonPress &&
        (watched == m_grid->viewport() || columnEditor(qobject_cast<QWidget*>(watched)))) {
        m_typist.userMovedCursor();
        scriptState().LastKey = 0;
    }
    if (event->type() != QEvent::KeyPress || QApplication::activePopupWidget()) return false;
    // A key is handled once, not again for each parent widget.
    if (watched != (focusWidget() ? focusWidget() : this)) return false;
    return pressKey(*static_cast<QKeyEvent*>(event));
}

// Plain keys belong to a cell that is being typed, Enter also to a text of several lines. A cell with a choice list
// opens its editor by itself: Esc is the cell's only once something is typed there.
bool FormFrame::isTyping(const QKeyEvent& event) const {
    const auto* editor = qobject_cast<TGridInplaceEdit*>(focusWidget());
    if (!editor && focusWidget() == m_grid && m_grid->isEditing())  // a list that is open while the grid has the keys
        editor = m_grid->findChild<TGridInplaceEdit*>();
    if (event.key() == Qt::Key_Escape && editor && editor->isUntouchedList()) return false;
    const auto* cells = qobject_cast<TZyVelmoraGrid*>(focusWidget() ? focusWidget()->parentWidget() : nullptr);
    const bool inCell = (m_grid->isEditing() && m_grid->hasKeyboard()) || (cells && cells->isEditing());
    if (inCell && !heldKeys(event)) return event.key() < Qt::Key_F1 || event.key() > Qt::Key_F12;
    return isPlainEnter(event) && qobject_cast<QPlainTextEdit*>(focusWidget());
}

bool FormFrame::pressKey(const QKeyEvent& event) {
    if (isModifierKey(event)) return false;  // the key that follows it says what the user does
    if (const QChar digit = heldDigit(event); !digit.isNull() && focusWidget())
        return pressLetters(*focusWidget(), digit), true;
    if (pastesIntoRows(event)) return true;
    m_status->setProblem({});
    scriptState().LastKey = isPlainEnter(event) ? enterKey : event.key() == Qt::Key_Escape ? escapeKey : event.key();
    if (changesText(event) && columnEditor(focusWidget())) m_typedIn = focusWidget();
    if (takeKey(event)) return true;
    if (event.key() == Qt::Key_Menu || (event.key() == Qt::Key_F9 && !event.modifiers())) {
        popUpMenu();
        return true;
    }
    if (isTyping(event)) return false;
    if (isPlainEnter(event) && !m_grid->hasKeyboard()) return walkFields(event);
    if (!IsCommandKey(event.key(), event.modifiers())) return false;
    const int key =
        event.modifiers() & Qt::AltModifier ? latinKey(event) : event.key();  // Qt itself finds Latin keys with Ctrl
    const QString text = keyText(key, event.modifiers());
    if (focusFieldOfKey(text)) return true;
    const auto run = [this](const QString& name, const QString& p1, const QString& p2, const QString& p3) {
        runEvent({name, p1, p2, p3});
    };
    if (RunFormHotKey(key, event.modifiers(), FormInfo, run)) return true;
    const bool finds = m_magnifier && (text == u"Ctrl+F" || text == u"F10");
    if (finds) m_magnifier->click();
    return finds;
}

bool FormFrame::beginsTyping() const {
    return typedKeys().text.isEmpty() && m_unheard.isEmpty();
}

// Sends a typed key where it belongs. Keys that no cell takes may be a scan, and a code that is typed over another code
// may begin the next row.
bool FormFrame::directTyping(const QKeyEvent& key) {
    if (m_typist.isSpare(key)) return true;
    if (const QString keys = m_unheard.endedBy(key, focusWidget()); !keys.isEmpty())
        if (takeScan(nullptr, keys) ? endsEntry(key) : m_unheard.tell(keys)) return true;
    m_typist.hear(key);
    if (m_typist.stepsBackToEarlyEnd(key)) return true;
    if (!m_typist.beginsRow(key)) return m_typist.tellReplaced(key), false;
    if (m_typist.goToNewRow()) return false;
    return m_unheard.noteLackOfRoom(key), true;
}

// Whoever comes from his spreadsheet pastes at once: a table isn't meant for the field where the cursor waits. Above
// empty rows a line of it isn't meant for one that offers choices, and behind a save no list is.
bool FormFrame::pastesIntoRows(const QKeyEvent& key) {
    const ColumnEditor* field = key.matches(QKeySequence::Paste) ? columnEditor(focusWidget()) : nullptr;
    if (!field || !m_grid->isVisible()) return false;
    const QString text = QApplication::clipboard()->text();
    const std::vector<QStringList> lines = readBlock(text);
    const bool isBehindSave = isBlock(text) && awaitsNextPaper();
    if (isBehindSave && beginsWithList()) return true;
    const bool hasCells = lines.front().size() > 1, isTable = hasCells && lines.size() > 1,
               isLine = hasCells && field->column().isCombo() && waitsForTyping(m_grid->table(), 1);
    if (!isTable && !isLine && !isBehindSave) return false;
    GridTable& table = m_grid->table();
    table.placeCursor(1, table.currentRow());  // it may have stayed at a price
    m_grid->setFocus(Qt::TabFocusReason);
    if (m_grid->hasKeyboard())
        QCoreApplication::sendEvent(focusWidget(), std::unique_ptr<QKeyEvent>(key.clone()).get());
    return true;
}

PastedInto FormFrame::pastedInto() {
    PastedInto window{.name = FormInfo.Name,
                      .hasChosenRow = !m_typist.cursorWasPlacedByProgram(),
                      .inBooks = codesInBooks,
                      .day = FormInfo.GetValue(u"Main.BedF27"),
                      .otherMoney = otherMoneyIn,
                      .show = showList};
    GridTable& table = m_grid->table();
    for (const int index : table.screenColumns())
        if (window.keys.empty() && index > 0) window.keys = uniqueColumnsOf(table.column(index));
    return window;
}

bool FormFrame::focusFieldOfKey(const QString& key) {
    for (int index = 0; index < FormInfo.MasterColumn.columnCount() && !key.isEmpty(); ++index) {
        const TZyColumn& field = FormInfo.MasterColumn.column(index);
        if (field.HotKey.trimmed() != key) continue;
        m_typist.userMovedCursor();
        if (!m_grid->finishEdit()) return true;
        const bool isFound = focusField(field.FieldName);
        // A field that has the cursor already selects nothing by itself, and a 5 typed over a 4 would make 45.
        if (auto* edit = qobject_cast<QLineEdit*>(focusWidget()); edit && isFound && !field.isDate()) edit->selectAll();
        return isFound;
    }
    return false;
}

// Enter presses a button; in a field it goes on to the next one that can be typed in, to the button that takes a plan's
// record, or to the grid. Behind the last field typing goes on in the rows, never in the paper's number and date.
bool FormFrame::walkFields(const QKeyEvent& enter) {
    QWidget* from = focusWidget();
    if (auto* button = qobject_cast<QAbstractButton*>(from); button && !columnEditor(from)) {
        button->click();
        return true;
    }
    if (!columnEditor(from)) return false;
    static_cast<QObject*>(from)->event(std::unique_ptr<QKeyEvent>(enter.clone()).get());  // the field notes the Enter
    for (QWidget* next = from->nextInFocusChain(); next != from; next = next->nextInFocusChain()) {
        if (next == this && m_grid->isVisible() && m_grid->isEnabled()) next = m_grid;
        const bool takes =
            next == m_grid || next->objectName() == u"BtnInsert" || (columnEditor(next) && !isReadOnlyField(next));
        if (!takes || !next->isVisible() || !next->isEnabled()) continue;
        next->setFocus(Qt::TabFocusReason);
        return true;
    }
    return true;
}

TEventEdit FormFrame::columnHandler() {
    return [this](TZyColumn& column, int col, int row) {
        const Typist::Running running(m_typist, Typist::Running::Cell);
        return runColumnEvent(column, col, row);
    };
}

// Lets the window hear of each cell or field that is left: the typed text may be a scan, the next paper or a figure for
// another cell, whatever the column's own script does with it.
void FormFrame::hearCells(GridTable& table) {
    for (int index = 0; index < table.columnCount(); ++index)
        if (TZyColumn& column = table.column(index); !column.OnExitColumn && !column.FieldName.isEmpty())
            column.OnExitColumn = columnHandler();
}

// Texts of the header, or of the current row if the column is one of the grid's.
static QStringList textsBeside(const TZyColumn& column) {
    const GridTable& table = *column.Grid();
    QStringList texts;
    for (int index = 0; index < table.columnCount(); ++index) texts << table.cell(index, table.currentRow());
    return texts;
}

// The script's result starts as the cell's text, so a script without one changes nothing.
QString FormFrame::runColumnEvent(TZyColumn& column, int, int) {
    const auto found =
        std::ranges::find(columnScripts, QStringView(column.ActionName), [](const auto& row) { return row.first; });
    if (found == std::end(columnScripts) || !FormInfo.ActionActive || !isVisible()) return column.Value();
    const QScopedValueRollback running(m_events, m_events + 1);
    const ColumnEditor* typed = columnEditor(m_typedIn);
    if (found->second == &TZyColumn::OnExit && typed && &typed->column() == &column) m_typedIn = nullptr;
    // A click on a field's button takes no focus, and the cell or field being typed wouldn't be left behind the
    // picker's back.
    if (found->second == &TZyColumn::OnButton && isOnPanel(column)) focusField(column.FieldName);
    if (typedKeys().isMisread) return column.Value();  // the cell holds what it had, and no script knows better
    const TEvents script = column.*found->second;
    const QString before = column.Value();
    const bool isInRows = !isOnPanel(column), staysThere = isInRows && scriptState().LastKey == enterKey;
    const QString former = isInRows ? leftCell().value_or(LeftCell{}).before : typedKeys().entered;
    const QStringList beside = textsBeside(column);
    const QScopedValueRollback search(typedCode(), {.place = column.Title.trimmed(),
                                                    .before = staysThere ? former.trimmed() : QString(),
                                                    .group = column.OnButton.Param2.trimmed()});
    QString result = before;
    scriptState().ListActionsEnabled = true;
    ActionForm(script.EventName, script.Param1, script.Param2, script.Param3, result);
    const bool isUnanswered = found->second == &TZyColumn::OnButton && result.isEmpty();  // Esc in a list
    if (result == before || isUnanswered) result = column.Value();  // the script may have written the cell itself

    // A search that has brought nothing changes nothing. An unknown code stands there to be mended.
    const bool bringsNothing = found->second == &TZyColumn::OnExit && !typedCode().text.isEmpty() &&
                               (result.isEmpty() || result == ResolvePlaceholder(column.Default));
    if (bringsNothing) {
        GridTable& table = *column.Grid();
        for (int index = 0; index < beside.size(); ++index) table.setCell(index, table.currentRow(), beside[index]);
        column.setValue(result = former);
        column.IsMove = false;
    }
    // A code that was picked counts as typed, also the same one: its exit script is still to come. Until then the
    // former code's name would stand beside the new one.
    const bool isPicked = found->second == &TZyColumn::OnButton && !isUnanswered && !column.OnExit.EventName.isEmpty();
    if (isPicked) picked(column, result);
    const ColumnRole role = roleOf(column);
    if (isPicked && !role.nameField.isEmpty())
        column.Grid()->SetByField(role.nameField, column.Grid()->currentRow(),
                                  CodedTable(role.table, {}).nameOf(result));
    refreshEditors();
    if (bringsNothing && typedCode().isUnknown)
        QTimer::singleShot(0, this, [this, former, name = column.FieldName, text = typedCode().text] {
            ColumnEditor* field = columnEditor(focusWidget());
            const TZyColumn* left =
                field ? &field->column() : m_grid->table().ColumnByCol(m_grid->table().currentCol());
            if (!left || left->FieldName != name || left->Value() != former || m_grid->isEditing()) return;
            auto* edit = qobject_cast<QLineEdit*>(focusWidget());
            if (field) {
                m_typedIn = focusWidget();
            } else if (focusWidget() == m_grid) {
                m_grid->showEditor();
                edit = m_grid->findChild<TGridInplaceEdit*>();
                edit->setFocus(Qt::OtherFocusReason);  // the message may have gone before this window is active again
            }
            if (!edit || latinDigits(edit->text()) != left->Value()) return;
            edit->setText(text);
            edit->selectAll();
        });

    if (auto* edit = qobject_cast<QLineEdit*>(focusWidget()); edit && isUnanswered)
        edit->selectAll();  // the next code replaces half a code whose list the user has seen

    if (isPicked && isOnPanel(column) && focusField(column.FieldName)) {
        m_typedIn = focusWidget();
        typedKeys().text = result;
    }
    return result;
}

bool FormFrame::isOnPanel(const TZyColumn& column) const {
    return column.Grid() != &m_grid->table() || column.RowTops() != 0;
}

void FormFrame::refreshEditors() {
    for (QWidget* panel : {m_panels.masterTop, m_panels.masterBottom}) UpdatePanelEditors(panel);
    for (QWidget* panel : {m_panels.gridTop, m_panels.gridBottom}) LoadPanelFromGrid(panel, m_grid->table());
}

bool FormFrame::focusField(const QString& name) {
    QWidget* found = nullptr;
    for (QWidget* panel : fieldPanels()) {
        forEachEditor(panel, [&](ColumnEditor& editor) {
            if (!found && sameName(editor.column().FieldName, name)) found = editor.widget();
            return !found;
        });
    }
    if (!found) return false;
    found->setFocus(Qt::TabFocusReason);
    return true;
}

void FormFrame::focusCell(const QString& field, int row) {
    m_typist.messageMovesCursor(row);
    GridTable& table = m_grid->table();
    const TZyColumn* column = table.ColumnByField(field);
    table.placeCursor(column && column->RealCol() > 0 ? column->RealCol() : table.currentCol(), row);
    m_grid->setFocus();
}
