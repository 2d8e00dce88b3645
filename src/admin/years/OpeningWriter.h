// The opening voucher of a new year, and the document of its opening stock. Both are written anew as often as the old
// year is carried over; their numbers stay.
#pragma once

#include "admin/years/CarriedCodes.h"
#include "admin/years/CarriedStock.h"

// Carried voucher lines have a period code of their own.
constexpr QLatin1String carriedPeriod("44");
constexpr char originColumn[] = "F45";
inline const QStringList accountColumns{"SubjectCode", "SubjectFreeCode", "SubjectFree2Code", "ProjectCode",
                                        "ExchangeName"},
    chequeColumns{"F4", "F7", "F8", "F9", "F10", "F12"};

struct OpeningLine {
    QStringList account;                   // by accountColumns
    Amount debit = {}, foreignDebit = {};  // negative: credit
    int kind = 0;
    QStringList cheque = {};  // by chequeColumns
    QString origin = {};      // the account in the old year
    Amount shares = {};       // of a member
};

inline QStringList plainAccount(const QString& code) {
    return {code, {}, {}, {}, {}};
}

class OpeningWriter {
public:
    explicit OpeningWriter(const NextYear& next) : m_books(next.books), m_year(next.year), m_date(next.date) {}

    // The number of a voucher that an earlier run wrote and somebody has made final since.
    int finalVoucher();

    // The voucher keeps its number, the stock document its header and the rows of `keptItems`.
    void removeEarlier(const QSet<QString>& keptItems);
    void writeLines(const std::vector<OpeningLine>& lines);
    // As the window of the opening stock stores and posts it, so that it can be opened and saved there.
    void writeStock(const Stock& stock, const QString& account, const QString& counterAccount);
    // What lines have beside their amounts: names, and the columns that balances by currency add up.
    void completeLines();

private:
    QString earlierLines() const;
    void separateDocuments();
    int numberOf(const QString& statement);
    void addStockHeader(const QString& account);
    int voucher();
    void writeLine(const OpeningLine& line, const QString& note, const QString& period);

    sqlserver::Connection& m_books;
    const QString m_year, m_date;
    int m_voucher = 0, m_order = 0, m_stockId = 0;
    int m_stockNumber = 0, m_receipt = 0, m_definition = 0;  // of the stock document, whose lines come last
};
