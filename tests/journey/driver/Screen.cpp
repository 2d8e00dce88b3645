/*
 * Looks at the live widgets anew on each call and keeps nothing in between, so an answer holds
 * only for the moment it is asked. topWindow() decides which window is meant; the grid functions
 * and the picture build on it. Rows of a grid and rows of a Select come out in the same form, so
 * that they can be compared directly. A missing main window or grid throws, while a missing notice
 * or cursor field gives an empty string.
 */
#include "Screen.h"
#include "catalog/OwnQueries.h"

#include "dialogs/AlertCard.h"
#include "formbuilder/editors/ColumnEditor.h"
#include "forms/reconcile/ReconcileWindow.h"
#include "shell/window/MainWindow.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QApplication>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPlainTextEdit>
#include <QScreen>
#include <QTextDocumentFragment>
#include <QTextEdit>
#include <QWindow>

namespace {

QWidget& mainWindow() {
    for (QWidget* window : QApplication::topLevelWidgets())
        if (dynamic_cast<MainWindow*>(window)) return *window;
    throw std::runtime_error("there is no main window");
}

// The first match in the order of findChildren. The comparison of windows keeps a dialog's widgets
// from being taken for those of its owner.
template <class Kind>
Kind* visibleIn(const QWidget& window) {
    for (QWidget* part : window.findChildren<QWidget*>())
        if (auto* found = dynamic_cast<Kind*>(part); found && part->isVisible() && part->window() == &window)
            return found;
    return nullptr;
}

// Goes column by column and starts at row 1, below the titles. Rows scrolled out of sight are
// included.
QString cellsOnShow(const TZyVelmoraGrid& grid) {
    const GridTable& table = grid.table();
    QString cells;
    for (const int column : table.screenColumns())
        for (int row = 1; row < table.rowCount(); ++row) cells += table.cell(column, row) + u'\n';
    return cells;
}

AlertCard* cardOnShow() {
    for (QWidget* window : QApplication::topLevelWidgets())
        if (auto* card = dynamic_cast<AlertCard*>(window); card && card->isVisible()) return card;
    return nullptr;
}

}  // namespace

// A modal window comes first because it keeps input from the others. The main window stands in
// when no visible window is active.
QWidget& topWindow() {
    if (QWidget* modal = QApplication::activeModalWidget()) return *modal;
    QWidget* active = QApplication::activeWindow();
    return active && active->isVisible() ? *active : mainWindow();
}

void activateTopWindow() {
    if (QApplication::activeWindow() != &topWindow()) topWindow().activateWindow();
}

// Markup is dropped and runs of white space become one blank, so a phrase can be found even if the
// label breaks it over two lines.
QString wordsIn(const QWidget& window) {
    QStringList words{window.windowTitle()};
    for (const QLabel* label : window.findChildren<QLabel*>())
        if (label->isVisible()) words << QTextDocumentFragment::fromHtml(label->text()).toPlainText();
    // Unlike labels, text areas are read even while hidden.
    for (const QPlainTextEdit* text : window.findChildren<QPlainTextEdit*>()) words << text->toPlainText();
    for (const QTextEdit* text : window.findChildren<QTextEdit*>()) words << text->toPlainText();
    return words.join(u' ').simplified();
}

QString allTextIn(const QWidget& window) {
    QString text = wordsIn(window);
    for (const QLineEdit* edit : window.findChildren<QLineEdit*>()) text += edit->text() + u'\n';
    for (const QWidget* part : window.findChildren<QWidget*>())
        if (auto* grid = dynamic_cast<const TZyVelmoraGrid*>(part); grid && grid->isVisible())
            text += cellsOnShow(*grid);
    return text;
}

// A reconcile window hands out its grid itself. Elsewhere a visible TZyStringGrid goes before any
// other grid, so a window with both answers with that one.
GridTable& gridOnTop() {
    if (auto* sides = dynamic_cast<ReconcileWindow*>(&topWindow())) return sides->grid().table();
    TZyVelmoraGrid* grid = visibleIn<TZyStringGrid>(topWindow());
    if (!grid) grid = visibleIn<TZyVelmoraGrid>(topWindow());
    if (!grid) throw std::runtime_error("the window has no grid");
    return grid->table();
}

QString fieldWithCursor() {
    QWidget* focus = QApplication::focusWidget();
    if (const ColumnEditor* editor = columnEditor(focus)) return "Master." + editor->column().FieldName;
    // The focus may lie in a widget inside the grid, so the search climbs through the parents
    // until a grid with a current column turns up.
    for (; focus; focus = focus->parentWidget()) {
        auto* grid = dynamic_cast<TZyVelmoraGrid*>(focus);
        const TZyColumn* column = grid ? grid->table().ColumnByCol(grid->table().currentCol()) : nullptr;
        if (column) return column->FieldName;
    }
    return {};
}

QStringList rowsOnTop(const QStringList& fields) {
    const GridTable& grid = gridOnTop();
    QStringList rows;
    for (int row = 1; row < grid.rowCount(); ++row) {
        QStringList cells;
        for (const QString& field : fields) cells << grid.GetByField(field, row).trimmed();
        // Only the last row can be dropped, and only if the asked fields are empty in it. With a
        // rowCount of 4 that is row 3; an empty row 2 stays, as " | " for two fields.
        if (row + 1 < grid.rowCount() || !cells.join(QString()).isEmpty()) rows << cells.join(u" | ");
    }
    return rows;
}

QString noticeOnTop() {
    const AlertCard* card = cardOnShow();
    return card ? card->text() : QString();
}

void letNoticePass() {
    if (AlertCard* card = cardOnShow()) card->hide();
}

QStringList inBooks(const QString& statement) {
    QStringList rows;
    TZyQuery query = companyQuery();
    for (query.ExecSQL(statement); !query.atEnd(); query.next()) {
        QStringList cells;
        for (int field = 0; field < query.fieldCount(); ++field) cells << query.text(field).trimmed();
        rows << cells.join(u" | ");
    }
    return rows;
}

// Windows are painted from back to front, so the order of the list decides what covers what.
void saveScreen(const QString& name) {
    QWidgetList windows;
    for (const QWindow* handle : QGuiApplication::topLevelWindows())  // the newest first
        if (QWidget* window = QWidget::find(handle->isVisible() ? handle->winId() : 0)) windows.prepend(window);
    // The main window goes to the very back and must be visible, or it has no index to move. The
    // top window is added a second time, so it is painted over the rest.
    windows.move(windows.indexOf(&mainWindow()), 0);
    windows << &topWindow();
    if (QWidget* card = cardOnShow()) windows << card;
    if (QWidget* menu = QApplication::activePopupWidget()) windows << menu;

    QImage picture(mainWindow().screen()->size(), QImage::Format_RGB32);
    picture.fill(Qt::darkGray);
    QPainter painter(&picture);
    // Windows have global coordinates. On a screen that begins at x 1366, a window at 1466 lands
    // at 100 in the picture.
    painter.translate(-mainWindow().screen()->geometry().topLeft());
    for (QWidget* window : windows) {
        // One pixel more on each side leaves a dark edge round the window. The card goes without
        // it.
        if (window != cardOnShow()) painter.fillRect(window->geometry().adjusted(-1, -1, 1, 1), Qt::darkGray);
        painter.drawPixmap(window->geometry().topLeft(), window->grab());
    }
    const QDir folder(QStringLiteral(SUITE_SOURCE_DIR "/build/pictures"));
    folder.mkpath(QStringLiteral("."));
    picture.save(folder.filePath(name + ".png"));
}
