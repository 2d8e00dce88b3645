#include "dialogs/FindingsWindow.h"

#include "session/Direction.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "toolkit/look/LookStyle.h"

#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QFileInfo>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSaveFile>
#include <QStyle>
#include <QVBoxLayout>

namespace {

constexpr Phrase closeCaption{u"بستن", u"Close", u"إغلاق"};

void showWindow(const QString& title, const QStringList& lines) {
    QDialog window(QApplication::activeWindow());
    window.setWindowTitle(title);
    window.setLayoutDirection(sessionDirection());
    window.resize(640, 420);
    auto* text = new QPlainTextEdit(lines.join(QLatin1Char('\n')), &window);
    text->setReadOnly(true);
    QTextOption reading = text->document()->defaultTextOption();  // a plain text doesn't follow its window's direction
    reading.setTextDirection(sessionDirection());
    reading.setAlignment(QStyle::visualAlignment(sessionDirection(), Qt::AlignLeading));
    text->document()->setDefaultTextOption(reading);
    auto* close = new QPushButton(closeCaption, &window);
    setFirstAction(close);
    setKeyName(close, QStringLiteral("Esc"));
    QObject::connect(close, &QPushButton::clicked, &window, &QDialog::accept);
    auto* all = new QVBoxLayout(&window);
    all->addWidget(text);
    all->addWidget(close, 0, Qt::AlignLeading);
    text->setFocus();
    window.exec();
}

}  // namespace

void showFindings(const QString& title, const QStringList& lines) {
    if (services().findingsViewer) return services().findingsViewer(title, lines);
    showWindow(title, lines);
}

void keepAndShowFindings(const QString& title, const QStringList& lines) {
    QSaveFile file(mappedPath("C:\\Err.txt"));
    QDir().mkpath(QFileInfo(file.fileName()).path());
    if (file.open(QIODevice::WriteOnly) && file.write((lines.join(u'\n') + u'\n').toUtf8()) > 0) file.commit();
    showFindings(title, lines);
}
