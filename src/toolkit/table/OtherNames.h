// Lists of another program have codes of their own, which may be somebody else's here.
#pragma once

#include <QStringList>

QString bareName(const QString& text);                         // the same for names that differ in spelling alone
bool areOtherNames(const QString& one, const QString& other);  // false: one is empty, or they differ in spelling alone

// Collects codes that have another name in a sheet or pasted list than in the books, and people to whom its lines
// belong, but not the paper. The code counts, or the paper's party, and the user is told of the names.
class OtherNames {
public:
    void add(const QString& code, const QString& name, const QString& inSheet);
    void leaveOut(const QString& person) { m_people += person; }
    void tell() const;

private:
    QStringList m_lines, m_people;
};
