// Two lists side by side, what is offered and what is chosen, and four buttons that move lines between them. The space
// bar and a double click move the current line of either list.
#pragma once

#include "pickers/PickList.h"

class TfrmSelectColumns : public QWidget {
public:
    TfrmSelectColumns(const QString& sourceCaption, const QString& destCaption, QWidget* parent = nullptr);

    PickList* const ListBoxSource;
    PickList* const ListBoxDest;

    void add() { moveCurrent(*ListBoxSource, *ListBoxDest); }
    void remove() { moveCurrent(*ListBoxDest, *ListBoxSource); }
    void addAll() { moveAll(*ListBoxSource, *ListBoxDest); }
    void removeAll() { moveAll(*ListBoxDest, *ListBoxSource); }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    static void moveCurrent(PickList& from, PickList& to);
    static void moveAll(PickList& from, PickList& to);
};
