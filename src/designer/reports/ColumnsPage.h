// The printed columns of a form's grid: a list with a tick each, in the order of the paper, the sheet of the chosen
// one, and the first page as it would be printed.
#pragma once

#include "designer/forms/DesignerParts.h"
#include "designer/forms/PropertySheet.h"

class PageView;
class QLabel;

class ColumnsPage : public QWidget {
public:
    ColumnsPage(Draft& draft, const ButtonMaker& makeButton);

    void showDraft();  // the row at the cursor's place stays chosen
    void forgetPlace();
    void focusList();
    bool enter();   // from the list into the sheet; false where the keyboard is elsewhere
    bool escape();  // and back

private:
    TDualList* columnOf(const QTreeWidgetItem* item);
    void showCells(QTreeWidgetItem& item);
    void showPaper();
    void tick(QTreeWidgetItem& item);
    void move(int steps);

    Draft& m_draft;
    QTreeWidget* m_list;
    PropertySheet* m_sheet;
    PageView* m_paper;
    QLabel* m_problem;
};
