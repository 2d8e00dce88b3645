// The frame of a small modal window: title strip, a body that the window fills, a line for the reason of a refusal,
// and buttons that name their keys. Enter presses the focused button, else the first one; Ctrl+Enter always the first.
#pragma once

#include "session/Texts.h"

#include <QDialog>

#include <functional>

class QBoxLayout;
class QLabel;
class QPushButton;

Qt::LayoutDirection sessionDirection();

class DialogFrame : public QDialog {
public:
    explicit DialogFrame(const QString& iconName,
                         QWidget* parent = nullptr);  // without a parent: over the active window

    void setHeading(const QString& heading);  // also the window's caption, unless that was set
    QString heading() const { return m_heading; }
    QString refusal() const;

protected:
    QBoxLayout& body() { return *m_body; }
    // The first one is the filled one. A key such as "Ctrl+S" works whatever alphabet the keyboard writes.
    QPushButton* addButton(const QString& caption, const QString& key, std::function<void()> action);
    QPushButton* makeButton(const QString& caption, const QString& key, std::function<void()> action);  // for the body
    void addOkAndCancel(const QString& okKey = QStringLiteral("Enter"));
    void addClose();
    void refuse(const QString& reason);  // "" takes it away

    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool pressButtonOf(const QKeyEvent& event);  // for a body that keeps the keys to itself

private:
    QString m_icon, m_heading;
    QBoxLayout* m_body;
    QBoxLayout* m_buttonRow;
    QLabel* m_refusal;
    QPushButton* m_first = nullptr;
    QList<QPushButton*> m_buttons;
};
