/*
 * Shows pictures in one label window that is used again while it is open; closing deletes it and
 * clears the pointer, so the next call builds another.
 */
#include "formbuilder/lookup/ImagePreview.h"

#include <QLabel>
#include <QPixmap>
#include <QPointer>

void ShowImagePreview(const QPixmap& picture, const QString& hint) {
    static QPointer<QLabel> window;
    if (!window) {
        window = new QLabel;
        window->setAttribute(Qt::WA_DeleteOnClose);
        // An open preview alone doesn't keep the program running.
        window->setAttribute(Qt::WA_QuitOnClose, false);
        window->setScaledContents(true);
        window->setGeometry(1, 1, 800, 600);
    }
    window->setPixmap(picture);
    window->setToolTip(hint);
    window->setWindowTitle(hint);
    window->show();
    window->raise();
}
