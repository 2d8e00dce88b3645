// The goods beside the rows of a quick sale, as buttons to touch or as two grids. Above the goods stand the
// definition's own buttons, as for items that sell most.
#pragma once

#include "forms/document/DocumentCall.h"

#include <QWidget>

class FormFrame;
class QBoxLayout;

class GoodsPane : public QWidget {
public:
    static GoodsPane& of(CommandWindow& window);  // throws a script error if the window has no such pane

    virtual void showGroups(TZyQuery& groups) = 0;
    virtual void showItems(TZyQuery&) {}  // does nothing for buttons, which show only the items of a group
    virtual void showItemsOfGroup() {}

protected:
    explicit GoodsPane(FormFrame& window);

    FormFrame& sale() const { return m_window; }
    QBoxLayout& column() const { return *m_column; }
    // Runs what a touch starts. As with a key, the cell being typed is stored first, and an error is shown.
    void perform(const std::function<void(DocumentCall&)>& work);
    // Runs the commands that the step FillGridKala has named for picked items.
    static void runAfterPick(DocumentCall& call);

private:
    FormFrame& m_window;
    QBoxLayout* m_column;
};

GoodsPane* newGoodsButtons(FormFrame& window);
GoodsPane* newGoodsGrids(FormFrame& window, const TEventEdit& columnScripts);
