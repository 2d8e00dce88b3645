// The card of the main window that names the users, and marks those who are logged on.
#pragma once

#include <QWidget>

class QListWidget;

class UserList : public QWidget {
public:
    explicit UserList(QWidget* parent = nullptr);
    void reload();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QListWidget* m_list;
};
