// Lists of another program have codes of their own, which may be somebody else's here.
#pragma once

#include <QStringList>

QString bareName(const QString& text);                         // the same for names that differ in spelling alone
bool areOtherNames(const QString& one, const QString& other);  // false: one is empty, or they differ in spelling alone

// Collects codes that have another name in a sheet than in the books. The code counts, and the user is told of the
// names.
class OtherNames {
public:
    void add(const QString& code, const QString& name, const QString& inSheet);
    void tell() const;

private:
    QStringList m_lines;
};
