// The fields of one panel at their designed places. Where the panel is wider than that, the sheet stays at the side
// where reading starts, so that fields and labels keep together. Where it is narrower, the sheet can be scrolled, and
// follows the cursor.
#pragma once

#include "formbuilder/editors/FieldControls.h"

#include <vector>

class QScrollBar;

struct FieldCells {  // the panels of one form share them
    int count = 0;   // of the fullest line; up to two: the fields have their designed places
    int labelWidth = 0;
};

class FieldSheet : public QWidget {
    Q_OBJECT

public:
    explicit FieldSheet(QWidget* panel, bool leftToRight);

    void add(const FieldControls& field);
    const std::vector<FieldControls>& fields() const { return m_fields; }

    int designedWidth() const;
    void arrange(int designedWidth);  // all panels of a form get the same width, so that their columns stand in line
    int neededHeight() const;
    FieldCells neededCells() const;
    void setCells(const FieldCells& cells) { m_cells = cells; }  // before arrange()

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QRect placeOf(const FieldControls& field) const;
    bool hasCells() const { return m_cells.count > 2; }
    int topInCells(int designed) const;
    QRect placeInCells(const FieldControls& field) const;
    void RealignPanelEditors();
    void scrollTo(const QWidget& field);
    void place();
    void colourLabels();

    std::vector<FieldControls> m_fields;
    int m_designed = 0, m_width = 0;
    FieldCells m_cells;
    QScrollBar* m_bar;
    bool m_leftToRight;
};
