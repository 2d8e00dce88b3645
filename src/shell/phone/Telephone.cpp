/*
 * Takes calls from the line, shows them as cards in a small window and carries out what is chosen
 * there. onCall queues the text, answerWaiting works through the queue, and show puts each card in
 * one of the two places of m_cards. While a card is up, an event filter on the application watches
 * keys and modal windows: keys go through takesKey to follow, and a modal window that comes or
 * goes makes popUp choose the parent again. putAway ends this with the last card.
 */
#include "shell/phone/Telephone.h"

#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "comm/Waiting.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/tools/CallList.h"
#include "formbuilder/layout/HotKeys.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>

namespace {

constexpr Phrase checkDevice{u"لطفا تنظیمات دستگاه کالر آی دی را کنترل نمائید",
                             u"Please check the settings of the caller-ID device",
                             u"يرجى التحقق من إعدادات جهاز إظهار رقم المتصل"},
    added{u"مخاطب با موفقیت افزوده شد", u"The contact was added", u"تمت إضافة جهة الاتصال"};

constexpr Qt::WindowFlags popUpFlags = Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus;
constexpr int besideScreen = 16, aboveBottom = 120;  // alerts have the corner itself

// The mark has to be set before the sale form is shown. If registering is given up, no sale opens.
// An unknown caller who isn't registered first has an empty code, which just clears older marks.
void issueInvoice(const Caller& caller, bool registersFirst) {
    const QString code = registersFirst ? registerContact(caller) : caller.code;
    if (registersFirst && code.isEmpty()) return;
    markAsNextCustomer(code);
    ShowObject(session().SellFormMode);
    if (DmHesab().isOpen()) markAsNextCustomer({});  // the caller isn't proposed for any later sale
}

void addToContact(const Caller& caller) {
    if (!caller.hasNumber()) return;
    setMarker(Marker::CallerToAdd, (caller.isMobile() ? u'M' : u'T') + caller.digits() + u'\n');
    ShowObject("SubjectSimpleMCallerID");
}

}  // namespace

Telephone::Telephone(QWidget& mainWindow) : m_main(mainWindow) {
    m_line.onCall = [this](const QString& text) {
        // Several calls may queue up while answers are put off; the first answer takes them all,
        // and later ones find the queue empty.
        m_waiting << text;
        whenNotWriting(this, [this] { answerWaiting(); });
    };
    m_line.onLost = [this](const QString& reason) {
        onSwitched(false);
        ShowAlertErr(reason);
    };
    m_line.onBack = [this] { onSwitched(true); };
}

Telephone::~Telephone() {
    // The window's parent is the main window or a modal one, not this object, so it has to be
    // deleted here. Its cards go with it.
    delete m_window;
}

void Telephone::switchOn() {
    if (m_line.listens()) return;
    try {
        m_line.listen();
        onSwitched(true);
    } catch (const DeviceError& error) {
        ShowInfoBox(checkDevice.text() + u'\n' + error.reason());
    }
}

void Telephone::answerWaiting() {
    try {
        while (!m_waiting.isEmpty()) {
            // Taken off before it is looked up, so a call that throws isn't tried again; those
            // behind it wait for the next call. The card comes before the record and is on screen
            // even if writing fails.
            const Caller caller = findCaller(m_waiting.takeFirst());
            show(caller);
            recordCall(caller);
        }
    } catch (const std::exception& error) {
        ShowAlertErr(reasonOf(error));
    }
}

void Telephone::show(const Caller& caller) {
    if (!m_window) {
        m_window = new QWidget(&m_main, popUpFlags);
        m_window->setObjectName("callWindow");
        m_window->setAttribute(Qt::WA_ShowWithoutActivating);
        auto* cards = new QVBoxLayout(m_window);
        cards->setContentsMargins(0, 0, 0, 0);
        cards->setSpacing(0);
        cards->setSizeConstraint(QLayout::SetFixedSize);
    }
    m_window->setLayoutDirection(sessionDirection());
    m_window->setFont(m_window->isRightToLeft() ? textFont() : latinFont());
    const bool open = DmHesab().isOpen(), captures = open && session().AddCallIDOn;
    // The second place is used where the first is taken, the second free, books are open and the
    // option is Off. Otherwise the new call replaces the card in the first place, also when both
    // are taken.
    const size_t card = m_cards[0] && !m_cards[1] && open && optionText(u"CallIdOneLine") == u"Off" ? 1 : 0;
    putAway(card);
    const CallOffers offers{.invoice = captures || card == 1, .contact = captures && caller.code.isEmpty()};
    m_cards[card] = new CallCard(m_window, caller, offers, [this, card](CallLink link) {
        // follow deletes the card whose button is still sending clicked, so it waits for the event
        // loop.
        QTimer::singleShot(0, this, [this, card, link] { follow(card, link); });  // the link's card goes
    });
    static_cast<QBoxLayout*>(m_window->layout())->insertWidget(card == 0 ? 0 : -1, m_cards[card]);
    m_cards[card]->show();
    qApp->installEventFilter(this);
    popUp();
}

// The call's window must belong to the modal window of the moment, or it couldn't be clicked. A modal window that
// belongs to the call's window itself leaves it as it is.
void Telephone::popUp() {
    if (!m_window || (!m_cards[0] && !m_cards[1])) return;
    QWidget* host = QApplication::activeModalWidget() ? QApplication::activeModalWidget() : &m_main;
    const QWidget* owner = host;
    while (owner && owner != m_window) owner = owner->parentWidget();
    if (!owner && m_window->parentWidget() != host) m_window->setParent(host, popUpFlags);
    nameKeys();
    // Brings the size up to date with the cards, as the place depends on height(). With the main
    // window's lower edge at 1000 and a height of 200, the top comes to 680.
    m_window->layout()->activate();
    const QRect room = m_main.geometry();
    m_window->move(room.left() + besideScreen, std::max(room.top(), room.bottom() - aboveBottom - m_window->height()));
    m_window->show();
    m_window->raise();
}

void Telephone::putAway(size_t card) {
    delete m_cards[card];
    if (firstCard()) return nameKeys();
    qApp->removeEventFilter(this);
    if (m_window) m_window->setParent(&m_main, popUpFlags);  // a new parent hides the window
}

void Telephone::follow(size_t card, CallLink link) {
    if (!m_cards[card]) return;
    if (link == CallLink::List) return showCallList();
    // Copied, as putAway deletes the card that holds it.
    const Caller caller = m_cards[card]->caller();
    const bool unknown = m_cards[card]->offersContact();
    putAway(card);
    if (link == CallLink::Close) return putAway(1 - card);
    // A code means something only in the books where it was found, and others may have been opened
    // since the call came.
    if (!DmHesab().isOpen() || caller.books != session().CurrentDatabaseName) return;
    if (link == CallLink::Invoice) issueInvoice(caller, unknown);
    if (link == CallLink::AddToContact) addToContact(caller);
    if (link == CallLink::Register && !registerContact(caller).isEmpty()) ShowInfoBox(added);
}

void Telephone::nameKeys() {
    const bool reachable = QApplication::activeWindow() == &m_main && !QApplication::activePopupWidget();
    // Just the first card carries key names, or one key would stand for two cards.
    for (CallCard* card : m_cards)
        if (card) card->nameKeys(reachable && card == firstCard());
}

bool Telephone::takesKey(QEvent& event) {
    const auto& key = static_cast<QKeyEvent&>(event);
    nameKeys();
    const std::optional<CallLink> link =
        firstCard() ? firstCard()->linkOfKey(keyText(key.key(), key.modifiers())) : std::nullopt;
    if (!link) return false;
    // ShortcutOverride comes before KeyPress for the same stroke. Accepting it makes Qt send the
    // key as a KeyPress instead of running a shortcut; acting on both would follow the link twice.
    event.accept();  // a menu entry with the same key doesn't get it
    if (event.type() == QEvent::KeyPress)
        QTimer::singleShot(0, this, [this, link] { follow(m_cards[0] ? 0 : 1, *link); });
    return true;
}

bool Telephone::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    // The filter also sees events of objects that are no widgets; the cast below relies on this
    // test.
    if (!watched->isWidgetType() || !m_window) return false;
    if (type == QEvent::KeyPress || type == QEvent::ShortcutOverride) return takesKey(*event);
    if (type == QEvent::WindowActivate || type == QEvent::WindowDeactivate) nameKeys();
    const auto* widget = static_cast<QWidget*>(watched);
    if (type != QEvent::Show && type != QEvent::Hide) return false;
    if (widget->windowType() == Qt::Popup) QTimer::singleShot(0, this, [this] { nameKeys(); });
    if (!widget->isModal()) return false;
    // A window is deleted with its parent, so it goes back to the main window before the closing
    // modal one can take it along. popUp runs later, once the event has been handled, and looks
    // for the modal window of that moment.
    if (type == QEvent::Hide && watched == m_window->parent()) m_window->setParent(&m_main, popUpFlags);
    QTimer::singleShot(0, this, [this] { popUp(); });
    return false;
}
