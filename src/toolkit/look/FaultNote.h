// A word why a text isn't taken, below its editor until that is changed. It takes neither the keyboard nor a click.
#pragma once

#include <QString>

class QLineEdit;

void showFaultBelow(QLineEdit& editor, const QString& why);
