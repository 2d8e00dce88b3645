// The tick of a header field.
#include "formbuilder/editors/FieldCheckBox.h"

#include "toolkit/values/Texts.h"

#include <QKeyEvent>

FieldCheckBox::FieldCheckBox(TZyColumn& column, QWidget* parent) : QCheckBox(parent), ColumnEditor(column) {
    setEnabled(!column.ReadOnly);
    // Stored once before toggled is connected, because an unticked default changes nothing and
    // would send no signal.
    showValue(column.Default);
    storeValue();
    connect(this, &QCheckBox::toggled, this, [this] { storeValue(); });
}

void FieldCheckBox::showValue(const QString& value) {
    const QString text = value.trimmed();
    setChecked(CleanTextToInt64(text) == 1 || sameName(text, u"True") || text == u"-");  // "-": a tick in grid rows
}

void FieldCheckBox::refresh() {
    showValue(column().Value().isEmpty() ? column().Default : column().Value());
    // toggled comes only when the tick changes, so the value is stored here as well: "True" under
    // a tick that was already set becomes "1".
    storeValue();
}

void FieldCheckBox::loadFromGrid(const GridTable& grid) {
    showValue(grid.GetByField(column().FieldName, grid.currentRow()));
    storeValue();
}

void FieldCheckBox::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Down || event->key() == Qt::Key_Up)
        focusNeighbour(*this, event->key() == Qt::Key_Down);
    else
        QCheckBox::keyPressEvent(event);
}

void FieldCheckBox::focusInEvent(QFocusEvent* event) {
    QCheckBox::focusInEvent(event);
    std::optional<QString> result;
    // The script in run may delete this box. The base class has therefore had its turn already,
    // and showValue is reached only if run answers true and the handler gave a text.
    if (entersField(*event) && run(ColumnEvent::Enter, result) && result) showValue(*result);
}

void FieldCheckBox::focusOutEvent(QFocusEvent* event) {
    QCheckBox::focusOutEvent(event);
    std::optional<QString> result;
    if (leavesField(*event) && run(ColumnEvent::Exit, result) && result) showValue(*result);
}
