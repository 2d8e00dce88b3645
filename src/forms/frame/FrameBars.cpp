/*
 * Paints a window's title and status lines by hand and lays out its tool and key buttons as child
 * widgets. The setters of the painted strips store a value and ask for a repaint; paintEvent then
 * reads it together with the session, so a changed year or user appears with the next repaint.
 * Both painted strips serve the far end of a Line before the near end, which leaves the title,
 * problem and facts to be shortened when room runs out.
 */
#include "forms/frame/FrameBars.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "session/Session.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LineLayout.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/ReadOut.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QStyle>
#include <QToolButton>

namespace {

constexpr int margin = 14, gap = 8, iconSize = 16;
constexpr Phrase menuCaption{u"امکانات فرم", u"Options...", u"ميزات النموذج"},
    fiscalYear{u"%1 - سال مالی %2", u"%1 - fiscal year %2", u"%1 - السنة المالية %2"},
    user{u"کاربر: %1", u"User: %1", u"المستخدم: %1"};

// Hands out places of one line from its two ends, whichever way the window is read.
class Line {
public:
    Line(QPainter& painter, const QWidget& strip)
        : m_painter(painter), m_strip(strip), m_free(strip.rect().adjusted(margin, 0, -margin, 0)) {}

    // The width must not be negative. It shrinks to what is left: 200 asked with 120 free gives
    // 120, and a negative rest gives 0. Places are reckoned from left to right and mirrored only
    // on return: in a strip 400 wide an 18 wide icon takes 14 to 31, or 368 to 385 when read from
    // the right, and the next place starts at 40.
    QRect takeFirst(int width) {
        const QRect place(m_free.left(), 0, std::clamp(m_free.width(), 0, width), m_free.height());
        m_free.setLeft(place.right() + 1 + gap);
        return QStyle::visualRect(m_strip.layoutDirection(), m_strip.rect(), place);
    }
    // Here the width is taken whole, so what must stay readable is placed first. In a strip 400
    // wide, a first text of 100 takes 286 to 385 and leaves 16 free pixels before the next place.
    QRect takeLast(int width) {
        const QRect place(m_free.right() - width + 1, 0, width, m_free.height());
        m_free.setRight(place.left() - 1 - 2 * gap);
        return QStyle::visualRect(m_strip.layoutDirection(), m_strip.rect(), place);
    }
    void iconFirst(const QString& name, const QColor& colour, int size = iconSize) {
        drawIcon(&m_painter, name, QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {size, size}, takeFirst(size)),
                 colour);
    }
    void textFirst(const QString& text) { draw(takeFirst(widthOf(text)), text); }
    void textLast(const QString& text) { draw(takeLast(widthOf(text)), text); }
    // Measures with the painter's current font, so the font has to be set before textFirst or
    // textLast; the 4 is slack against shortening a text that fits.
    int widthOf(const QString& text) const { return m_painter.fontMetrics().horizontalAdvance(text) + 4; }

private:
    void draw(const QRect& place, const QString& text) {
        m_painter.drawText(place, leadingEdge(m_strip.layoutDirection()),
                           m_painter.fontMetrics().elidedText(text, Qt::ElideRight, place.width()));
    }

    QPainter& m_painter;
    const QWidget& m_strip;
    QRect m_free;
};

QFont sized(const QWidget& widget, double points, QFont::Weight weight = QFont::Normal) {
    QFont font = widget.font();
    font.setPointSizeF(points);
    font.setWeight(weight);
    return font;
}

// Opens and ends its own painter, as a widget takes one at a time; a paintEvent that draws more
// calls this before it creates its own.
void drawRule(QWidget& strip, int y) {
    QPainter painter(&strip);
    painter.fillRect(0, y, strip.width(), 1, theme().line);
}

QHBoxLayout* rowOf(QWidget* strip) {
    auto* row = new QHBoxLayout(strip);
    row->setContentsMargins(gap, 0, gap, 0);
    row->setSpacing(4);
    return row;
}

// For fingers the key's name leaves the caption and goes to setKeyName instead. The strip is both
// parent of the button and context of the connection, so both end with it.
QPushButton* keyButton(const QString& key, const QString& caption, const std::function<void()>& run, QWidget* strip,
                       bool forFingers) {
    constexpr int fingerHeight = 44;
    auto* button = new QPushButton(forFingers ? caption : key + u' ' + caption, strip);
    if (forFingers) {
        setKeyName(button, key);
        button->setMinimumHeight(fingerHeight);
    } else {
        setHotKeyButton(button);
    }
    button->setFont(keyButtonFont());
    button->setFocusPolicy(Qt::NoFocus);  // a click must not take the cursor out of a field
    QObject::connect(button, &QPushButton::clicked, strip, run);
    return button;
}

}  // namespace

// A first colour of 0 counts as no choice, so a style that starts with 0 falls back too.
FormStyleColors chosenStyleColors() {
    return session().StyleColors[0] != 0 ? session().StyleColors : GetFormStyleColors(2);
}

TitleStrip::TitleStrip(const QString& iconName, QWidget* parent) : QWidget(parent), m_icon(iconName) {
    setFixedHeight(Measure::titleStrip);
}

void TitleStrip::setTitle(const QString& title) {
    m_title = title;
    update();
}

// The icon's name is the key: a second text for it replaces the first. Badges are painted in the
// order of these names, the first one nearest the far end.
void TitleStrip::setBadge(const QString& iconName, const QString& text) {
    if (text.isEmpty())
        m_badges.erase(iconName);
    else
        m_badges[iconName] = text;
    update();
}

void TitleStrip::setColor(std::optional<TColor> color) {
    if (std::exchange(m_color, color) != color) update();
}

void TitleStrip::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    FormStyleLook look = formStyleLook(chosenStyleColors());
    if (m_color) {
        std::tie(look.stripTop, look.stripBottom) = gradientColors(chosenStyleColors()[0], *m_color);
        look.titleText = textColor(chosenStyleColors()[5], look.stripBottom);
    }
    drawHeadStrip(painter, rect(), look);
    Line line(painter, *this);
    if (!session().ActiveYear.isEmpty())
        line.textLast(fiscalYear.text().arg(session().ActiveCompanyTitle, session().ActiveYear));

    painter.setRenderHint(QPainter::Antialiasing);
    painter.setFont(sized(*this, 9));
    for (const auto& [name, text] : m_badges) {
        // Room for the text, an icon and three gaps: a widthOf of 44 gives 84, of which 68 lie
        // inside, so the 14 wide icon and the text keep 10 apart.
        const QRect badge = line.takeLast(line.widthOf(text) + iconSize + 3 * gap).adjusted(0, 7, 0, -7);
        painter.setPen(Qt::NoPen);
        painter.setBrush(theme().surface);
        painter.drawRoundedRect(badge, Measure::radius, Measure::radius);
        const QRect inside = badge.adjusted(gap, 0, -gap, 0);
        drawIcon(&painter, name,
                 QStyle::alignedRect(layoutDirection(), Qt::AlignLeft | Qt::AlignVCenter, {14, 14}, inside),
                 theme().text2);
        painter.setPen(theme().text2);
        painter.drawText(inside, trailingEdge(layoutDirection()), text);
    }
    line.iconFirst(m_icon, look.titleText, 18);
    painter.setPen(look.titleText);
    painter.setFont(sized(*this, 12.5, QFont::Bold));
    line.textFirst(m_title);
}

ToolStrip::ToolStrip(QWidget* parent) : QWidget(parent), m_buttons(new QHBoxLayout), m_note(new QLabel(this)) {
    setFixedHeight(Measure::toolBar);
    QHBoxLayout* row = rowOf(this);
    row->addLayout(m_buttons);
    row->addStretch();
    row->addWidget(m_note);
    // Angle brackets in a note must show as text, not act as markup.
    m_note->setTextFormat(Qt::PlainText);
    m_menu = addButton(QStringLiteral("list"), menuCaption);
    m_menu->setText(menuCaption.text() + QStringLiteral("  F9"));
    m_menu->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
}

QToolButton* ToolStrip::addButton(const QString& iconName, const QString& hint) {
    auto* button = new QToolButton(this);
    button->setAutoRaise(true);
    button->setIcon(icon(iconName));
    button->setToolTip(hint);
    button->setAccessibleName(hint);
    // Tab reaches the button, yet a click leaves the cursor in its field.
    button->setFocusPolicy(Qt::TabFocus);
    button->setMinimumSize(28, 26);
    m_buttons->addWidget(button);
    return button;
}

void ToolStrip::addPane(QWidget* pane) {
    // Index 1 lies between the buttons and the stretch; with factor 1 against the stretch's 0 the
    // pane gets the spare width. The cast holds because rowOf installed a box layout.
    static_cast<QBoxLayout*>(layout())->insertWidget(1, pane, 1);
}

void ToolStrip::setNote(const QString& text, bool isDone) {
    const int insideBox = isDone ? gap : 0;
    m_isDone = isDone;
    m_note->setContentsMargins(insideBox, 0, insideBox, 0);
    colourText(m_note, isDone ? theme().ok : theme().text);
    m_note->setText(text);
    // The box round a finished note is drawn by the strip behind the label, so the strip needs its
    // own repaint.
    update();
}

void ToolStrip::paintEvent(QPaintEvent*) {
    drawRule(*this, height() - 1);
    if (!m_isDone) return;
    QPainter painter(this);
    drawBox(&painter, m_note->geometry().adjusted(0, 4, 0, -5), theme().okFill, theme().ok);
}

KeyStrip::KeyStrip(QWidget* parent) : QWidget(parent), m_keys(new LineLayout), m_farKeys(new QHBoxLayout) {
    setMinimumHeight(Measure::hotKeys);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Minimum);  // many keys must not widen the window
    QHBoxLayout* row = rowOf(this);
    row->setContentsMargins(gap, 5, gap, 5);
    row->addLayout(m_keys, 1);
    row->addLayout(m_farKeys);
    // The strip may grow above its minimum height; the closing key then stays at the top.
    row->setAlignment(m_farKeys, Qt::AlignTop);
}

void KeyStrip::addKey(const QString& key, const QString& caption, const std::function<void()>& run) {
    m_keys->addWidget(keyButton(key, caption, run, this, m_forFingers));
}

void KeyStrip::addClosingKey(const std::function<void()>& run) {
    m_farKeys->addWidget(keyButton(QStringLiteral("Esc"), DialogFrame::closeCaption, run, this, m_forFingers));
}

void KeyStrip::paintEvent(QPaintEvent*) {
    drawRule(*this, 0);
}

StatusStrip::StatusStrip(QWidget* parent) : QWidget(parent) {
    setFixedHeight(Measure::statusBar);
    letReadOut(*this);
}

void StatusStrip::setNotice(const QString& text) {
    if (std::exchange(m_notice, text) != text) update();
    readOut(*this, text);
}

void StatusStrip::setProblem(const QString& text) {
    // The notice goes first: setNotice reads out an empty text, which must not come after the
    // problem.
    setNotice({});
    // Line breaks become spaces for the single line. The comparison runs after the exchange, so it
    // sets the old text against the one now stored.
    if (std::exchange(m_problem, text.simplified()) != m_problem) update();
    readOut(*this, m_problem);
}

void StatusStrip::setFacts(const QString& text) {
    if (std::exchange(m_facts, text) != text) update();
}

void StatusStrip::paintEvent(QPaintEvent*) {
    drawRule(*this, 0);
    QPainter painter(this);
    painter.setFont(sized(*this, 9));
    painter.setPen(theme().text2);
    Line line(painter, *this);
    line.textLast(session().WorkingDate);
    line.textLast(user.text().arg(session().CurrentUserFullName));
    if (!m_problem.isEmpty()) {
        line.iconFirst(QStringLiteral("exclamation-circle"), theme().danger, 14);
        painter.setPen(theme().danger);
        line.textFirst(m_problem);
        painter.setPen(theme().text2);
    }
    // A long problem can use up the line; takeFirst then gives this text a width of 0.
    line.textFirst(m_notice.isEmpty() ? m_facts : m_notice);
}
