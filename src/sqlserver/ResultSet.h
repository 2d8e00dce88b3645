// All rows of one SELECT, in memory, read at random. Every cell is the text that the program shows and compares:
// "" for null (isNull tells), "True"/"False" for bit, the shortest text for numbers.
// Cheap to copy: copies share their rows until one is written.
#pragma once

#include <QSharedDataPointer>
#include <QString>
#include <QStringList>

namespace sqlserver {

enum class Type { Text, Integer, Float, Bit, DateTime, Binary };

struct Column {
    QString name;
    Type type = Type::Text;
    QString declaredType;  // "nvarchar(50)", empty for a computed column
    bool identity = false;
};

class ResultSet {
public:
    ResultSet();
    ResultSet(const ResultSet&);
    ResultSet(ResultSet&&) noexcept;
    ResultSet& operator=(const ResultSet&);
    ResultSet& operator=(ResultSet&&) noexcept;
    ~ResultSet();

    int rowCount() const;
    int columnCount() const;
    const Column& column(int index) const;
    int columnIndex(QStringView name) const;  // any letter case, the first of equal names, -1 when there is none

    bool isNull(int row, int column) const;
    QString text(int row, int column) const;
    double number(int row, int column) const;  // 0 for null and for a text that is no number

    // Rows of a single-table select know where they came from, so Connection can write them back.
    bool isEditable() const;
    QString tableName() const;  // with its catalog, ready for a statement
    qint64 rowId(int row) const;

    struct Data;

private:
    friend class ResultWriter;
    QSharedDataPointer<Data> m_data;
};

}  // namespace sqlserver
