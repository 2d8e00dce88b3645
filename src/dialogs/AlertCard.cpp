#include "dialogs/AlertCard.h"

#include "catalog/FormInfo.h"
#include "session/Direction.h"
#include "toolkit/grids/ZyVelmoraGrid.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/ReadOut.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QBoxLayout>
#include <QEvent>
#include <QLineEdit>
#include <QPainter>
#include <QWindow>

namespace {

constexpr int cardWidth = 360, besideText = 66, cardMargin = 16, narrowestForm = 600, tools = 330;
constexpr int leastOpenMs = 4000, noticingMs = 2000, letterMs = 70, unreadFor = 1500, readWithin = 3000,
              mostJoined = 4;  // lines

// The form in front of the main window, which some leave free. Small boxes are passed over: there is more room behind.
const QWidget* formInFront(const QWidget& main) {
    const QWidget* modal = QApplication::activeModalWidget();
    const QWidget* front = modal ? modal : QApplication::activeWindow();
    if (!front || front == main.window()) return nullptr;
    return front->width() < narrowestForm ? main.window() : front;
}

// Where the tools above a form end, seen from where reading starts. Some have a field for searches among them.
int endOfTools(const QWidget& form) {
    int end = tools;
    for (const QLineEdit* field : form.findChildren<QLineEdit*>()) {
        const QRect place(field->mapTo(&form, QPoint()), field->size());
        if (!field->isVisible() || place.top() >= Measure::titleStrip + Measure::toolBar) continue;
        end = std::max(end, (readsFromLeft() ? place.right() : form.width() - place.left()) + cardMargin);
    }
    return end;
}

// Upper edge of a card that lies over a form. Behind a save the cursor waits in a field below the tools: a card that
// would cover it lies over the end of the rows, above their sums.
int topOverForm(const QWidget& form, int height) {
    const bool fits = height <= Measure::titleStrip + Measure::toolBar;
    const auto* rows = fits ? nullptr : form.findChild<const TZyVelmoraGrid*>();
    return rows ? rows->mapTo(&form, rows->rect().bottomLeft()).y() - Measure::tallRow - cardMargin - height : 2;
}

// What stands along the main window's lower edge. On a narrow screen its buttons take several lines.
int barsBelow(const QWidget& main) {
    auto* parts = qobject_cast<QBoxLayout*>(main.layout());
    if (parts) parts->activate();
    int height = 0;
    for (int index = parts ? parts->count() - 1 : -1; index >= 0 && parts->stretch(index) == 0; --index)
        if (!parts->itemAt(index)->isEmpty()) height += parts->itemAt(index)->geometry().height();
    return height;
}

// Statements of this company are mirrored to a remote service: users see it in every notice.
QString markMirrored(const QString& text) {
    const bool mirrored = ResolvePlaceholder(QStringLiteral("[WSModel]")).toLower() == QLatin1String("on");
    return mirrored && !text.contains(QLatin1String("WS")) ? QStringLiteral(" WS ") + text : text;
}

}  // namespace

// A window of its own, because forms cover the main window.
AlertCard::AlertCard(QWidget* window, bool error)
    : QWidget(window, Qt::ToolTip | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus), m_error(error) {
    setAttribute(Qt::WA_ShowWithoutActivating);
    setFocusPolicy(Qt::NoFocus);
    m_closing.setSingleShot(true);
    m_unread.setSingleShot(true);
    connect(&m_closing, &QTimer::timeout, this, &QWidget::hide);
    window->installEventFilter(this);
    // A form that opens has its title where the card hung, and a preview its tools. What was read by then goes.
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, [this](const QWindow* front) {
        if (!isVisible()) return;
        const bool isForm = front && front != parentWidget()->window()->windowHandle();
        const bool wasRead = m_closing.interval() - m_closing.remainingTime() >= readWithin;
        if (isForm && wasRead)
            hide();
        else
            place();
    });
    letReadOut(*this);
    hide();
}

void AlertCard::pop(const QString& text, const QString& header) {
    const bool joins = isVisible() && m_unread.isActive() && header == m_header;
    if (!joins) m_unread.start(unreadFor);
    QStringList lines = joins ? m_text.split(u'\n').mid(0, mostJoined - 1) : QStringList();
    if (!lines.contains(text)) lines << text;
    m_text = lines.join(u'\n');
    m_header = header;
    place();
    show();
    raise();
    update();
    readOut(*this, {});  // readOut() would pass over the same text
    readOut(*this, (m_header + u'\n' + m_text).trimmed());
    m_closing.start(std::max(leastOpenMs, noticingMs + letterMs * int(m_text.size() + m_header.size())));
}

// Above a form a long text gets wider, not higher: there are fields below.
int AlertCard::textWidth() const {
    const int usual = cardWidth - besideText;
    const QWidget* form = formInFront(*parentWidget());
    if (!form) return usual;
    const int line = QFontMetrics(textFont(10)).boundingRect(QRect(0, 0, 10000, 400), 0, m_text).width() + 4;
    const int room = std::min(form->width() / 2, form->width() - endOfTools(*form));
    return std::clamp(line, usual, std::max(usual, room - besideText));
}

void AlertCard::place() {
    const QFont font = textFont(10);
    const QRect needed =
        QFontMetrics(font).boundingRect(QRect(0, 0, textWidth(), 400), 0, wrapped(m_text, font, textWidth()));
    resize(textWidth() + besideText, std::max(56, needed.height() + 28 + (m_header.isEmpty() ? 0 : 22)));
    const QWidget* form = formInFront(*parentWidget());
    const QWidget& below = form ? *form : *parentWidget();
    const int free = below.width() - width(),
              behind = form ? std::max(0, std::min(free / 3, free - endOfTools(*form))) : cardMargin;
    const bool hasToolsAbove = form && form->property(toolsAbove).toBool();
    const int y = hasToolsAbove ? below.height() - height() - cardMargin
                  : form        ? topOverForm(*form, height())
                                : below.height() - height() - barsBelow(below) - cardMargin;
    move(below.mapToGlobal(QPoint(readsFromLeft() ? free - behind : behind, y)));
}

void AlertCard::mousePressEvent(QMouseEvent*) {
    hide();
}

bool AlertCard::eventFilter(QObject* watched, QEvent* event) {
    static constexpr QEvent::Type moving[] = {QEvent::Resize, QEvent::Move,
                                              QEvent::LayoutRequest};  // a form opened or closed
    if (isVisible() && std::ranges::find(moving, event->type()) != std::end(moving)) place();
    return QWidget::eventFilter(watched, event);
}

void AlertCard::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QColor colour = m_error ? theme().danger : theme().accent;
    drawBox(&painter, rect(), theme().surface, theme().edge, 1, 0);  // square: round corners would need a compositor

    const bool rightToLeft = !readsFromLeft();
    const int edge = rightToLeft ? width() - 5 : 1;
    painter.setPen(Qt::NoPen);
    painter.setBrush(colour);
    painter.drawRoundedRect(QRect(edge, 6, 4, height() - 12), 2, 2);
    const int iconLeft = rightToLeft ? width() - 38 : 18;
    drawIcon(&painter, m_error ? QStringLiteral("exclamation-triangle") : QStringLiteral("info-circle"),
             QRectF(iconLeft, 18, 20, 20), colour);

    QRect text = rightToLeft ? QRect(14, 14, width() - besideText, height() - 28)
                             : QRect(52, 14, width() - besideText, height() - 28);
    const int lead = rightToLeft ? Qt::AlignRight | Qt::AlignAbsolute : Qt::AlignLeft | Qt::AlignAbsolute;
    painter.setLayoutDirection(rightToLeft ? Qt::RightToLeft : Qt::LeftToRight);
    painter.setPen(theme().text);
    if (!m_header.isEmpty()) {
        painter.setFont(textFont(10, true));
        painter.drawText(text, lead | Qt::AlignTop, m_header);
        text.setTop(text.top() + 22);
    }
    painter.setFont(textFont(10));
    painter.drawText(text, lead | Qt::AlignVCenter, wrapped(m_text, painter.font(), width() - besideText));
}

AlertService::AlertService(QWidget* window)
    : m_notice(new AlertCard(window, false)), m_error(new AlertCard(window, true)) {}

void AlertService::show(const QString& text, const QString& header, bool error) {
    if (error) {
        m_notice->hide();
        m_error->pop(text, header);
    } else {
        m_error->hide();
        m_notice->pop(markMirrored(text), header);
    }
}
