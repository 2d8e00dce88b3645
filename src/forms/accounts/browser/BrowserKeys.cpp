// The search line and the keys of the browser. A text that finds nothing keeps the cursor in the line: the next Enter
// must not pick whatever row was on show before.
#include "catalog/ItemBarcodes.h"
#include "catalog/Options.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/keyboard/KeyLetters.h"
#include "formbuilder/layout/HotKeys.h"
#include "forms/accounts/browser/BrowserPanes.h"
#include "forms/accounts/browser/BrowserWindow.h"
#include "forms/accounts/browser/GroupedRows.h"
#include "forms/accounts/tree/CodeTree.h"
#include "forms/frame/SearchStrip.h"
#include "pickers/TypedText.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QLineEdit>
#include <QToolButton>

namespace {

constexpr int typingPause = 500;

bool isPlain(const QKeyEvent& event, int key) {
    return event.key() == key && !heldKeys(event);
}

}  // namespace

// Searches follow from textEdited, which setText() doesn't raise, so setSearchText() starts none.
// A pause that ends while a command runs is dropped, not postponed.
void BrowserWindow::connectSearchLine() {
    connect(m_search->EdtSearch, &QLineEdit::textEdited, this, [this] { searchTyped(); });
    m_pause.setSingleShot(true);
    connect(&m_pause, &QTimer::timeout, this, [this] {
        if (!isRunningEvent()) searchNow();
    });
}

QString BrowserWindow::searchText() const {
    return m_search->EdtSearch->text();
}

void BrowserWindow::setSearchText(const QString& text) {
    // Noting the text as searched makes the next searchNow() return at once, unless the line has
    // changed by then.
    m_search->EdtSearch->setText(m_searched = text);
}

// Windows that keep their first list search once typing has paused, as each letter starts the wait
// again. Others search at each letter only if SrchF3 is yes; otherwise the text waits for Enter,
// Down or leaving the line, and just an emptied line searches at once.
void BrowserWindow::searchTyped() {
    if (m_tree) return;
    if (m_traits.keepsFirstList) return m_pause.start(typingPause);
    if (searchText().isEmpty() || optionIs(u"SrchF3", u"yes")) searchNow();
}

// False: nothing was found. The command has then taken the last letter away.
bool BrowserWindow::searchNow() {
    const QString text = searchText();
    if (text == m_searched) return true;
    m_searched = text;
    runEvent({"SearchKhas"});
    if (m_traits.keepsFirstList) hideRowsWithout(searchText());
    // If the text was abx and the command left ab, the search for abx has failed. The null
    // character equals no typed text, so the next Enter searches for ab even if setSearchText()
    // has noted it as done.
    if (searchText() == text) return true;
    if (!optionIs(u"SrchF3", u"yes")) m_searched = QString(QChar::Null);  // the rest wasn't searched for
    showProblem(messageText(messages::nothingFound) + QStringLiteral(": ") + text);
    return false;
}

// A row stays if every word between plus signs is somewhere in its columns on screen: with
// red+large both must occur. An empty text has no words and shows all rows.
void BrowserWindow::hideRowsWithout(const QString& text) {
    GridTable& rows = grid().table();
    const QStringList words = tidyTyped(text).split(u'+', Qt::SkipEmptyParts);
    // From the bottom up, so that of matches in rows 7, 4 and 2 the cursor ends on 2 before the
    // list looks for the name. Row 0 holds the titles.
    for (int row = rows.rowCount() - 1; row >= 1; --row) {
        QString cells;
        for (const int column : rows.screenColumns())
            if (column > 0) cells += rows.cell(column, row) + u'\n';
        const bool found =
            std::ranges::all_of(words, [&](const QString& word) { return containsTyped(cells, word.trimmed()); });
        rows.setRowHidden(row, !found);
        if (found) rows.placeCursor(1, row);
    }
    m_list->goToNamed(text);
    rows.refresh();
    showGroups();
}

void BrowserWindow::focusRows() {
    if (m_tree) return m_tree->setFocus();
    if (m_groups) return m_groups->setFocus();
    grid().setFocus();
}

void BrowserWindow::focusSearchLine() {
    if (m_search->isHidden()) return focusRows();
    m_search->EdtSearch->setFocus();
    m_search->EdtSearch->selectAll();
}

// Runs what the form has bound to Return, so a scan or a typed code takes the same path as Enter
// in the tree.
void BrowserWindow::pressEnterKey() {
    RunFormHotKey(Qt::Key_Return, {}, FormInfo,
                  [this](const QString& name, const QString& p1, const QString& p2, const QString& p3) {
                      runEvent({name, p1, p2, p3});
                  });
}

// True: the key has been dealt with. Shortcuts of the whole window come first; the rest depends on
// whether the search line has the focus.
bool BrowserWindow::takeKey(const QKeyEvent& event) {
    const int letter = event.modifiers() == Qt::AltModifier ? latinKey(event) : 0;
    if (letter == Qt::Key_J) return runEvent({"ShowDetail"}), true;
    if (isPlain(event, Qt::Key_F10)) return focusSearchLine(), true;
    if (m_groupButton && letter == Qt::Key_G) return m_groupButton->toggle(), true;
    return focusWidget() == m_search->EdtSearch ? takeSearchKey(event) : takeRowsKey(event);
}

// A pasted list was meant for the rows, though the window opens with the cursor here.
bool BrowserWindow::takeSearchKey(const QKeyEvent& event) {
    if (event.matches(QKeySequence::Paste) && isBlock(QApplication::clipboard()->text()))
        return grid().pasteBlock(), true;
    if (!isEnter(event) && !isPlain(event, Qt::Key_Down)) return false;
    const QString typed = searchText().trimmed();
    // In a tree, Down just moves on to the nodes and Enter seeks the next match; in the grid both
    // keys search first.
    const bool found = m_tree ? !isEnter(event) || m_tree->findNext(typed) : searchNow();
    const bool isScanned = found && isEnter(event) && showsOnlyScanned(typed);
    if (isScanned || (found && isEnter(event) && showsOnlyTyped(typed))) {
        // Set before the key is pressed, since that may close the window.
        pickedByScan() = isScanned;
        pressEnterKey();
        if (!isScanned && !isVisible()) opener()->typist().pickedEarly();
        return true;
    }
    if (found)
        focusRows();
    else if (m_tree)
        showProblem(messageText(messages::nothingFound));
    return true;
}

// Whoever scans an item into a list of goods has chosen it.
bool BrowserWindow::showsOnlyScanned(const QString& typed) const {
    // The barcode is looked up only for goods and for texts that are long enough. It must belong
    // to one item, and that item must be the sole row under the titles, hence a row count of 2.
    const bool picksGoods = Option2.trimmed() != u"True" && m_list->table.holdsGoods();
    if (!picksGoods || typed.size() < shortestBarcode) return false;
    const GridTable& rows = grid().table();
    const TZyQuery items = itemsWithBarcode(typed);
    return items.recordCount() == 1 && rows.rowCount() == 2 &&
           rows.GetByField(m_list->table.stored().codeField(), 1).trimmed() == items.text(0).trimmed();
}

// One Enter too many in an empty cell opens the list. Whoever then types a whole code meant the cell.
bool BrowserWindow::showsOnlyTyped(const QString& code) const {
    const OpenedFor& purpose = FormInfo.openedFor;
    const bool isForCell =
        purpose.SubjectSearchActive && !purpose.SearchTextGiven && opener() && opener()->typist().entersBefore() > 0;
    // The whole code must match: 12 doesn't pick a lone row 1203.
    return isForCell && !m_tree && grid().table().rowCount() == 2 && m_list->codeAt(1) == latinDigits(code);
}

// In a tree, Enter folds or unfolds a node with children and picks one without.
bool BrowserWindow::takeRowsKey(const QKeyEvent& event) {
    if (m_tree && focusWidget() == m_tree && isEnter(event)) {
        QTreeWidgetItem* node = m_tree->currentItem();
        if (node && node->childCount() > 0)
            node->setExpanded(!node->isExpanded());
        else if (node)
            pressEnterKey();
        return true;
    }
    if (focusWidget() != &grid() || grid().isEditing() || m_search->isHidden()) return false;
    GridTable& rows = grid().table();
    if (isPlain(event, Qt::Key_Up) && rows.currentRow() <= 1) return focusSearchLine(), true;
    const TZyColumn* column = rows.ColumnByCol(rows.currentCol());
    if (!typesLetter(event) || (column && !column->ReadOnly)) return false;
    focusSearchLine();  // where a cell takes no text, typing starts a search
    // focusSearchLine() has selected the former text, so this letter replaces it.
    m_search->EdtSearch->insert(event.text());
    return true;
}

// Leaving the line by Tab or mouse searches for a text that is still waiting. focusRows() moves
// the focus for another reason, so it doesn't start a second search. The event still goes to the
// base class.
bool BrowserWindow::eventFilter(QObject* watched, QEvent* event) {
    if (watched == m_search->EdtSearch && event->type() == QEvent::FocusOut && isVisible() && !m_tree &&
        !isRunningEvent()) {
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason == Qt::TabFocusReason || reason == Qt::MouseFocusReason) searchNow();
    }
    return FormFrame::eventFilter(watched, event);
}
