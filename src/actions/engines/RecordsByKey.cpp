/*
 * Runs a statement once and indexes its records by a key field, so that lookups need no further
 * query. The index holds record numbers; a lookup moves the one shared query to the first of them
 * and reads there.
 */
#include "actions/engines/RecordsByKey.h"

#include "catalog/DmHesab.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/Texts.h"

namespace {

// Both the index and the lookups pass through here, so blanks at the ends and upper or lower case
// do not keep a key from matching.
QString comparable(const QString& key) {
    return sqlserver::withPersianLetters(key.trimmed().toLower());
}

}  // namespace

RecordsByKey::RecordsByKey(const QString& statement, QStringView keyField) : m_query(&DmHesab().connection()) {
    m_query.ExecSQL(statement);
    const int key = m_query.fieldIndex(keyField.trimmed());
    for (; !m_query.atEnd(); m_query.next()) m_numbers[comparable(m_query.text(key))] += m_query.recNo();
}

QList<int> RecordsByKey::numbersOf(const QString& key) const {
    return m_numbers.value(comparable(key));
}

// The pointer is to the shared query, so the next lookup that finds a record changes what an
// earlier pointer shows.
const TZyQuery* RecordsByKey::first(const QString& key) {
    const QList<int> numbers = numbersOf(key);
    if (numbers.isEmpty()) return nullptr;
    m_query.setRecNo(numbers.first());
    return &m_query;
}

QString RecordsByKey::text(const QString& key, QStringView field) {
    const TZyQuery* record = first(key);
    return record ? record->text(field) : QString();
}

Amount RecordsByKey::amount(const QString& key, QStringView field) {
    const TZyQuery* record = first(key);
    return record ? fieldAmount(*record, field) : Amount();
}

Amount fieldAmount(const TZyQuery& record, QStringView field) {
    return Amount::parseGrouped(record.text(field)).value_or(Amount());
}
