// What the books want the user to remember: open lines of the table Warning. A tick settles one.
#pragma once

#include <QWidget>

class QListWidget;

class Reminders : public QWidget {
public:
    explicit Reminders(QWidget* parent = nullptr);
    void reload();  // hides itself when there are none, or when the start form wants none shown
    int count() const;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QListWidget* m_list;
};
