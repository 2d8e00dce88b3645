// Draws a chart in the theme's colours, or for paper. The marks above bars and points are painted here, since they are
// written like every other amount of the program.
#pragma once

#include "forms/list/chart/ChartData.h"

#include <QChartView>

class ChartView : public QChartView {
public:
    enum class Ground { Screen, Paper };
    explicit ChartView(Ground ground, QWidget* parent = nullptr);

    void draw(const ChartData& figures, const ChartLook& look);
    static QImage onPaper(const ChartData& figures, const ChartLook& look);

protected:
    void drawForeground(QPainter* painter, const QRectF& dirty) override;

private:
    void addBars();
    void addLines();
    void addPie();
    void addAxes();
    QColor colorOf(size_t index) const;
    QBrush brushOf(const QColor& color) const;
    QString markOf(Amount value) const;

    QColor m_ground, m_text, m_lines;
    ChartData m_data;
    ChartLook m_look;
    Amount m_total;  // of the first series, without signs
};
