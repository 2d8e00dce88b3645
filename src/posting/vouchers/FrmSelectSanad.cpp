/*
 * Builds the dialog from top to bottom and passes what the user typed to the VoucherPicker, which
 * belongs to the caller and holds the result after the dialog has closed. The order in the
 * constructor matters, since showButtons checks and focuses the widgets that showWays creates.
 * However the dialog is closed, it ends in done(), which lets the picker remember the way that was
 * checked; the result code tells the caller how it was closed.
 */
#include "posting/vouchers/FrmSelectSanad.h"

#include "session/Direction.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QScopedValueRollback>
#include <QShortcut>

namespace {

constexpr Phrase title{u"صدور سند ", u"Choose a voucher", u"اختيار القيد"},
    explanation{u"شما ميتوانيد شابلون صدور سند را در اختيار بگيريد و سند را بدلخواه صادر نماييد",
                u"Choose the voucher that receives the document", u"اختر القيد الذي يرحل إليه المستند"},
    suggestion{u"سند پیشنهادی", u"Suggested voucher", u"القيد المقترح"},
    lastOfDay{u"آخرين سند/سند با تاريخ يکسان", u"The last voucher, or the one of this date",
              u"آخر قيد أو قيد التاريخ نفسه"},
    toVoucher{u"الحاق به سند", u"Add to voucher", u"إضافة إلى القيد"},
    toDate{u"الحاق به تاريخ", u"Add to date", u"إضافة إلى تاريخ"},
    saveVoucher{u"ذخيره سند", u"Save voucher", u"حفظ القيد"}, dontSave{u"بدون ذخيره", u"Don't save", u"دون حفظ"},
    voucherList{u"ليست اسناد", u"Vouchers", u"قائمة القيود"};

// Field that is laid out from left to right in every language, as numbers and dates need it.
QLineEdit* numberEdit(const QString& text, const QString& mask = {}) {
    auto* edit = new QLineEdit;
    // The mask is set first, so that the text is fitted into it. An empty mask means free input.
    edit->setInputMask(mask);
    edit->setText(text);
    edit->setLayoutDirection(Qt::LeftToRight);
    // Without AlignAbsolute, Qt would swap left and right wherever the layout runs from right to
    // left.
    edit->setAlignment(Qt::AlignRight | Qt::AlignAbsolute);
    return edit;
}

const QString dateMask = QStringLiteral("9999/99/99");

}  // namespace

TFrmSelectSanad::TFrmSelectSanad(VoucherPicker& picker, QWidget* parent) : QDialog(parent), m_picker(picker) {
    setWindowTitle(title);
    setLayoutDirection(sessionDirection());
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(16, 14, 16, 14);
    layout->setSpacing(12);
    layout->addWidget(new QLabel(explanation));
    showSuggestion();
    showWays();
    showButtons();
    setFixedWidth(520);
}

// Shows what the picker suggests, for reading only. Empty values are skipped.
void TFrmSelectSanad::showSuggestion() {
    auto* box = new QGroupBox(suggestion);
    auto* facts = new QGridLayout(box);
    const struct {
        Phrase caption;
        QString value;
    } shown[] = {{{u"سال مالي", u"Fiscal year", u"السنة المالية"}, m_picker.year},
                 {{u"شماره سند", u"Voucher", u"رقم القيد"}, m_picker.number},
                 {{u"تاريخ سند", u"Date", u"تاريخ القيد"}, m_picker.date},
                 {{u"تعداد رديف", u"Lines", u"عدد الأسطر"}, m_picker.lines},
                 {{u"نام کاربر", u"User", u"المستخدم"}, m_picker.userName},
                 {{u"اسناد مجاز", u"Allowed", u"القيود المتاحة"}, m_picker.allowed.join(u'-')}};
    // Counts only the facts that are shown, so skipped ones leave no gap. Two facts share a row,
    // each with a caption and a field: place 3 gives row 1, with the caption in column 2 and the
    // field in column 3.
    int place = 0;
    for (const auto& fact : shown) {
        if (fact.value.isEmpty()) continue;
        QLineEdit* edit = numberEdit(fact.value);
        edit->setReadOnly(true);
        // Keeps the Tab key on the fields that can be changed.
        edit->setFocusPolicy(Qt::NoFocus);
        facts->addWidget(new QLabel(fact.caption), place / 2, place % 2 * 2);
        facts->addWidget(edit, place / 2, place % 2 * 2 + 1);
        ++place;
    }
    layout()->addWidget(box);
}

void TFrmSelectSanad::showWays() {
    auto* ways = new QGridLayout;
    ways->setColumnStretch(1, 1);
    ways->setColumnStretch(2, 1);
    // Radio buttons with the same parent exclude each other in Qt. The layout makes all three
    // children of the dialog, so checking one clears the others.
    m_last = new QRadioButton(lastOfDay);
    m_append = new QRadioButton(toVoucher);
    m_toDate = new QRadioButton(toDate);
    m_number = numberEdit({});
    m_numberDate = numberEdit(m_picker.date, dateMask);
    m_date = numberEdit({}, dateMask);
    ways->addWidget(m_last, 0, 0, 1, 3);
    ways->addWidget(m_append, 1, 0);
    ways->addWidget(m_number, 1, 1);
    ways->addWidget(m_numberDate, 1, 2);
    ways->addWidget(m_toDate, 2, 0);
    ways->addWidget(m_date, 2, 1);
    // layout() returns a plain QLayout, which has no addLayout. The cast holds because the
    // constructor installs a QVBoxLayout before it calls this method.
    static_cast<QVBoxLayout*>(layout())->addLayout(ways);

    // Typing in a field chooses the way that the field belongs to and removes its mark of refusal.
    // The signal textEdited comes only from the user's typing, not from setText, so openList has
    // to do both by itself.
    const auto choosesBy = [this](QLineEdit* edit, QRadioButton* way) {
        connect(edit, &QLineEdit::textEdited, way, [edit, way] {
            setRefused(edit, false);
            way->setChecked(true);
        });
    };
    choosesBy(m_number, m_append);
    choosesBy(m_numberDate, m_append);
    choosesBy(m_date, m_toDate);
    // If an administrator has assigned voucher numbers to the document's date, the user may only choose among these, so
    // the way "Add to date" is hidden.
    const bool listed = !m_picker.allowed.isEmpty();
    // showButtons reads this state with isHidden(), which is right even before the dialog is on
    // the screen, when isVisible() would still be false.
    m_toDate->setHidden(listed);
    m_date->setHidden(listed);
}

void TFrmSelectSanad::showButtons() {
    auto* save = new QPushButton(saveVoucher);
    auto* leave = new QPushButton(dontSave);
    auto* list = new QPushButton(voucherList);
    setKeyName(save, QStringLiteral("Ctrl+S"));
    setKeyName(leave, QStringLiteral("Alt+F4"));
    setFirstAction(save);
    save->setDefault(true);
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(save);
    buttons->addWidget(leave);
    buttons->addStretch();
    buttons->addWidget(list);
    static_cast<QVBoxLayout*>(layout())->addLayout(buttons);

    connect(save, &QPushButton::clicked, this, &TFrmSelectSanad::accept);
    // Differs from closing the window or pressing Escape, which go through reject() and give Left.
    connect(leave, &QPushButton::clicked, this, [this] { done(WithoutVoucher); });
    connect(list, &QPushButton::clicked, this, &TFrmSelectSanad::openList);
    connect(new QShortcut(QKeySequence(QStringLiteral("Ctrl+S")), this), &QShortcut::activated, this,
            &TFrmSelectSanad::accept);

    // Starts with the way that was used last. If that was "Add to date" and it is hidden now, the
    // last voucher is checked instead, so the user never starts with a way that he can't see.
    switch (m_picker.rememberedWay()) {
        case VoucherPicker::Append:
            m_append->setChecked(true);
            m_number->setFocus();
            break;
        case VoucherPicker::AppendToDate:
            m_toDate->setChecked(!m_toDate->isHidden());
            m_last->setChecked(m_toDate->isHidden());
            m_date->setFocus();
            break;
        case VoucherPicker::LastVoucher:
            m_last->setChecked(true);
            save->setFocus();
    }
}

VoucherPicker::Way TFrmSelectSanad::way() const {
    if (m_append->isChecked()) return VoucherPicker::Append;
    // With no button checked, the last voucher counts as chosen.
    return m_toDate->isChecked() ? VoucherPicker::AppendToDate : VoucherPicker::LastVoucher;
}

// Lets the user pick a voucher from the list, and fills in its number as if he had typed it.
void TFrmSelectSanad::openList() {
    // The list is opened with the picker's year as the active one. The former year comes back when
    // this method ends, also after an exception.
    const QScopedValueRollback year(session().ActiveYear, m_picker.year);
    const QString number = ShowObject(QStringLiteral("ListSanad"));
    // Nothing was picked, so the way and the number stay as they were.
    if (number.isEmpty()) return;
    m_append->setChecked(true);
    m_number->setText(number);
    setRefused(m_number, false);
}

void TFrmSelectSanad::accept() {
    // displayText keeps the blanks of the mask, so the picker gets ten characters for a date even
    // if the field is untouched; text() would drop the blanks and move the digits together.
    const std::optional<VoucherPicker::Refusal> refusal =
        m_picker.accept(way(), m_number->text(), m_numberDate->displayText(), m_date->displayText());
    if (refusal) {
        using Field = VoucherPicker::Field;
        // All three fields are set each time, so a mark from an earlier attempt disappears when
        // another field is at fault.
        setRefused(m_number, refusal->field == Field::Number);
        setRefused(m_numberDate, refusal->field == Field::NumberDate);
        setRefused(m_date, refusal->field == Field::Date);
        ShowInfoBox(refusal->message);
        return;
    }
    done(Saved);
}

void TFrmSelectSanad::done(int result) {
    // Has to come before the dialog closes for the caller, and happens after cancelling too.
    m_picker.remember(way());
    QDialog::done(result);
}
