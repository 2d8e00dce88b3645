// Shows the details of the tabbed list's current record: its history, its parts, and the operations that it allows.
#include "forms/list/tabbed/TabbedWindow.h"

#include "catalog/DmHesab.h"
#include "catalog/users/ActionLog.h"
#include "dialogs/DialogLook.h"
#include "forms/list/tabbed/ChequeColumns.h"
#include "forms/list/tabbed/OperationsPanel.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QDialog>

namespace {

constexpr Phrase partsTitle{u"ریز مبلغ", u"Parts of the amount", u"أجزاء المبلغ"};
constexpr Phrase noHistory{u"سابقه‌ای نیست", u"There is no history", u"لا يوجد سجل"};
constexpr int historyGap = 10;
constexpr QSize partsSize{780, 320};

// TFrmRCheck. Nothing is shown for a record without parts.
void showPartsWindow(QWidget* parent, const QString& statement, const Party& party) {
    QDialog window(parent);
    window.setObjectName(QStringLiteral("FrmRCheck"));
    window.setWindowTitle(partsTitle);
    auto* layout = new QVBoxLayout(&window);
    auto* grid = new TZyStringGrid(&window);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(grid);
    // The columns must exist before open(), which binds the fields to the columns it finds.
    setPartColumns(grid->table(), party);
    RecordGrid parts(grid->table());
    parts.open(&DmHesab().connection(), statement);
    // The window is only built so far, not shown, so returning here leaves nothing on the screen.
    if (parts.count() == 0) return;
    grid->table().updateTotals();
    window.resize(partsSize);
    window.exec();
}

const Party& partyOfParts(const TabbedState& tabs) {
    return tabs.BankRHistory == u"RCheck" ? firstParty : secondParty;
}

// All columns of a cheque's history are wider than a screen. Those that are empty, or only repeat in every line what
// the list shows above, make room.
void hideRepeats(GridTable& history, const GridTable& list) {
    // Visibility is changed only where it differs, and the grid is told once at the end, however
    // many columns changed.
    bool changed = false;
    for (const QStringView field : {u"F2", u"F3", u"F22", u"F23", u"F28", u"F6", u"F7", u"F8", u"F10"}) {
        const int index = history.fieldIndex(field), above = list.fieldIndex(field);
        if (index < 1) continue;
        // A column that the list lacks or hides counts as telling nothing, so any text in the
        // history's column is then worth showing.
        const QString known = above > 0 && list.column(above).Visible() ? list.column(above).Value() : QString();
        bool tellsMore = false;
        for (const int row : history.dataRows()) {
            const QString text = history.cell(index, row);
            // If the list shows 5 and the lines hold 5, nothing and 5, the column is hidden. A
            // single 7 among them brings the whole column back.
            tellsMore |= !text.isEmpty() && text != known;
        }
        if (history.column(index).Visible() == tellsMore) continue;
        history.column(index).setVisible(tellsMore);
        changed = true;
    }
    if (changed) history.columnsChanged();
}

}  // namespace

void TabbedWindow::showHistoryPane() {
    m_historyGrid->setEmptyNote(noHistory, {});
    m_historyGrid->setDefaultRowHeight(grid().defaultRowHeight());
    // This must come before show(), since hasHistoryPane() goes by whether the grid is hidden. A
    // repeated call while the pane is shown adds no second gap.
    if (!hasHistoryPane()) column().insertSpacing(column().indexOf(m_historyGrid), historyGap);
    m_historyGrid->show();
    colourRows(m_historyGrid->table(), chosenStyleColors());
}

bool TabbedWindow::hasHistoryPane() const {
    // isHidden() is about the grid's own setting, so the answer doesn't depend on whether the
    // window around it is on the screen. closed() needs that to decide about the widths.
    return !m_historyGrid->isHidden();
}

void TabbedWindow::useStoredHistoryColumns() {
    // The bindings hold column numbers, which are no longer valid once the columns are rebuilt.
    m_history.close();
    BuildRowHGridColumns(FormInfo, m_history.grid(), nullptr, columnHandler());
    showHistoryPane();
}

// The statement that reads the current record's history; "": the record has none.
QString TabbedWindow::historyStatement() {
    if (m_records.count() == 0) return {};
    // The definition's own statement has its tokens filled in from the current record, so record()
    // has to move the query there first.
    if (!tabs.ShowChk) return ResolveQueryTokensInSql(m_records.record(), FormInfo.SqlField.trimmed());
    if (!hasHistoryPane() || tabs.BankHistory.isEmpty()) return {};
    // Petty cash is found by IDMNaghd, and so are the records of a statement without IDMCheck; the
    // others are read as cheques below.
    if (m_records.number(u"F29") == hasPettyCashLines || !m_records.has(u"IDMCheck"))
        return sql("Select * From %i Where IDMNaghd=%n Order By IDHNaghd", tabs.BankHistory,
                   m_records.text(u"IDMNaghd"));
    // The state in the user's language; the stored word is Persian.
    return sql(
        "Select h.*,IsNull((Select Max(Word) From KindWords Where Lang=%n And Code=Cast(h.FlagVaziat As nvarchar(10))),"
        "h.F17) As StateWord From %i h Where IDMCheck=%n Order By IDHCheck",
        ResolvePlaceholder("[LanguageNo]"), tabs.BankHistory, m_records.text(u"IDMCheck"));
}

void TabbedWindow::ShowHistory() {
    // Noted before anything can return or fail, so that followRecord() doesn't read the same
    // record's history again at each move of the cursor.
    m_followed = m_records.rowId();
    const QString statement = historyStatement();
    if (statement.isEmpty()) return m_history.clear();
    m_history.open(&DmHesab().connection(), statement);
    if (tabs.ShowChk) hideRepeats(m_history.grid(), grid().table());
    // A remembered row serves once and is reset to 0. Otherwise the cursor goes to the last line;
    // goTo() brings a row beyond the end back to it.
    const int remembered = std::exchange(tabs.RecNoVarR, 0);
    m_history.goTo(remembered == 0 ? m_history.count() : remembered);
    m_history.grid().updateTotals();
}

void TabbedWindow::showParts() {
    if (!tabs.ShowChk) return;
    // A record of any other kind has no parts, and a double click on it does nothing.
    const qint64 kind = m_records.number(u"F29");
    if (kind == hasChequeParts)
        showPartsWindow(this, sql("Select * From %i Where IDMCheck=%n", tabs.BankRHistory, m_records.text(u"IDMCheck")),
                        partyOfParts(tabs));
    else if (kind == hasPettyCashLines)
        showPartsWindow(this, sql("Select * From HDTankhah Where IDMNaghd=%n", m_records.text(u"IDMNaghd")),
                        firstParty);
}

// Here the parts are looked up by IDHCheck, the key of one line of the history, while showParts()
// takes those of the whole cheque by IDMCheck.
void TabbedWindow::showPartsOfOperation() {
    if (!tabs.ShowChk || m_history.number(u"F29") != hasChequeParts) return;
    showPartsWindow(this, sql("Select * From %i Where IDHCheck=%n", tabs.BankRHistory, m_history.text(u"IDHCheck")),
                    partyOfParts(tabs));
}

void TabbedWindow::buildOperations() {
    m_operations->fill(menuEntries(FormInfo, MenuKind::Main), [this](int menuCode) {
        // The event is looked up at the click, not when the button is built. If the entry has
        // none, nothing is logged or run.
        const std::optional<MenuEvent> entry = menuEvent(FormInfo, menuCode);
        if (!entry) return;
        WriteActionLog(FormInfo, entry->Caption);
        runEvent({entry->name, entry->param1, entry->param2, entry->param3});
        // A command that closed the panel has hidden the button with the focus, so the grid takes
        // the keys. If the panel is still open, the focus stays there.
        if (!m_operations->isVisible()) grid().setFocus();
    });
}

void TabbedWindow::offerOperations(const QList<int>& chequeStates) {
    m_operations->offer(chequeStates, grid());
}

void TabbedWindow::hideOperations() {
    m_operations->leave();
}
