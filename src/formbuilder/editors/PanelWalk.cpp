// Work on all fields of a panel.
#include "formbuilder/editors/PanelWalk.h"

#include "session/Session.h"

#include <QLineEdit>
#include <QTabWidget>

namespace {

// Drops the first three characters of the object name, so "abcQty" gives "Qty", the field name in
// the grid. The result refers to the caller's buffer and lasts no longer than that.
const QString& controlName(const ColumnEditor& editor, QString& buffer) {
    return buffer = const_cast<ColumnEditor&>(editor).widget()->objectName().mid(3);
}

bool focusMarked(QWidget* panel, const QString& mode, bool TZyColumn::* mark) {
    ColumnEditor* chosen = nullptr;
    // Counts the marked fields still to be met: with mode "1" the first lowers it to 1 and the
    // walk goes on, the second to 0 and the walk ends. If just one field is marked, that one gets
    // the focus in either mode.
    int wanted = mode == QLatin1String("1") ? 2 : 1;
    forEachEditor(panel, [&](ColumnEditor& editor) {
        if (!(editor.column().*mark)) return true;
        chosen = &editor;
        return --wanted > 0;
    });
    if (!chosen) return false;
    QWidget* field = chosen->widget();
    field->setFocus(Qt::OtherFocusReason);
    // A field that had the focus before, or gets it with its window, selects nothing by itself, and what is typed next
    // would join the old text.
    if (auto* edit = qobject_cast<QLineEdit*>(field); edit && !chosen->column().isDate()) edit->selectAll();
    return true;
}

// Both ends count. With `last` below `first`, as for a grid of one row in SavePanelToAllRows(),
// nothing is written.
void saveRows(QWidget* panel, GridTable& grid, int first, int last) {
    forEachEditor(panel, [&](ColumnEditor& editor) {
        QString name;
        for (int row = first; row <= last; ++row) grid.SetByField(controlName(editor, name), row, editor.shownText());
        return true;
    });
}

}  // namespace

// Goes depth first and doesn't look inside an editor for further ones. False means that a visit
// stopped the walk, and it is handed up through all levels; a null panel counts as walked to the
// end.
bool forEachEditor(QWidget* panel, const std::function<bool(ColumnEditor&)>& visit) {
    if (!panel) return true;
    // A copy, so that a visit may add or remove children without upsetting the loop. It doesn't
    // keep them alive: a visit must not delete widgets that are still to come.
    const QObjectList children = panel->children();
    for (QObject* child : children) {
        auto* widget = qobject_cast<QWidget*>(child);
        if (!widget) continue;
        if (ColumnEditor* editor = columnEditor(widget)) {
            if (!visit(*editor)) return false;
        } else if (!forEachEditor(widget, visit)) {
            return false;
        }
    }
    return true;
}

// The parent itself can be the answer. Children that aren't widgets become null in the cast and
// end at the first check.
QWidget* FindControlByName(QWidget* parent, const QString& name) {
    if (!parent) return nullptr;
    if (parent->objectName().trimmed().compare(name.trimmed(), Qt::CaseInsensitive) == 0) return parent;
    for (QObject* child : parent->children())
        if (QWidget* found = FindControlByName(qobject_cast<QWidget*>(child), name)) return found;
    return nullptr;
}

bool FocusMarkedEditor(QWidget* panel, const QString& mode) {
    return focusMarked(panel, mode, &TZyColumn::IsSetFocus);
}
bool FocusGridMarkedEditor(QWidget* panel, const QString& mode) {
    return focusMarked(panel, mode, &TZyColumn::IsSetFocusGrid);
}

void UpdatePanelEditors(QWidget* panel) {
    forEachEditor(panel, [](ColumnEditor& editor) {
        editor.refresh();
        return true;
    });
}

void LoadPanelFromGrid(QWidget* panel, const GridTable& grid) {
    if (!panel) return;
    forEachEditor(panel, [&](ColumnEditor& editor) {
        editor.loadFromGrid(grid);
        return true;
    });
    if (auto* pages = panel->findChild<QTabWidget*>()) MirrorPageControl(pages);
}

void SavePanelToAllRows(QWidget* panel, GridTable& grid) {
    saveRows(panel, grid, 1, grid.rowCount() - 1);
}
void SavePanelToCurrentRow(QWidget* panel, GridTable& grid) {
    saveRows(panel, grid, grid.currentRow(), grid.currentRow());
}

void MirrorPageControl(QTabWidget* pages) {
    const int language = session().CurrentLanguageId;
    pages->setLayoutDirection(language == 2 || language == 5 ? Qt::LeftToRight : Qt::RightToLeft);
}

void DestroyChildControls(QWidget* parent) {
    if (!parent) return;
    // Comes before the hiding, because a field that loses the focus as it disappears would still
    // store its value and run its exit script.
    forEachEditor(parent, [](ColumnEditor& editor) {
        editor.detach();
        return true;
    });
    // Direct children are enough, as deeper ones go with their parents. Without a parent they are
    // out of the panel at once, while the deletion waits for the event loop, so that a handler
    // still running in one of them can finish.
    for (QWidget* child : parent->findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly)) {
        child->hide();
        child->setParent(nullptr);
        child->deleteLater();
    }
}
