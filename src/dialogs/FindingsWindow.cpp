#include "dialogs/FindingsWindow.h"

#include "session/Direction.h"
#include "session/Services.h"
#include "toolkit/look/LookStyle.h"

#include <QApplication>
#include <QDialog>
#include <QPlainTextEdit>
#include <QPushButton>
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
