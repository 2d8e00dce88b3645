/*
 * Shows a message in a coloured label below a line edit, has it read out and beeps. The whole
 * program has one such label at a time: a new call deletes the former, and the next change of the
 * editor's text removes it.
 */
#include "toolkit/look/FaultNote.h"

#include "toolkit/look/Fonts.h"
#include "toolkit/look/ReadOut.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>

void showFaultBelow(QLineEdit& editor, const QString& why) {
    // Turns null when the window takes the label with it, so the delete below never meets a dead
    // one.
    static QPointer<QLabel> shown;
    delete shown;
    QWidget& window = *editor.window();
    // What was typed stands first, and must not turn the sentence round.
    const QChar direction(window.isRightToLeft() ? 0x200f : 0x200e);
    auto* note = new QLabel(direction + why, &window);
    shown = note;
    note->setAttribute(Qt::WA_TransparentForMouseEvents);
    note->setTextFormat(Qt::PlainText);
    note->setFont(textFont(9.5));
    note->setMargin(5);
    note->setAutoFillBackground(true);
    QPalette colours = note->palette();
    colours.setColor(QPalette::Window, theme().dangerFill);
    colours.setColor(QPalette::WindowText, theme().danger);
    note->setPalette(colours);
    note->adjustSize();
    const QPoint below = editor.mapTo(&window, editor.rect().bottomLeft() + QPoint(0, 3));
    const int left = window.isRightToLeft() ? below.x() + editor.width() - note->width() : below.x();
    // At left 300, a note of 150 in a window of 400 moves to 250. The inner max keeps the upper
    // bound from falling below 0, which std::clamp doesn't allow.
    note->move(std::clamp(left, 0, std::max(0, window.width() - note->width())),
               std::min(below.y(), window.height() - note->height()));
    note->show();
    note->raise();
    letReadOut(*note);
    readOut(*note, why);
    QObject::connect(&editor, &QLineEdit::textChanged, note, &QObject::deleteLater);
    QApplication::beep();
}
