#include "admin/years/CarryOver.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "posting/costing/StockValue.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Amount.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

#include <map>

namespace {

// Carried voucher lines have a period code of their own, the carried stock document a mark in F50.
constexpr QLatin1String carriedPeriod("44"), carriedMark("CarriedOver");
constexpr int openingKind = 14, stockKind = 23, receivedCheque = 3, issuedCheque = 5;
constexpr Phrase openingNote{u"مانده اول دوره", u"Opening balance", u"رصيد افتتاحي"},
    stockNote{u"موجودی اول دوره", u"Opening stock", u"رصيد أول المدة"},
    voucherNote{u"سند افتتاحیه", u"Opening voucher", u"القيد الافتتاحي"};

const QStringList accountColumns{"SubjectCode", "SubjectFreeCode", "SubjectFree2Code", "ProjectCode", "ExchangeName"};
const QStringList chequeColumns{"F4", "F7", "F8", "F9", "F10", "F12"};

struct Line {
    QStringList account;                   // by accountColumns
    Amount debit = {}, foreignDebit = {};  // negative: credit
    int kind = 0;
    QStringList cheque = {};  // by chequeColumns
};

struct StockRow {
    QString item, itemName, unit, store, storeName;
    Amount count;
    double cost = 0;
};

struct Stock {
    std::vector<StockRow> rows;
    Amount value;
};

Amount amountOf(double number) {
    return Amount(number).rounded(4);
}

QStringList plainAccount(const QString& code) {
    return {code, {}, {}, {}, {}};
}

QStringList textsOf(const TZyQuery& row, const QStringList& columns) {
    QStringList texts;
    for (const QString& column : columns) texts += row.hasField(column) ? row.text(column).trimmed() : QString();
    return texts;
}

// Transfers carry no price, so every store takes the unit cost of all stores.
Stock closingStock() {
    const QScopedValueRollback allStores(filterState().FilterStoreCode, QString());
    TZyQuery rows(&DmHesab().connection());
    rows.ExecSQL(
        sql("Select s.MaterialCode, s.Store, s.OnHand, m.MaterialName, m.M1, a.AnbarColName From "
            "(Select MaterialCode, IsNull(AnbarColCode,'') As Store, Round(Sum(FCountSign),6) As OnHand From FactorRow "
            "Where SanadYear=%n Group By MaterialCode, IsNull(AnbarColCode,'')) s "
            "Left Join Material m On m.MaterialCode=s.MaterialCode Left Join AnbarCol a On a.AnbarColCode=s.Store "
            "Where s.OnHand<>0 Order By s.MaterialCode, s.Store",
            session().ActiveYear));
    Stock stock;
    const WaitBoxGuard waiting(rows.recordCount() + 1);
    for (double cost = 0; !rows.atEnd(); rows.next()) {
        const QString item = rows.text(u"MaterialCode");
        if (stock.rows.empty() || stock.rows.back().item != item) {
            const QString answer = GetStockFifoValue(item, QStringLiteral("9999/12/30"), 0);
            const double count = answer.section(u';', 0, 0).remove(u',').toDouble();
            const double value = answer.section(u';', 1, 1).remove(u',').toDouble();
            cost = count > 0 ? value / count : 0;
            if (count > 0) stock.value += amountOf(value);
        }
        stock.rows.push_back({item, rows.text(u"MaterialName"), rows.text(u"M1"), rows.text(u"Store"),
                              rows.text(u"AnbarColName"), Amount(rows.number(u"OnHand")), cost});
        StepWaitBox(rows.recNo());
    }
    return stock;
}

std::vector<Line> openCheques() {
    std::vector<Line> lines;
    TZyQuery rows(&DmHesab().connection());
    const auto read = [&](int kind, const QString& statement) {
        for (rows.ExecSQL(statement); !rows.atEnd(); rows.next())
            lines.push_back({textsOf(rows, accountColumns),
                             amountOf(rows.number(u"Debit")),
                             {},
                             kind,
                             textsOf(rows, chequeColumns)});
    };
    read(receivedCheque, sql("Select *, Bedehkar As Debit From ChkDList Where SanadYear=%n And SubjectCode In "
                             "(Select FC7 From ChequeRows) Order By DocCode",
                             session().ActiveYear));
    read(issuedCheque, sql("Select FC7 As SubjectCode, -Price As Debit, FC10 As F4, FC12 As F7, F8, FC13 As F9, "
                           "FC14 As F10 From ChequeRowsP Where SanadYear=%n Order By FC14, F8",
                           session().ActiveYear));
    return lines;
}

// Without the stock, whose place the counter-account takes: the stock document posts itself against that.
std::vector<Line> openingLines(const CarryRules& rules, const QString& counterAccount, Amount stockValue) {
    std::map<QStringList, Line> balances;
    const auto add = [&](const QStringList& account, Amount debit, Amount foreignDebit = {}) {
        Line& line = balances.try_emplace(account, Line{account}).first->second;
        line.debit += debit;
        line.foreignDebit += foreignDebit;
    };
    const QString columns = accountColumns.join(u',');
    TZyQuery rows(&DmHesab().connection());
    rows.ExecSQL(
        sql("Select %c, IsNull(Sum(Bedehkar),0)-IsNull(Sum(Bestankar),0) As Debit, "
            "IsNull(Sum(BedehkarEx),0)-IsNull(Sum(BestankarEx),0) As ForeignDebit From Documents "
            "Where SanadYear=%n And IsNull(NotUse,'')<>'1' Group By %c",
            columns, session().ActiveYear, columns));
    for (; !rows.atEnd(); rows.next()) {
        const QStringList account = textsOf(rows, accountColumns);
        const auto holds = [&](const QString& start) { return account.first().startsWith(start); };
        if (holds(rules.stockAccount) || std::ranges::any_of(rules.closed, holds))
            add(plainAccount(rules.resultAccount), amountOf(rows.number(u"Debit")));
        else
            add(account, amountOf(rows.number(u"Debit")), amountOf(rows.number(u"ForeignDebit")));
    }
    add(plainAccount(rules.resultAccount), -stockValue);
    add(plainAccount(counterAccount), stockValue);
    std::vector<Line> lines = openCheques();
    for (const Line& cheque : lines) add(cheque.account, -cheque.debit);
    for (const auto& [account, line] : balances)
        if (!line.debit.isZero() || !line.foreignDebit.isZero()) lines.push_back(line);
    std::ranges::stable_sort(lines, {}, [](const Line& line) { return line.account.first(); });
    return lines;
}

class OpeningWriter {
public:
    OpeningWriter(sqlserver::Connection& books, const QString& year, const QString& date)
        : m_books(books), m_year(year), m_date(date) {}

    // Voucher and stock document keep their numbers.
    void removeEarlier() {
        const QString stock = sql("From Factor Where SanadYear=%n And F50=%s", m_year, QString(carriedMark));
        const QString lines =
            sql("From Documents Where SanadYear=%n And (AvalDoreh=%s Or RasidNum In (Select RasidNum %c))", m_year,
                QString(carriedPeriod), stock);
        m_voucher = numberOf("Select Min(SanadNum) " + lines);
        m_stockNumber = numberOf("Select Min(FactorNum) " + stock);
        m_books.run("Delete " + lines);
        m_books.run(sql("Delete From FactorRow Where FactorId In (Select FactorId %c)", stock));
        m_books.run("Delete " + stock);
    }

    void writeLines(const std::vector<Line>& lines) {
        for (const Line& line : lines) {
            const QString number = line.cheque.value(chequeColumns.indexOf("F8"));
            writeLine(line, (openingNote.text() + u' ' + number).trimmed(), carriedPeriod);
        }
    }

    // As the window of the opening stock stores and posts it, so that it can be opened and saved there.
    void writeStock(const Stock& stock, const QString& account, const QString& counterAccount) {
        if (stock.rows.empty()) return;
        if (m_stockNumber == 0)
            m_stockNumber =
                1 + numberOf(sql("Select Max(FactorNum) From Factor Where SanadYear=%n And SType=%n And AType=%n",
                                 m_year, stockKind, openingKind));
        m_definition = TZyQuery(&DmLocal().connection())
                           .ExecSQLScaler("Select ObjectID From Objects Where Name='OpeningStock'", "ObjectID")
                           .toInt();
        m_receipt =
            int(m_books.run(sql("Insert Into RasIdNum([User]) Values(%s)", QString::number(session().CurrentUserId)))
                    .identity);
        const QString columns = "SanadYear,FactorNum,FactorDate,SType,AType,STypeText,ATypeText,SubjectCode";
        const QString values = sql("%n,%n,%s,%n,%n,%u,%u,%s", m_year, m_stockNumber, m_date, stockKind, openingKind,
                                   stockNote.text(), openingNote.text(), account);
        const int id =
            int(m_books
                    .run(sql("Insert Into Factor(%c,SumFactor,SanadNum,RasidNum,F50) Values(%c,%n,%n,%n,%s)", columns,
                             values, stock.value.toDouble(), voucher(), m_receipt, QString(carriedMark)))
                    .identity);
        for (const StockRow& row : stock.rows) {
            const double count = row.count.toDouble();
            m_books.run(
                sql("Insert Into FactorRow(%c,FactorId,MaterialCode,MaterialName,MaterialUnit,AnbarColCode,"
                    "AnbarColName,FCount,FCountSign,Fi,Price) Values(%c,%n,%s,%u,%u,%s,%u,%n,%n,%n,%n)",
                    columns, values, id, row.item, row.itemName, row.unit, row.store, row.storeName, count, count,
                    row.cost, amountOf(count * row.cost).toDouble()));
        }
        if (stock.value.isZero()) return;
        writeLine({plainAccount(account), stock.value, {}, stockKind}, stockNote, "10");
        writeLine({plainAccount(counterAccount), -stock.value, {}, stockKind}, stockNote, "10");
    }

private:
    int numberOf(const QString& statement) {
        TZyQuery query(&m_books);
        query.ExecSQL(statement);
        return query.text(0).toInt();
    }

    int voucher() {
        if (m_voucher != 0) return m_voucher;
        m_voucher = 1 + numberOf(sql("Select Max(SanadNum) From Sanads Where SanadYear=%n", m_year));
        m_books.run(
            sql("Insert Into Sanads(SanadYear,SanadNum,SanadDate,SanadNote,UserId,UserName) Values(%n,%n,%s,%u,%n,%u)",
                m_year, m_voucher, m_date, voucherNote.text(), session().CurrentUserId, session().CurrentUserFullName));
        return m_voucher;
    }

    void writeLine(const Line& line, const QString& note, const QString& period) {
        QStringList texts;
        for (const QString& text : line.account) texts += sql("%u", text);
        for (int index = 0; index < chequeColumns.size(); ++index) texts += sql("%u", line.cheque.value(index));
        const double debit = line.debit.toDouble(), foreign = line.foreignDebit.toDouble();
        const int number = voucher();
        m_books.run(sql(
            "Insert Into Documents(%c,SanadYear,SanadNum,SanadOrder,SanadDate,DocNote,Bedehkar,Bestankar,BedehkarEx,"
            "BestankarEx,AType,ATypeText,SType,AvalDoreh,RasidNum,ObjectNum,MadrakNo,UserId) "
            "Values(%c,%n,%n,%n,%s,%u,%n,%n,%n,%n,%n,%u,%n,%s,%n,%n,%n,%n)",
            (accountColumns + chequeColumns).join(u','), texts.join(u','), m_year, number, ++m_order, m_date, note,
            std::max(0.0, debit), std::max(0.0, -debit), std::max(0.0, foreign), std::max(0.0, -foreign), openingKind,
            openingNote.text(), line.kind, period, m_receipt, m_definition, m_receipt == 0 ? 0 : m_stockNumber,
            session().CurrentUserId));
    }

    sqlserver::Connection& m_books;
    QString m_year, m_date;
    int m_voucher = 0, m_order = 0, m_stockNumber = 0;
    int m_receipt = 0, m_definition = 0;  // of the stock document, whose lines come last
};

}  // namespace

void carryOpening(sqlserver::Connection& newBooks, const QString& year, const QString& date, const CarryRules& rules) {
    const QString counterAccount = DmLocal().GetOption(QStringLiteral("TarazE")).trimmed();
    const Stock stock = closingStock();
    const std::vector<Line> lines = openingLines(rules, counterAccount, stock.value);
    OpeningWriter writer(newBooks, year, date);
    sqlserver::Transaction transaction(newBooks);
    writer.removeEarlier();
    writer.writeLines(lines);
    writer.writeStock(stock, rules.stockAccount, counterAccount);
    transaction.commit();
}
