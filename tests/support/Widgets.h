// What tests of widgets share: a window that really has the keyboard, and pictures for people to look at.
#pragma once

#include <QImage>
#include <QString>

class QWidget;

// Shows the widget's window and waits until it is active: without this, typed keys find no focus.
void activate(QWidget* widget);

// Keys go where the keyboard is, as from a person: press, release, and what they set off.
void typeKey(int key, Qt::KeyboardModifiers modifiers = Qt::NoModifier);
void typeText(const QString& text);
void composeText();  // from now on typed text comes from an input method, as on some desktops and touch screens

// The widget at this place of the window gets the click, and the keyboard.
void click(QWidget* widget, const QPoint& position);
void doubleClick(QWidget* widget, const QPoint& position);
void drag(QWidget* widget, const QPoint& from, const QPoint& to);

// Writes build/pictures/NAME.png below a folder, usually that of the sources, and returns the picture.
QImage savePicture(QWidget* widget, const QString& name, const QString& below = {});
