/*
 * Shows lines of text to the user and can write them to a file. showFindings() hands the lines to
 * the viewer in services() if one is set, and otherwise opens a window of its own. The save button
 * there passes the same lines to saveFindings(), whose answer, a sentence for success or for
 * failure, goes into an info box as it is.
 */
#include "dialogs/FindingsWindow.h"

#include "dialogs/DialogFrame.h"
#include "session/Direction.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/WholeFile.h"

#include <QBoxLayout>
#include <QDir>
#include <QPlainTextEdit>
#include <QStyle>

namespace {

constexpr Phrase saveCaption{u"ذخيره", u"Save", u"حفظ"},
    saved{u"فایل در مسیر  [\u2066%1\u2069] ذخیره گردید.", u"Saved as %1", u"حفظ الملف في \u2066%1\u2069"},
    notSaved{u"فایل \u2066%1\u2069 ذخیره نشد: %2", u"%1 could not be saved: %2", u"تعذر حفظ \u2066%1\u2069: %2"};

void showWindow(const QString& title, const QStringList& lines) {
    DialogFrame window(QStringLiteral("list-ul"));
    window.setHeading(title);
    window.resize(640, 460);
    auto* text = new QPlainTextEdit(lines.join(QLatin1Char('\n')));
    text->setReadOnly(true);
    QTextOption reading = text->document()->defaultTextOption();  // a plain text doesn't follow its window's direction
    reading.setTextDirection(sessionDirection());
    // Turns the leading side into a real one: the right for a session that reads from the right,
    // otherwise the left.
    reading.setAlignment(QStyle::visualAlignment(sessionDirection(), Qt::AlignLeading));
    text->document()->setDefaultTextOption(reading);
    window.body().addWidget(text);
    window.addButton(DialogFrame::closeCaption, QStringLiteral("Esc"), [&] { window.accept(); });
    window.addButton(saveCaption, QStringLiteral("Ctrl+S"), [&] { ShowInfoBox(saveFindings(lines)); });
    window.run(text);
}

}  // namespace

QString saveFindings(const QStringList& lines) {
    WholeFile file(mappedPath("C:\\Err.txt"));
    QDir().mkpath(QFileInfo(file.fileName()).path());
    // Even an empty list gives one byte, the closing line break, so 0 or less from write() means
    // failure. Success is reported only once commit() has succeeded too.
    if (file.open(QIODevice::WriteOnly) && file.write((lines.join(u'\n') + u'\n').toUtf8()) > 0 && file.commit())
        return saved.text().arg(file.fileName());
    // One arg() call fills both places at once, so a "%2" within the path isn't taken for a
    // placeholder.
    return notSaved.text().arg(file.fileName(), file.errorString());
}

void showFindings(const QString& title, const QStringList& lines) {
    if (services().findingsViewer) return services().findingsViewer(title, lines);
    showWindow(title, lines);
}
