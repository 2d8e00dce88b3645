// Where somebody clicks who means a field, a cell or a button.
#pragma once

#include "formbuilder/editors/ColumnEditor.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QAbstractButton>

struct Spot {
    QWidget* part;
    QPoint place;
};

// "Master.X" is a field outside the grid, "Ctrl+S" or "Yes" what a button begins with, or its hint. The row behind the last one is
// the free room below it.
inline Spot spotOf(const QWidget& window, const QString& name, int row) {
    for (QWidget* part : window.findChildren<QWidget*>()) {
        if (!part->isVisible() || part->window() != &window) continue;
        const ColumnEditor* editor = columnEditor(part);
        const auto* button = qobject_cast<QAbstractButton*>(part);
        const bool isField = editor && "Master." + editor->column().FieldName == name,
                   isButton = button && (button->text().startsWith(name) || button->toolTip() == name);
        if (isField || isButton) return {part, part->rect().center()};
        auto* grid = qobject_cast<TZyStringGrid*>(part);
        const TZyColumn* column = grid ? grid->table().ColumnByField(name) : nullptr;
        if (!column || column->RealCol() < 1) continue;
        const int last = grid->table().rowCount() - 1;
        QRect cell = grid->cellRect(column->RealCol(), std::min(row, last));
        if (row > last) cell.translate(0, cell.height());
        if (grid->viewport()->rect().contains(cell.center())) return {grid->viewport(), cell.center()};
    }
    throw std::runtime_error("nobody sees " + name.toStdString() + ' ' + std::to_string(row) + " to click on it");
}
