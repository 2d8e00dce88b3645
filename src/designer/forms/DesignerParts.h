// Small parts that the designer's windows are put together from. Whoever takes a widget into a layout owns it.
#pragma once

#include <QWidget>

#include <functional>

class QKeyEvent;
class QLineEdit;
class QPlainTextEdit;
class QPushButton;
class QTreeWidget;
class QTreeWidgetItem;

// A button whose key works in the whole window while the button is on show.
using ButtonMaker =
    std::function<QPushButton*(const QString& caption, const QString& key, std::function<void()> action)>;

void writeFromLeft(QWidget& widget);
template <class Widget>
Widget* asCode(Widget* widget) {  // left to right, with Latin digits
    writeFromLeft(*widget);
    return widget;
}
QPlainTextEdit* codeLines();

void dressList(QTreeWidget& list, const QStringList& titles);
QTreeWidget* recordList(const QStringList& titles);
QTreeWidgetItem* addSection(QTreeWidget& list, const QString& title);
// Hides the rows without its text; the arrows move in the list. A row whose first cell is the text becomes current.
QLineEdit* searchBox(QTreeWidget& list, const QString& hint);
void filterList(QTreeWidget& list, const QString& text);

bool isControlKey(const QKeyEvent& event, int key);  // in any alphabet
void fitToScreen(QWidget& window, const QSize& wanted);
