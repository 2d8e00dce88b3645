// Buttons beside each other. Where the window is too narrow for all of them the rest stands on further lines, and no
// caption is cut.
#pragma once

#include <QHBoxLayout>

class LineLayout : public QHBoxLayout {
public:
    explicit LineLayout(Qt::Alignment alignment = Qt::AlignLeading) : m_alignment(alignment) {}

    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override;
    int minimumHeightForWidth(int width) const override { return heightForWidth(width); }
    QSize minimumSize() const override;
    void setGeometry(const QRect& place) override;

private:
    struct Line {
        int first, end, width, height;  // of its items
    };
    std::vector<Line> linesFor(int width) const;

    Qt::Alignment m_alignment;
};
