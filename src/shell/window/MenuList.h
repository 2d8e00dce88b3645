// A list of captions that stands docked at the reading side of the main window: the program's modules while no company
// is open, or the entries of a start form that wants a list in place of tiles. It only shows; menus and keys do the
// work.
#pragma once

#include "toolkit/grids/ZyStringGrid.h"

class MenuList : public QWidget {
public:
    explicit MenuList(QWidget* parent = nullptr);

    void showCaptions(const QString& title, const QStringList& captions);
    void showModules();
    void showEntriesOf(int objectId);
    int count() const { return m_grid->table().rowCount() - 1; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QString m_title;
    TZyStringGrid* m_grid;
};
