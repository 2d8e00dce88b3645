/*
 * A dialog with two number fields, prefilled by the caller, that accepts a range of lines only if
 * it lies within the voucher. accept checks the range and puts it into CopyLineAz and CopyLineTa
 * before the dialog closes, so the caller reads these afterwards.
 */
#include "forms/voucher/FrmSndAsTa.h"

#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>

namespace {

constexpr Phrase heading{u"کپي خطوط سند در حافظه", u"Copy voucher rows", u"نسخ أسطر القيد"},
    from{u"از شماره خط", u"From row", u"من السطر"}, to{u"تا", u"to", u"إلى"},
    outOfRange{u"شماره‌ها باید به ترتیب و بین 1 و %1 باشند",
               u"The numbers must rise and lie between 1 and %1", u"يجب أن تكون الأرقام متصاعدة بين 1 و %1"};

}  // namespace

TFrmSndAsTa::TFrmSndAsTa(int first, int last, int lineCount)
    : DialogFrame(QStringLiteral("clipboard")),
      m_first(new QLineEdit(QString::number(first), this)),
      m_last(new QLineEdit(QString::number(last), this)),
      m_lineCount(lineCount) {
    setHeading(::heading);
    auto* row = new QHBoxLayout;
    row->addWidget(new QLabel(from, this));
    row->addWidget(m_first);
    row->addWidget(new QLabel(to, this));
    row->addWidget(m_last);
    body().addLayout(row);
    addOkAndCancel();
    m_first->setFocus();
    m_first->selectAll();
    enterWalk = {m_first, m_last};
}

void TFrmSndAsTa::accept() {
    // Text that is no number becomes 0 and falls to the same test. With 12 lines, 3 to 12 passes,
    // while 0 to 5, 5 to 4 and 3 to 13 are refused.
    const int first = latinDigits(m_first->text()).toInt(), last = latinDigits(m_last->text()).toInt();
    if (first < 1 || last < first || last > m_lineCount) return refuse(outOfRange.text().arg(m_lineCount));
    CopyLineAz = first;
    CopyLineTa = last;
    DialogFrame::accept();
}
