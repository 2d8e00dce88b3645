// Lists of another program have codes of their own, which may be somebody else's here.
#pragma once

#include <QStringList>

bool areOtherNames(const QString& one, const QString& other);  // not only other letters, or none

// Codes beside which a sheet or a pasted list has another name than the books. They count; the user reads which.
class OtherNames {
public:
    void add(const QString& code, const QString& name, const QString& inSheet);
    void tell() const;

private:
    QStringList m_lines;
};
