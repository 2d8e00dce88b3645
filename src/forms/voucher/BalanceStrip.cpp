/*
 * Shows three texts side by side: the names of an account's levels, its balance, and how far the
 * voucher is from balanced. showAccount and showDifference work independently of each other. The
 * account's part is kept under its code in m_code, so calling showAccount again with the same code
 * changes nothing until forgetAccount drops that code; after lines have been saved, that is how a
 * fresh balance gets read.
 */
#include "forms/voucher/BalanceStrip.h"

#include "dialogs/DialogFrame.h"
#include "formbuilder/lookup/AccountDetail.h"
#include "session/Direction.h"
#include "session/Texts.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QHBoxLayout>
#include <QLabel>

namespace {

constexpr Phrase balance{u"ماندهٔ حساب: %1", u"Account balance: %1", u"رصيد الحساب: %1"},
    balanced{u"سند تراز است", u"Balanced", u"القيد متوازن"},
    lacksCredit{u"اختلاف: %1 کسری بستانکار", u"Difference: credit is %1 short", u"الفرق: الدائن ناقص %1"},
    lacksDebit{u"اختلاف: %1 کسری بدهکار", u"Difference: debit is %1 short", u"الفرق: المدين ناقص %1"};

}  // namespace

// The sign picks the sentence and is then dropped: 500 gives "credit is 500 short", -500 gives
// "debit is 500 short".
QString differenceText(Amount open) {
    if (open.isZero()) return balanced;
    return open > Amount() ? lacksCredit.text().arg(moneyOnScreen(FormatThousands(open.text())))
                           : lacksDebit.text().arg(moneyOnScreen(FormatThousands((-open).text())));
}

BalanceStrip::BalanceStrip(QWidget* parent)
    : QWidget(parent), m_levels(new QLabel(this)), LblMondeh(new QLabel(this)), m_difference(new QLabel(this)) {
    setFixedHeight(Measure::toolBar);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);  // long names must not widen the window
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(14, 0, 14, 0);
    row->setSpacing(24);
    // Account names are free text, so without PlainText one that looks like markup would be
    // rendered instead of shown.
    for (QLabel* label : {m_levels, LblMondeh, m_difference}) {
        label->setTextFormat(Qt::PlainText);
        row->addWidget(label);
    }
    // The stretch goes in at index 2, behind the levels and the balance, which pushes the
    // difference to the far end.
    row->insertStretch(2);
    colourText(m_levels, theme().text2);
    const auto figures = readsFromLeft() ? latinFont : amountFont;
    LblMondeh->setFont(figures(10, false));
    m_difference->setFont(figures(10, true));
}

void BalanceStrip::showAccount(const TFormInfo& form, const QString& code) {
    // Stores the new code and compares the old one in a single step. An unset m_code equals no
    // code, not even an empty one, so the first call goes through.
    if (std::exchange(m_code, code) == code) return;
    GridTable high(TableKind::RecordGrid), low(TableKind::RecordGrid);
    for (GridTable* levels : {&high, &low}) {
        for (const char* field : {"", "SubjectCode", "SubjectName"}) levels->addColumn().FieldName = field;
        levels->columnsChanged();
    }
    const QString rest = ShowSubjectLevels(form, code, high, low);
    QStringList names;
    for (const GridTable* levels : {&high, &low})
        for (const int row : levels->dataRows()) names << levels->GetByField(u"SubjectName", row);
    // Levels without a name would leave two separators in a row.
    names.removeAll(QString());
    m_levels->setText(names.join(QStringLiteral("  ›  ")));
    // Only what stands before the first space is the amount and gets grouped; the words behind it
    // are put back as they were.
    const QString grouped =
        moneyOnScreen(FormatThousands(StripSeparators(rest.section(u' ', 0, 0)))) + u' ' + rest.section(u' ', 1);
    LblMondeh->setText(rest.isEmpty() ? QString() : balance.text().arg(grouped));
}

void BalanceStrip::showDifference(Amount open) {
    m_difference->setText(differenceText(open));
    colourText(m_difference, open.isZero() ? theme().ok : theme().danger);
}
