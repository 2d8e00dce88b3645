// Short messages that close themselves once they can have been read, and never take the keyboard: a white card with a
// coloured edge in the main window's lower corner. Over a form it hangs from the upper edge, behind the tools, where
// nobody clicks or types; a higher one lies over the end of the rows. A new one replaces the one on show, unless nobody
// can have read that yet.
#pragma once

#include "session/Services.h"

#include <QTimer>
#include <QWidget>

class AlertCard : public QWidget {
public:
    static constexpr const char* toolsAbove =
        "toolsAbove";  // property of a form without a title strip: it stands below

    AlertCard(QWidget* window, bool error);

    void pop(const QString& text, const QString& header);
    QString text() const { return m_text; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void place();
    int textWidth() const;

    bool m_error;
    QString m_text, m_header;
    QTimer m_closing, m_unread;
};

class AlertService : public Alerts {
public:
    explicit AlertService(QWidget* window);
    void show(const QString& text, const QString& header, bool error) override;

private:
    AlertCard* m_notice;
    AlertCard* m_error;
};
