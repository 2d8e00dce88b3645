// What follows a committed posting: its numbers go into the window's header and rows, and the user gets a message.
#include "posting/PostingOptions.h"
#include "posting/RecordItems.h"
#include "posting/VoucherPosting.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/table/RowState.h"
#include "toolkit/values/Texts.h"

#include <QFontMetrics>

#include <algorithm>

namespace {

constexpr Phrase saved{u"%1 ذخيره شد", u"Saved %1", u"تم حفظ %1"},
    fiscalYear{u" سال مالی ", u" Fiscal year ", u" السنة المالية "};

void setHeader(TFormInfo& form, QStringView field, const QString& value) {
    if (TZyColumn* column = form.MasterColumn.ColumnByField(field)) column->setValue(value);
}

}  // namespace

void VoucherPosting::writeBack(const PostedLines& lines) {
    m_posted = {m_lastId, m_number};
    setItem(GlobalVariables(), QStringLiteral("SanadNumChap"), QString::number(m_number));
    setHeader(m_form, u"ObjectNum", QString::number(m_form.ObjectId));
    if (m_request.field.isEmpty()) {
        setHeader(m_form, u"RasidNum", QString::number(m_lastId));
        setHeader(m_form, u"SanadNum", QString::number(m_number));
    }
    for (const PostedLine& line : lines)
        if (line.gridRow != 0 && line.isWritten()) writeBackRow(line);
    // The next row that is typed, perhaps by another user, may get the ColumnNum that these rows had.
    for (const int row : m_emptiedRows) m_form.Grid->SetByField(u"RasIdNum", row, QString());
    m_form.Grid->Modify = false;
}

void VoucherPosting::writeBackRow(const PostedLine& line) const {
    GridTable& grid = *m_form.Grid;
    const int row = line.gridRow;
    const QString known = m_profile.returnsLineKeys || isOn(PostingOption::CopyStatements) ? line.key : QString();
    grid.SetByField(u"ColumnNum", row, QString::number(line.column));
    if (m_mode == PostingMode::Rules) {
        grid.SetByField(u"DocCode", row, known);
    } else {
        grid.SetByField(u"DocCode1", row, known);
        if (m_profile.returnsLineKeys || m_mode == PostingMode::Rows) grid.SetByField(u"DocCode", row, line.key);
    }
    // By this id and ColumnNum an edited row finds its old voucher lines at the next save.
    if (m_mode == PostingMode::Rows) grid.SetByField(u"RasIdNum", row, QString::number(line.rasidNum));
    if (toSecondDatabase()) {
        grid.SetByName(u"RasidNum", row, QString::number(line.rasidNum));
        grid.SetByName(u"SanadNum", row, QString::number(m_number));
    }
    if (m_profile.countsEdits && m_mode != PostingMode::Rules && !m_oldLines.repostings.isEmpty())
        grid.SetByField(u"Edited", row, QString::number(CleanTextToInt64(m_oldLines.repostings) + 1));
    if (!m_profile.closesRows) return;
    RowState state = grid.rowState(row);
    state.CanEdit = false;
    grid.setRowState(row, state);
}

QString captionOfAlert(const TFormInfo& form) {
    constexpr int widest = 300;  // widest caption that isn't cut, in pixels
    const QString& caption = form.Caption;
    if (QFontMetrics(textFont()).horizontalAdvance(caption) <= widest) return caption;
    return caption.left(caption.size() / 2) + QStringLiteral("...");
}

// Tells the user that the document is saved and which voucher got its lines, if there are any. Final vouchers that the
// posting has changed are named, too.
void VoucherPosting::announce(bool hasLines) const {
    QString text = saved.text().arg(captionOfAlert(m_form));
    QList<int> vouchers = m_finalVouchers;
    if (hasLines && !vouchers.contains(m_number)) vouchers.prepend(m_number);
    for (const int voucher : vouchers)
        text += QStringLiteral(" - ") + nameOfChanged(voucher, m_finalVouchers.contains(voucher));
    if (m_request.opening) text += u' ' + fiscalYear.text() + m_vouchers.year;
    ShowAlert(text);
}
