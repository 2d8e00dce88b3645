// One line: where it is too short, the longest tags give way first.
#include "pickers/filter/FilterTags.h"

#include "catalog/BookLanguage.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Theme.h"

#include <QKeyEvent>
#include <QPainter>
#include <QStyle>

namespace {
// In pixels. Below narrowest the tags aren't cut any further, even if the line then runs past the
// edge.
constexpr int stripHeight = 34, tagHeight = 22, margin = 12, labelGap = 5, tagGap = 16, padding = 8, narrowest = 40;
}

FilterTags::FilterTags(QWidget* parent) : QWidget(parent) {
    // The width is left to the layout: a long filter must not widen the window, so sizeHint gives
    // 0 for it.
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    setCursor(Qt::PointingHandCursor);
    setWords({});
}

// Starts again at the first tag, since the old position may lie beyond the new words. Without
// words the strip has height 0 and is left out of the Tab order.
void FilterTags::setWords(const QList<FilterWords>& words) {
    m_words = words;
    m_current = 0;
    setFocusPolicy(words.isEmpty() ? Qt::NoFocus : Qt::TabFocus);
    setFixedHeight(sizeHint().height());
    // Holds the full texts, which the tags may cut short. Escaped, because Qt may read a tool tip
    // as rich text.
    setToolTip(sentence().toHtmlEscaped());
    update();
}

// Caption and text go into one call of arg, so a %2 within a caption isn't taken for a place to
// fill.
QString filterSentence(const QList<FilterWords>& words) {
    QStringList parts;
    // Names are isolated, so that a Persian name doesn't turn an English line round.
    for (const FilterWords& each : words)
        parts += QStringLiteral("%1: \u2068%2\u2069").arg(each.caption, dayOnPaper(each.text));
    return parts.join(QStringLiteral("   "));
}

QSize FilterTags::sizeHint() const {
    return {0, m_words.isEmpty() ? 0 : stripHeight};
}

// Lays the line out again and again, with the limit for a tag 8 pixels lower each time, until it
// fits. With a width of 400, captions of 40 and tags of 300 and 60 the line takes 494; at a limit
// of 200 it takes 394, and the short tag keeps its 60.
QList<FilterTags::Place> FilterTags::places() const {
    const QFontMetrics labels(sessionFont(9)), values(sessionFont());
    QList<Place> result;
    for (int widest = width(); result.isEmpty() && !m_words.isEmpty(); widest -= padding) {
        int x = margin;
        // Hands out the next place and moves x behind it. The places are reckoned from the left
        // and mirrored for a layout from right to left.
        const auto next = [&](int length, int gap) {
            const QRect place(std::exchange(x, x + length + gap), (stripHeight - tagHeight) / 2, length, tagHeight);
            return QStyle::visualRect(layoutDirection(), rect(), place);
        };
        for (const FilterWords& each : m_words) {
            const QRect caption = next(labels.horizontalAdvance(each.caption) + 2, labelGap);
            // The 2 spare pixels remain after the padding is taken off in paintEvent, so a tag of
            // full length isn't elided.
            result += {caption, next(std::min(values.horizontalAdvance(each.text) + 2 * padding + 2, widest), tagGap)};
        }
        if (x > width() && widest > narrowest) result.clear();
    }
    return result;
}

void FilterTags::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setLayoutDirection(layoutDirection());
    // Places and words run in parallel, one place for each word, so one index serves both here and
    // in mousePressEvent.
    const QList<Place> all = places();
    for (int i = 0; i < all.size(); ++i) {
        const bool focused = hasFocus() && i == m_current;
        painter.setPen(focused ? QPen(theme().accent, 2) : QPen(theme().line));
        painter.setBrush(theme().alt);
        painter.drawRoundedRect(QRectF(all[i].tag).adjusted(.5, .5, -.5, -.5), Measure::radius, Measure::radius);
        painter.setPen(theme().text2);
        painter.setFont(sessionFont(9));
        painter.drawText(all[i].caption, leadingEdge(layoutDirection()), m_words[i].caption);
        painter.setPen(theme().text);
        painter.setFont(sessionFont());
        const QRect inside = all[i].tag.adjusted(padding, 0, -padding, 0);
        painter.drawText(inside, leadingEdge(layoutDirection()),
                         painter.fontMetrics().elidedText(m_words[i].text, Qt::ElideRight, inside.width()));
    }
}

// Caption, tag and the gap between them act as one target; a click elsewhere does nothing.
void FilterTags::mousePressEvent(QMouseEvent* event) {
    const QList<Place> all = places();
    for (int i = 0; i < all.size(); ++i)
        if (all[i].tag.united(all[i].caption).contains(event->pos())) {
            Q_EMIT chosen(QString(m_words[i].fieldName));  // a copy: whoever listens sets new words
            return;
        }
}

void FilterTags::keyPressEvent(QKeyEvent* event) {
    // An ignored key goes on to the parent widget, so the window's own keys still work from here.
    if (m_words.isEmpty()) return event->ignore();
    if (isEnter(*event) || event->key() == Qt::Key_Space) {
        Q_EMIT chosen(QString(m_words[m_current].fieldName));
        return;
    }
    if (event->key() != Qt::Key_Left && event->key() != Qt::Key_Right) return event->ignore();
    // Forward is the Left key in a layout from right to left and the Right key otherwise. The
    // clamp below stops at both ends instead of going round.
    const bool forward = (event->key() == Qt::Key_Left) == isRightToLeft();
    m_current = std::clamp(m_current + (forward ? 1 : -1), 0, int(m_words.size()) - 1);
    update();
}
