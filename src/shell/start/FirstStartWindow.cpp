/*
 * Shows the first dialog, guides the user from field to field and hands his answers on to be
 * stored. The order of fields() ties it together: captions, positions, the way of the Enter key
 * and the field number of a fault all count along it. While he types, the note below the fields
 * tells the name he will log in with; a refused answer puts the reason in its place. Nothing is
 * stored before save, which closes the dialog once the answers pass.
 */
#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "dialogs/keyboard/OpeningKeys.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/start/FirstStart.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/ReadOut.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QCheckBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPushButton>

namespace {

// Six rows of 40 and the tick's 48 bring the fields from 100 to 388; the note ends at 424 and the
// buttons begin at 438. Another row needs a higher window.
constexpr int windowWidth = 520, windowHeight = 492, titleHeight = 76, fieldLeft = 40, fieldWidth = 280,
              fieldsTop = 100, pitch = 40, longestCurrency = 20;

constexpr Phrase heading{u"خوش آمدید", u"Welcome", u"أهلا وسهلا"},
    explanation{
        u"این چند پاسخ برای شروع کافی است؛ همه را جز سال مالی بعداً در تنظیمات می‌توان تغییر داد.",
        u"Enough to begin with. All but the fiscal year can be changed later.",
        u"هذه الإجابات تكفي للبدء، ويمكن تغييرها كلها لاحقا في الإعدادات إلا السنة المالية."},
    taxCaption{u"%1 درصد مالیات بر ارزش افزوده می‌گیریم",
               u"We charge %1% value-added tax", u"نحصل ضريبة القيمة المضافة بنسبة %1%"},
    loginNote{u"با نام کاربر «%1» وارد می‌شوید", u"You will log in as \"%1\"",
              u"ستدخل باسم المستخدم «%1»"},
    passwordHint{u"دست‌کم هشت نویسه", u"At least eight characters", u"ثمانية أحرف على الأقل"},
    startCaption{u"شروع", u"Start", u"ابدأ"}, exitCaption{u"خروج", u"Exit", u"خروج"};

constexpr Phrase doneElsewhere{
    u"برنامه در این فاصله در پنجرهٔ دیگری راه‌اندازی شد. با کاربر همان‌جا وارد شوید.",
    u"The program was set up in another window meanwhile. Log in as the user given there.",
    u"تم إعداد البرنامج في نافذة أخرى. ادخل بالمستخدم الذي أُعطي هناك."};

// In the order of fields(): layOut pairs caption and field by their index.
constexpr Phrase fieldCaptions[] = {
    {u"نام فروشگاه", u"Shop name", u"اسم المحل"}, {u"سال مالی", u"Fiscal year", u"السنة المالية"},
    {u"واحد پول", u"Currency", u"العملة"},        {u"نام کاربر", u"User name", u"اسم المستخدم"},
    {u"رمز عبور", u"Password", u"كلمة المرور"},   {u"تکرار رمز عبور", u"Repeat the password", u"تكرار كلمة المرور"},
};

}  // namespace

FirstStartWindow::FirstStartWindow(QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      m_shop(new QLineEdit(this)),
      m_year(new QLineEdit(this)),
      m_currency(new QLineEdit(currencyOfDesktop(), this)),
      m_tax(new QCheckBox(taxCaption.text().arg(firstVatPercent), this)),
      m_user(new QLineEdit(this)),
      m_password(new QLineEdit(this)),
      m_repeated(new QLineEdit(this)),
      m_note(new QLabel(this)),
      m_ok(new QPushButton(startCaption, this)),
      m_exit(new QPushButton(exitCaption, this)) {
    m_password->setEchoMode(QLineEdit::Password);
    m_repeated->setEchoMode(QLineEdit::Password);
    m_password->setPlaceholderText(passwordHint);
    m_year->setMaxLength(4);
    m_currency->setMaxLength(longestCurrency);
    m_year->setText(QString::number(shamsiDay(QDate::currentDate()).year));
    for (const Phrase& caption : fieldCaptions) m_labels.append(new QLabel(caption, this));
    for (QLineEdit* edit : fields()) {
        // textEdited comes from the user's typing and not from setText, so what the program fills
        // in doesn't touch the note.
        connect(edit, &QLineEdit::textEdited, edit, [this, edit] {
            setRefused(edit, false);
            tellLogin();
        });
    }
    m_note->setTextFormat(Qt::PlainText);
    letReadOut(*m_note);
    setFirstAction(m_ok);
    m_ok->setAutoDefault(false);
    // An auto-default button takes Enter for itself while it has the keyboard; without that the
    // key comes up to keyPressEvent.
    m_exit->setAutoDefault(false);
    setKeyName(m_exit, QStringLiteral("Esc"));
    connect(m_ok, &QPushButton::clicked, this, [this] { save(); });
    connect(m_exit, &QPushButton::clicked, this, &QDialog::reject);
    layOut();
}

bool FirstStartWindow::ask() {
    m_shop->setFocus();
    return exec() == QDialog::Accepted;
}

void FirstStartWindow::layOut() {
    const bool rightToLeft = session().BiDiModeText != QLatin1String("LeftToRight");
    setLayoutDirection(rightToLeft ? Qt::RightToLeft : Qt::LeftToRight);
    setWindowTitle(heading);
    setFixedSize(windowWidth, windowHeight);
    // Right to left, the fields take 40 to 320 and the captions 328 to 496; left to right, the
    // captions take 24 to 192 and the fields 200 to 480.
    const int field = rightToLeft ? fieldLeft : windowWidth - fieldLeft - fieldWidth;
    const int label = rightToLeft ? fieldLeft + fieldWidth + 8 : 24;
    int y = fieldsTop, index = 0;
    for (QLineEdit* edit : fields()) {
        if (edit == m_user) {  // the tick stands with the shop's own answers
            m_tax->setGeometry(field, y, fieldWidth, 28);
            y += pitch + 8;
        }
        edit->setGeometry(field, y, fieldWidth, 28);
        edit->setLayoutDirection(layoutDirection());
        // AlignAbsolute keeps Qt from mirroring the side once more in a right-to-left field.
        edit->setAlignment(rightToLeft ? Qt::AlignRight | Qt::AlignAbsolute : Qt::AlignLeft | Qt::AlignAbsolute);
        m_labels[index]->setFont(textFont(9));
        // Trailing follows the reading direction, so the caption ends beside its field on either
        // side.
        m_labels[index]->setAlignment(Qt::AlignTrailing | Qt::AlignVCenter);
        m_labels[index++]->setGeometry(label, y, windowWidth - fieldWidth - fieldLeft - 32, 28);
        y += pitch;
    }
    m_note->setFont(textFont(9));
    m_note->setWordWrap(true);
    m_note->setGeometry(rightToLeft ? 24 : field, y, fieldWidth + fieldLeft - 24, 36);
    m_ok->setGeometry(rightToLeft ? fieldLeft + fieldWidth - 96 : field, windowHeight - 54, 96, 30);
    m_exit->setGeometry(rightToLeft ? fieldLeft + fieldWidth - 96 - 96 : field + 104, windowHeight - 54, 88, 30);
    const QList<QWidget*> order{m_shop, m_year, m_currency, m_tax, m_user, m_password, m_repeated, m_ok, m_exit};
    for (int i = 1; i < order.size(); ++i) setTabOrder(order[i - 1], order[i]);
}

// A Persian keyboard writes the year in its own digits.
FirstStartAnswers FirstStartWindow::answers() const {
    // The values go by position into FirstStartAnswers. The password keeps its outer spaces, since
    // it is compared with the repetition as typed.
    return {m_shop->text().trimmed(),     latinDigits(m_year->text()).trimmed(),
            m_currency->text().trimmed(), m_user->text().trimmed(),
            m_password->text(),           m_tax->isChecked()};
}

void FirstStartWindow::save() {
    if (const auto fault = firstStartFault(answers(), m_repeated->text())) return refuse(*fault);
    // False means that another program has stored its answers first. The dialog closes as accepted
    // all the same, because the program is now set up and a login can follow.
    if (!applyFirstStart(answers())) ShowInfoBox(doneElsewhere);
    keepKeysForNextWindow(*this);
    accept();
}

void FirstStartWindow::refuse(const FirstStartFault& fault) {
    // Marks one field and takes the mark of an earlier refusal from the others.
    for (QLineEdit* edit : fields()) setRefused(edit, edit == fields()[fault.field]);
    fields()[fault.field]->setFocus();
    fields()[fault.field]->selectAll();
    colourText(m_note, theme().danger);
    m_note->setText(fault.reason);
    readOut(*m_note, fault.reason);
}

// Before anything is stored: whoever doesn't know the name never gets in again.
void FirstStartWindow::tellLogin() {
    // The name is shown trimmed, the way it will be stored. The colour is set again because refuse
    // leaves the note in the danger colour.
    const QString user = answers().user;
    colourText(m_note, theme().text2);
    m_note->setText(user.isEmpty() ? QString() : loginNote.text().arg(user));
}

// From answer to answer, past the tick, but not away from one that is missing or wrong.
void FirstStartWindow::goOn() {
    const QList<QLineEdit*> all = fields();
    // The tick isn't among the fields and gives -1; from there Enter just moves on.
    const qsizetype current = all.indexOf(focusWidget());
    if (current < 0) return void(focusNextChild());
    if (all[current]->text().trimmed().isEmpty()) return;
    if (all[current] == m_repeated) return save();
    const auto fault = firstStartFault(answers(), m_repeated->text());
    // Faults further down wait, as those fields are perhaps not filled in yet. On the year, field
    // 1, a missing currency, field 2, is passed over; on the password, field 4, a name equal to it
    // sends the user back to field 3.
    if (fault && fault->field <= current) return refuse(*fault);
    all[current + 1]->setFocus(Qt::TabFocusReason);
}

void FirstStartWindow::keyPressEvent(QKeyEvent* event) {
    // Other keys go to QDialog, where Esc rejects.
    if (!isEnterKey(event->key())) return QDialog::keyPressEvent(event);
    if (m_exit->hasFocus()) return reject();
    m_ok->hasFocus() ? save() : goOn();
}

void FirstStartWindow::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.fillRect(rect(), theme().surface);
    const QRect head(0, 0, width(), titleHeight);
    drawHeadStrip(painter, head);
    const int lead =
        layoutDirection() == Qt::RightToLeft ? Qt::AlignRight | Qt::AlignAbsolute : Qt::AlignLeft | Qt::AlignAbsolute;
    painter.setFont(textFont(14, true));
    // The heading takes 8 to 42 of the strip's 76, the explanation 42 to 68.
    painter.drawText(head.adjusted(24, 8, -24, -34), lead | Qt::AlignVCenter, heading);
    painter.setFont(textFont(9));
    painter.drawText(head.adjusted(24, 42, -24, -8), lead | Qt::AlignVCenter, explanation);
}
