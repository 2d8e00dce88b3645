#pragma once

#include <QFont>

// For texts that somebody typed. "103,104" may be two codes there; in those of the program it is an amount.
QFont typedFont(double points = 10, bool bold = false);
