/*
 * Builds a set of books that posting code can run against, and checks them independently
 * afterwards. A Books object opens a server, fills the session and installs the two data modules
 * that the rest of the program reaches globally, so it must exist before anything is posted.
 * Document imitates an open window, with header fields in the form and rows in a grid, and hands
 * both to the posting calls. SaleDocument fills such a window for a sale. After posting, faults()
 * queries the tables directly and returns a text for each broken rule, so an empty list means that
 * none was found.
 */
#include "posting/Books.h"

#include "catalog/OwnQueries.h"
#include "posting/costing/StockValue.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// side is the name of the column that takes the amount, Bedehkar or Bestankar, so it goes into the
// statement as an identifier. account and amount may each be a field of the row, a fixed code or a
// sum.
QString rule(int objectId, const char* kind, const char* side, const char* account, const char* amount,
             const char* note) {
    return sql("INSERT INTO ObjectDoc (ObjectID,ObjectDocPro,SubjectCode,%i,DocNote) VALUES (%n,%s,%s,%s,%u);", side,
               objectId, kind, account, amount, note);
}

// Lists of cash movements: one line for each row and one for their sum, or two lines for each row.
QString cashRules() {
    // ObjectID is given explicitly, which an identity column accepts only while IDENTITY_INSERT is
    // on. It is switched off again because a session can have it on for just one table. With rows
    // of 10 and 20, the first list gives lines of 10, 20 and 30, the second gives 10, 10, 20 and
    // 20.
    return sql("SET IDENTITY_INSERT Objects ON INSERT INTO Objects (ObjectID,Name,Model,Type) VALUES (%n,'Cash',1,0),"
               "(%n,'Transfer',1,0) SET IDENTITY_INSERT Objects OFF ",
               cashList, transferList) +
           rule(cashList, "RowToSanad", "Bedehkar", "SubjectCode", "Price", "[FC3]") +
           rule(cashList, "SumToSanad", "Bestankar", "110001", "Sum(Price)", "cash") +
           rule(transferList, "RowToSanad", "Bedehkar", "SubjectCode", "Price", "[FC3]") +
           rule(transferList, "RowToSanad", "Bestankar", "110001", "Price", "[FC3]");
}

}  // namespace

// The starter data must come first, as open() needs its server, and the rules come after open(),
// which installs DmLocal(). Account 103002 is added to empty books because the sale document and
// the grid tests post to it.
Books::Books(int voucherLines) : m_data(std::make_unique<StarterData>(QStringList{"VOK", "VOKSimple", "VOKTmp"})) {
    if (voucherLines > 0) m_data->addBook(voucherLines);
    open(m_data->server());
    DmLocal().connection().run(cashRules());
    if (voucherLines == 0) run("INSERT INTO Subject (SubjectCode,SubjectName) VALUES ('103002',N'رضا احمدی')");
}

// Takes the books as they are, without the cash rules. m_data stays empty here, so folder() may be
// called only on books made by the other constructor.
Books::Books(const QString& folder) : m_server(std::make_unique<sqlserver::Server>(folder)) {
    open(*m_server);
}

// The reset comes first, or it would wipe the session values set below. WorkingDate is also the
// date the grid tests expect on rows they save without giving one. Messages are cleared last, so a
// test sees only those of its own steps.
void Books::open(sqlserver::Server& server) {
    resetProgramState();
    setDataRoot(server.dataFolder());
    session().ActiveYear = QStringLiteral("1405");
    session().FirstInvoiceYear = QStringLiteral("1405");
    session().WorkingDate = QStringLiteral("1405/02/01");
    session().CurrentUserId = 101;
    session().CurrentUserFullName = QStringLiteral("مدیر");
    m_local = std::make_unique<TDmLocal>(server);
    installDmLocal(m_local.get());
    m_books = std::make_unique<TDmHesab>(server);
    installDmHesab(m_books.get());
    m_books->OpenDataBase(QStringLiteral("VOKSimple"));
    services.messages.clear();
}

// The modules go before the servers they were opened on, the later one first, and DmLocal() is
// then told that its module is gone.
Books::~Books() {
    m_books.reset();
    m_local.reset();
    installDmLocal(nullptr);
}

// Cells are joined without escaping, so a text that contains "|" would shift the cells after it.
// stockFaults() relies on this form and cuts the rows up again by position.
QStringList Books::all(const QString& statement) {
    TZyQuery query = companyQuery();
    QStringList rows;
    for (query.ExecSQL(statement); !query.atEnd(); query.next()) {
        QStringList cells;
        for (int i = 0; i < query.fieldCount(); ++i) cells << query.text(i);
        rows << cells.join(u'|');
    }
    return rows;
}

// Gives an empty text when the statement finds no row.
QString Books::ask(const QString& statement) {
    return all(statement).value(0);
}

void Books::setOption(const QString& name, const QString& value) {
    DmLocal().OptionList.SetByName(name, value);
}

QStringList Books::faults() {
    QStringList faults;
    // Each statement selects what breaks a rule, so no rows means that it holds. The texts pass
    // through UTF-8 explicitly.
    const auto check = [&](const char* what, const char* statement) {
        for (const QString& row : all(QString::fromUtf8(statement))) faults << QString::fromUtf8(what) + row;
    };
    check("voucher not balanced: ",
          "Select SanadYear,SanadNum,Sum(Bedehkar),Sum(Bestankar) From Documents Group By SanadYear,SanadNum "
          "Having Sum(Bedehkar)<>Sum(Bestankar)");
    // Orders 1, 2, 2, 4 agree in count and maximum, both 4, but add up to 9 where 4*5/2 asks for
    // 10.
    check("line order with gaps: ",
          "Select SanadYear,SanadNum,Count(*),Max(SanadOrder) From Documents Group By SanadYear,SanadNum "
          "Having Count(*)<>Max(SanadOrder) Or Sum(SanadOrder)<>Count(*)*(Count(*)+1)/2 Or Min(SanadOrder)<>1");
    check("voucher number twice: ",
          "Select SanadYear,SanadNum,Count(*) From Sanads Group By SanadYear,SanadNum Having Count(*)>1");
    check("lines without a header: ",
          "Select Distinct SanadNum From Documents Where SanadNum Not In (Select SanadNum From Sanads)");
    check("date unlike the voucher's: ",
          "Select d.DocCode From Documents d Inner Join Sanads s On s.SanadYear=d.SanadYear And s.SanadNum=d.SanadNum "
          "Where s.SanadDate<>d.SanadDate");
    check("voucher still locked: ", "Select SanadNum,UserLock From Sanads Where UserLock<>0");
    check("ticket left behind: ", "Select Id From Saf");
    return faults + stockFaults();
}

// The stock of an item is what arrived last, less the discounts: its value by hand, against the one that lists show.
QStringList Books::stockFaults() {
    QStringList faults;
    for (const QString& item : all("Select Distinct MaterialCode From FactorRow Where IsNull(MaterialCode,'')<>''")) {
        // The price is lowered by the document's share of discount: T0 of 10 on a SumFactor of 100
        // turns 12.5 into 11.25. NullIf prevents a division by zero, and IsNull leaves the full
        // price when the sum is zero or the document is missing.
        const QStringList newestFirst = all(sql(
            "Select r.AType,r.FCount,r.Fi*(1-IsNull(f.T0/NullIf(f.SumFactor,0),0)) From FactorRow r Left Join Factor f "
            "On f.FactorId=r.FactorId Where r.MaterialCode=%s And r.SType<>37 Order By r.FactorDate Desc,"
            "r.AType,r.FactorNum Desc,r.FacCode Desc",
            item));
        double count = 0, value = 0;
        for (const QString& row : newestFirst)
            count += row.section(u'|', 1, 1).toDouble() * (row.startsWith(u"9|") || row.startsWith(u"12|") ? -1 : 1);
        // What remains to be valued, taken from the newest arrivals back. With 6 in stock, a last
        // arrival of 4 at 10 and an earlier one of 5 at 8 give 4*10 + 2*8 = 56.
        double open = count;
        for (const QString& row : newestFirst) {
            if (!row.startsWith(u"11|") && !row.startsWith(u"14|")) continue;
            const double taken = std::min(open, row.section(u'|', 1, 1).toDouble());
            value += taken * row.section(u'|', 2, 2).toDouble();
            open -= taken;
        }
        const StockValue stock = GetStockFifoValue(item, "1405/12/29", 0, {});
        // Counts must agree exactly; the values may differ by 0.02, since this side is calculated
        // in double.
        if (stock.count != Amount(count) || std::abs(stock.value.toDouble() - value) > 0.02)
            faults << QStringLiteral("stock of %1: %2;%3, by hand %4;%5")
                          .arg(item, stock.count.text(), stock.value.text(), numberText(count), numberText(value));
    }
    return faults;
}

// form.Grid points at this object's own rows, so a Document has to stay where it was made. The
// nameless first column moves the fields to index 1 onward, as addRow() expects, and the single
// row left at the end is the heading.
Document::Document(int objectId, int sType, int aType, const QStringList& headerFields, const QStringList& rowFields) {
    const auto fill = [](GridTable& table, const QStringList& fields) {
        for (const QString& field : fields) {
            TZyColumn& column = table.addColumn();
            column.FieldName = column.DisplayName = field;
            if (field == u"Price" || field == u"FCount") column.ColumnType = EtCurency;
        }
        table.columnsChanged();
    };
    form.ObjectId = objectId;
    form.ModelVar = 1;
    form.TypeVar = objectId == saleInvoice ? 11 : 0;
    form.SType = sType;
    form.AType = aType;
    form.Caption = QStringLiteral("Document");
    form.Grid = &rows;
    fill(form.MasterColumn, headerFields);
    rows.addColumn().FieldName = QString();  // the row-state column
    fill(rows, rowFields);
    rows.setRowCount(1);
}

void Document::set(const QString& field, const QString& value) {
    form.MasterColumn.ColumnByField(field)->setValue(value);
}

// Values follow the order of rowFields; when fewer are given, the last fields aren't set.
void Document::addRow(const QStringList& values) {
    rows.setRowCount(rows.rowCount() + 1);
    for (int i = 0; i < values.size(); ++i) rows.setCell(i + 1, rows.rowCount() - 1, values[i]);
}

QString Document::post(PostingRequest request, const QString& date) {
    if (!date.isEmpty()) request.PostingDate = date;
    return SaveToSanad(form, request).answer;
}

// An amount of 1000 gives SumArzesh 100 and C1 1100, with a single row of one piece at 1000.
SaleDocument::SaleDocument(int number, const QString& date, double amount)
    : Document(saleInvoice, 1, 9,
               {"FactorNum", "FactorDate", "SubjectCode", "SubjectName", "FactorNote", "C1", "C2", "C3", "T0",
                "SumFactor", "SumArzesh", "RasidNum", "SanadNum", "ObjectNum", "F41", "F42", "F43", "F44", "F45"},
               {"MaterialCode", "FCount", "Price"}) {
    addRow({QStringLiteral("200001"), QStringLiteral("1"), numberText(amount)});
    set("FactorNum", QString::number(number));
    set("FactorDate", date);
    set("SubjectCode", "103002");
    set("SumFactor", numberText(amount));
    for (const char* field : {"T0", "C2", "C3"}) set(field, "0");
    set("SumArzesh", numberText(amount / 10));
    set("C1", numberText(amount + amount / 10));
    set("RasidNum", "0");
    // Options are read while the document is made, so a setOption() meant for it has to come
    // earlier.
    for (const auto& [field, option] :
         {std::pair("F41", "FroushCode"), std::pair("F42", "TFroushCode"), std::pair("F43", "VatSale"),
          std::pair("F44", "Sandogh"), std::pair("F45", "KartKhan")})
        set(field, DmLocal().GetOption(option));  // as saving fills them
}

QString SaleDocument::save() {
    return post({{}, {}, get("FactorNum") + QStringLiteral("-MadrakNo")}, get("FactorDate"));
}
