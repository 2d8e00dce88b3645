// What a person sees of the program, and what its books hold. All of it runs in the program's thread.
#pragma once

#include <QStringList>

class GridTable;
class QWidget;

QWidget& topWindow();
void activateTopWindow();  // as a window manager would; without a screen nobody does

QString wordsIn(const QWidget& window);    // title and labels of the window
QString allTextIn(const QWidget& window);  // title, labels, fields and the columns on show
QString fieldWithCursor();                 // a column, or "Master.X"
GridTable& gridOnTop();
QStringList rowsOnTop(const QStringList& fields);  // cells with " | " between them; an empty last row is left out
QString noticeOnTop();                             // the card in the corner, if it lies above all windows
void letNoticePass();                              // journeys are quicker than its few seconds

// What the books hold: the rows of a Select, cells with " | " between them.
QStringList inBooks(const QString& statement);

void saveScreen(const QString& name);  // build/pictures/NAME.png, all windows as they lie on each other
