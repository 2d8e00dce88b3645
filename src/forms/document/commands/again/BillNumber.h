// The number of a supplier's bill, as people write it into a note: "4711", "bill 4711, urgent", "INV-2026/04711".
#pragma once

#include <QString>

class BillNumber {
public:
    BillNumber() = default;
    explicit BillNumber(const QString& note);

    bool isEmpty() const { return m_numbers.isEmpty(); }
    bool isSameAs(const BillNumber& other) const;
    bool namesOneBill() const { return m_namesOneBill; }  // false: the note's numbers may be quantities

private:
    QString m_numbers = {};  // numbers of the note that are no date or year: "4711 2" for "04711, 2 boxes"
    bool m_namesOneBill = false;
};
