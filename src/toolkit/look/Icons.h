// The program's icons: outlines in the theme's colour, sharp at every size. Names are those of icons.txt.
#pragma once

#include <QColor>
#include <QIcon>
#include <QString>

class QPainter;
class QRectF;

QIcon icon(const QString& name);
QIcon storedIcon(int number);  // a picture number of a menu or tile; an empty icon for unknown ones
QString iconName(int number);

void drawIcon(QPainter* painter, const QString& name, const QRectF& place, const QColor& colour);
