// The search box beside the tools of a list, and at the far end how many rows it has.
#pragma once

#include <QWidget>

struct Phrase;
class QLabel;
class QLineEdit;

class SearchStrip : public QWidget {
public:
    SearchStrip(const Phrase& hint, QWidget* parent);
    void setCount(int shown, int whole);  // whole is -1 while the list isn't narrowed

    QLineEdit* const EdtSearch;

private:
    QLabel* m_count;
};
