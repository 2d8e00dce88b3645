#include "forms/document/commands/again/BillNumber.h"

#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QStringList>

namespace {

// Whether the number is the active year or one beside it, in either calendar: "rent of May 2026" names no bill.
bool isYear(int number) {
    constexpr int gregorian = 621;
    const int since = number - session().ActiveYear.toInt();
    return std::abs(since) <= 1 || std::abs(since - gregorian) <= 1;
}

bool has(const QString& numbers, const QString& some) {
    return (u' ' + numbers + u' ').contains(u' ' + some + u' ');
}

}  // namespace

BillNumber::BillNumber(const QString& note) {
    static const QRegularExpression day(
        QStringLiteral(R"(\b(\d{4}([-/.])[01]?\d\2[0-3]?\d|[0-3]?\d([-/.])[01]?\d\3\d{4})\b)")),
        number(QStringLiteral(R"(0*(\d+))")),
        // A bill's number has at least three digits, or two at the end of the note, as in "bill 88", or is the whole
        // note.
        ofOneBill(QStringLiteral(R"(\d{3}|\d{2}\W*$|^\W*\d+\W*$)"), QRegularExpression::UseUnicodePropertiesOption);
    const QString withYears = latinDigits(note).remove(day);
    QString text = withYears;
    QStringList numbers;
    for (auto found = number.globalMatch(withYears); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        if (!isYear(match.captured(1).toInt()))
            numbers << match.captured(1);
        else
            text.replace(match.capturedStart(), match.capturedLength(), QString(match.capturedLength(), u' '));
    }
    m_numbers = numbers.join(u' ');
    m_namesOneBill = !isEmpty() && text.contains(ofOneBill);
}

// Numbers of one text, but no dates, must stand side by side in the other: "4711" and "4711, 2 boxes" are one bill,
// "contract 17, month 1" and "contract 17, month 2" two.
bool BillNumber::isSameAs(const BillNumber& other) const {
    return !isEmpty() && !other.isEmpty() && (has(m_numbers, other.m_numbers) || has(other.m_numbers, m_numbers));
}
