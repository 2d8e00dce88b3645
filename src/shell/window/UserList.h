// The card of the main window that names the users, and marks those who are logged on.
#pragma once

#include "shell/window/Plate.h"

class QListWidget;

class UserList : public Plate {
public:
    explicit UserList(QWidget* parent = nullptr);
    void reload();

private:
    QListWidget* m_list;
};
