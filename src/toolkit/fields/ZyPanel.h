// The panel behind headers and button bars: a gradient in bands with a frame line, centred in its parent. Definitions
// store its colours, which the theme translates while painting.
#pragma once

#include "toolkit/table/ZyColumn.h"

#include <QWidget>

// clang-format off
enum TGradientStyle {
    GsTopToBottom, GsBottomToTop, GsLeftToRight, GsRightToLeft, GsEdgesToCenter, GsCenterToEdges, GsHCenterToEdges,
    GsEdgesToHCenter, GsVCenterToEdges, GsEdgesToVCenter, GsTopLeft, GsBottomLeft, GsTopRight, GsBottomRight,
    GsEllipticIn, GsEllipticOut
};
// clang-format on

struct PanelSettings {
    bool CenterShow = false;  // stays in the middle of its parent when its size changes
    bool GradientShow = false;
    bool DrawLine = false;
    TColor LineColor = 0xFF0000;
    int LineWidth = 3;
    TColor OneColor = 0xFFFFFF, TwoColor = 0xFF0000;
    TGradientStyle Style = GsTopToBottom;
    int Step = 20;  // number of bands
};

class TZyPanel : public QWidget {
    Q_OBJECT

public:
    explicit TZyPanel(QWidget* parent = nullptr);
    const PanelSettings& settings() const { return m_settings; }
    void setSettings(const PanelSettings& settings);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void centre();
    PanelSettings m_settings;
};

void drawGradient(QPainter& painter, const QRect& area, TGradientStyle style, int step, const QColor& one,
                  const QColor& two);
