// The page of the report designer on which elements are added, placed and changed: the canvas, and the sheet of the
// chosen one. Each change can be undone until the draft is saved or read again.
#pragma once

#include "designer/forms/DesignerParts.h"
#include "designer/forms/PropertySheet.h"

class FieldList;
class LayoutCanvas;
class QScrollArea;

class LayoutPage : public QWidget {
public:
    LayoutPage(Draft& draft, FieldList& fields, const ButtonMaker& makeButton);

    void showDraft();  // the element that was chosen stays so
    void forgetPlace() { m_chosenKey.clear(); }
    void focusCanvas();
    bool enter();   // from the fields onto the page, from there into the sheet; false where the keyboard is elsewhere
    bool escape();  // back onto the page; false where the keyboard is there already or elsewhere

private:
    using Rows = std::vector<TDualList>;

    void showChosen();
    void noteChange();
    void add(int band, std::optional<QPointF> corner);
    void remove();
    void undo();

    Draft& m_draft;
    FieldList& m_fields;
    LayoutCanvas* m_canvas;
    QScrollArea* m_desk;
    PropertySheet* m_sheet;
    QString m_chosenKey;
    Rows m_lastRows;
    std::vector<std::pair<Rows, int>> m_history;  // for each change: the rows before, and the changed element
};
