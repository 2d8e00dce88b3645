// A grid with one row for each column of another grid, and one column for each setting that a dialog lets the user
// change. Nothing reaches the columns before apply().
#pragma once

#include "toolkit/grids/ZyStringGrid.h"

enum class ColumnSetting { Shown, Width, Priority, FontSize, TitleSize, Colour, Printed, PrintWidth };

class ColumnSheet : public TZyStringGrid {
public:
    ColumnSheet(QList<TZyColumn*> columns, QList<ColumnSetting> settings);

    QString problem();  // goes to the first cell without a usable value, and tells why; "": all cells are fine
    void apply();
    QWidget* afterLastRow = nullptr;  // takes the focus when Enter leaves the last row

    QSize sizeHint() const override;

protected:
    bool gridKey(QKeyEvent& event) override;

private:
    QList<TZyColumn*> m_columns;
    QList<ColumnSetting> m_settings;
};
