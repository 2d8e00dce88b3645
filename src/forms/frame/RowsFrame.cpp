/*
 * Sets up the strips round the rows of a window and fills them from RowsState, which the commands
 * have set. Typing in the search box runs the window's "SearchKhas" event, and takeSearchKey moves
 * the focus between box and grid. The remaining methods take a table ending out of the opening
 * options, note the sort order and run the definition's exit event.
 */
#include "forms/frame/RowsFrame.h"

#include "actions/engines/messages/CheckedTexts.h"
#include "actions/engines/rows/CurrentRow.h"
#include "forms/frame/SearchStrip.h"
#include "pickers/filter/FilterTags.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>

namespace {

constexpr Phrase searchHint{u"بخشی از شرح، شماره یا مبلغ", u"Part of a text, number or amount",
                            u"جزء من نص أو رقم أو مبلغ"};

}  // namespace

RowsFrame::RowsFrame(const FormProfile& profile)
    : FormFrame(profile),
      m_filterValues(new FilterTags(this)),
      m_accountTitles(new FilterTags(this)),
      m_searchStrip(new SearchStrip(searchHint, this)) {
    // Both tag rows go right below the tool strip, the filter's words first. If the strip weren't
    // in the layout, indexOf would give -1 and they would stand at the top.
    const int belowTools = column().indexOf(&toolStrip()) + 1;
    column().insertWidget(belowTools, m_filterValues);
    column().insertWidget(belowTools + 1, m_accountTitles);
    toolStrip().addPane(m_searchStrip);
    m_searchStrip->hide();
    // Fires for changes made by code as well, so emptying the box with Esc also runs the search
    // event.
    connect(m_searchStrip->EdtSearch, &QLineEdit::textChanged, this, [this] { runEvent({"SearchKhas"}); });
}

bool RowsFrame::takeTableEnding(RowsState& state, QString& option1, QString& option2) {
    if (option1 != u"TableName") return false;
    const bool ofPeriod = option2 == u"ActiveDoreh";
    state.AnalyzeTable = checkedTableEnding(ofPeriod ? session().ActiveDorehCode : option2);
    option1 = option2 = {};
    // False also after a fixed ending was taken; the emptied options tell that case from the one
    // where nothing was done.
    return ofPeriod;
}

void RowsFrame::showTitles(const RowsState& state, const QString& note, const QList<FilterWords>& words) {
    setTitle(state.LblLogo);
    titleStrip().setColor(state.HeaderColor);
    toolStrip().setNote(note);
    m_filterValues->setWords(words);
    // An empty list is passed on purpose, to remove the titles of an earlier load.
    m_accountTitles->setWords(state.ShowSubjectTitles ? state.subjectTitles : QList<FilterWords>());
}

void RowsFrame::showPlace(const RowsState& state, int rowCount) {
    static constexpr Phrase rowOfRows{u"ردیف %1 از %2", u"Row %1 of %2", u"الصف %1 من %2"};
    const QString place = rowCount == 0 ? QString() : rowOfRows.text().arg(grid().table().currentRow()).arg(rowCount);
    statusStrip().setFacts(state.StatusText.isEmpty() ? place : state.StatusText);
}

void RowsFrame::orderBy(RowsState& state, const QString& field) {
    // Must be worked out before LastOrderField is overwritten. Clicks on the same title give 1, 0,
    // 1; another title starts with 1 again.
    state.LastOrder = state.LastOrder == 1 && state.LastOrderField == field ? 0 : 1;
    state.LastOrderField = field;
    state.FlagSorting = true;
}

// F10 and Up on the first row lead into the box, Down and Enter back to the rows; Esc empties it before it closes.
bool RowsFrame::takeSearchKey(const QKeyEvent& event) {
    QLineEdit* box = m_searchStrip->EdtSearch;
    const GridTable& rows = grid().table();
    const int key = event.key(), first = shownRowNear(rows, 1);
    if (key == Qt::Key_F10 || (key == Qt::Key_Up && grid().hasKeyboard() && rows.currentRow() <= first)) {
        // If the edit can't be finished, the focus stays in the cell, but the key still counts as
        // taken.
        if (grid().finishEdit()) box->setFocus(Qt::ShortcutFocusReason);
    } else if (key == Qt::Key_Escape && !box->text().isEmpty() && !grid().isEditing()) {
        box->clear();
        grid().setFocus();
    } else if (focusWidget() == box && (key == Qt::Key_Down || isEnterKey(key))) {
        // Without a shown row the focus stays in the box, and the key is used up all the same.
        if (first > 0) grid().setFocus();
    } else {
        return false;
    }
    return true;
}

QString RowsFrame::runExitEvent() {
    const TEvents event = FormInfo.OnExitForm;
    QString result;
    try {
        ActionForm(event.EventName, event.Param1, event.Param2, event.Param3, result);
    } catch (const std::exception& error) {  // a faulty script must not lock the user in
        // The error is shown and the method returns normally, with whatever the script had put
        // into the result by then.
        showError(error);
    }
    return result;
}
