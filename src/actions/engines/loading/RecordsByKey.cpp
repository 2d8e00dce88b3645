/*
 * Reads a statement's whole result once and indexes the record numbers by normalised key, so that
 * a look-up only moves the one query to a record.
 */
#include "actions/engines/loading/RecordsByKey.h"

#include "catalog/DmHesab.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Both the stored keys and the asked ones pass through here, so case, blanks at the ends and the
// script of the digits make no difference.
QString comparable(const QString& key) {
    return sqlserver::withPersianLetters(latinDigits(key.trimmed().toLower()));
}

}  // namespace

QString joinedKey(QStringList parts) {
    for (QString& part : parts) part = part.trimmed();
    // The separator keeps "1","23" apart from "12","3".
    return parts.join(u'\x1F');
}

RecordsByKey::RecordsByKey(const QString& statement, QStringView keyField, sqlserver::Connection* connection)
    : m_query(connection ? connection : &DmHesab().connection()) {
    m_query.ExecSQL(statement);
    std::vector<int> keys;
    for (const QString& name : SplitText(keyField, u",")) keys.push_back(m_query.fieldIndex(name));
    for (; !m_query.atEnd(); m_query.next()) {
        QStringList parts;
        for (const int key : keys) parts << m_query.text(key);
        m_numbers[comparable(joinedKey(std::move(parts)))] += m_query.recNo();
    }
}

QList<int> RecordsByKey::numbersOf(const QString& key) const {
    return m_numbers.value(comparable(key));
}

const TZyQuery* RecordsByKey::first(const QString& key) {
    const QList<int> numbers = numbersOf(key);
    if (numbers.isEmpty()) return nullptr;
    // The pointer returned is to the shared query: the next look-up may move it to another record,
    // so read what is needed first.
    m_query.setRecNo(numbers.first());
    return &m_query;
}

QString RecordsByKey::text(const QString& key, QStringView field) {
    const TZyQuery* record = first(key);
    return record ? record->text(field) : QString();
}

Amount RecordsByKey::amount(const QString& key, QStringView field) {
    const TZyQuery* record = first(key);
    return record ? amountOrZero(record->text(field)) : Amount();
}
