// The search box above a list, and at the far end how many rows it has.
#pragma once

#include <QWidget>

class QLabel;
class QLineEdit;

class SearchStrip : public QWidget {
public:
    explicit SearchStrip(QWidget* parent);
    void setCount(int shown, int whole);  // whole is -1 while the list isn't narrowed

    QLineEdit* const EdtSearch;

private:
    QLabel* m_count;
};
