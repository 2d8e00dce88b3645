// Shows a page on a grey desk, drawn by the function that prints it. Scrolling on at the page's edge turns the page.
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
    int widthOfPaper() const;  // unscaled, with the desk's margins
    void highlight(int mark);  // marks a found text and brings it into view; -1: takes the mark away

    std::function<bool(int step)> turnPage;  // false: this was the first or last page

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
