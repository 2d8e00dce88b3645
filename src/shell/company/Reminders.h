// What the books want the user to remember: open lines of the table Warning. A tick settles one.
#pragma once

#include "shell/window/Plate.h"

class QListWidget;

class Reminders : public Plate {
public:
    explicit Reminders(QWidget* parent = nullptr);
    void reload();  // hides itself when there are none, or when the start form wants none shown
    int count() const;

private:
    QListWidget* m_list;
};
