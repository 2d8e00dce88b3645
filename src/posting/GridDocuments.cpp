/*
 * Stores grid rows as documents, each with a header and rows that refer to it by id. saveCarried()
 * does this for share holdings and stock; a CarriedDocuments tells it the tables and columns. The
 * two consignment savers first remove the marked documents of earlier saves, then write new ones
 * through insertConsignment() and insertConsignmentRow(). In both ways the header must be stored
 * first, since the rows need its id. Each save runs in one transaction, so its deletions and
 * inserts take effect together.
 */
#include "posting/GridDocuments.h"

#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "posting/RecordItems.h"
#include "posting/costing/Costing.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Headers and rows both have this column; in a row it names the header.
const QString key = QStringLiteral("FactorId");

struct Kind : GridDocumentKind {
    QString sTypeText, aTypeText;

    // Fits header and row tables alike, because addIdentity() writes these three fields into both.
    QString condition() const { return sql(u"SType=%n And AType=%n And SanadYear=%n", sType, aType, year); }
};

void addNames(TDualList& record, const GridTable& grid, int row, const QStringList& names) {
    for (const QString& name : names) record.AddItem(name, grid.GetByName(name, row).trimmed());
}

// Unlike addNames(), this finds the columns by field and strips separators, so that grouped
// figures can be stored as numbers.
void addFields(TDualList& record, const GridTable& grid, int row, const QStringList& fields) {
    for (const QString& field : fields) record.AddItem(field, StripSeparators(grid.GetByField(field, row)));
}

void addIdentity(TDualList& record, const Kind& kind, int factorNum) {
    record.AddItem(QStringLiteral("SanadYear"), kind.year, ftInteger);
    record.AddItem(QStringLiteral("FactorNum"), QString::number(factorNum), ftInteger);
    record.AddItem(QStringLiteral("SType"), kind.sType, ftInteger);
    record.AddItem(QStringLiteral("AType"), kind.aType, ftInteger);
    // saveCarried() has no text for this type, so the column is then left out of the record.
    if (!kind.sTypeText.isEmpty()) record.AddItem(QStringLiteral("STypeText"), kind.sTypeText);
    record.AddItem(QStringLiteral("ATypeText"), kind.aTypeText);
}

// Costing and lists read goods rows without the document's header, so each row holds date and party, too.
void addDateAndParty(TDualList& line, const TDualList& header) {
    // Fields that the header lacks are skipped: a stock header has no SubjectFreeCode, so its rows
    // get none.
    for (const QStringView name :
         {u"FactorDate", u"SubjectCode", u"SubjectName", u"SubjectFreeCode", u"SubjectFreeName"})
        if (const TDualItem* item = header.ItemByName(name)) line.AddItem(item->Name, item->Value);
}

// Returns the id of the new record. The query is taken by value so that callers can pass a
// temporary one.
int insert(TZyQuery query, const QString& table, const TDualList& record) {
    return query.ProInsert(session().CharsetText, table, record, key);
}

// Tables and columns for share holdings, or for stock. They are the same in the company's books and in the second
// company database, usually next year's.
struct CarriedDocuments {
    // `holder` is the header column by which headerOfHolder() finds the document of one holder.
    QString headers, rows, holder;
    QStringList headerNames, rowFields;
    QString numberColumn;  // grid column that receives the number of the new document; "": none
    // Goods rows also get signed counts, date and party; holdings do without them.
    bool areGoods = false;
};

const CarriedDocuments& holdings() {
    static const CarriedDocuments documents{
        QStringLiteral("Sahm"),
        QStringLiteral("SahmRow"),
        QStringLiteral("SubjectFreeCode"),
        QStringLiteral("SahamNo,PrintSaham,SahamDate,PrintDate,TSaham,TDate,SanadNum,RasIdNum,C5,C1,F27,SubjectCode,"
                       "SubjectName,SubjectFreeCode,SubjectFreeName")
            .split(u','),
        QStringLiteral("SahamCode,SahamName,FCount,Fi,Price").split(u','),
        QStringLiteral("SahamNoTemp")};
    return documents;
}

const CarriedDocuments& stock() {
    static const CarriedDocuments documents{QStringLiteral("Factor"),
                                            QStringLiteral("FactorRow"),
                                            QStringLiteral("SubjectCode"),
                                            QStringLiteral("SanadNum,RasIdNum,SubjectCode,SubjectName").split(u','),
                                            QStringLiteral("MaterialCode,MaterialName,FCount,Fi,Price").split(u','),
                                            /*numberColumn*/ {},
                                            /*areGoods*/ true};
    return documents;
}

// By how much a row changes the stock; 0: documents of this kind don't change it.
QString signedCount(const TDualList& line, const Kind& kind) {
    // The options name the kinds that bring goods in or out, and input is asked first, so a kind
    // in both lists counts as input. A count of 12 gives 12 for input, -12 for exit and 0 for
    // other kinds.
    const int type = kind.aType.toInt();
    const Amount count = amountOrZero(line.ByName(u"FCount"));
    if (KindList(optionText(u"InputType")).contains(type)) return count.text();
    return KindList(optionText(u"ExitType")).contains(type) ? (-count).text() : QStringLiteral("0");
}

// Gives each holder one document for this kind and year. The first row of a holder inserts the
// header; later rows update it and share its id, so the header fields come from the holder's last
// row.
int headerOfHolder(TZyQuery& query, const CarriedDocuments& documents, const Kind& kind, TDualList& header) {
    const QString found = query.ExecSQLScaler(sql(u"Select FactorId From %i Where %i=%s And %c", documents.headers,
                                                  documents.holder, header.ByName(documents.holder), kind.condition()),
                                              key);
    if (found.isEmpty()) return insert(query, documents.headers, header);
    header.AddItem(key, found, ftInteger);
    query.proUpdate(session().CharsetText, documents.headers, header, key, sql(u"SanadYear=%n", kind.year));
    return found.toInt();
}

// In modes 1 and 2 every row with a count becomes a new document with its own number. In any other
// mode the rows replace those stored for this kind and year, under one header for each holder and
// with number 0.
void saveCarried(const CarriedDocuments& documents, GridTable& grid, const GridDocumentKind& saved, const QString& mode,
                 const QString& postingDate) {
    const bool carries = mode == u"1" || mode == u"2";
    const Kind kind{saved, {}, messageText(messages::openingStock)};
    TZyQuery query = booksQuery(carries);
    QString date = mode == u"2" ? postingDate.trimmed() : session().WorkingDate;

    // Opened on the query's own connection, since booksQuery() may have chosen the second
    // database.
    sqlserver::Transaction transaction(*query.connection());
    if (!carries) {
        // Saving again keeps the date that the documents already have; the working date serves the
        // first save.
        const QString known =
            query.ExecSQLScaler(sql(u"Select FactorDate From %i Where %c", documents.headers, kind.condition()),
                                QStringLiteral("FactorDate"));
        if (!known.isEmpty()) date = known;
        // Just the rows go. The headers stay, so that headerOfHolder() can find them and their ids
        // remain the same.
        query.RunSQL(sql(u"Delete From %i Where %c", documents.rows, kind.condition()));
    }
    int last = 0;
    for (const int row : grid.dataRows()) {
        // Rows without a count take no number: counts of 5, 0 and 3 give documents 1 and 2.
        if (amountOrZero(grid.GetByField(u"FCount", row)).isZero()) continue;
        ++last;
        const int factorNum = carries ? last : 0;
        TDualList header;
        addNames(header, grid, row, documents.headerNames);
        header.AddItem(QStringLiteral("FactorDate"), date);
        addIdentity(header, kind, factorNum);
        const int id =
            carries ? insert(query, documents.headers, header) : headerOfHolder(query, documents, kind, header);

        TDualList line;
        line.AddItem(key, QString::number(id), ftInteger);
        addFields(line, grid, row, documents.rowFields);
        if (documents.areGoods) {
            // Keeps the count as the grid has it, while FCountSign below carries the direction.
            // Both read FCount from the line, so addFields() must have run before.
            line.AddItem(QStringLiteral("FCountSignRH"), line.ByName(u"FCount"));
            line.AddItem(QStringLiteral("FCountSign"), signedCount(line, kind));
            addDateAndParty(line, header);
        }
        addIdentity(line, kind, factorNum);
        query.ProInsert(session().CharsetText, documents.rows, line, {});
        // Shows the new number in the grid, for holdings alone, as stock names no such column.
        if (carries && !documents.numberColumn.isEmpty())
            grid.SetByName(documents.numberColumn, row, QString::number(factorNum));
    }
    transaction.commit();
}

Kind namedKind(const GridDocumentKind& kind) {
    const auto caption = [](const char* model, const QString& code) {
        return DmHesab().kindCaption(QString::fromLatin1(model), code, 1).trimmed();
    };
    return {kind, caption("Stype", kind.sType), caption("Atype", kind.aType)};
}

// Deletes the consignment documents that earlier saves stored for this kind and year. A star marks them, so that other
// documents stay.
void deleteMarked(const Kind& kind) {
    // Headers and rows carry separate marks, F2 and FC2. insertConsignment() and
    // insertConsignmentRow() write them; a document stored without them would survive the next
    // save and appear twice.
    TZyQuery query = companyQuery();
    query.RunSQL(sql(u"Delete From Factor Where %c And F2='*'", kind.condition()));
    query.RunSQL(sql(u"Delete From FactorRow Where %c And FC2='*'", kind.condition()));
}

// Stores the header of a consignment document, and returns it with its new id.
TDualList insertConsignment(const GridTable& grid, int row, const Kind& kind, int factorNum, const QStringList& names,
                            const TDualList& further = {}) {
    // Starts from the caller's extra fields, such as amounts, and adds the common ones.
    TDualList header = further;
    addNames(header, grid, row, names);
    header.AddItem(QStringLiteral("FactorDate"), session().WorkingDate);
    header.AddItem(QStringLiteral("F2"), QStringLiteral("*"));
    addIdentity(header, kind, factorNum);
    const int id = insert(companyQuery(), QStringLiteral("Factor"), header);
    // Added after the insert, because the id exists only then. insertConsignmentRow() reads it
    // from here.
    header.AddItem(key, QString::number(id), ftInteger);
    return header;
}

// The line is a copy that is completed here with id, date, party, mark and identity, so callers
// pass just the goods fields.
void insertConsignmentRow(TDualList line, const TDualList& header, const Kind& kind, int factorNum) {
    line.AddItem(key, header.ByName(key), ftInteger);
    addDateAndParty(line, header);
    line.AddItem(QStringLiteral("FC2"), QStringLiteral("*"));
    addIdentity(line, kind, factorNum);
    companyQuery().ProInsert(session().CharsetText, QStringLiteral("FactorRow"), line, {});
}

// 1 for goods that come, -1 for goods that go back, 0 for a row without a count.
int direction(const GridTable& grid, int row) {
    const Amount count = amountOrZero(grid.GetByField(u"FCount", row));
    return count.isZero() ? 0 : count > Amount() ? 1 : -1;
}

TDualList groupedRow(const GridTable& grid, int row, bool goesBack) {
    static const QStringList fields =
        QStringLiteral("MaterialCode,MaterialName,MaterialUnit,Nesbat,FCount,FCountK,FCountJ,MaterialUnit2,Fi")
            .split(u',');
    TDualList line;
    addFields(line, grid, row, fields);
    // Taken before the signs are removed: for a count of -4, FCountSignRH keeps -4 while FCount
    // becomes 4.
    line.AddItem(QStringLiteral("FCountSignRH"), line.ByName(u"FCount"));
    if (goesBack)
        for (const QStringView name : {u"FCount", u"FCountK", u"FCountJ"})
            line.SetByName(name, magnitude(amountOrZero(line.ByName(name))).text());
    // Computed from the grid's signed count and then made positive: -4 at a price of 250 gives
    // 1000.
    const Amount price = amountOrZero(grid.GetByName(u"FCount", row)) * amountOrZero(grid.GetByName(u"Fi", row));
    line.AddItem(QStringLiteral("Price"), magnitude(price).text());
    return line;
}

}  // namespace

void SaveGridToSahm(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate) {
    saveCarried(holdings(), grid, kind, mode, postingDate);
}

void SaveGridToFactor(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate) {
    saveCarried(stock(), grid, kind, mode, postingDate);
}

// Neighbouring rows with the same direction and account share one document. The rows aren't sorted
// here, so an account that returns further down gets another document.
void SaveGridToAmaniFactorNew(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back) {
    const Kind comes = namedKind(in), goes = namedKind(back);
    // The two directions are numbered apart, each from 1.
    int lastIn = 0, lastOut = 0;
    {
        // The inner block ends the wait box before the message appears.
        WaitBoxGuard waiting(grid.rowCount() - 1);
        sqlserver::Transaction transaction(DmHesab().connection());
        deleteMarked(goes);
        deleteMarked(comes);
        int groupDirection = 0;
        TDualList header;
        QString account;
        for (const int row : grid.dataRows()) {
            StepWaitBox(row);
            const int way = direction(grid, row);
            const QString rowAccount = grid.GetByName(u"SubjectCode", row).trimmed();
            const Kind& kind = way < 0 ? goes : comes;
            int& last = way < 0 ? lastOut : lastIn;
            // Rows A +2, A +1, A -1, B -3 give one incoming document with two rows and two
            // returning ones, numbered 1 and 2.
            if (way != 0 && (way != groupDirection || rowAccount != account))
                header = insertConsignment(grid, row, kind, ++last,
                                           {QStringLiteral("SubjectCode"), QStringLiteral("SubjectName")});
            if (way != 0) insertConsignmentRow(groupedRow(grid, row, way < 0), header, kind, last);
            // A row without a count stores nothing but sets the direction to 0, so the next row
            // with a count opens a new document even for the same account.
            groupDirection = way;
            account = rowAccount;
        }
        transaction.commit();
    }
    ShowAlert(messageText(messages::done));
}

// Here every grid row becomes a document of its own with a single goods row; there is no grouping
// by account.
void SaveGridToAmaniFactor(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back) {
    static const QStringList parties =
        QStringLiteral("SubjectCode,SubjectName,SubjectFreeCode,SubjectFreeName").split(u',');
    static const QStringList rowFields =
        QStringLiteral("MaterialCode,FullName,MaterialUnit,FCount,Fi,AnbarColCode,AnbarColName").split(u',');
    const QString invoice = QStringLiteral("فاکتور"), consignment = QStringLiteral("خروج امانی");
    const Kind comes{in, invoice, consignment}, goes{back, invoice, consignment};

    sqlserver::Transaction transaction(DmHesab().connection());
    for (const Kind& kind : {comes, goes}) {
        deleteMarked(kind);
        // Entries in Documents with the same mark go too, along with the consignment documents
        // they share kind and year with.
        companyQuery().RunSQL(sql(u"Delete From Documents Where %c And F2='*'", kind.condition()));
    }
    int lastIn = 0, lastOut = 0;
    for (const int row : grid.dataRows()) {
        const bool isIn = direction(grid, row) > 0;
        const Kind& kind = isIn ? comes : goes;
        const int factorNum = isIn ? ++lastIn : ++lastOut;
        Amount price = amountOrZero(grid.GetByName(u"Fi", row)) * amountOrZero(grid.GetByName(u"FCount", row));
        // For returning goods the sign lies in the kind of document, so price and count are stored
        // positive: -3 at 200 gives a count of 3 and a price of 600.
        if (!isIn) price = magnitude(price);
        TDualList amounts;
        // The whole price is both the total and the part on account.
        amounts.AddItem(invoiceMoney::onAccount, price.text());
        amounts.AddItem(invoiceMoney::total, price.text());
        amounts.AddItem(QStringLiteral("F1"), grid.GetByField(u"F1", row));
        // The parties written here are copied from the returned header into the goods row, so both
        // agree.
        const TDualList header = insertConsignment(grid, row, kind, factorNum, parties, amounts);

        TDualList line;
        addFields(line, grid, row, rowFields);
        if (!isIn) line.SetByName(u"FCount", magnitude(amountOrZero(line.ByName(u"FCount"))).text());
        line.AddItem(QStringLiteral("Price"), price.text());
        insertConsignmentRow(line, header, kind, factorNum);
    }
    transaction.commit();
}
