// The editors of a filter's fields in two columns, for the filter dialog or any other window. Enter and the arrows
// walk, F2 opens the picker of a code, an empty field means no limit.
//
//     auto* panel = new FilterPanel(FilterModel(filterFields(form)), window);
//     connect(panel, &FilterPanel::walkedThrough, …);
//     if (panel->take()) load(panel->model().result(fixedCondition).conditions);
#pragma once

#include "pickers/filter/FilterModel.h"

#include <QWidget>

class QGridLayout;
class QLabel;
class QLineEdit;

class FilterPanel : public QWidget {
    Q_OBJECT

public:
    explicit FilterPanel(FilterModel model, QWidget* parent = nullptr);

    // Reads the editors into the model. False: one was refused, and has the focus.
    bool take();
    const FilterModel& model() const { return m_model; }
    void setEntry(int field, const FilterEntry& entry);
    void clear();

    // By the name in FilterWords; the first editor for any other name, null without fields. The editors are children
    // named "FarFrom" + column and "FarTo" + column for a range, else like their column.
    QWidget* editor(const QString& fieldName = {}) const;

Q_SIGNALS:
    void walkedThrough();                 // Enter in the last field
    void refused(const QString& reason);  // "" once it is mended

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct Editor {
        int field = 0;
        bool upperEnd = false;
        QWidget* widget = nullptr;
        QLabel* name = nullptr;     // shows the name that belongs to the typed code
        QString lookedUpText = {};  // the last text whose codes were looked up
    };

    void addField(int field);
    void addEditor(int field, bool upperEnd, const QString& caption);
    void addPeriodButtons(int field);
    void endLine();
    void showEntry(Editor& editor);
    void readEntries();
    bool findCodes(Editor& editor);
    void pickCode(Editor& editor);
    bool leave(Editor& editor);
    bool takeKey(int place, const QKeyEvent& key);
    void refuse(const Editor& editor, const QString& reason);

    FilterModel m_model;
    QList<Editor> m_editors;
    QGridLayout* m_grid;
    int m_cell = 0;  // next free half of a line
};

// One line for a value of this kind: dates, numbers and codes are written left to right from the reading side.
void shapeValueEdit(QLineEdit& edit, FilterValue kind);
