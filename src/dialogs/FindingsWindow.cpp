#include "dialogs/FindingsWindow.h"

#include "dialogs/DialogFrame.h"
#include "session/Direction.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/WholeFile.h"
#include "toolkit/look/LookStyle.h"

#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QStyle>
#include <QVBoxLayout>

namespace {

constexpr Phrase saveCaption{u"ذخيره", u"Save", u"حفظ"},
    saved{u"فایل در مسیر  [\u2066%1\u2069] ذخیره گردید.", u"Saved as %1", u"حفظ الملف في \u2066%1\u2069"},
    notSaved{u"فایل \u2066%1\u2069 ذخیره نشد: %2", u"%1 could not be saved: %2", u"تعذر حفظ \u2066%1\u2069: %2"};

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
    auto* close = new QPushButton(DialogFrame::closeCaption, &window);
    setFirstAction(close);
    setKeyName(close, QStringLiteral("Esc"));
    QObject::connect(close, &QPushButton::clicked, &window, &QDialog::accept);
    auto* save = new QPushButton(saveCaption, &window);
    save->setAutoDefault(false);
    save->setShortcut(QKeySequence::Save);
    setKeyName(save, QStringLiteral("Ctrl+S"));
    QObject::connect(save, &QPushButton::clicked, &window, [&] { ShowInfoBox(saveFindings(lines)); });
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(close);
    buttons->addWidget(save);
    buttons->addStretch();
    auto* all = new QVBoxLayout(&window);
    all->addWidget(text);
    all->addLayout(buttons);
    text->setFocus();
    window.exec();
}

}  // namespace

QString saveFindings(const QStringList& lines) {
    WholeFile file(mappedPath("C:\\Err.txt"));
    QDir().mkpath(QFileInfo(file.fileName()).path());
    if (file.open(QIODevice::WriteOnly) && file.write((lines.join(u'\n') + u'\n').toUtf8()) > 0 && file.commit())
        return saved.text().arg(file.fileName());
    return notSaved.text().arg(file.fileName(), file.errorString());
}

void showFindings(const QString& title, const QStringList& lines) {
    if (services().findingsViewer) return services().findingsViewer(title, lines);
    showWindow(title, lines);
}
