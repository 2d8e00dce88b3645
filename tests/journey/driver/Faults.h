// What a person with a small screen or without sight would find missing in a window. Where there are two screens, she
// works on the second.
#pragma once

#include <QStringList>

class QWidget;

QStringList faultsOnScreen(const QWidget& window);
