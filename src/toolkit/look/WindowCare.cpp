#include "toolkit/look/WindowCare.h"

#include "toolkit/fields/PressedAt.h"

#include <QAbstractButton>
#include <QAbstractScrollArea>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QScreen>
#include <QScrollArea>
#include <QStyleHints>
#include <QTimer>
#include <QWindow>

namespace {

bool isCaredFor(const QWidget& window) {
    static constexpr Qt::WindowType types[] = {Qt::Window, Qt::Dialog, Qt::Tool};  // no menus, tips or splashes
    return std::ranges::find(types, window.windowType()) != std::end(types);
}

// The main window has the place that its user gives it.
bool isPlacedHere(const QWidget& window) {
    return window.windowType() != Qt::Window && !(window.windowState() & (Qt::WindowMaximized | Qt::WindowFullScreen));
}

// A window's own frame isn't known before it is active, so it is taken to be like the widest of the others.
QMargins usualFrame;

void learnFrame(QWidget& window) {
    if (!window.windowHandle()) return;
    const QMargins frame = usualFrame | window.windowHandle()->frameMargins();
    if (std::exchange(usualFrame, frame) != frame && isPlacedHere(window)) keepOnScreen(window);
}

// ---- windows that are larger than the screen

// Buttons, titles and notes stay; what has most of the height can be scrolled.
void letBodyScroll(QWidget& window, QBoxLayout& layout) {
    int tallest = -1;
    for (int index = 0; index < layout.count(); ++index)
        if (tallest < 0 ||
            layout.itemAt(index)->minimumSize().height() > layout.itemAt(tallest)->minimumSize().height())
            tallest = index;
    if (tallest < 0) return;
    const QPointer<QWidget> focus = window.focusWidget();
    QLayoutItem* item = layout.takeAt(tallest);
    auto* area = new QScrollArea(&window);
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    area->setFocusPolicy(Qt::NoFocus);
    area->viewport()->setAutoFillBackground(false);
    QWidget* body = item->widget();
    if (QLayout* inner = item->layout()) {
        body = new QWidget;
        inner->setContentsMargins(0, 0, 0, 0);
        body->setLayout(inner);
    } else {
        delete item;
    }
    area->setWidget(body);
    body->setAutoFillBackground(false);
    layout.insertWidget(tallest, area, 1);
    area->show();
    QObject::connect(qApp, &QApplication::focusChanged, area, [area](QWidget*, QWidget* now) {
        if (now && area->isAncestorOf(now)) area->ensureWidgetVisible(now, 8, 8);
    });
    if (focus) focus->setFocus();
}

// Qt puts windows that nobody has placed on the first screen.
void bringToWork(QWidget& window) {
    const QScreen* before = window.screen();
    QScreen* now = screenOfWork(window);
    if (before == now) return;
    const QPoint place = before->geometry().contains(window.geometry().center())
                             ? window.pos() - before->geometry().topLeft() + now->geometry().topLeft()
                             : now->availableGeometry().center() - window.rect().center();
    const QSize size = window.size();
    window.setScreen(now);
    if (window.size() != size) window.resize(size);  // newer Qt may make the window as small as can be
    window.move(place);
}

void fit(QWidget& window) {
    const QSize room = roomFor(window).size();
    const auto tooLarge = [&](const QSize& size) {
        return size.width() > room.width() || size.height() > room.height();
    };
    if (!tooLarge(window.size()) && !tooLarge(window.minimumSize())) return;
    auto* layout = qobject_cast<QBoxLayout*>(window.layout());
    if (layout && qobject_cast<QDialog*>(&window) && tooLarge(layout->totalMinimumSize()))
        letBodyScroll(window, *layout);
    if (layout) layout->setSizeConstraint(QLayout::SetNoConstraint);
    window.setMinimumSize(window.minimumSize().boundedTo(room));
    window.resize(window.size().boundedTo(room));
}

// ---- screens that change while windows are open: whoever works from afar has other ones tomorrow

constexpr const char* roomBefore = "roomBefore";
constexpr int desktopTakesMs = 300;  // the desktop moves windows, too

void followScreens() {
    for (QWidget* window : QApplication::topLevelWidgets()) {
        const auto placedByDesktop = Qt::WindowMaximized | Qt::WindowFullScreen | Qt::WindowMinimized;
        if (!window->isVisible() || !isCaredFor(*window) || window->windowState() & placedByDesktop) continue;
        const QSize before = window->property(roomBefore).toSize();
        const QRect room = roomFor(*window);
        const bool wasFull = !before.isEmpty() && window->size().expandedTo(before) == window->size();
        window->setProperty(roomBefore, room.size());
        fit(*window);
        if (wasFull) window->resize(room.size());
        if (!room.contains(window->geometry())) keepOnScreen(*window);
    }
}

// ---- names

constexpr const char* givenName = "givenName";  // by us: a window that is shown again may ask for something else

bool hasOwnName(const QWidget& part) {
    const QString name = part.accessibleName();
    return !name.isEmpty() && name != part.property(givenName).toString();
}

void giveName(QWidget& part, const QString& name) {
    part.setAccessibleName(name);
    part.setProperty(givenName, name);
}

bool isField(const QWidget& part) {
    if (part.focusPolicy() == Qt::NoFocus || part.focusProxy() || part.isWindow()) return false;
    if (qobject_cast<const QComboBox*>(part.parentWidget()) ||
        qobject_cast<const QAbstractSpinBox*>(part.parentWidget()))
        return false;
    return qobject_cast<const QLineEdit*>(&part) || qobject_cast<const QComboBox*>(&part) ||
           qobject_cast<const QAbstractSpinBox*>(&part) || qobject_cast<const QAbstractScrollArea*>(&part);
}

QString nameBeside(const QWidget& field, const QList<QLabel*>& labels) {
    const QWidget* window = field.window();
    const QRect place(field.mapTo(window, QPoint()), field.size());
    const bool fromRight = window->layoutDirection() == Qt::RightToLeft;
    int nearest = 200;  // farther away it belongs to something else
    QString name;
    for (const QLabel* label : labels) {
        const QRect text(label->mapTo(window, QPoint()), label->size());
        const bool inLine =
            text.center().y() >= place.top() - 4 && text.center().y() <= std::min(place.bottom(), place.top() + 40);
        const int before = fromRight ? text.left() - place.right() : place.left() - text.right();
        const bool isTitle = !field.inherits("TZyVelmoraGrid") || text.width() > place.width() / 2;
        const bool overlaps = isTitle && text.left() <= place.right() && text.right() >= place.left();
        const int above = place.top() - text.bottom();
        const int distance = inLine && before >= -4                  ? before
                             : overlaps && above >= -4 && above < 40 ? above + 10
                                                                     : nearest;
        if (distance >= nearest) continue;
        nearest = distance;
        name = label->text();
    }
    return name.remove(u'*').remove(u':').simplified();
}

QList<QLabel*> labelsIn(const QWidget& window) {
    QList<QLabel*> labels = window.findChildren<QLabel*>();
    labels.removeIf([](const QLabel* label) {
        return !label->isVisible() || label->text().trimmed().isEmpty() || label->textFormat() == Qt::RichText;
    });
    return labels;
}

void nameField(QWidget& field, const QList<QLabel*>& labels) {
    QString name = nameBeside(field, labels);
    if (const auto* edit = qobject_cast<const QLineEdit*>(&field); edit && name.isEmpty())
        name = edit->placeholderText();
    giveName(field, name.isEmpty() ? field.window()->windowTitle() : name);
}

void nameFields(const QWidget& window) {
    const QList<QLabel*> labels = labelsIn(window);
    for (QWidget* part : window.findChildren<QWidget*>()) {
        if (hasOwnName(*part) || part->window() != &window) continue;
        const auto* button = qobject_cast<const QAbstractButton*>(part);
        if (button && button->text().isEmpty() && !button->toolTip().isEmpty()) giveName(*part, button->toolTip());
        if (part->isVisible() && isField(*part)) nameField(*part, labels);
    }
    // Some desktops take what a box shows for its name.
    for (auto* box : window.findChildren<QComboBox*>()) box->setAccessibleDescription(box->accessibleName());
}

// Some fields come on show later.
void nameFocused(QWidget*, QWidget* field) {
    if (field && field->accessibleName().isEmpty() && isField(*field)) nameField(*field, labelsIn(*field->window()));
}

// ---- the second click of a double click, on whatever opened the window

class DeafToClicks : public QObject {
public:
    explicit DeafToClicks(QWindow* window) : QObject(window), m_window(window) { window->installEventFilter(this); }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        const bool isClick = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
        if (!isClick || watched != m_window) return QObject::eventFilter(watched, event);
        const auto& click = *static_cast<QMouseEvent*>(event);
        const bool isSoon = pressedAt(click) - m_opened <= QGuiApplication::styleHints()->mouseDoubleClickInterval();
        // Whoever has moved the mouse to a button means that one.
        if (isSoon && (click.globalPosition() - m_place).manhattanLength() <= hastyMove) return true;
        deleteLater();
        return false;
    }

private:
    static constexpr int hastyMove = 8;

    QWindow* m_window;
    const qint64 m_opened = millisecondsNow();
    const QPointF m_place = QCursor::pos();
};

// ---- the keyboard behind a window that closes

int windowsShown = 0;  // a window that has just opened needs no help, since it gets the keyboard by itself

// A message and the window that showed it may close together. Some desktops then leave the keyboard with neither of
// them, nor with the window behind.
void handBackKeyboard(const QWidget& closed) {
    if (closed.windowType() != Qt::Dialog || QGuiApplication::applicationState() != Qt::ApplicationActive) return;
    QList<QPointer<QWidget>> behind;
    for (QWidget* opener = closed.parentWidget(); opener; opener = opener->window()->parentWidget())
        behind << opener->window();
    QTimer::singleShot(100, qApp, [behind, before = windowsShown] {
        if (QApplication::activeWindow() || before != windowsShown) return;
        const auto open = std::ranges::find_if(behind, [](QWidget* window) { return window && window->isVisible(); });
        if (open != behind.end()) (*open)->activateWindow();
    });
}

// ---- keys of the window, such as Ctrl+S, that a closed list box would look for among its entries

bool isForWindow(QObject* watched, const QEvent& event) {
    const auto* box = event.type() == QEvent::KeyPress ? qobject_cast<const QComboBox*>(watched) : nullptr;
    return box && !box->isEditable() && static_cast<const QKeyEvent&>(event).modifiers() == Qt::ControlModifier;
}

class Care : public QObject {
public:
    explicit Care(QApplication* program) : QObject(program) {
        connect(program, &QApplication::focusChanged, this, nameFocused);
        m_screens.setSingleShot(true);
        m_screens.callOnTimeout(followScreens);
        const auto changes = [this] { m_screens.start(desktopTakesMs); };
        const auto watch = [this, changes](QScreen* screen) {
            connect(screen, &QScreen::availableGeometryChanged, this, changes);
        };
        std::ranges::for_each(QGuiApplication::screens(), watch);
        connect(program, &QGuiApplication::screenAdded, this, watch);
        connect(program, &QGuiApplication::screenRemoved, this, changes);
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (isForWindow(watched, *event)) return event->ignore(), true;
        if (event->type() == QEvent::Hide && !event->spontaneous() && watched->isWidgetType())
            handBackKeyboard(*static_cast<const QWidget*>(watched));
        if (event->type() != QEvent::WindowActivate && (event->type() != QEvent::Show || event->spontaneous()))
            return false;
        auto& window = *static_cast<QWidget*>(watched);
        if (!isCaredFor(window)) return false;
        if (event->type() == QEvent::WindowActivate) {
            learnFrame(window);
            if (!m_screens.isActive()) window.setProperty(roomBefore, roomFor(window).size());
            return false;
        }
        if (!window.testAttribute(Qt::WA_ShowWithoutActivating)) ++windowsShown;
        if (isPlacedHere(window)) {
            bringToWork(window);
            fit(window);
            const bool isPlaced = window.testAttribute(Qt::WA_Moved);  // false: Qt places the window behind this event
            if (isPlaced && !roomFor(window).contains(window.geometry())) keepOnScreen(window);
        }
        nameFields(window);
        for (QComboBox* box : window.findChildren<QComboBox*>()) box->installEventFilter(this);
        if (window.windowHandle()) new DeafToClicks(window.windowHandle());
        return false;
    }

private:
    QTimer m_screens;  // runs for a moment after the screens have changed
};

}  // namespace

QScreen* screenOfWork(const QWidget& opened) {
    if (const QWidget* active = QApplication::activeWindow(); active && active != &opened) return active->screen();
    for (const QWidget* other : QApplication::topLevelWidgets())
        if (other != &opened && other->isVisible() && other->windowType() == Qt::Window) return other->screen();
    return opened.screen();
}

QRect roomFor(const QWidget& window) {
    return window.screen()->availableGeometry().marginsRemoved(usualFrame);
}

// Moves and shrinks a window until its screen shows it whole. A window's position is that of its frame.
void keepOnScreen(QWidget& window) {
    const QRect room = roomFor(window);
    const QSize size = window.size().boundedTo(room.size());
    window.setMinimumSize(window.minimumSize().boundedTo(room.size()));
    window.setGeometry(std::clamp(window.x() + usualFrame.left(), room.left(), room.right() + 1 - size.width()),
                       std::clamp(window.y() + usualFrame.top(), room.top(), room.bottom() + 1 - size.height()),
                       size.width(), size.height());
}

void careForWindow(QWidget* window) {
    static auto* const care = new Care(qApp);
    window->installEventFilter(care);
}
