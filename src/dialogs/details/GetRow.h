// Edits one record, a line a column. Enter walks down and saves on the last line. The window works on copies of the
// columns, which is what their handlers see; the caller's list changes only when the record is saved.
#pragma once

#include "dialogs/DialogFrame.h"
#include "toolkit/table/ZyColumnList.h"

class TZyRStringGrid;

struct RecordWindowWidths {  // for the next window only; a title of 0 leaves both to the window
    int title = 0, window = 0;
};
RecordWindowWidths& recordWindowWidths();

class TFrmGetRow : public DialogFrame {
public:
    explicit TFrmGetRow(QWidget* parent = nullptr);

    // 1 saved, 2 cancelled. A first column without a field name is the list's row-state column, not a line.
    int ShowForm(const QString& caption, TZyColumnList& list, TFormMode mode);
    static QString FixSize(TZyColumn& column, int col, int row);  // a save handler: exactly MaxLength characters

    void accept() override;
    void reject() override;

private:
    void fill(TZyColumnList& list, int first);
    void fitSize();
    QStringList values() const;
    QString objectionTo(TZyColumn& column);

    TZyRStringGrid* m_grid;
    QStringList m_opened;  // the values at the start
};
