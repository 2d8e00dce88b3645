// Shows a layout at its real size, with names in place of values, drawn by the function that prints it. Mouse and
// keyboard move the chosen element and change its size.
#pragma once

#include "designer/reports/Elements.h"

#include <QWidget>

class LayoutCanvas : public QWidget {
public:
    explicit LayoutCanvas(Design& design);

    void showDesign();                       // after a change from outside
    int chosen() const { return m_chosen; }  // index of its row; -1: only a band is chosen
    int band() const { return m_band; }
    void choose(int element);
    void chooseBand(int band);  // chooses the band's first element, too
    QRectF onScreen(int band, const QRectF& place) const;
    QRectF chosenOnScreen() const;

    std::function<void()> chose, moved, opened;  // moved: once a key, or when the mouse lets go
    std::function<void(int band, const QPointF& corner)> dropped;

private:
    struct Drag {
        QPointF grip;  // within the element
        QPoint pressed;
        Qt::Edges edges;  // none: the whole element
        Design before;
        bool hasBegun = false;
    };

    TDualList& element() const { return m_design.rows[size_t(m_chosen)]; }
    int bandAt(double y) const;
    QPointF inBand(int band, const QPointF& point) const;
    int elementAt(const QPointF& point) const;
    Qt::Edges edgesAt(const QPointF& point) const;
    QRectF withinPage(QRectF place) const;

    void paintEvent(QPaintEvent* event) override;
    void paintBand(QPainter& painter, int band) const;
    void paintElements(QPainter& painter, int band) const;
    void paintChoice(QPainter& painter) const;

    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void dragTo(const QPointF& point, bool snaps);

    void keyPressEvent(QKeyEvent* event) override;
    void walk(const QPoint& way);
    void step(const QPoint& way, Qt::KeyboardModifiers held);
    void put(int band, const QRectF& place);

    Design& m_design;
    int m_chosen = -1, m_band = 0;
    double m_width = 0;
    bool m_rightToLeft = true;
    std::array<double, bandCount + 1> m_tops{};  // of the bands' strips, and the end; they stay during a drag
    std::optional<Drag> m_drag;
};
