/*
 * Builds the card of one call and hands the chosen link to its owner. The constructor stacks the
 * rows of makeLines above the buttons and leaves room at the top, where paintEvent draws the strip
 * with icon and number. A click calls follow directly. Keys take another way: nameKeys writes
 * their names on the buttons or removes them, and linkOfKey finds the link by the name that stands
 * there, so the card itself handles no key event.
 */
#include "shell/phone/CallCard.h"

#include "dialogs/DialogLook.h"
#include "session/Texts.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"

#include <QFormLayout>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QStyle>

namespace {

constexpr int headHeight = 40, margin = 14;

constexpr Phrase callNumber{u"شماره تماس:", u"Call:", u"رقم المتصل:"},
    outgoingHint{u"تماس ناموفق", u"Outgoing call", u"مكالمة صادرة"};

constexpr std::pair<Phrase, QString Caller::*> lines[] = {
    {{u"نام مشتري:", u"Customer:", u"العميل:"}, &Caller::account},
    {{u"مانده حساب:", u"Balance:", u"الرصيد:"}, &Caller::balance},
    {{u"شماره تلفن:", u"Telephone:", u"الهاتف:"}, &Caller::telephone},
    {{u"شماره همراه:", u"Mobile:", u"الجوال:"}, &Caller::mobile},
    {{u"شماره فاکس:", u"Fax:", u"الفاكس:"}, &Caller::fax},
    {{u"آدرس:", u"Address:", u"العنوان:"}, &Caller::address},
};

}  // namespace

CallCard::CallCard(QWidget* parent, const Caller& caller, const CallOffers& offers,
                   std::function<void(CallLink)> follow)
    : QWidget(parent), m_caller(caller), m_offersContact(offers.contact) {
    if (caller.outgoing) setToolTip(outgoingHint);
    setMinimumWidth(400);
    auto* links = new QHBoxLayout;
    const auto addLink = [&](CallLink link, const Phrase& caption, const char* key = "") {
        auto* button = new QPushButton(caption, this);
        button->setFocusPolicy(Qt::NoFocus);
        button->setAutoDefault(false);
        // KeyedLink keeps the bare pointer, so key must outlive the card, as a string literal
        // does.
        if (*key) m_keyed += {link, key, button};
        connect(button, &QPushButton::clicked, this, [follow, link] { follow(link); });
        links->addWidget(button);
    };
    if (offers.invoice) addLink(CallLink::Invoice, {u"صدور فاکتور", u"Invoice", u"إصدار فاتورة"}, "F5");
    if (offers.contact) {
        addLink(CallLink::Register, {u"ثبت مخاطب", u"New contact", u"جهة اتصال جديدة"}, "F4");
        addLink(CallLink::AddToContact, {u"افزودن به مخاطب", u"Add to a contact", u"إضافة إلى جهة اتصال"});
    }
    addLink(CallLink::List, {u"ليست تماسها", u"Calls", u"المكالمات"});
    links->addStretch();
    addLink(CallLink::Close, {u"بستن", u"Close", u"إغلاق"}, "Esc");

    auto* all = new QVBoxLayout(this);
    // 40 for the strip and 14 for the margin: the rows begin 54 pixels down, clear of what
    // paintEvent draws.
    all->setContentsMargins(margin, headHeight + margin, margin, margin);
    all->setSpacing(margin);
    all->addLayout(makeLines());
    all->addLayout(links);
}

void CallCard::nameKeys(bool reachable) {
    for (const KeyedLink& keyed : m_keyed) setKeyName(keyed.button, reachable ? keyed.key : "");
}

std::optional<CallLink> CallCard::linkOfKey(const QString& name) const {
    for (const KeyedLink& keyed : m_keyed)
        if (!name.isEmpty() && keyNameOf(keyed.button) == name) return keyed.link;
    return std::nullopt;
}

QLayout* CallCard::makeLines() {
    auto* form = new QFormLayout;
    form->setHorizontalSpacing(16);
    for (const auto& [caption, member] : lines) {
        // An empty field gets no row, so the balance disappears where findCaller left it empty.
        if ((m_caller.*member).isEmpty()) continue;
        auto* value = new QLabel(this);
        // A "<" in a name or address must show as it was typed and not start markup.
        value->setTextFormat(Qt::PlainText);
        // The sign of a credit balance stays before its digits in a line that reads from the right.
        value->setText(member == &Caller::balance && isRightToLeft() ? u"\u200F\u200E"_qs + m_caller.balance
                                                                     : m_caller.*member);
        value->setWordWrap(member == &Caller::address);
        value->setAlignment(Qt::Alignment(leadingEdge(layoutDirection())));
        if (member == &Caller::account) value->setFont(isRightToLeft() ? textFont(10.5, true) : latinFont(10.5, true));
        form->addRow(caption, value);
    }
    return form;
}

void CallCard::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.fillRect(rect(), theme().surface);
    const QRect head(0, 0, width(), headHeight);
    drawHeadStrip(painter, head);
    // Places are given for left-to-right. In a card 400 wide that reads from the right, the icon's
    // left edge moves from 14 to 400 - 14 - 18 = 368.
    const auto mirrored = [&](const QRect& place) { return QStyle::visualRect(layoutDirection(), head, place); };
    painter.setFont(isRightToLeft() ? textFont(11, true) : latinFont(11, true));
    painter.drawText(mirrored(head.adjusted(margin + 28, 0, -margin, 0)), leadingEdge(layoutDirection()),
                     callNumber.text() + u' ' + m_caller.number);
    // The icon takes the pen that wrote the number, so the pen for the edge is set afterwards.
    drawIcon(&painter, m_caller.outgoing ? "telephone-outbound" : "telephone", mirrored(QRect(margin, 11, 18, 18)),
             painter.pen().color());
    painter.setPen(theme().edge);
    painter.setBrush(Qt::NoBrush);
    // A pen of one pixel draws the right and bottom lines just outside the rectangle, so this one
    // is made smaller by one to stay in the card.
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}
