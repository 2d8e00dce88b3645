// What every editor of a field outside the grid has in common: it is bound to one column, keeps the column's value in
// step with what it shows, and runs the scripts that the definition attached to entering, leaving, clicking.
#pragma once

#include "toolkit/table/GridTable.h"

#include <QFocusEvent>
#include <QWidget>

#include <optional>

enum class ColumnEvent { Enter, Exit, Button, Click, DropDown };

// Runs the column's handler and answers its text. Nothing: the column has no handler, or it failed, and the editor
// keeps its text.
std::optional<QString> fireColumnEvent(TZyColumn& column, ColumnEvent event);

class ColumnEditor {
public:
    explicit ColumnEditor(TZyColumn& column);
    virtual ~ColumnEditor() { detach(); }
    ColumnEditor(const ColumnEditor&) = delete;
    ColumnEditor& operator=(const ColumnEditor&) = delete;

    TZyColumn& column() const { return m_column; }
    void detach() { *m_bound = false; }  // before its column goes, while the widget may still be in an event

    virtual QWidget* widget() = 0;
    virtual QString shownText() const = 0;
    virtual void refresh() = 0;                            // shows the column's value, or its default
    virtual void loadFromGrid(const GridTable& grid) = 0;  // the field of the grid's current row
    virtual void storeValue() = 0;                         // what is shown becomes the column's value

protected:
    virtual void showValue(const QString& value) = 0;  // as the column's type writes it
    void keepValue(const QString& value);              // a changed value marks its header as modified
    // A script may rebuild or close the form. False: nothing of this editor may be touched any more.
    bool run(ColumnEvent event, std::optional<QString>& result);
    bool isBound() const;
    // Focus that only went to a menu, a list or another window hasn't left the field.
    bool entersField(const QFocusEvent& event);
    bool leavesField(const QFocusEvent& event);

private:
    void showWritten();

    TZyColumn& m_column;
    const bool m_hasTable;
    std::weak_ptr<const void> m_tableLife;
    std::shared_ptr<bool> m_bound = std::make_shared<bool>(true);
    bool m_entered = false;
    bool m_passing = false;  // a value is on its way between editor and column: it must not come back
};

ColumnEditor* columnEditor(QWidget* widget);  // null for other controls

// For the arrows: to the next or previous control. Fields that can't be typed in are passed by, as Enter does it.
void focusNeighbour(const QWidget& field, bool next);

// Texts start where the window is read from; numbers, too, although they are written left to right.
Qt::Alignment fieldAlignment(const QWidget* panel);
