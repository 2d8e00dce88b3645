// What a person with a small screen or without sight would find missing in a window.
#pragma once

#include <QStringList>

class QWidget;

QStringList faultsOnScreen(const QWidget& window);
