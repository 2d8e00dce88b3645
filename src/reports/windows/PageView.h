// One page on a grey desk, drawn by the same function that prints it. Scrolling on at its edge turns the page.
#pragma once

#include "reports/pages/Page.h"

#include <QAbstractScrollArea>

class PageView : public QAbstractScrollArea {
public:
    static constexpr double wholePage = 0, pageWidth = -1;  // zooms that follow the window

    explicit PageView(QWidget* parent = nullptr);

    void setPage(Page page);
    const Page& page() const { return m_page; }
    void setZoom(double zoom);
    double scale() const;
    int widthOfPaper() const;  // in its own size, on its desk
    void highlight(int mark);  // and brings it into view; -1: none

    std::function<bool(int step)> turnPage;  // false: there is no page that way

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    QRectF paper() const;
    void setRanges();
    bool turnAtEdge(int step);

    Page m_page;
    double m_zoom = wholePage;
    int m_highlight = -1, m_wheel = 0;
};
