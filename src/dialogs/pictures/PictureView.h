// Shows a picture whole, or enlarged and moved with wheel, mouse and arrows. Turning changes the view, never the file.
// Without a picture it shows an icon and a note, such as the path of a file that is missing.
#pragma once

#include <QImage>
#include <QWidget>

class PictureView : public QWidget {
public:
    explicit PictureView(QWidget* parent = nullptr);

    void setPicture(const QImage& picture);
    void setNote(const QString& iconName, const QString& note);
    void setFile(const QString& stored);  // the path in a cell
    const QImage& picture() const { return m_picture; }
    QString note() const { return m_note; }

    void zoom(int steps);
    void turn();

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    QSizeF shownSize() const;
    void shift(const QPointF& by);

    QImage m_picture, m_fitted;
    QString m_icon, m_note;
    int m_zoom = 0;
    QPointF m_shift, m_grip;
};
