// What the main window shows while no form stands in it: company and day, the menu's tiles, and the day's note.
#pragma once

#include "catalog/menus/MenuActions.h"
#include "shell/window/BoardPlan.h"

#include <QAbstractButton>
#include <QDate>
#include <QScrollArea>

#include <functional>
#include <vector>

class HomeFigures;
class Reminders;
class UserList;
class QLabel;
class QPlainTextEdit;

class Tile : public QAbstractButton {
public:
    Tile(QAction* action, QWidget* parent);
    QAction* action() const { return m_action; }

    std::function<void()> dragged;  // to another place, or with Shift to another size

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    QAction* m_action;
    QPoint m_grabbed;
    bool m_isDragged = false;
};

class DayNote : public QWidget {
public:
    explicit DayNote(QWidget* parent = nullptr);
    void showDay(QDate day);

protected:
    void paintEvent(QPaintEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    bool save();       // false: there was nothing to keep
    void keepTyped();  // keeps a text that nobody saved yet

    QDate m_day = QDate::currentDate();
    QString m_stored;  // the note's text when it came on show
    QLabel* m_title;
    QPlainTextEdit* m_text;
};

class TileBoard : public QScrollArea {
public:
    explicit TileBoard(QWidget* parent = nullptr);

    void setCompany(const QString& name, const QString& behindDay);
    void showToday();  // also in a program that was open overnight
    void reloadReminders();
    void setPicture(const QPixmap& picture);  // behind everything; empty: none
    void setBackdrop(int number);  // the program's backdrops, 1 to 18, show where there is no picture; 1 is plain
    void showUsers(bool on);
    void showTiles(const std::vector<MenuEntry>& entries, MenuActions& actions, bool movable = mayChangeForAll());
    void groupTiles();   // by the options, a group for each menu; nothing while they give no size
    void showFigures();  // of trade, below the tiles
    HomeFigures* figures() const { return m_figures; }  // null: nobody wants them
    void clear();
    void focusFirstTile();
    const QList<Tile*>& tiles() const { return m_tiles; }

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void place();
    void storePlace(qsizetype index, int menuCode);

    class Backdrop;
    Backdrop* m_content;
    QLabel* m_company;
    QLabel* m_day;
    QString m_behindDay;
    DayNote* m_note;
    Reminders* m_reminders;
    UserList* m_users;
    HomeFigures* m_figures = nullptr;
    QList<Tile*> m_tiles;
    QList<int> m_menus;  // of each tile
    BoardSizes m_sizes;
    BoardPlan m_plan;
};
