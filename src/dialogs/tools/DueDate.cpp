/*
 * Finds the one date on which several amounts could be settled together, weighting each date by
 * its amount. TFrmRas works in two ways: without given rows it compares a debit and a credit side
 * over the rows that carry a mark, and with given rows it shows one side and its distance in days
 * from the working date. compute calls computeSide for each side in use; that collects the amounts
 * from the grid and passes them to averageDueDate. The message set by refuse is shared state: once
 * a row has no valid date, no due date is shown until the next compute.
 */
#include "dialogs/tools/DueDate.h"

#include "dialogs/DialogFrame.h"
#include "session/Session.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpressionValidator>

namespace {

constexpr Phrase heading{u"راس گيري", u"Average due date", u"متوسط تاريخ الاستحقاق"},
    markLabel{u"عبارت راس گيري را وارد نمائيد", u"Mark of the rows that count", u"علامة الأسطر المحسوبة"},
    delayLabel{u"روال تسویه (روز)", u"Days to settle", u"مهلة التسوية (أيام)"},
    dateLabel{u"راس", u"Due date", u"تاريخ الاستحقاق"}, totalLabel{u"جمع", u"Total", u"المجموع"},
    balanceLabel{u"مانده", u"Balance", u"الرصيد"}, countLabel{u"تعداد چک", u"Cheques", u"عدد الشيكات"},
    distanceLabel{u"از امروز (روز)", u"Days from today", u"أيام من اليوم"},
    noDate{u"ردیف %1 تاریخ درستی ندارد.", u"Row %1 has no valid date.", u"السطر %1 بلا تاريخ صحيح."};
constexpr Phrase sideNames[] = {{u"بدهکار", u"Debit", u"مدين"}, {u"بستانکار", u"Credit", u"دائن"}};

QString grouped(Amount amount) {
    return QLocale(QLocale::English).toString(amount.toDouble(), 'f', QLocale::FloatingPointShortest);
}

class TFrmRas : public DialogFrame {
public:
    TFrmRas(GridTable& grid, const QString& fields, const std::vector<int>& rows = {},
            const std::pair<QString, QString>& whose = {})
        : DialogFrame(QStringLiteral("calendar-range")), m_grid(grid), m_rows(rows) {
        // With "-" in it, fields names the four columns in the order date, tick, debit, credit;
        // otherwise it is the date column alone, and the other three get their usual names.
        m_fields = fields.contains(u'-') ? fields.split(u'-') : QStringList{fields, "Tick", "Bedehkar", "Bestankar"};
        if (fields.contains(u'-')) {
            // Read-only doubles as a switch: counts then accepts any tick that isn't empty instead
            // of comparing it with a typed mark.
            EdtTik->setText(QStringLiteral("-"));
            EdtTik->setReadOnly(true);
        }
        // Replaces the "-" set above, as the box shows the number of rows in this mode. It also
        // keeps the box from being empty, which would stop compute.
        if (!rows.empty()) EdtTik->setText(QString::number(rows.size()));
        setHeading(::heading);
        const int sides = rows.empty() ? 2 : 1;
        auto* table = new QGridLayout;
        body().addLayout(table);
        int row = 0;
        // Row 1 gets no label here: it is kept for the side names or, with given rows, for the
        // name from whose.
        for (const Phrase& label : {rows.empty() ? markLabel : countLabel, Phrase{u"", u"", u""}, delayLabel, dateLabel,
                                    totalLabel, rows.empty() ? balanceLabel : distanceLabel})
            if (const int at = row++; at != 1) table->addWidget(fieldLabel(label), at, 0);
        table->addWidget(EdtTik, 0, 1, 1, sides);
        for (int side = 0; side < 2; ++side) {
            const Side& own = m_sides[side];
            if (side >= sides) {
                // These boxes exist as children of the window in either mode; outside the layout
                // they would show up in its corner.
                for (QLineEdit* unused : {own.delay, own.date, own.total}) unused->hide();
                continue;
            }
            if (sides == 2) table->addWidget(fieldLabel(sideNames[side]), 1, side + 1);
            table->addWidget(own.delay, 2, side + 1);
            table->addWidget(own.date, 3, side + 1);
            table->addWidget(own.total, 4, side + 1);
        }
        table->addWidget(EdtMMondeh, 5, 1, 1, sides);
        addButton(::heading, QStringLiteral("Ctrl+Enter"), [this] { compute(); });
        addClose();
        layout()->setSizeConstraint(QLayout::SetFixedSize);
        enterWalk = {EdtTik, m_sides[0].delay, m_sides[1].delay, &okButton()};
        // With marks, nothing is computed until the button is pressed, as the mark must be typed
        // first. With given rows the result appears at once and follows each change of the delay.
        if (rows.empty()) return;
        enterWalk = {m_sides[0].delay, &okButton()};
        if (!whose.second.isEmpty()) {
            QLineEdit* name = shown("EdtWhose");
            name->setText(whose.second);
            table->addWidget(fieldLabel(whose.first), 1, 0);
            table->addWidget(name, 1, 1);
        }
        connect(m_sides[0].delay, &QLineEdit::textChanged, this, [this] { compute(); });
        compute();
    }

    QLineEdit& delay() const { return *m_sides[0].delay; }

    QLineEdit* const EdtTik = typed("EdtTik", "[^\\n]*");

private:
    struct Side {
        QLineEdit *delay, *date, *total;
    };

    // Allows a minus and at most four digits of any script, so the delay can also move the date
    // back. An empty box or a lone "-" is read as 0 days.
    QLineEdit* typed(const char* name, const char* pattern = "-?\\p{Nd}{0,4}") {
        auto* edit = new QLineEdit(this);
        edit->setObjectName(name);
        edit->setValidator(new QRegularExpressionValidator(QRegularExpression(QLatin1String(pattern)), edit));
        return edit;
    }

    QLineEdit* shown(const char* name) {
        auto* edit = new QLineEdit(this);
        edit->setObjectName(name);
        edit->setReadOnly(true);
        edit->setFocusPolicy(Qt::ClickFocus);
        return edit;
    }

    // value gives an empty name for an index beyond the list, where a plain subscript would fail.
    QString cell(int field, int row) const { return m_grid.GetByField(m_fields.value(field).trimmed(), row).trimmed(); }

    // Windows tick with different signs.
    bool counts(int row) const {
        if (!m_rows.empty()) return std::ranges::find(m_rows, row) != m_rows.end();
        // The typed mark must equal the whole cell, not just occur in it; its digits are made
        // Latin first.
        return EdtTik->isReadOnly() ? !cell(1, row).isEmpty() : cell(1, row) == latinDigits(EdtTik->text().trimmed());
    }

    Amount computeSide(int side) {
        QList<DueAmount> amounts;
        Amount total;
        for (const int row : m_grid.dataRows()) {
            const Amount amount = amountOrZero(cell(2 + side, row));
            // Zero amounts are dropped before their date is read, so a row without an amount on
            // this side can't cause a complaint about its date.
            if (amount.isZero() || !counts(row)) continue;
            const auto day = readDateText(cell(0, row));
            // A bad date is still appended, as an invalid QDate: the row then counts in the total,
            // while the refusal keeps the due date blank.
            amounts.append({day ? EncodeShamsiDate(day->year, day->month, day->day) : QDate(), amount});
            if (!amounts.last().date.isValid()) refuse(noDate.text().arg(row));
            total += amount;
        }
        // Also keeps averageDueDate from being called with no amounts or with an invalid date.
        const bool known = !amounts.isEmpty() && refusal().isEmpty();
        const int delay = latinDigits(m_sides[side].delay->text()).toInt();
        m_sides[side].date->setText(known ? DateToCalendarText(averageDueDate(amounts).addDays(delay)) : QString());
        m_sides[side].total->setText(amounts.isEmpty() ? QString() : grouped(total));
        return total;
    }

    void compute() {
        if (EdtTik->text().trimmed().isEmpty()) return;
        // Must precede both sides, since computeSide reads the refusal to decide whether a date
        // may be shown.
        refuse({});
        if (!m_rows.empty()) {
            computeSide(0);
            const QString due = m_sides[0].date->text();
            // Negative when the due date lies before the working date of the session.
            const qint64 days =
                due.isEmpty() ? 0 : ShamsiTextToDate(session().WorkingDate).daysTo(ShamsiTextToDate(due));
            return EdtMMondeh->setText(due.isEmpty() ? QString() : QString::number(days));
        }
        const Amount debit = computeSide(0), balance = debit - computeSide(1);
        // Shown without its sign; the colour tells the side: okFill when debit is larger,
        // dangerFill when credit is, and the plain surface when they are equal.
        EdtMMondeh->setText(grouped(magnitude(balance)));
        const QColor fill = balance.isZero()     ? theme().surface
                            : balance > Amount() ? theme().okFill
                                                 : theme().dangerFill;
        EdtMMondeh->setStyleSheet(QStringLiteral("background: ") + fill.name());
    }

    GridTable& m_grid;
    const std::vector<int> m_rows;  // that count; none: those with the mark
    QStringList m_fields;           // date, tick, debit, credit
    const Side m_sides[2] = {{typed("EdtBed"), shown("EdtDBed"), shown("EdtMBed")},
                             {typed("EdtBes"), shown("EdtDBes"), shown("EdtMBes")}};
    QLineEdit* const EdtMMondeh = shown("EdtMMondeh");
};

}  // namespace

// Counts days from the earliest date. 100 on day 0 and 100 on day 3 give (100×1 + 100×3) / 200 =
// 2, so the result is two days after the first date. An empty list gives a null date.
QDate averageDueDate(const QList<DueAmount>& amounts) {
    const DueAmount* base = nullptr;
    // With several amounts on the earliest day, "<=" makes the last of them the base.
    for (const DueAmount& due : amounts)
        if (!base || due.date <= base->date) base = &due;
    if (!base) return {};
    Amount weighted, total;
    for (const DueAmount& due : amounts) {
        // The base entry weighs one day and not zero; others on the same day weigh zero. Entries
        // are told apart by address, so both loops must go over the list by reference.
        weighted += due.amount * Amount(&due == base ? 1.0 : double(base->date.daysTo(due.date)));
        total += due.amount;
    }
    const Amount days = weighted / total;
    // Fractions of a day are cut off. A single amount gives exactly 1, which isn't greater than 1,
    // and so keeps its own date.
    return days > Amount(1) ? base->date.addDays(qint64(days.truncated().toDouble())) : base->date;
}

void showDueDates(GridTable& grid, const QString& fields) {
    TFrmRas window(grid, fields);
    window.run(window.EdtTik);
}

void showDueDate(GridTable& grid, const QString& dateField, const QString& amountField, const std::vector<int>& rows,
                 const std::pair<QString, QString>& whose) {
    // Splits into date, an empty tick, the amount as debit and an empty credit; in this mode the
    // rows decide what counts and only the debit side is computed.
    TFrmRas window(grid, dateField + "--" + amountField + "-", rows, whose);
    window.run(&window.delay());
}
