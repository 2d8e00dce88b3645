/*
 * Shows error messages one below the other, each with its time and the program's version, and
 * writes them to a file as well. ShowForm() starts a fresh list and runs the window; add() can
 * append more while it is open. Both go through add(), which drops repeats, saves the message and
 * then turns it into HTML line by line.
 */
#include "dialogs/prompts/ErrorWindow.h"

#include "dialogs/MessageWindow.h"
#include "dialogs/keyboard/TypingGuard.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Dates.h"

#include <QBoxLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QPushButton>
#include <QTextEdit>
#include <QTime>

#include <cstdio>

namespace {

constexpr qint64 fullSize = 500'000;

QString nowAndVersion() {
    const QDate today = QDate::currentDate();
    // Sessions that read from right to left get the solar date, others the ISO date.
    const bool solar = sessionDirection() == Qt::RightToLeft;
    return QStringLiteral("%1  %2  \u2066%3\u2069")
        .arg(solar ? dateText(shamsiDay(today)) : today.toString(Qt::ISODate),
             QTime::currentTime().toString(Qt::ISODate), QCoreApplication::applicationVersion());
}

// Keeps errors in a file for later questions. The file holds only the texts of the window, so that it can be sent to
// others.
void keep(const QString& message) {
    const auto path = [](const char* name) { return dataRoot() + QLatin1Char('/') + QLatin1String(name); };
    QFile file(path("errors.txt"));
    // A missing file has size 0 and is left alone. std::rename() replaces the former file, which
    // QFile::rename() would refuse, so no more than two files remain. The QFile keeps its name,
    // and opening it below starts a new errors.txt.
    if (file.size() > fullSize)
        std::rename(QFile::encodeName(file.fileName()), QFile::encodeName(path("errors-former.txt")));
    // Errors that can't be written are still shown: failing here must not raise another one.
    if (!file.open(QIODevice::Append)) return;
    const QStringList head{QDateTime::currentDateTime().toString(Qt::ISODate), QCoreApplication::applicationVersion(),
                           session().CurrentUserName};
    file.write((head.join(QLatin1Char(' ')) + QLatin1Char('\n') + message + QStringLiteral("\n\n")).toUtf8());
}

// Reasons of the database are English, those of the program mostly Persian: each line reads in its own direction.
QString paragraph(const QString& line) {
    const bool rightToLeft = line.isRightToLeft();
    // All values are filled in by a single arg(), so a "%1" inside the message stays as it is.
    // Escaping keeps "<" from being read as markup, and the blank gives an empty line its height.
    return QStringLiteral("<p dir=%1 style=\"margin:0; white-space:pre-wrap; font-family:'%2'\">%3</p>")
        .arg(QLatin1String(rightToLeft ? "rtl" : "ltr"), (rightToLeft ? textFont() : latinFont()).family(),
             line.isEmpty() ? QStringLiteral(" ") : line.toHtmlEscaped());
}

}  // namespace

TFrmError::TFrmError(QWidget* parent)
    : DialogFrame(QStringLiteral("exclamation-octagon"), parent), m_text(new QTextEdit(this)) {
    setHeading(Phrase{u"خطا", u"Error", u"خطأ"});
    m_text->setReadOnly(true);
    // Tab leaves the text for the buttons, though the text is read-only and could hold it.
    m_text->setTabChangesFocus(true);
    body().addWidget(m_text);
    QPushButton* close = addButton(closeCaption, QStringLiteral("Esc"), [this] { reject(); });
    close->setFocus();
    // Both buttons answer to keys, so both are guarded. The text is fetched on the click and
    // includes messages added since the window opened.
    guardFromTyping({close, addButton(Phrase{u"کپی متن", u"Copy the text", u"نسخ النص"}, QStringLiteral("Ctrl+C"),
                                      [this] { QGuiApplication::clipboard()->setText(text()); })});
    resize(560, 280);
}

void TFrmError::ShowForm(const QString& message) {
    // Forgotten along with the text, or a message shown last time would count as a repeat and
    // leave the window empty.
    m_messages.clear();
    m_text->clear();
    add(message);
    exec();
}

void TFrmError::add(const QString& message) {
    // A repeat is neither shown nor written to the file again.
    if (m_messages.contains(message)) return;
    m_messages << message;
    keep(message);
    const QLatin1String direction(layoutDirection() == Qt::RightToLeft ? "rtl" : "ltr");
    QString html =
        QStringLiteral("<p dir=%1 style=\"color:%2\">%3</p>").arg(direction, theme().text3.name(), nowAndVersion());
    for (const QString& line : message.split(QLatin1Char('\n'))) html += paragraph(line);
    m_text->append(html);
    // Back to the top, so that the first message is in view rather than the one just added.
    m_text->moveCursor(QTextCursor::Start);
}

QString TFrmError::text() const {
    return m_text->toPlainText();
}

bool tellsUser(const QObject* window) {
    // A null pointer gives false, as a failed cast does.
    return dynamic_cast<const MessageWindow*>(window) || dynamic_cast<const TFrmError*>(window);
}
