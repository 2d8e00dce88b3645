// Places of header fields. A field without a stored place takes the next one of two columns: even numbers on the side
// where reading starts, odd ones on the other.
#include "formbuilder/editors/FieldSheet.h"

#include "formbuilder/editors/FieldCells.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QEvent>
#include <QLabel>
#include <QScrollBar>

#include <algorithm>
#include <set>
#include <utility>

namespace {

constexpr int linePitch = 25, firstLine = 5;
constexpr int usualWidth = 150;                             // of an editor
constexpr int leftColumn = 120, rightColumnFromEdge = 300;  // left edges of editors of the usual width
constexpr int twoColumns = 860, twoNarrowColumns = 680;
constexpr int edgeMargin = 16;
constexpr int cellPitch = 28, narrowestCell = 220, buttonRoom = 30, labelRoom = 18, joinedGap = 4;
constexpr double enoughForFirst = 0.6;  // of the room in a narrow cell, which two fields share

int cellsOf(const FieldControls& field) {
    return cellsTaken(field.editor->column().Width, field.editor->column().Title);
}

bool isInLine(const FieldControls& field, int top) {
    return field.editor->column().ViewLeft == 0 && top != 0 && field.editor->column().ViewTop == top;
}

// Two fields share the room of a cell as they were designed, so that a name has more of it than its code. In a narrow
// cell the code comes first. A balance that is only read has its side close by, however wide the cell is.
int joinedWidth(const FieldControls& first, const FieldControls& joined, int room) {
    const int own = first.editor->column().Width, others = joined.editor->column().Width;
    const int least = std::min(own, int(room * enoughForFirst));
    return room - (first.editor->column().ReadOnly ? least : std::max(room * own / std::max(1, own + others), least));
}

}  // namespace

FieldSheet::FieldSheet(QWidget* panel, bool leftToRight)
    : QWidget(panel), m_bar(new QScrollBar(Qt::Horizontal, panel)), m_leftToRight(leftToRight) {
    panel->installEventFilter(this);
    m_bar->setLayoutDirection(leftToRight ? Qt::LeftToRight : Qt::RightToLeft);
    m_bar->hide();
    connect(m_bar, &QScrollBar::valueChanged, this, &FieldSheet::place);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, const QWidget* field) {
        if (field && m_bar->isVisible() && isAncestorOf(field)) scrollTo(*field);
    });
    colourLabels();
}

void FieldSheet::colourLabels() {
    QPalette colours = palette();
    colours.setColor(QPalette::WindowText, theme().text2);
    setPalette(colours);
}

void FieldSheet::add(const FieldControls& field) {
    m_fields.push_back(field);
}

int FieldSheet::designedWidth() const {
    int width = 0;
    for (const FieldControls& field : m_fields) {
        const TZyColumn& column = field.editor->column();
        const int label = field.label->fontMetrics().horizontalAdvance(field.label->text());
        width =
            std::max(width, column.ViewLeft == 0 ? twoColumns : column.ViewLeft + column.Width + label + edgeMargin);
    }
    return width;
}

FieldCells FieldSheet::neededCells() const {
    FieldCells cells;
    for (const FieldControls& field : m_fields) {
        int inLine = 0;
        for (const FieldControls& other : m_fields)
            if (isInLine(other, field.editor->column().ViewTop)) inLine += std::min(cellsOf(other), 1);
        cells.count = std::max(cells.count, inLine);
        cells.labelWidth =
            std::max(cells.labelWidth, field.label->fontMetrics().horizontalAdvance(field.label->text()));
    }
    return cells;
}

// A line whose fields are all hidden leaves no gap.
int FieldSheet::topInCells(int designed) const {
    std::set<int> tops;
    for (const FieldControls& field : m_fields)
        if (const int top = field.editor->column().ViewTop; top <= designed) tops.insert(top);
    int gaps = 0, before = designed;
    for (const int top : tops) gaps += std::max(0, top - std::exchange(before, top) - cellPitch);
    return designed - gaps;
}

// Measured from where reading starts: label, editor, its button.
QRect FieldSheet::placeInCells(const FieldControls& field) const {
    const TZyColumn& column = field.editor->column();
    int before = 0;
    for (const FieldControls* other = m_fields.data(); other != &field; ++other)
        if (isInLine(*other, column.ViewTop)) before += cellsOf(*other);
    const int cell = (m_width - edgeMargin) / m_cells.count;
    int start = edgeMargin / 2 + before * cell + m_cells.labelWidth + labelRoom;
    int end = edgeMargin / 2 + std::min(before + cellsOf(field), m_cells.count) * cell - buttonRoom;
    const FieldControls* next = &field != &m_fields.back() ? &field + 1 : nullptr;
    const int room = cell - m_cells.labelWidth - labelRoom - buttonRoom;
    if (cellsOf(field) == 0 && &field != &m_fields.front()) {
        const FieldControls& former = *(&field - 1);
        const bool isBehindButton = former.button && !field.button;
        if (isBehindButton) end += buttonRoom - joinedGap;  // the former field's button stands between the two
        start = end - joinedWidth(former, field, room);
    } else if (next && cellsOf(*next) == 0)
        end -= joinedWidth(field, *next, room) + joinedGap;
    return {m_leftToRight ? start : m_width - end, topInCells(column.ViewTop), end - start, editorHeight};
}

// Editors that are wider or narrower than usual keep the edge beside their label, so that labels stand in one line.
// What a narrow window lacks is taken from the wide ones.
QRect FieldSheet::placeOf(const FieldControls& field) const {
    const TZyColumn& column = field.editor->column();
    if (hasCells() && isInLine(field, column.ViewTop)) return placeInCells(field);
    const int top = column.ViewTop != 0 ? column.ViewTop : field.index / 2 * linePitch + firstLine;
    if (column.ViewLeft != 0) return {column.ViewLeft, top, column.Width, editorHeight};
    const int missing = std::max(0, twoColumns - m_width);
    int width = column.Width <= usualWidth ? column.Width : std::max(usualWidth, column.Width - missing);
    const int left = (field.index % 2 == 0) != m_leftToRight ? m_width - rightColumnFromEdge : leftColumn;
    // The field grows towards the left edge.
    if (!m_leftToRight) width = std::min(width, left + usualWidth - edgeMargin);
    return {m_leftToRight ? left : left + usualWidth - width, top, width, editorHeight};
}

void FieldSheet::arrange(int designedWidth) {
    m_designed = designedWidth;
    m_width = 0;
    RealignPanelEditors();
}

int FieldSheet::neededHeight() const {
    int bottom = 0;
    for (const FieldControls& field : m_fields) bottom = std::max(bottom, placeOf(field).bottom() + 6);
    return bottom;
}

void FieldSheet::RealignPanelEditors() {
    const QWidget* panel = parentWidget();
    const bool isLaidOut = panel->testAttribute(Qt::WA_Resized);  // false: the panel has no real width yet
    const bool placedHere = std::any_of(m_fields.begin(), m_fields.end(), [](const FieldControls& field) {
        return field.editor->column().ViewLeft == 0;
    });
    const int width = hasCells() ? std::max(panel->width(), m_cells.count * narrowestCell)
                      : placedHere && isLaidOut
                          ? std::clamp(panel->width(), std::min(twoNarrowColumns, m_designed), m_designed)
                          : m_designed;
    if (std::exchange(m_width, width) != width)
        for (const FieldControls& field : m_fields) placeFieldControls(field, placeOf(field), m_leftToRight);
    const int beyond = isLaidOut ? std::max(0, m_width - panel->width()) : 0;
    if (m_bar->isHidden() == (beyond > 0)) {
        m_bar->setVisible(beyond > 0);
        parentWidget()->setFixedHeight(neededHeight() + (beyond > 0 ? m_bar->sizeHint().height() : 0));
    }
    m_bar->setRange(0, beyond);
    m_bar->setPageStep(panel->width());
    m_bar->setSingleStep(narrowestCell / 4);
    place();
}

void FieldSheet::place() {
    const QWidget* panel = parentWidget();
    const int barHeight = m_bar->isHidden() ? 0 : m_bar->sizeHint().height();
    const int height = std::max(panel->height() - barHeight, neededHeight());
    m_bar->setGeometry(0, panel->height() - barHeight, panel->width(), barHeight);
    m_bar->raise();
    if (m_leftToRight)
        setGeometry(-m_bar->value(), 0, std::max(panel->width(), m_width), height);
    else
        setGeometry(panel->width() - m_width + m_bar->value(), 0, m_width, height);
}

// With its label, which stands where reading starts.
void FieldSheet::scrollTo(const QWidget& field) {
    const int left = field.mapTo(this, QPoint()).x(), right = left + field.width();
    const int start = (m_leftToRight ? left : m_width - right) - m_cells.labelWidth - 2 * labelRoom;
    const int end = (m_leftToRight ? right : m_width - left) + buttonRoom;
    if (start < m_bar->value())
        m_bar->setValue(start);
    else if (end > m_bar->value() + parentWidget()->width())
        m_bar->setValue(end - parentWidget()->width());
}

bool FieldSheet::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::Resize && watched == parent()) RealignPanelEditors();
    if (event->type() == QEvent::PaletteChange && watched == parent()) colourLabels();
    return QWidget::eventFilter(watched, event);
}
