// What is wrong in the active year's books, a line a fault.
#pragma once

#include <QStringList>

QStringList bookFaults();
