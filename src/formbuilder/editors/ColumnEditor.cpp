// Column events and the value behind an editor.
#include "formbuilder/editors/ColumnEditor.h"

#include "session/Services.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

struct EventRow {
    const char* actionName;  // tells the form's one handler which script to run
    TEventEdit TZyColumn::* handler;
    bool tellsPlace;  // the handler gets column and row; false: it gets 0
    int row;
};

// In the order of ColumnEvent. The spelling of the last name is known to the forms.
const EventRow eventRows[] = {
    {"OnEnterColumn", &TZyColumn::OnEnterColumn, true, 1},   {"OnExitColumn", &TZyColumn::OnExitColumn, true, 1},
    {"OnButtonColumn", &TZyColumn::OnButtonClick, false, 0}, {"OnClickColumn", &TZyColumn::OnClickColumn, false, 0},
    {"OnDarwColumn", &TZyColumn::OnDrawClick, true, 0},
};

bool staysInField(Qt::FocusReason reason) {
    return reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason;
}

}  // namespace

std::optional<QString> fireColumnEvent(TZyColumn& column, ColumnEvent event) {
    const EventRow& row = eventRows[size_t(event)];
    column.ActionName = QString::fromLatin1(row.actionName);
    const TEventEdit handler = column.*row.handler;  // a script may rebuild the form and its columns
    if (!handler) return {};
    try {
        return handler(column, row.tellsPlace ? column.RealCol() : 0, row.row);
    } catch (const std::exception& error) {
        showError(error);
        return {};
    }
}

ColumnEditor::ColumnEditor(TZyColumn& column) : m_column(column), m_hasTable(column.Grid() != nullptr) {
    if (m_hasTable) m_tableLife = column.Grid()->life();
    column.OnValueWritten = [this, bound = m_bound] {
        if (*bound) showWritten();
    };
}

// The column keeps the value as it was written: not rounded, not replaced by its default, and not marked as modified.
void ColumnEditor::showWritten() {
    if (m_passing) return;
    const QScopedValueRollback passing(m_passing, true);
    showValue(m_column.Value());
}

bool ColumnEditor::isBound() const {
    return *m_bound && (!m_hasTable || !m_tableLife.expired());
}

bool ColumnEditor::run(ColumnEvent event, std::optional<QString>& result) {
    const std::shared_ptr<bool> bound = m_bound;
    result = fireColumnEvent(m_column, event);
    return *bound && isBound();
}

void ColumnEditor::keepValue(const QString& value) {
    const QString before = m_column.Value();
    if (m_passing || value == before) return;
    const QScopedValueRollback passing(m_passing, true);
    m_column.setValue(value);
    GridTable* table = m_column.Grid();
    if (table && table->kind() == TableKind::ColumnList && StripSeparators(before) != StripSeparators(value))
        table->Modify = true;
}

bool ColumnEditor::entersField(const QFocusEvent& event) {
    if (staysInField(event.reason()) && m_entered) return false;
    typedKeys() = {.text = {}, .entered = m_column.Value()};  // a list or tick that is only passed has none of its own
    return m_entered = true;
}

bool ColumnEditor::leavesField(const QFocusEvent& event) {
    if (!m_entered || staysInField(event.reason())) return false;
    m_entered = false;
    return isBound();
}

ColumnEditor* columnEditor(QWidget* widget) {
    return dynamic_cast<ColumnEditor*>(widget);
}

Qt::Alignment fieldAlignment(const QWidget* panel) {
    const bool fromLeft = panel && panel->layoutDirection() == Qt::LeftToRight;
    return (fromLeft ? Qt::AlignLeft : Qt::AlignRight) | Qt::AlignAbsolute | Qt::AlignVCenter;
}

void focusNeighbour(const QWidget& field, bool next) {
    const auto stepFrom = [next](const QWidget* from) {
        return next ? from->nextInFocusChain() : from->previousInFocusChain();
    };
    for (QWidget* other = stepFrom(&field); other != &field; other = stepFrom(other)) {
        const ColumnEditor* editor = columnEditor(other);
        if (!(other->focusPolicy() & Qt::TabFocus) || !other->isVisible() || !other->isEnabled()) continue;
        if (!editor || !editor->column().ReadOnly)
            return other->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    }
}
