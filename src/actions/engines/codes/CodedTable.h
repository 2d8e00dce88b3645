// A table whose rows hang in a tree by their codes. A code is its parent's code and a piece of its own; the options of
// the table's kind say how wide the piece of each level is. The parent of the top level is "0".
#pragma once

#include "catalog/OwnQueries.h"
#include "toolkit/query/ZyQuery.h"

#include <QSet>

#include <set>

inline const QString topCode = QStringLiteral("0");
bool isTopCode(const QString& code);  // true for an empty code, too

bool isWellFormedCode(const QString& piece);

// What a row allows the profile of a user; the letter ends the name of the column ("O3A").
enum class CodeRight : char { Add = 'A', Edit = 'E', Delete = 'D', See = 'S', Pick = 'P' };
QString rightColumn(CodeRight right);
QStringList allRightColumns();  // of all ten profiles

struct CodeProposal {
    QString piece;      // empty: none is free
    QString afterLast;  // the number behind that of the last child; empty without children, and where letters begin
};

class FreeCodes;

class CodedTable {
public:
    CodedTable(const QString& name, const QString& kind);

    const QString& name() const { return m_name; }
    const QString& kind() const { return m_kind; }
    bool is(QStringView name) const;
    bool holdsGoods() const;
    CodedTable stored() const;  // where a view with stock figures keeps its rows; else the table itself

    bool has(const QString& column) const;
    QString own(QStringView ending) const;  // "Code" is SubjectCode; by the kind where the table's name makes none
    QString codeField() const { return own(u"Code"); }
    QString nameField() const { return own(u"Name"); }
    TDualList fitted(const TDualList& record) const;  // without the items for which the table has no column

    bool contains(const QString& code) const;
    QString ownerOf(const QString& code) const;  // the code itself, or the item of the piece with this serial number
    QString value(const QString& code, const QString& column) const;  // trimmed; "" without such a row
    QString nameOf(const QString& code) const { return value(code, nameField()); }
    QString parentOf(const QString& code) const { return value(code, QStringLiteral("ParentCode")); }
    int levelOf(const QString& code) const;  // -1 without such a row, so a child of "0" has level 0
    bool hasChildren(const QString& code) const;
    bool allows(const QString& code, CodeRight right) const;

    int width(int level) const;  // 3 where no option names it
    int levelCount() const;
    QString levelCaption(int level) const;
    QStringList pieces(const QString& code, int level) const;
    // Level, CLevel and NLevel of a row. From its own level on, CLevel and NLevel repeat its code and name.
    void putLevels(TDualList& record, const QString& code, int level, const QString& name) const;

    CodeProposal nextChild(const QString& parent, int level) const;
    FreeCodes freeCodes(const QString& parent, int level) const;
    QString nextLongCode(const QString& parent) const;  // codes without pieces; "" for the first child

private:
    QStringList childCodes(const QString& parent, const QString& books = {}) const;  // "": the open ones
    QStringList childCodesOfYearsBeside(const QString& parent) const;

    QString m_name, m_kind;
    mutable QSet<QString> m_columns;  // in lower case, read when first asked for
};

// The free codes below a parent as they were when it was made, for many new ones at once.
class FreeCodes {
public:
    // Proposes the same code until it is taken. It is free in last year's and next year's books, too: balances go to
    // the same code there, and would become somebody else's.
    CodeProposal next();
    bool take(const QString& piece);  // false: the code was taken already

private:
    friend CodedTable;
    std::set<qint64> m_numbers;  // of the children
    QSet<QString> m_pieces;      // theirs in capitals, and serial numbers, which no code may be
    QSet<QString> m_beside;      // theirs in last year's and next year's books
    qint64 m_first = 1;          // where there is no number
    int m_width = 0;
    qint64 m_next = 0;
    QString m_lettered;  // the first one with letters that may be free; empty on the top level, which takes none
};

inline constexpr int mostLevels = 8;

// Adds the field or replaces its value.
void put(TDualList& record, const QString& name, const QString& value, TFieldType type = ftString);
