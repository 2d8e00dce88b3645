// The search dialog of lists, documents and accounts: a text and the columns to look in. It answers a statement, in
// which the text is quoted and its wildcards are escaped: to search a grid ask text() and finds(), don't cut it out.
#pragma once

#include <QStringList>

class GridTable;
class TZyColumn;

class TFrmSearchSarfasl {
public:
    // Command "Show" asks, any other takes the last text. "" when cancelled. Words joined by "+" must all occur.
    // The statement lacks its last quote. NoOpt "1": English captions.
    QString ShowForm(GridTable& Grid, const QString& TableName, const QString& FieldName, const QString& Command,
                     const QString& NoOpt);
    // For the accounts windows: a whole statement, over the rows that the user may see.
    QString ShowForm(GridTable& Grid, const QString& TableName, const QString& FieldName, const QString& Command);

    const QString& text() const { return m_text; }  // as typed last, with Latin digits
    // By the database's rules; figures also without their separators. In money "250.000" may be 250,000.
    bool finds(const QString& cell, bool isMoney = false) const;
    bool searches(const TZyColumn& column) const;  // true: the column is ticked, or no column is

private:
    bool ask(GridTable& grid, bool english);
    QStringList words() const;
    QString statement(const QString& table, const QString& field) const;

    QString m_text;
    bool m_wholeText = false;
    QStringList m_ticked, m_searched;
};

TFrmSearchSarfasl& FrmSearchSarfasl();
