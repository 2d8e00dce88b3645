// The one data-access class of the program: runs statements, moves through the rows of the last one, and builds
// INSERT, UPDATE and DELETE texts from a record list. One statement at a time: the next call on the same object
// closes the rows of the one before.
#pragma once

#include "sqlserver/Connection.h"
#include "toolkit/query/DualList.h"

#include <QStringList>

#include <vector>

struct TNote {  // one node of a tree of records
    QString Caption;
    int MenuCode = 0;
    QString ShortCut;
    std::vector<TNote> children;
};

class TZyQuery {
public:
    explicit TZyQuery(sqlserver::Connection* connection = nullptr);

    TDualList Dual;  // scratch record of the callers

    void setConnection(sqlserver::Connection* connection);
    sqlserver::Connection* connection() const { return m_connection; }

    // Runners
    int RunSQL(const QString& sql);   // rows affected; closed afterwards
    int ExecSQL(const QString& sql);  // number of rows; stays open on the first row
    QStringList ExecSQL(const QString& sql, const QString& fieldName);
    void ExecSQL(const QString& sql, const QString& codeName, const QString& valueName, QStringList& codes,
                 QStringList& values);
    QString ExecSQLScaler(const QString& sql, const QString& fieldName);
    QString ExecSQLScalerSum(const QString& sql, const QString& fieldName);
    void SqlToDualList(const QString& sql, const QString& fieldName, const QString& fieldCode, QStringList& names,
                       QStringList& codes);
    // `value` is SQL: callers quote texts with sqlserver::literal.
    bool ExistRecord(const QString& table, const QString& field, const QString& value, const QString& condition = {});
    int MaxRecord(const QString& table, const QString& field);
    QString FindFiled(const QString& table, const QString& field, const QString& value, const QString& resultField);
    bool Find2Table(const QString& table, const QString& field, const QString& value);

    // Builders. The key item is never written; `ProInsert` returns the new row's key when a key is named.
    int ProInsert(const QString& charSetId, const QString& table, const TDualList& record, const QString& key);
    int proUpdate(const QString& charSetId, const QString& table, const TDualList& record, const QString& key,
                  const QString& yearCondition = {});
    int ProDelete(const QString& table, const TDualList& record, const QString& key);
    static QString ProInsertWS(const QString& charSetId, const QString& table, const TDualList& record,
                               const QString& key);
    static QString proUpdateWS(const QString& charSetId, const QString& table, const TDualList& record,
                               const QString& key, const QString& yearCondition = {});
    static QString ProDeleteWS(const QString& table, const TDualList& record, const QString& key);

    // The open result set
    bool isOpen() const { return m_open; }
    void close();
    int recordCount() const;
    int recNo() const;                      // from 1; 0 without rows
    bool atEnd() const { return m_atEnd; }  // also without rows; the last record can still be read
    bool atStart() const { return m_atStart; }
    void first();
    void last();
    void next();
    void prior();
    void moveBy(int rows);
    void setRecNo(int number);
    bool locate(const QString& field, const QString& value, bool partial = false);  // any letter case

    int fieldCount() const;
    QString fieldName(int index) const;
    bool hasField(QStringView name) const;
    int fieldIndex(QStringView name) const;  // throws sqlserver::Error for an unknown field
    QString text(QStringView field) const;   // "" for null and without a current row
    QString text(int field) const;
    bool isNull(QStringView field) const;
    int integer(QStringView field) const;  // 0 for null
    double number(QStringView field) const;
    bool boolean(QStringView field) const;
    const sqlserver::ResultSet& rows() const { return m_rows; }

    // The open rows as a tree below a root "موارد", for tree views and menus.
    TNote FillTree(const QString& caption, const QString& code, const QString& parent, int parentCode,
                   const QString& shortCut = {}) const;

    // Writing back rows of a single-table select
    void edit();
    void append();
    bool canModify(QStringView field) const;  // false for the number that the table gives itself
    void setField(QStringView field, const QString& value);
    void post();
    void cancel();
    void deleteRecord();

private:
    enum class Mode { Browse, Edit, Append };

    struct Closing {  // closes the rows on every way out
        explicit Closing(TZyQuery& owner) : query(owner) {}
        ~Closing() { query.close(); }
        TZyQuery& query;
    };

    sqlserver::Connection& database() const;
    void moveTo(int row, bool atStart, bool atEnd);
    const QVariant* pending(int field) const;

    sqlserver::Connection* m_connection;
    sqlserver::ResultSet m_rows;
    sqlserver::FieldValues m_pending;
    int m_row = 0;
    bool m_open = false, m_atStart = true, m_atEnd = true;
    Mode m_mode = Mode::Browse;
};
