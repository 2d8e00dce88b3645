// The unit that a new item gets unless somebody says another one.
#pragma once

#include <QStringList>

QString usualUnitOf(const QStringList& choices);  // the first choice, if it stands for single pieces; else ""
QString usualUnitOfGoods();                       // by the choices in the window of a new item
