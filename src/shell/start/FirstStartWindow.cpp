#include "dialogs/DialogLook.h"
#include "dialogs/OpeningKeys.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/start/FirstStart.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"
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

constexpr int windowWidth = 520, windowHeight = 452, titleHeight = 76, fieldLeft = 40, fieldWidth = 280,
              fieldsTop = 100, pitch = 40;

constexpr Phrase heading{u"خوش آمدید", u"Welcome", u"أهلا وسهلا"},
    explanation{
        u"این چند پاسخ برای شروع کافی است؛ همه را جز سال مالی بعداً در تنظیمات می‌توان تغییر داد.",
        u"Enough to begin with. All but the fiscal year can be changed later.",
        u"هذه الإجابات تكفي للبدء، ويمكن تغييرها كلها لاحقا في الإعدادات إلا السنة المالية."},
    taxCaption{u"مشمول مالیات بر ارزش افزوده هستیم", u"We charge value-added tax", u"خاضعون لضريبة القيمة المضافة"},
    startCaption{u"شروع", u"Start", u"ابدأ"}, exitCaption{u"خروج", u"Exit", u"خروج"};

constexpr Phrase doneElsewhere{
    u"برنامه در این فاصله در پنجرهٔ دیگری راه‌اندازی شد. با کاربر همان‌جا وارد شوید.",
    u"The program was set up in another window meanwhile. Log in as the user given there.",
    u"تم إعداد البرنامج في نافذة أخرى. ادخل بالمستخدم الذي أُعطي هناك."};

constexpr Phrase fieldCaptions[] = {
    {u"نام فروشگاه", u"Shop name", u"اسم المحل"},
    {u"سال مالی", u"Fiscal year", u"السنة المالية"},
    {u"نام کاربر", u"User name", u"اسم المستخدم"},
    {u"رمز عبور", u"Password", u"كلمة المرور"},
    {u"تکرار رمز عبور", u"Repeat the password", u"تكرار كلمة المرور"},
};

}  // namespace

FirstStartWindow::FirstStartWindow(QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      m_shop(new QLineEdit(this)),
      m_year(new QLineEdit(this)),
      m_tax(new QCheckBox(taxCaption, this)),
      m_user(new QLineEdit(this)),
      m_password(new QLineEdit(this)),
      m_repeated(new QLineEdit(this)),
      m_reason(new QLabel(this)),
      m_ok(new QPushButton(startCaption, this)),
      m_exit(new QPushButton(exitCaption, this)) {
    m_password->setEchoMode(QLineEdit::Password);
    m_repeated->setEchoMode(QLineEdit::Password);
    m_year->setMaxLength(4);
    m_year->setText(QString::number(shamsiDay(QDate::currentDate()).year));
    for (const Phrase& caption : fieldCaptions) m_labels.append(new QLabel(caption, this));
    for (QLineEdit* edit : fields()) {
        connect(edit, &QLineEdit::textEdited, edit, [this, edit] {
            setRefused(edit, false);
            m_reason->clear();
        });
    }
    setFirstAction(m_ok);
    m_ok->setAutoDefault(false);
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
        edit->setAlignment(rightToLeft ? Qt::AlignRight | Qt::AlignAbsolute : Qt::AlignLeft | Qt::AlignAbsolute);
        m_labels[index]->setFont(textFont(9));
        m_labels[index]->setAlignment(Qt::AlignTrailing | Qt::AlignVCenter);
        m_labels[index++]->setGeometry(label, y, windowWidth - fieldWidth - fieldLeft - 32, 28);
        y += pitch;
    }
    QPalette red = palette();
    red.setColor(QPalette::WindowText, theme().danger);
    m_reason->setPalette(red);
    m_reason->setFont(textFont(9));
    m_reason->setGeometry(24, y, windowWidth - 48, 24);
    m_ok->setGeometry(rightToLeft ? fieldLeft + fieldWidth - 96 : field, windowHeight - 54, 96, 30);
    m_exit->setGeometry(rightToLeft ? fieldLeft + fieldWidth - 96 - 96 : field + 104, windowHeight - 54, 88, 30);
    const QList<QWidget*> order{m_shop, m_year, m_tax, m_user, m_password, m_repeated, m_ok, m_exit};
    for (int i = 1; i < order.size(); ++i) setTabOrder(order[i - 1], order[i]);
}

void FirstStartWindow::save() {
    // A Persian keyboard writes the year in its own digits.
    const FirstStartAnswers answers{m_shop->text().trimmed(), latinDigits(m_year->text()).trimmed(),
                                    m_user->text().trimmed(), m_password->text(), m_tax->isChecked()};
    const std::optional<FirstStartFault> fault = firstStartFault(answers, m_repeated->text());
    for (QLineEdit* edit : fields()) setRefused(edit, false);
    m_reason->setText(fault ? fault->reason : QString());
    if (!fault) {
        if (!applyFirstStart(answers)) ShowInfoBox(doneElsewhere);
        keepKeysForNextWindow(*this);
        return accept();
    }
    QLineEdit* wrong = fields()[fault->field];
    setRefused(wrong, true);
    wrong->setFocus();
    wrong->selectAll();
}

// Enter walks through the fields and ends on the button, as in every form of the program.
void FirstStartWindow::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) return QDialog::keyPressEvent(event);
    if (m_exit->hasFocus()) return reject();
    if (m_repeated->hasFocus() || m_ok->hasFocus()) return save();
    focusNextChild();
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
    painter.drawText(head.adjusted(24, 8, -24, -34), lead | Qt::AlignVCenter, heading);
    painter.setFont(textFont(9));
    painter.drawText(head.adjusted(24, 42, -24, -8), lead | Qt::AlignVCenter, explanation);
}
