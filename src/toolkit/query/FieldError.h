// A value that its column of the database can't hold. Whoever knows the form puts its caption for the column's name.
#pragma once

#include "session/Texts.h"
#include "sqlserver/Error.h"

class FieldError : public sqlserver::Error {
public:
    // The rule has a place for the field, %1, and one for its limit or the value, %2.
    FieldError(const QString& field, const Phrase& rule, const QString& detail)
        : Error(sqlserver::ErrorKind::Constraint, rule.text().arg(field, detail)),
          m_field(field),
          m_rule(rule),
          m_detail(detail) {}

    const QString& field() const { return m_field; }
    QString text(const QString& caption) const { return m_rule.text().arg(caption, m_detail); }

private:
    QString m_field;
    Phrase m_rule;
    QString m_detail;
};

namespace sqlserver {
struct Column;
}
void refuseMisfit(const sqlserver::Column& column, const QString& value);  // throws when the column can't hold it
