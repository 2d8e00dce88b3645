// The goods beside the rows of a quick sale, as buttons to touch or as two grids. Above them stand the definition's
// own buttons for goods that sell most.
#pragma once

#include "forms/document/DocumentCall.h"

#include <QWidget>

class FormFrame;
class QBoxLayout;

class GoodsPane : public QWidget {
public:
    static GoodsPane& of(CommandWindow& window);  // a script error in a window without one

    virtual void showGroups(TZyQuery& groups) = 0;
    virtual void showItems(TZyQuery&) {}  // buttons show only what a group holds
    virtual void showItemsOfGroup() {}

protected:
    explicit GoodsPane(FormFrame& window);

    FormFrame& sale() const { return m_window; }
    QBoxLayout& column() const { return *m_column; }
    // What a touch starts. As after a key, the cell being typed is stored first and an error is shown.
    void perform(const std::function<void(DocumentCall&)>& work);
    static void runAfterPick(DocumentCall& call);  // the commands that FillGridKala named

private:
    FormFrame& m_window;
    QBoxLayout* m_column;
};

GoodsPane* newGoodsButtons(FormFrame& window);
GoodsPane* newGoodsGrids(FormFrame& window, const TEventEdit& columnScripts);
