// The picture behind a generated window.
#pragma once

#include <QString>

class QLabel;
class QWidget;

// Kind 1: one of our own pictures, "1" to "18"; kind 2: a file of the folder Bin, whatever path was stored. Anything
// else, and a file that isn't there, hides panel and picture.
void ShowFormBackground(QWidget* panel, QLabel* image, int kind, const QString& value);
