// Buttons to touch, and a board that lays them out in lines. A touched button never takes the keyboard from the
// document's rows.
#pragma once

#include <QAbstractButton>

inline constexpr int tileGap = 6, touchHeight = 44;

class TouchButton : public QAbstractButton {
public:
    TouchButton(const QString& text, QWidget* parent);

protected:
    void paintEvent(QPaintEvent* event) override;
};

class TouchBoard : public QWidget {
public:
    TouchBoard(QSize tileSize, QWidget* parent);

    TouchButton* add(const QString& text);
    void clear();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void place(qsizetype index);

    QSize m_tileSize;
    QList<TouchButton*> m_tiles;
};
