/*
 * Asks for user name and password and logs the user in. logInUser resets the session's user and
 * its count of failures, lays the window out and runs it; clicks and Enter both lead to check,
 * which either accepts or goes to refuse, and the third refusal closes the window. The texts, the
 * reading direction and the size are taken in layOut and therefore anew on each run. The form
 * stays at the left in both directions, while paintEvent draws the title strip, the areas and the
 * notice around it from the same measures.
 */
#include "shell/start/LoginWindow.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "dialogs/keyboard/OpeningKeys.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/start/Login.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/FigureSize.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"
#include "toolkit/look/WindowCare.h"
#include "toolkit/values/Dates.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPushButton>
#include <QStyle>

namespace {

constexpr int formWidth = 392, editorWidth = 192, noticeHeight = 104, triesAllowed = 3;

constexpr Phrase productName{u"نرم افزارهای مالی ولمورا", u"Corvanta Accounting Software", u"كورفانتا برامج المحاسبة"},
    loginTitle{u"ورود به برنامه", u"Log in", u"تسجيل الدخول"}, userCaption{u"نام کاربر", u"User name", u"اسم المستخدم"},
    passwordCaption{u"رمز عبور", u"Password", u"كلمة المرور"}, leaveCaption{u"خروج", u"Exit", u"خروج"},
    wrong{u"نام کاربر یا رمز عبور درست نیست", u"Wrong user name or password", u"اسم المستخدم أو كلمة المرور غير صحيحة"},
    refused{u"شما مجاز به استفاده از نرم افزار نميباشيد", u"You are not allowed to use this program",
            u"غير مسموح لك باستخدام البرنامج"};

struct Area {
    const char* icon;
    Phrase name;
};
constexpr Area areas[] = {{"journal-text", {u"حسابداری", u"Accounting", u"المحاسبة"}},
                          {"boxes", {u"انبار", u"Stock", u"المخزون"}},
                          {"cart", {u"خرید و فروش", u"Trade", u"التجارة"}},
                          {"cash-coin", {u"خزانه", u"Cash", u"الخزينة"}}};

constexpr Phrase noticeTitle{u"توجه بسيار مهم", u"Important Notice", u"ملاحظة مهمة"};
// Each takes a row of 21 below the title: 10 + 4 x 21 = 94 of the notice's 104. A fourth line
// would need 115.
constexpr Phrase noticeLines[] = {
    {u"با توجه به خطرات ويروس هاي جديد ، مخصوصا ويروسهاي باج گير که به طرز حساب شده اي ، اطلاعات را از بين ميبرند و باج خواهي ميکنند",
     u"Be Very Serious About Viruses , The new business viruses destroy all important data and will ask for bitcoin",
     u"كن شديد الجدية حول الفيروسات ، سوف تدمر فيروسات العمل الجديدة جميع البيانات المهمة وسوف تطلب بيتكوين"},
    {u"مخصوصا در زماني که از سرور اينترنتي ( آي پي استاتيک ) استفاده ميشود ، راه کار مقابله ، استفاده از پشتيبان گير ايميلي ميباشد",
     u"This happens most easily when the server can be reached from the Internet (static IP)",
     u"ويسهل ذلك خاصة عندما يكون الخادم متاحا عبر الإنترنت (عنوان IP ثابت)"},
    {u"جهت دريافت ويروسياب اورجينال و اصلي با شرکت هماهنگ نماييد و همواره به علامت سبز رنگ ، يا فعال بودن ويروسياب دقت نماييد",
     u"So Be Smart and update your virus defender every day , we can help you , please call with support team",
     u"لذا كن ذكيا وتحديث المدافع عن الفيروسات كل يوم ، يمكننا مساعدتك ، يرجى الاتصال بفريق الدعم"},
};

// A message kept under the number goes before the designed phrase. The colon at its end is
// dropped: "User name:" becomes "User name", and a lone colon counts as no text.
QString textOr(int number, const Phrase& designed) {
    QString text = messageText(number).trimmed();
    if (text.endsWith(QLatin1Char(':'))) text.chop(1);
    return text.isEmpty() ? designed.text() : text;
}

}  // namespace

LoginWindow::LoginWindow(QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      m_user(new QLineEdit(this)),
      m_password(new QLineEdit(this)),
      m_userLabel(new QLabel(this)),
      m_passwordLabel(new QLabel(this)),
      m_reason(new QLabel(this)),
      m_ok(new QPushButton(this)),
      m_exit(new QPushButton(this)) {
    m_password->setEchoMode(QLineEdit::Password);
    setFirstAction(m_ok);
    m_ok->setAutoDefault(false);
    // Without auto-default the button leaves Enter to keyPressEvent, which decides by the field
    // that has the keyboard.
    m_exit->setAutoDefault(false);
    // Runs at each change of either field, also when the program clears one. What was refused is
    // no longer what stands there, so the marks and the reason go.
    const auto enable = [this] {
        m_ok->setEnabled(!m_user->text().trimmed().isEmpty() && !m_password->text().trimmed().isEmpty());
        setRefused(m_user, false);
        setRefused(m_password, false);
        m_reason->clear();
    };
    connect(m_user, &QLineEdit::textChanged, this, enable);
    connect(m_password, &QLineEdit::textChanged, this, enable);
    connect(m_ok, &QPushButton::clicked, this, [this] { check(); });
    connect(m_exit, &QPushButton::clicked, this, &QDialog::reject);
    // Both fields are still empty, so the button starts disabled.
    enable();
}

bool LoginWindow::logInUser() {
    // Nobody is the current user until logIn succeeds. A name from an earlier run stays in its
    // field, the password doesn't.
    session().CurrentUserId = -1;
    session().FailedLoginCount = 0;
    m_password->clear();
    layOut();
    m_user->setFocus();
    return exec() == QDialog::Accepted;
}

int LoginWindow::firstFieldTop() const {
    // Centred in the room above the notice. At a height of 450 this gives (450 - 104) / 2 - 40 =
    // 133, which puts the fields at 133 and 173, the buttons at 221 and the reason at 261.
    return (height() - noticeHeight) / 2 - 40;
}

// The editors stand at the left edge in Persian, their captions right of them; the other way round in English.
int LoginWindow::editorLeft() const {
    return layoutDirection() == Qt::RightToLeft ? 40 : 120;
}

// As far as the form goes from where the editors begin.
QRect LoginWindow::besideEditors(int top, int height) const {
    constexpr int edge = 16;
    // Right to left, the place goes from 16 to 232; left to right, from 120 to 376, which again
    // leaves 16 to the edge of the form.
    const int end = editorLeft() + editorWidth;
    return layoutDirection() == Qt::RightToLeft ? QRect(edge, top, end - edge, height)
                                                : QRect(editorLeft(), top, formWidth - edge - editorLeft(), height);
}

void LoginWindow::layOut() {
    const bool rightToLeft = session().BiDiModeText != QLatin1String("LeftToRight");
    setLayoutDirection(rightToLeft ? Qt::RightToLeft : Qt::LeftToRight);
    // A small screen gets a smaller window. Size and direction have to be set before the positions
    // are worked out, since firstFieldTop reads the height and editorLeft the direction.
    setFixedSize(QSize(992, 450).boundedTo(roomFor(*this).size()));
    setWindowTitle(productName);
    m_userLabel->setText(textOr(64, userCaption));
    m_passwordLabel->setText(textOr(65, passwordCaption));
    m_ok->setText(textOr(57, DialogFrame::okCaption));
    m_exit->setText(textOr(59, leaveCaption));
    setKeyName(m_ok, QStringLiteral("Enter"));
    setKeyName(m_exit, QStringLiteral("Esc"));

    // Right to left, the editor takes 40 to 232 and its caption 240 to 328; left to right, the
    // caption takes 28 to 116 and the editor 120 to 312.
    const int top = firstFieldTop(), editor = editorLeft(), label = rightToLeft ? 240 : 28;
    const auto place = [&](QLineEdit* edit, QLabel* caption, int y) {
        edit->setGeometry(editor, y, editorWidth, 28);
        edit->setLayoutDirection(layoutDirection());
        edit->setAlignment(rightToLeft ? Qt::AlignRight | Qt::AlignAbsolute : Qt::AlignLeft | Qt::AlignAbsolute);
        caption->setGeometry(label, y, 88, 28);
        caption->setFont(textFont(9));
        caption->setAlignment(Qt::AlignTrailing | Qt::AlignVCenter);
    };
    place(m_user, m_userLabel, top);
    place(m_password, m_passwordLabel, top + 40);
    // OK comes first in reading order: at 136 with Exit at 40, or at 120 with Exit at 224, with 8
    // between them either way.
    m_ok->setGeometry(rightToLeft ? editor + 96 : editor, top + 88, 96, 30);
    m_exit->setGeometry(rightToLeft ? editor : editor + 104, top + 88, 88, 30);
    m_reason->setGeometry(besideEditors(top + 128, 24));
    m_reason->setFont(textFont(9));
    QPalette red = palette();
    red.setColor(QPalette::WindowText, theme().danger);
    m_reason->setPalette(red);
}

void LoginWindow::check() {
    if (!m_ok->isEnabled()) return;
    const std::optional<int> user = findUser(m_user->text(), m_password->text());
    // A wrong name, a wrong password and a user whose row is gone meanwhile get the same answer.
    if (!user || !logIn(*user)) return refuse();
    keepKeysForNextWindow(*this);
    accept();
}

void LoginWindow::refuse() {
    const QString text = textOr(69, wrong);
    ShowInfoBox(text);
    // The count lives in the session and starts at 0 in logInUser: two failures leave the window
    // open, the third rejects it.
    if (++session().FailedLoginCount >= triesAllowed) {
        ShowInfoBox(refused);
        return reject();
    }
    setRefused(m_user, true);
    setRefused(m_password, true);
    // Stays until the next change of a field, which clears it through textChanged; selecting the
    // password below changes no text.
    m_reason->setText(text);
    m_password->setFocus();  // where what is typed next can't be read
    m_password->selectAll();
}

void LoginWindow::keyPressEvent(QKeyEvent* event) {
    if (!isEnterKey(event->key())) return QDialog::keyPressEvent(event);
    if (m_exit->hasFocus()) return reject();
    // From the name, Enter goes to the password even when both are filled in; from elsewhere it
    // checks as soon as the button is enabled. With a field still empty, the keyboard goes to the
    // first empty one.
    if (m_ok->isEnabled() && !m_user->hasFocus()) return check();
    // An empty field keeps the keyboard: the Enter was perhaps meant for the window before.
    QLineEdit* next = m_user->text().trimmed().isEmpty() ? m_user : m_password;
    next->setFocus();
    next->selectAll();
}

void LoginWindow::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillRect(rect(), theme().surface);
    const bool rightToLeft = layoutDirection() == Qt::RightToLeft;
    const int lead = rightToLeft ? Qt::AlignRight | Qt::AlignAbsolute : Qt::AlignLeft | Qt::AlignAbsolute;

    // At the full 992 by 450 the strip starts at 392 and is 600 wide and 346 high.
    const QRect side(formWidth, 0, width() - formWidth, height() - noticeHeight);
    drawHeadStrip(painter, side);
    const QRect inside = side.adjusted(48, 0, -48, 0);
    QFont large = textFont(20, true);
    // The name's length differs between the languages, and the strip narrows with the window.
    shrinkToFit(large, productName, inside.width());
    painter.setFont(large);
    painter.drawText(QRect(inside.x(), 48, inside.width(), 48), lead | Qt::AlignVCenter, productName);
    paintAreas(painter, QRect(inside.x(), 128, inside.width(), 112));

    painter.setPen(theme().text);
    painter.setFont(textFont(14, true));
    painter.drawText(besideEditors(firstFieldTop() - 52, 36), lead | Qt::AlignVCenter, loginTitle);
    painter.setFont(textFont(9));
    painter.setPen(theme().text3);
    painter.drawText(besideEditors(side.bottom() - 40, 24), lead | Qt::AlignVCenter,
                     DateToCalendarText(QDate::currentDate()));
    paintNotice(painter, lead);
}

void LoginWindow::paintAreas(QPainter& painter, const QRect& place) const {
    constexpr int gap = 12, iconSize = 32, count = int(std::size(areas));
    // With 504 to share, the three gaps of 12 leave 468, so each of the four cards is 117 wide.
    QRect card(place.left(), place.top(), (place.width() - (count - 1) * gap) / count, place.height());
    painter.setFont(textFont(10));
    for (const Area& area : areas) {
        // The cards are counted from the left and mirrored here: right to left, the first one
        // stands at the right edge.
        const QRect shown = QStyle::visualRect(layoutDirection(), place, card);
        drawBox(&painter, shown, theme().surface, {}, 1, Measure::floatRadius);
        drawIcon(&painter, QString::fromLatin1(area.icon),
                 QRect(shown.center().x() - iconSize / 2, shown.top() + 22, iconSize, iconSize), theme().accent);
        painter.setPen(theme().text);
        painter.drawText(shown.adjusted(0, 66, 0, -16), Qt::AlignCenter, area.name);
        card.translate(card.width() + gap, 0);
    }
}

void LoginWindow::paintNotice(QPainter& painter, int lead) const {
    const QRect strip(0, height() - noticeHeight, width(), noticeHeight);
    painter.fillRect(strip, theme().canvas);
    painter.fillRect(strip.x(), strip.y(), strip.width(), 1, theme().line);
    // One row that moves down by its own height for each text, across the whole window and so
    // below the form as well.
    QRect line = strip.adjusted(28, 10, -28, 0);
    line.setHeight(21);
    painter.setPen(theme().text2);
    painter.setFont(textFont(8, true));
    painter.drawText(line, lead | Qt::AlignVCenter, noticeTitle);
    painter.setFont(textFont(8));
    for (const Phrase& text : noticeLines) {
        line.translate(0, 21);
        painter.drawText(line, lead | Qt::AlignVCenter, text);
    }
}
