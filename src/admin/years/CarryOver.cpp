#include "admin/years/CarryOver.h"

#include "admin/years/CarriedCodes.h"
#include "admin/years/CarriedStock.h"
#include "admin/years/CountedOpening.h"
#include "catalog/BookLanguage.h"
#include "catalog/DmLocal.h"
#include "catalog/DocumentKinds.h"
#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "posting/DocumentStamp.h"
#include "posting/costing/ProductionCosts.h"
#include "posting/vouchers/ClosingLines.h"
#include "posting/vouchers/Unbalanced.h"
#include "posting/vouchers/Unposted.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <map>

namespace {

// Period codes (AvalDoreh) of opening lines: carried balances, typed balances, and the opening stock, carried or
// typed.
constexpr QLatin1String carriedPeriod("44"), typedPeriod("15"), stockPeriod("10");
constexpr char originColumn[] = "F45";
constexpr Phrase openingNote{u"مانده اول دوره", u"Opening balance", u"رصيد افتتاحي"},
    stockNote{u"موجودی اول دوره", u"Opening stock", u"رصيد أول المدة"},
    voucherNote{u"سند افتتاحیه", u"Opening voucher", u"القيد الافتتاحي"},
    typedStay{
        u"مانده‌ای که برای این حساب‌ها در سال جدید وارد شده بود ماند و از سال قبل چیزی به آن‌ها منتقل نشد:\n%1",
        u"These accounts keep the opening balance typed in the new year; nothing was carried over to them:\n%1",
        u"تحتفظ هذه الحسابات بالرصيد المدخل في السنة الجديدة ولم يرحل إليها شيء:\n%1"},
    unbalanced{
        u"این اسناد سال %2 تراز نیستند: %1\nاول آن‌ها را کامل یا حذف کنید: سال بعد با این مانده‌ها شروع می‌شود.",
        u"These vouchers of %2 don't balance: %1\nComplete or delete them first: the next year begins with these balances.",
        u"هذه القيود من سنة %2 غير متوازنة: %1\nأكملها أو احذفها أولا: تبدأ السنة التالية بهذه الأرصدة."},
    withoutVoucher{
        u"این برگه‌های سال %2 هنوز سند حسابداری ندارند: %1\nاول آن‌ها را باز و دوباره ذخیره کنید: سال بعد با این مانده‌ها شروع می‌شود.",
        u"These documents of %2 have no voucher yet: %1\nOpen them and save them again first: the next year begins with these "
        u"balances.",
        u"ليس لهذه المستندات من سنة %2 قيد محاسبي بعد: %1\nافتحها واحفظها مرة أخرى أولا: تبدأ السنة التالية بهذه الأرصدة."},
    rewriteFinal{
        u"سند افتتاحیهٔ سال جدید (%1) قطعی شده است. با مانده‌های اکنونِ سال قبل جایگزین شود؟",
        u"The opening voucher of the new year (%1) is final. Replace it by the old year's balances of today?",
        u"القيد الافتتاحي للسنة الجديدة (%1) نهائي. هل يستبدل بأرصدة السنة السابقة الحالية؟"},
    lostCheques{
        u"این چک‌ها در سال جدید وصول، واگذار یا پرداخت شده‌اند، ولی دیگر به همین مبلغ از سال قبل نمی‌آیند:\n%1\n"
        u"برگه‌های یکی از دو سال را اصلاح کنید.",
        u"These cheques were collected, passed on or paid in the new year, but no longer come from the old one with that "
        u"amount:\n%1\nCorrect the papers of one of the two years.",
        u"حصلت هذه الشيكات أو سلمت أو دفعت في السنة الجديدة، لكنها لم تعد تأتي من السنة السابقة بالمبلغ نفسه:\n%1\n"
        u"صحح مستندات إحدى السنتين."};

const QStringList accountColumns{"SubjectCode", "SubjectFreeCode", "SubjectFree2Code", "ProjectCode", "ExchangeName"};
const QString stockColumns = "SanadYear,FactorNum,FactorDate,SType,AType,STypeText,ATypeText,SubjectCode";
const QStringList chequeColumns{"F4", "F7", "F8", "F9", "F10", "F12"};

struct Line {
    QStringList account;                   // values in the order of accountColumns
    Amount debit = {}, foreignDebit = {};  // below 0: credit
    int kind = 0;
    QStringList cheque = {};  // values in the order of chequeColumns; empty: no cheque
    QString origin = {};      // account code in the old year
    Amount shares = {};       // number of a member's shares
};

QStringList plainAccount(const QString& code) {
    return {code, {}, {}, {}, {}};
}

QStringList textsOf(const TZyQuery& row, const QStringList& columns) {
    QStringList texts;
    for (const QString& column : columns) texts += row.hasField(column) ? row.text(column).trimmed() : QString();
    return texts;
}

std::vector<Line> openCheques() {
    std::vector<Line> lines;
    TZyQuery rows = companyQuery();
    const auto read = [&](int kind, const QString& statement) {
        for (rows.ExecSQL(statement); !rows.atEnd(); rows.next())
            lines.push_back({textsOf(rows, accountColumns),
                             amountOrZero(rows.text(u"Debit")).rounded(4),
                             {},
                             kind,
                             textsOf(rows, chequeColumns)});
    };
    read(receivedChequeGroup, sql("Select *, Bedehkar As Debit From ChkDList Where SanadYear=%n And SubjectCode In "
                                  "(Select FC7 From ChequeRows) Order By DocCode",
                                  session().ActiveYear));
    read(issuedChequeGroup, sql("Select FC7 As SubjectCode, -Price As Debit, FC10 As F4, FC12 As F7, F8, FC13 As F9, "
                                "FC14 As F10 From ChequeRowsP Where SanadYear=%n Order By FC14, F8",
                                session().ActiveYear));
    // The cheque register carries its cheques itself, but not who owes those that have bounced, or paid for one.
    constexpr int noGroup = 0;
    read(noGroup,
         sql("Select %s As SubjectCode, b.Bounced As Debit, b.SubjectCode As F4, b.Due As F10 From BouncedCheques b "
             "Join Documents d On d.DocCode=b.DocCode Where b.SanadYear=%n And b.SubjectCode>'' And b.IsLeft=1 And "
             "(d.IDMCheck>0 Or IsNull(d.SType,0)<>%n) Order By b.Due, b.DocCode",
             placeholderNamed(u"AsnadB").trimmed(), session().ActiveYear, receivedChequeGroup));
    return lines;
}

// SQL for the number of shares in `column` of a voucher line: F28 has the shares that a member gets, F29 those that he
// gives back. Some lines have a currency's name there instead, which counts as 0.
QString sharesIn(const char* column) {
    return sql(
        "Case When SubjectFreeCode>'' And Left(Replace(%i,'-',''),1) Like '[0-9]' And IsNumeric(%i)=1 Then Cast(%i As "
        "float) Else 0 End",
        column, column, column);
}

// Order of accounts in a map. Texts are compared as the database does, so "euro" and "Euro" are one currency.
struct SameAccount {
    bool operator()(const QStringList& left, const QStringList& right) const {
        return std::ranges::lexicographical_compare(left, right, [](const QString& one, const QString& other) {
            return sqlserver::compareTexts(one.toStdString(), other.toStdString()) < 0;
        });
    }
};

// Tells whether documents have moved goods in the open year, apart from its opening stock. If not, the accounts say
// what the stock is worth.
bool havePapersMovedGoods() {
    return companyQuery().ExecSQL(
               sql("Select Top 1 FacCode From FactorRow Where SanadYear=%n And FCountSign<>0 And AType<>%n",
                   session().ActiveYear, openingKind)) > 0;
}

// Opening lines of accounts and cheques. The stock's value stands on the counter-account here, from where the stock
// document posts it to the stock's account.
std::vector<Line> openingLines(const CarryRules& rules, const QString& counterAccount, Amount stockValue) {
    std::map<QStringList, Line, SameAccount> balances;
    const auto add = [&](const QStringList& account, Amount debit, Amount foreignDebit = {}, Amount shares = {}) {
        Line& line = balances.try_emplace(account, Line{account}).first->second;
        line.debit += debit;
        line.foreignDebit += foreignDebit;
        line.shares += shares;
    };
    const QString columns = accountColumns.join(u',');
    const bool hasGoods = havePapersMovedGoods();
    TZyQuery rows = companyRecords(
        sql("Select %c, IsNull(Sum(Bedehkar),0)-IsNull(Sum(Bestankar),0) As Debit, "
            "IsNull(Sum(BedehkarEx),0)-IsNull(Sum(BestankarEx),0) As ForeignDebit, Sum(%c-%c) As Shares From Documents "
            "Where SanadYear=%n And IsNull(NotUse,'')<>'1' And %c Group By %c",
            columns, sharesIn("F28"), sharesIn("F29"), session().ActiveYear, lineIsNoClosing, columns));
    for (; !rows.atEnd(); rows.next()) {
        const QStringList account = textsOf(rows, accountColumns);
        const auto holds = [&](const QString& start) { return account.first().startsWith(start); };
        const bool isStock = holds(rules.stockAccount) || rules.startsAtZeroBeside(rules.stockAccount, account.first());
        if (isStock ? hasGoods : std::ranges::any_of(rules.closed, holds))
            add(plainAccount(rules.resultAccount), amountOrZero(rows.text(u"Debit")).rounded(4));
        else
            add(account, amountOrZero(rows.text(u"Debit")).rounded(4),
                amountOrZero(rows.text(u"ForeignDebit")).rounded(4), amountOrZero(rows.text(u"Shares")).rounded(4));
    }
    add(plainAccount(hasGoods ? rules.resultAccount : rules.stockAccount), -stockValue);
    add(plainAccount(counterAccount), stockValue);
    std::vector<Line> lines = openCheques();
    for (const Line& cheque : lines) add(cheque.account, -cheque.debit);
    for (const auto& [account, line] : balances)
        if (!line.debit.isZero() || !line.foreignDebit.isZero() || !line.shares.isZero()) lines.push_back(line);
    std::ranges::stable_sort(lines, {}, [](const Line& line) { return line.account.first(); });
    return lines;
}

void takeNewCodes(std::vector<Line>& lines, const CarriedCodes& codes) {
    // Tables of the codes in accountColumns, in the same order
    const QStringList tables{"Subject", "SubjectFree", "SubjectFree2", "Project"};
    for (Line& line : lines) {
        line.origin = line.account.first();
        for (int index = 0; index < tables.size(); ++index)
            line.account[index] = codes.now(tables[index], line.account[index]);
        if (!line.cheque.isEmpty()) line.cheque.first() = codes.now("Subject", line.cheque.first());
    }
}

Stock underNewCodes(const Stock& stock, const CarriedCodes& codes) {
    Stock renamed;
    for (const auto& [item, stores] : stock)
        for (CarriedRow row : stores) {
            row.store = codes.now("AnbarCol", row.store);
            renamed[codes.now("Material", item)].push_back(row);
        }
    return renamed;
}

// Leaves accounts alone whose opening was typed in the new year: the old year's balance goes to the counter-account. An
// account that an earlier run has carried is carried again, even if a typed opening has joined it by a merge of
// accounts. Returns the accounts that were left alone.
QStringList spareTypedAccounts(std::vector<Line>& lines, sqlserver::Connection& newBooks, const QString& year,
                               const QString& counterAccount) {
    const auto accounts = [&](const char* column, QLatin1String period) {
        return TZyQuery(&newBooks).ExecSQL(
            sql("Select Distinct %i From Documents Where SanadYear=%n And AvalDoreh=%s And IsNull(NotUse,'')<>'1'",
                column, year, QString(period)),
            column);
    };
    const QStringList typed = accounts("SubjectCode", typedPeriod),
                      carriedBefore = accounts(originColumn, carriedPeriod);
    QStringList spared;
    for (Line& line : lines) {
        const QString account = line.account.first();
        if (account == counterAccount || !typed.contains(account) || carriedBefore.contains(line.origin)) continue;
        if (!spared.contains(account)) spared += account;
        line = {plainAccount(counterAccount), line.debit};
    }
    return spared;
}

// True: the cheque was collected or passed on in the old year, which left it in the account from which a document of
// the new year takes it. The opening has no line for it, but the new year may book its bounce.
bool wasLeftThere(const TZyQuery& cheque, const CarriedCodes& codes) {
    TZyQuery places = companyRecords(
        sql("Select SubjectCode From ChkDList Where SanadYear=%n And F8=%s And Bedehkar=%n And SubjectCode "
            "Not In (Select FC7 From ChequeRows)",
            session().ActiveYear, cheque.text(0), cheque.text(u"Amount")));
    for (; !places.atEnd(); places.next())
        if (codes.now("Subject", places.text(0).trimmed()) == cheque.text(u"LeftAccount").trimmed()) return true;
    return false;
}

// Cheques that documents of the new year collect, pass on, return or pay, though neither its opening nor another
// document has brought them in with the same amount.
QStringList chequesFromNowhere(sqlserver::Connection& newBooks, const QString& year, const CarriedCodes& codes) {
    const QString received = sql(
        "Select n.F8, d.Bedehkar As Amount, n.LeftAccount From ChequeLines n Join Documents d On d.DocCode=n.DocCode "
        "Where n.SanadYear=%n And IsNull(n.LeftAccount,'')<>'' And Not Exists (Select a.DocCode From ChequeLines a "
        "Join Documents b On b.DocCode=a.DocCode Where a.SanadYear=n.SanadYear And a.SubjectCode=n.LeftAccount "
        "And a.F8=n.F8 And a.Cheque=n.Cheque And b.Bedehkar=d.Bedehkar) Order By 1",
        year);
    const QString issued = sql(
        "Select n.F8, n.Bedehkar+n.Bestankar As Amount, '' As LeftAccount From Documents n Where n.SanadYear=%n And "
        "n.SType=%n And n.AType In (%n,%n) And n.F8<>'' And IsNull(n.NotUse,'')<>'1' And Not Exists (Select i.DocCode "
        "From Documents i Where i.SanadYear=n.SanadYear And i.SType=n.SType And i.AType In (%n,%n) And i.F8=n.F8 "
        "And IsNull(i.F10,'')=IsNull(n.F10,'') And i.Bestankar=n.Bedehkar+n.Bestankar And "
        "IsNull(i.NotUse,'')<>'1') Order By 1",
        year, issuedChequeGroup, chequeBackKind, clearedChequeKind, openingKind, issuedChequeKind);
    QStringList cheques;
    TZyQuery rows(&newBooks);
    for (const QString& statement : {received, issued})
        for (rows.ExecSQL(statement); !rows.atEnd(); rows.next())
            if (!wasLeftThere(rows, codes)) cheques += rows.text(0) + " (" + FormatThousands(rows.text(1)) + u')';
    cheques.removeDuplicates();
    return cheques;
}

class OpeningWriter {
public:
    OpeningWriter(sqlserver::Connection& books, const QString& year, const QString& date)
        : m_books(books), m_year(year), m_date(date) {}

    // Number of an earlier run's opening voucher that somebody has made final since; 0: there is none. One that only
    // its age has closed doesn't count.
    int finalVoucher() {
        constexpr int finalKind = 3;
        return numberOf(sql(
            "Select Min(SanadNum) From Sanads Where SanadYear=%n And SanadKind=%n And KindBefore Is Null And SanadNum In "
            "(Select SanadNum %c)",
            m_year, finalKind, earlierLines()));
    }

    // Removes the opening that an earlier run wrote. The voucher keeps its number, and the stock document its header
    // and the rows of `keptItems`.
    void removeEarlier(const QSet<QString>& keptItems) {
        const QString stock = "From Factor Where " + isCarriedStock(m_year), lines = earlierLines();
        m_voucher = numberOf("Select Min(SanadNum) " + lines);
        separateDocuments();
        const QString ofVoucher = sql("SanadYear=%n And SanadNum=%n", m_year, m_voucher);
        if (numberOf(sql("Select Count(*) From Documents Where %c And IsNull(AType,0)<>%n", ofVoucher, openingKind)) ==
            0)
            for (const char* table : {"Documents", "Sanads"})  // the year's first day may differ from the last run's
                m_books.run(sql("Update %i Set SanadDate=%s Where %c", table, m_date, ofVoucher));
        // The new lines are unchecked, so a checked voucher becomes unchecked.
        for (const char* state : {"SanadKind", "KindBefore"})
            m_books.run(sql("Update Sanads Set %i=0 Where %c And %i=2", state, ofVoucher, state));
        m_stockId = numberOf("Select Min(FactorId) " + stock);
        m_books.run("Delete " + lines);
        if (m_stockId == 0) return;
        m_books.run(sql("Delete From FactorRow Where FactorId=%n And %c", m_stockId, isNoneOf(keptItems)));
    }

    void writeLines(const std::vector<Line>& lines) {
        for (const Line& line : lines) {
            const QString number = line.cheque.value(chequeColumns.indexOf("F8"));
            writeLine(line, (phraseIn(booksLanguage(), openingNote) + u' ' + number).trimmed(), carriedPeriod);
        }
    }

    // Writes and posts the stock document as the window of the opening stock does, so that it can be opened and saved
    // there.
    void writeStock(const Stock& stock, const QString& account, const QString& counterAccount) {
        if (m_stockId == 0 && stock.empty()) return;
        if (m_stockId == 0) addStockHeader(account);
        const QString header = sql("From Factor Where FactorId=%n", m_stockId),
                      rows = sql("From FactorRow Where FactorId=%n", m_stockId);
        const QString units = furtherUnits.join(u','), signs = furtherUnits.join("Sign,") + "Sign";
        const bool showsStores = optionIs(u"MultiAnbar", u"yes");
        const QString usualStore = ResolvePlaceholder(QStringLiteral("[DefaultAnbar]")).trimmed();
        for (const auto& [item, stores] : stock)
            for (const CarriedRow& row : stores) {
                const QString counts = row.furtherCounts.join(u',');
                // Without a column for stores, goods in another store would look like a repeated row, so the row's note
                // names the store.
                const bool saysWhere = !showsStores && !row.store.isEmpty() && row.store != usualStore;
                m_books.run(sql(
                    "Insert Into FactorRow(%c,FactorId,MaterialCode,MaterialName,MaterialUnit,AnbarColCode,"
                    "AnbarColName,FCount,FCountSign,%c,%c,Fi,Price,FC7,FC8,FC3) Select %c,FactorId,%s,%u,%u,%s,%u,%n,%n,"
                    "%c,%c,%n,%n,%u,%u,%u %c",
                    stockColumns, units, signs, stockColumns, item, row.itemName, row.unit, row.store, row.storeName,
                    row.count.toDouble(), row.count.toDouble(), counts, counts, row.cost, row.value().toDouble(),
                    row.batch, row.expires, saysWhere ? row.storeName : QString(), header));
            }
        if (numberOf("Select Count(*) " + rows) == 0) return void(m_books.run("Delete " + header));

        TZyQuery total(&m_books);
        total.ExecSQL("Select Sum(Price) As Total " + rows);
        const Amount value = postedValue(amountOrZero(total.text(u"Total")).rounded(4));
        m_stockNumber = numberOf("Select FactorNum " + header);
        m_definition =
            mainQuery().ExecSQLScaler("Select ObjectID From Objects Where Name='OpeningStock'", "ObjectID").toInt();
        m_receipt =
            int(m_books.run(sql("Insert Into RasIdNum([User]) Values(%s)", QString::number(session().CurrentUserId)))
                    .identity);
        m_books.run(
            sql("Update Factor Set FactorDate=%s, SumFactor=%n, SanadNum=%n, RasidNum=%n, CH1=%s Where FactorId=%n",
                m_date, value.toDouble(), voucher(), m_receipt, counterAccount, m_stockId));
        stampDocuments(total, QString::number(m_stockId));
        m_books.run(sql("Update FactorRow Set FactorDate=%s Where FactorId=%n", m_date, m_stockId));
        if (value.isZero()) return;
        writeLine({plainAccount(account), value, {}, openingStockGroup}, stockNote, stockPeriod);
        writeLine({plainAccount(counterAccount), -value, {}, openingStockGroup}, stockNote, stockPeriod);
    }

    // Fills the columns of the opening lines that follow from others: names by code, and signed amounts.
    void completeLines() {
        QStringList values{"Mablagh=Bestankar-Bedehkar"};
        for (const QString table : {"Subject", "SubjectFree", "SubjectFree2"})
            values += sql("%i=(Select Max(c.%i) From %i c Where c.%i=Documents.%i)", table + "Name", table + "Name",
                          table, table + "Code", table + "Code");
        if (session().MultiCurrency) values += currencyColumnsOfLines();
        m_books.run(sql("Update Documents Set %c Where SanadYear=%n And SanadNum=%n And SubjectName Is Null",
                        values.join(u','), m_year, m_voucher));
    }

private:
    QString earlierLines() const {
        return sql(
            "From Documents Where SanadYear=%n And (AvalDoreh=%s Or RasidNum In (Select RasidNum From Factor Where %c And "
            "RasidNum>0))",
            m_year, QString(carriedPeriod), isCarriedStock(m_year));
    }

    // Moves lines of other documents out of the opening voucher into a voucher of their own. Earlier versions posted
    // the first day's sales into the opening voucher.
    void separateDocuments() {
        const QString documents = sql("SanadYear=%n And SanadNum=%n And IsNull(AType,0)<>%n And IsNull(RasidNum,0)>0",
                                      m_year, m_voucher, openingKind);
        if (m_voucher == 0 || numberOf("Select Count(*) From Documents Where " + documents) == 0) return;
        const int number = 1 + numberOf(sql("Select Max(SanadNum) From Sanads Where SanadYear=%n", m_year));
        m_books.run(sql(
            "Insert Into Sanads(SanadYear,SanadNum,SanadYearC,SanadNumC,SanadDate,SanadKind,UserId,UserName) Select "
            "Top 1 SanadYear,%n,SanadYear,%n,SanadDate,SanadKind,UserId,UserName From Sanads Where SanadYear=%n And "
            "SanadNum=%n Order By SanadId",
            number, number, m_year, m_voucher));
        m_books.run(sql("Update Documents Set SanadNum=%n,SanadNumC=%n Where %c", number, number, documents));
        m_books.run(sql("Update Factor Set SanadNum=%n Where %c", number, documents));
    }

    int numberOf(const QString& statement) {
        TZyQuery query(&m_books);
        query.ExecSQL(statement);
        return query.text(0).toInt();
    }

    void addStockHeader(const QString& account) {
        const int number =
            1 + numberOf(sql("Select Max(FactorNum) From Factor Where SanadYear=%n And SType=%n And AType=%n", m_year,
                             openingStockGroup, openingKind));
        m_stockId =
            int(m_books
                    .run(sql("Insert Into Factor(%c,F50) Values(%n,%n,%s,%n,%n,%u,%u,%s,%s)", stockColumns, m_year,
                             number, m_date, openingStockGroup, openingKind, phraseIn(booksLanguage(), stockNote),
                             phraseIn(booksLanguage(), openingNote), account, QString(carriedMark)))
                    .identity);
    }

    int voucher() {
        if (m_voucher != 0) return m_voucher;
        m_voucher = 1 + numberOf(sql("Select Max(SanadNum) From Sanads Where SanadYear=%n", m_year));
        m_books.run(
            sql("Insert Into Sanads(SanadYear,SanadNum,SanadDate,SanadNote,UserId,UserName) Values(%n,%n,%s,%u,%n,%u)",
                m_year, m_voucher, m_date, phraseIn(booksLanguage(), voucherNote), session().CurrentUserId,
                session().CurrentUserFullName));
        return m_voucher;
    }

    // Writes a line of the opening voucher. Its STypeText makes it count as posted by a document, so that no user
    // changes in the voucher what the next run replaces.
    void writeLine(const Line& line, const QString& note, const QString& period) {
        QStringList texts;
        for (const QString& text : line.account) texts += sql("%u", text);
        for (int index = 0; index < chequeColumns.size(); ++index) texts += sql("%u", line.cheque.value(index));
        const double debit = line.debit.toDouble(), foreign = line.foreignDebit.toDouble();
        const int number = voucher();
        m_books.run(sql(
            "Insert Into Documents(%c,%i,SanadYear,SanadNum,SanadOrder,SanadDate,DocNote,Bedehkar,Bestankar,BedehkarEx,"
            "BestankarEx,AType,ATypeText,STypeText,SType,AvalDoreh,RasidNum,ObjectNum,MadrakNo,UserId) "
            "Values(%c,%s,%n,%n,%n,%s,%u,%n,%n,%n,%n,%n,%u,%u,%n,%s,%n,%n,%n,%n)",
            (accountColumns + chequeColumns).join(u','), originColumn, texts.join(u','), line.origin, m_year, number,
            ++m_order, m_date, note, std::max(0.0, debit), std::max(0.0, -debit), std::max(0.0, foreign),
            std::max(0.0, -foreign), openingKind, phraseIn(booksLanguage(), openingNote),
            phraseIn(booksLanguage(), voucherNote), line.kind, period, m_receipt, m_definition,
            m_receipt == 0 ? 0 : m_stockNumber, session().CurrentUserId));
        if (!line.shares.isZero())
            m_books.run(sql("Update Documents Set F28=%s,F29='0' Where SanadYear=%n And SanadNum=%n And SanadOrder=%n",
                            line.shares.text(), m_year, number, m_order));
    }

    sqlserver::Connection& m_books;
    QString m_year, m_date;
    int m_voucher = 0, m_order = 0, m_stockId = 0;
    // FactorNum, RasidNum and the window's ObjectID, by which lines in the voucher name the stock document; 0 in lines
    // without a document.
    int m_stockNumber = 0, m_receipt = 0, m_definition = 0;
};

}  // namespace

bool CarryRules::startsAtZeroBeside(const QString& known, const QString& account) const {
    return !known.isEmpty() && std::ranges::any_of(closed, [&](const QString& start) {
        return account.startsWith(start) && start.startsWith(known.left(1));
    });
}

bool areBooksFinished() {
    const std::pair<Phrase, QStringList> faults[] = {{unbalanced, unbalancedVouchers(lineIsNoClosing)},
                                                     {withoutVoucher, unpostedDocuments()}};
    for (const auto& [text, names] : faults)
        if (!names.isEmpty()) return ShowInfoBox(text.text().arg(names.join(u", "), session().ActiveYear)), false;
    return true;
}

void carryOpening(const NextYear& next, const CarryRules& rules) {
    const auto& [newBooks, year, date, bySelf] = next;
    OpeningWriter writer(newBooks, year, date);
    if (const int number = writer.finalVoucher();
        number != 0 && !confirm(rewriteFinal.text().arg(number), {}, BoxIcon::Warning))
        throw OpeningNotRenewed();

    const QString counterAccount = DmLocal().GetOption(QStringLiteral("TarazE")).trimmed();
    CarriedCodes codes(next);
    const Stock closing = underNewCodes(closingStock(), codes);
    const QSet<QString> keptItems = itemsKeptAsTyped(newBooks, year, closing, bySelf);
    Stock renewed = closing;
    for (const QString& item : keptItems) renewed.erase(item);

    std::vector<Line> lines = openingLines(rules, counterAccount, valueOf(closing));
    takeNewCodes(lines, codes);
    const QString newCounterAccount = codes.now("Subject", counterAccount);
    const QStringList spared = spareTypedAccounts(lines, newBooks, year, newCounterAccount);

    sqlserver::Transaction transaction(newBooks);
    CountedOpening counted(next);
    writer.removeEarlier(keptItems);
    writer.writeLines(lines);
    writer.writeStock(renewed, codes.now("Subject", rules.stockAccount), newCounterAccount);
    for (const char* table : {"Documents", "FactorRow"}) codes.bringBackUsed(table, sql("u.AType=%n", openingKind));
    writer.completeLines();
    counted.tellCounts(codes);
    rememberCarried(newBooks, year, closing, keptItems);
    newBooks.run(ProductionCosts::marking(sql("SanadYear=%n", year)));
    transaction.commit();
    if (!spared.isEmpty() && !bySelf) ShowInfoBox(typedStay.text().arg(spared.join(u", ")));
    if (const QStringList cheques = chequesFromNowhere(newBooks, year, codes); !cheques.isEmpty())
        ShowInfoBox(lostCheques.text().arg(cheques.join(u'\n')));
}
