/*
 * Runs a modal dialog for a period and hands its two dates to the caller through the fields of one
 * shared object. ShowForm fills a fresh PeriodDialog from the texts kept from last time, runs it,
 * and on OK stores the dates and writes them to a text file. While the dialog is open, leaving a
 * date field can look up the invoices at both ends of the period. Tag must be set before ShowForm,
 * which reads it once, when it builds the dialog.
 */
#include "pickers/GetDate.h"

#include "catalog/OwnQueries.h"
#include "dialogs/DialogFrame.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/WholeFile.h"
#include "toolkit/fields/DateEdit.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/TextRules.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

namespace {

// Takes the invoice nearest to one bound: the earliest on or after the first date, or the latest
// on or before the last one. The other bound isn't looked at: with invoice 4 on 1405/01/05 and 5
// on 1405/01/20, the period 1405/01/10 to 1405/01/12 shows 5 as the first and 4 as the last. An
// empty answer becomes "0".
QString invoiceNumber(int invoices, const QString& date, bool last) {
    TZyQuery query = companyQuery();
    const char* order = last ? " Desc" : "";
    query.ExecSQL(
        sql("Select Top 1 FactorNum From %c Where AType=%n And FactorDate%c%s Order By FactorDate%c,FactorNum%c",
            invoices == TFrmGetDate::MovedSales ? "voktmp.dbo.Factor" : "Factor",
            invoices == TFrmGetDate::SaleReturns ? 10 : 9, last ? "<=" : ">=", date, order, order));
    const QString number = query.text(0).trimmed();
    return number.isEmpty() ? QStringLiteral("0") : number;
}

// Tools outside the program read the period from this file.
void writePeriod(const QString& from, const QString& to) {
    WholeFile file(mappedPath(QStringLiteral("C:\\Tarikh.txt")));
    // A folder that can't be made shows up in the open() that follows. A failure of any step there
    // throws with the file's name.
    QDir().mkpath(QFileInfo(file.fileName()).path());
    if (!file.open(QIODevice::WriteOnly) || file.write((from + "\r\n" + to + "\r\n").toUtf8()) < 0 || !file.commit())
        throw std::runtime_error((file.fileName() + ": " + file.errorString()).toStdString());
}

class PeriodDialog : public DialogFrame {
public:
    // A number outside the enum becomes 0, which keeps eventFilter from querying; its labels then
    // stay at "--".
    explicit PeriodDialog(int invoices)
        : DialogFrame(QStringLiteral("calendar3"), Phrase{u"بازهٔ تاریخ", u"Period", u"الفترة"}),
          m_invoices(invoices >= TFrmGetDate::Sales && invoices <= TFrmGetDate::SaleReturns ? invoices : 0) {
        constexpr Phrase dates[] = {{u"از تاريخ", u"From", u"من تاريخ"}, {u"تا تاريخ", u"To", u"إلى تاريخ"}};
        constexpr Phrase numbers[] = {{u"از شماره فاکتور", u"First invoice", u"من فاتورة رقم"},
                                      {u"تا شماره فاکتور", u"Last invoice", u"إلى فاتورة رقم"}};
        auto* fields = new QGridLayout;
        body().addLayout(fields);
        for (int end = 0; end < 2; ++end) {
            fields->addWidget(fieldLabel(dates[end]), end, 0);
            fields->addWidget(edits[end], end, 1);
            edits[end]->installEventFilter(this);
            if (invoices == TFrmGetDate::NoInvoices) continue;
            m_numbers[end] = fieldLabel(QStringLiteral("--"));
            m_numbers[end]->setObjectName(end == 0 ? QStringLiteral("FirstInvoice") : QStringLiteral("LastInvoice"));
            m_numbers[end]->setMinimumWidth(60);
            colourText(m_numbers[end], theme().text);
            fields->addWidget(fieldLabel(numbers[end]), end, 2);
            fields->addWidget(m_numbers[end], end, 3);
        }
        layout()->setSizeConstraint(QLayout::SetFixedSize);
        enterWalk = {edits[0], edits[1], &okButton()};
    }

    RURDateEdit* const edits[2] = {new RURDateEdit(this), new RURDateEdit(this)};

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        const auto* focus = event->type() == QEvent::FocusOut ? static_cast<QFocusEvent*>(event) : nullptr;
        // m_numbers has its labels whenever m_invoices isn't 0. Switching to another window is
        // left out, or each switch would run two queries.
        if (focus && m_invoices != 0 && isVisible() && focus->reason() != Qt::ActiveWindowFocusReason)
            for (int end = 0; end < 2; ++end)
                m_numbers[end]->setText(invoiceNumber(m_invoices, edits[end]->text(), end == 1));
        return DialogFrame::eventFilter(watched, event);
    }

private:
    int m_invoices;
    QLabel* m_numbers[2] = {};
};

}  // namespace

TFrmGetDate& FrmGetDate() {
    static TFrmGetDate dialog;
    return dialog;
}

int TFrmGetDate::ShowForm() {
    PeriodDialog dialog(Tag);
    if (!EdtT1.trimmed().isEmpty()) dialog.edits[0]->setText(EdtT1);
    if (!EdtT2.trimmed().isEmpty()) dialog.edits[1]->setText(EdtT2);
    dialog.edits[0]->selectAll();
    const bool confirmed = dialog.run(dialog.edits[0]);
    // Kept after a cancel, too, so the next opening shows them; TT1 and TT2 change only on OK.
    EdtT1 = dialog.edits[0]->text();
    EdtT2 = dialog.edits[1]->text();
    if (!confirmed) return AnswerNo;
    TT1 = SpacesToZeros(EdtT1);
    TT2 = SpacesToZeros(EdtT2);
    writePeriod(TT1, TT2);
    return AnswerYes;
}
