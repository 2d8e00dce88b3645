#include "toolkit/look/ReadOut.h"

#include <QAccessibleWidget>

void letReadOut(QWidget& note) {
    QAccessible::registerAccessibleInterface(new QAccessibleWidget(&note, QAccessible::Notification));  // it owns that
}

// Readers speak when a notification appears; some desktops call that an alert.
void readOut(QWidget& note, const QString& text) {
    if (text == note.accessibleName()) return;
    note.setAccessibleName(text);
    if (text.isEmpty()) return;
    for (const QAccessible::Event news : {QAccessible::ObjectShow, QAccessible::Alert}) {
        QAccessibleEvent event(&note, news);
        QAccessible::updateAccessibility(&event);
    }
}
