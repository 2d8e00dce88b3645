// Writes the documents of the business year as the program's own forms store them: header, rows, and the voucher lines
// that the form's posting rules give. Documents of one day share a voucher until it is full.
#pragma once

#include "BulkInsert.h"

#include <array>
#include <vector>

// A form that stores documents; number, kinds and words are those of its definition.
struct DocumentKind {
    int form, sType, aType;
    const char16_t* aTypeText;
    const char16_t* sTypeText;
};

struct Cheque {
    QString number, bank, account, due, drawer, drawerName;
};

struct DocumentRow {
    QString code, name, unit;  // of the item; empty on cash and cheques
    int count = 0, sign = 0;   // sign: +1 into the stock, -1 out of it
    qint64 unitPrice = 0, amount = 0;
    QString cashCode, cashName;  // cash box, bank or account that holds the cheque
    Cheque cheque;
};

struct LedgerLine {
    QString account, name;
    qint64 debit = 0, credit = 0;
    QString note;
    Cheque cheque;  // on the line that carries it
};

struct Document {
    const DocumentKind* kind = nullptr;
    QString party, partyName, opening;  // opening: mark of opening entries
    qint64 total = 0, discount = 0, vatPercent = 0, vat = 0, due = 0, cash = 0, card = 0;
    std::array<QString, 5> accounts;  // of goods, discount, VAT, cash and card: the header keeps them
    QString walkIn;                   // customer of that day
    std::vector<DocumentRow> rows;
    std::vector<LedgerLine> lines;
};

class Ledger {
public:
    Ledger(sqlserver::Connection& connection, int year);

    void openDay(const QString& date);
    int nextNumber(const DocumentKind& kind) const;  // for the texts of the lines
    void post(const Document& document);
    void postByHand(const QString& note, const std::vector<LedgerLine>& lines, const QString& opening = {});
    int lineCount() const { return m_lineCount; }
    void finish();

private:
    int m_year;
    QString m_date;
    BulkInsert m_documents, m_headers, m_rows, m_vouchers, m_ids;
    std::map<int, int> m_numbers;  // last of each form
    int m_voucher = 0, m_order = 0;
    int m_lineCount = 0, m_headerCount = 0, m_rowCount = 0, m_idCount = 0;

    void closeVoucher();
    void roomFor(int lines);
    void writeLine(const LedgerLine& line, const DocumentKind& kind, int number, int id, const QString& opening);
};
