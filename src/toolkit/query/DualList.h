// A record carried as data: ordered items of name, value text, field type. Names compare without the case of A to Z,
// the first match wins, reading a missing name gives "" and writing one does nothing.
#pragma once

#include <QList>
#include <QString>

enum TFieldType { ftUnknown, ftString, ftInteger, ftBoolean, ftFloat, ftCurrency, ftDate, ftTime, ftAutoInc };

struct TDualItem {
    QString Name;
    QString Value;
    TFieldType FieldType = ftString;
    bool CanNull = true;  // false: part of the row's identity

    // A value that is SQL by design goes into statements unquoted. The mark holds for this value, not for the next.
    void markAsSql() { MarkedSql = Value; }
    bool isSql() const { return !Value.isEmpty() && Value == MarkedSql; }
    QString MarkedSql = {};
};

class TZyQuery;

class TDualList {
public:
    TDualItem& Add();
    TDualItem& AddItem(const QString& name, const QString& value, TFieldType type = ftString, bool canNull = true);
    TDualItem& AddItem(const QString& name, const QString& value, bool canNull) = delete;  // say the type

    int Count() const { return int(m_items.size()); }
    void Clear() { m_items.clear(); }
    void Delete(int index);
    TDualItem& operator[](int index);
    const TDualItem& operator[](int index) const;

    TDualItem* ItemByName(QStringView name);
    const TDualItem* ItemByName(QStringView name) const;
    QString ByName(QStringView name) const;
    void SetByName(QStringView name, const QString& value);

    void FillDataBase(const TZyQuery& query);  // the current record, every field as text

    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    QList<TDualItem> m_items;
};

// The same items as a last-in-first-out history. Pop reads the top and leaves it; DelItem removes it.
class TStack {
public:
    TDualItem& AddItem(const QString& name, const QString& value, TFieldType type = ftString);
    void Push(const TDualItem& item);
    void PushString(const QString& value);
    const TDualItem* Pop() const;
    QString PopString() const;
    void DelItem();
    int Count() const { return int(m_items.size()); }
    const TDualItem& operator[](int index) const;

private:
    QList<TDualItem> m_items;
};
