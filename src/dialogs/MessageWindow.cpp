#include "dialogs/MessageWindow.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/keyboard/KeyLetters.h"
#include "dialogs/keyboard/TypingGuard.h"
#include "session/Direction.h"
#include "session/MessageNumbers.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"
#include "toolkit/look/WindowCare.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QRegularExpression>

namespace {

constexpr int boxWidth = 363, boxHeight = 202, barHeight = 37, textLeft = 78, textWidth = 267, notesTop = 38;

constexpr Phrase yesCaption{u"بلی", u"Yes", u"نعم"}, noCaption{u"خیر", u"No", u"لا"},
    openCaption{u"باز کردن", u"Open", u"فتح"};

struct IconLook {
    const char* name;
    int stockTitle;  // number of the message text
    QColor Theme::*line, Theme::*fill;
};

const IconLook& lookOf(BoxIcon icon) {
    static const IconLook looks[] = {
        {"exclamation-triangle", 3, &Theme::warn, &Theme::warnFill},
        {"exclamation-octagon", 5, &Theme::danger, &Theme::dangerFill},
        {"info-circle", 3, &Theme::accent, &Theme::soft},
        {"question-circle", 4, &Theme::accent, &Theme::soft},
    };
    return looks[int(icon)];
}

// Plain text that keeps its blanks and brackets in place in wrapped Persian lines. A blank before a line break would
// push the line's first letter out of the window.
QString wrapped(const QString& text, bool rightToLeft) {
    static const QRegularExpression lineBreak(QStringLiteral("[ \\t]*(\r\n|\r|\n)")),
        // Of a file mostly. It may go on in the next line, best behind the name of a folder.
        partOfLongName(QStringLiteral("(?=[!-~]{29})([!-~]{8,27}/|[!-~]{28})"));
    const QString breakable = QString(text).replace(partOfLongName, QStringLiteral("\\1\u200b"));
    return QStringLiteral("<div dir=\"%1\">%2</div>")
        .arg(rightToLeft ? QStringLiteral("rtl") : QStringLiteral("ltr"),
             breakable.toHtmlEscaped().replace(lineBreak, QStringLiteral("<br>")));
}

struct AnswerKey {
    int key, answer;
};
constexpr AnswerKey keyAnswers[] = {
    {Qt::Key_H, AnswerCancel},  {Qt::Key_C, AnswerCancel}, {Qt::Key_Escape, AnswerCancel}, {Qt::Key_Plus, AnswerYes},
    {Qt::Key_Equal, AnswerYes}, {Qt::Key_F, AnswerYes},    {Qt::Key_Y, AnswerYes},         {Qt::Key_Minus, AnswerNo},
    {Qt::Key_O, AnswerNo},      {Qt::Key_N, AnswerNo},
};

}  // namespace

MessageWindow::MessageWindow(QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint),
      m_title(new QLabel(this)),
      m_notes(new QLabel(this)),
      m_yes(new QPushButton(this)),
      m_no(new QPushButton(this)),
      m_cancel(new QPushButton(this)) {
    m_title->setFont(textFont(12.5, true));
    m_notes->setFont(textFont(10.5));
    m_notes->setWordWrap(true);
    m_notes->setTextFormat(Qt::RichText);
    m_notes->setAlignment(Qt::AlignTop | Qt::AlignLeading);
    setFirstAction(m_yes);
    guardFromTyping({m_yes, m_no, m_cancel});
    connect(m_yes, &QPushButton::clicked, this, [this] { answer(AnswerYes); });
    connect(m_no, &QPushButton::clicked, this, [this] { answer(AnswerNo); });
    connect(m_cancel, &QPushButton::clicked, this, [this] { answer(AnswerCancel); });
}

int MessageWindow::ask(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons,
                       int defaultButton) {
    const bool rightToLeft = !readsFromLeft();
    setLayoutDirection(rightToLeft ? Qt::RightToLeft : Qt::LeftToRight);
    m_icon = icon;
    m_buttons = buttons;
    m_title->setText(title.trimmed().isEmpty() ? messageText(lookOf(icon).stockTitle) : title);
    setWindowTitle(m_title->text());
    m_notes->setText(wrapped(notes, rightToLeft));
    layOut(buttons);
    m_answer = 0;
    QPushButton* focused = defaultButton == 1 ? m_no : defaultButton == 3 ? m_cancel : m_yes;
    (focused->isHidden() ? m_yes : focused)->setFocus();
    QApplication::beep();
    exec();
    return m_answer ? m_answer : AnswerCancel;
}

void MessageWindow::layOut(BoxButtons buttons) {
    const int textHeight = m_notes->heightForWidth(textWidth);
    const int needed = std::max(boxHeight, notesTop + textHeight + 12 + barHeight);
    const int height = std::min(needed, roomFor(*this).height());  // the buttons stay on any screen
    setFixedSize(boxWidth, height);
    const bool mirrored = layoutDirection() == Qt::LeftToRight;
    const int left = mirrored ? boxWidth - textLeft - textWidth : textLeft;
    m_title->setGeometry(left, 8, textWidth, 26);
    m_notes->setGeometry(left, notesTop, textWidth, height - barHeight - notesTop - 4);

    struct Place {
        QPushButton* button;
        int left;
        QString caption, key;
    };
    const QString yes =
        buttons < BoxButtons::YesNo ? messageTextOr(91, DialogFrame::okCaption) : messageTextOr(90, yesCaption);
    QList<Place> places;
    if (buttons == BoxButtons::One) places = {{m_yes, 144, yes, QStringLiteral("Enter")}};
    if (buttons == BoxButtons::OneOrOpen)
        places = {{m_yes, 193, yes, QStringLiteral("Enter")}, {m_no, 95, openCaption, QStringLiteral("O")}};
    if (buttons == BoxButtons::YesNo) {
        places = {{m_yes, 185, yes, QStringLiteral("Y")},
                  {m_no, 103, messageTextOr(92, noCaption), QStringLiteral("N")}};
    }
    if (buttons == BoxButtons::YesNoCancel) {
        places = {{m_yes, 227, yes, QStringLiteral("Y")},
                  {m_no, 146, messageTextOr(92, noCaption), QStringLiteral("N")},
                  {m_cancel, 65, DialogFrame::cancelCaption.text(), QStringLiteral("C")}};
    }
    for (QPushButton* button : {m_yes, m_no, m_cancel}) button->hide();
    for (const Place& place : places) {
        place.button->setText(place.caption);
        setKeyName(place.button, place.key);
        const int wider = std::max(0, place.button->sizeHint().width() - 12 - 75);  // closer than elsewhere
        place.button->setGeometry((mirrored ? boxWidth - place.left - 75 : place.left) - wider / 2,
                                  height - barHeight + 6, 75 + wider, 25);
        place.button->show();
    }
}

void MessageWindow::answer(int result) {
    m_answer = result;
    done(result);
}

void MessageWindow::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillRect(rect(), theme().surface);
    const QRect bar(0, height() - barHeight, width(), barHeight);
    painter.fillRect(bar, theme().canvas);
    painter.fillRect(bar.x(), bar.y(), bar.width(), 1, theme().line);

    const IconLook& look = lookOf(m_icon);
    const QRect circle(layoutDirection() == Qt::LeftToRight ? width() - 16 - 47 : 16, 14, 47, 47);
    painter.setPen(Qt::NoPen);
    painter.setBrush(theme().*look.fill);
    painter.drawEllipse(circle);
    drawIcon(&painter, QLatin1String(look.name), circle.adjusted(11, 11, -11, -11), theme().*look.line);
}

void MessageWindow::keyPressEvent(QKeyEvent* event) {
    const int key = latinKey(*event);
    for (const AnswerKey& row : keyAnswers) {
        if (row.key != key || event->modifiers() & (Qt::ControlModifier | Qt::AltModifier)) continue;
        // Beside "Open" a no leaves the file closed.
        const bool saysNo = m_buttons == BoxButtons::OneOrOpen && key != Qt::Key_O;
        return answer(saysNo && row.answer == AnswerNo ? AnswerCancel : row.answer);
    }
    QDialog::keyPressEvent(event);
}

int MessageBoxService::show(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons,
                            int defaultButton) {
    MessageWindow window(QApplication::activeWindow());
    return window.ask(title, notes, icon, buttons, defaultButton);
}
