#include "forms/document/commands/again/BillNumber.h"

#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QStringList>

namespace {

// This year and its neighbours, in both calendars: "rent of May 2026" has no number.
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
        // Short numbers are a bill's where they end the note, "bill 88", or are all of it
        ofOneBill(QStringLiteral(R"(\d{3}|\d{2}\W*$|^\W*\d+\W*$)"), QRegularExpression::UseUnicodePropertiesOption);
    const QString text = latinDigits(note).remove(day);
    QStringList numbers;
    for (auto found = number.globalMatch(text); found.hasNext();)
        if (const QString digits = found.next().captured(1); !isYear(digits.toInt())) numbers << digits;
    m_numbers = numbers.join(u' ');
    m_namesOneBill = !isEmpty() && text.contains(ofOneBill);
}

// "contract 17, month 1" and "contract 17, month 2" are two.
bool BillNumber::isSameAs(const BillNumber& other) const {
    return !isEmpty() && !other.isEmpty() && (has(m_numbers, other.m_numbers) || has(other.m_numbers, m_numbers));
}
