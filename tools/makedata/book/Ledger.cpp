/*
 * Turns finished documents into rows for five bulk-loaded tables: voucher lines, document headers,
 * document rows, vouchers and running ids. post gives a document its number and ids, makes room in
 * the current voucher through roomFor, then adds header, rows and lines; postByHand adds lines
 * alone. A voucher's own row is added when closeVoucher runs: on a new day, when the next lines
 * don't fit, or in finish. So openDay has to come before the first posting, and finish after the
 * last one.
 */
#include "Ledger.h"

#include "Words.h"

#include "catalog/DocumentKinds.h"
#include "toolkit/values/AmountWords.h"

namespace {

constexpr int linesOfVoucher = 200;  // option SanLines
constexpr int owner = 101;
constexpr int openingStockKind = 14;  // counts in the first book alone
constexpr Phrase ownerName{u"مدیر", u"Owner"};
const QString closingTime = QStringLiteral("20:00:00");
const QString store = QStringLiteral("101");
constexpr char16_t storeName[] = u"انبار فروشگاه";
constexpr DocumentKind byHand{0, 0, 0, u"", u"سند"};

// The add calls in writeLine supply the values in exactly this order; a column inserted or moved
// here needs the same change there. The header, row and voucher lists below are tied in the same
// way to post and closeVoucher.
const QString lineColumns = QStringLiteral(
    "DocCode, SanadYear, SanadNum, SanadOrder, SanadDate, SanadYearC, SanadNumC, SubjectCode, SubjectName, DocNote, "
    "Bedehkar, Bestankar, Mablagh, MablaghG, BedFlag, AType, SType, ATypeText, STypeText, RasidNum, MadrakNo, "
    "ObjectNum, "
    "AvalDoreh, Lock, iddos, UserId, UserName, SaveDate, SaveTime, F4, F7, F8, F9, F10");
const QString headerColumns = QStringLiteral(
    "FactorId, SanadYear, FactorNum, FactorDate, AType, SType, ATypeText, STypeText, AvalDoreh, SubjectCode, "
    "SubjectName, "
    "SumFactor, T0, ArzeshAfzoode, SumArzesh, C1, C2, C3, C5, SanadNum, RasidNum, FactorState, UserId, UserName, "
    "UserDate, "
    "UserTime, F36, F41, F42, F43, F44, F45, F32");
const QString rowColumns = QStringLiteral(
    "FacCode, FactorId, SanadYear, FactorNum, FactorDate, AType, SType, ATypeText, STypeText, AvalDoreh, SubjectCode, "
    "SubjectName, AnbarColCode, AnbarColName, MaterialCode, MaterialName, FullName, MaterialUnit, FCount, Fi, Price, "
    "FCountSign, FC7, FC8, FC10, FC11, FC12, FC13, FC14, FC16, UserId, UserName, LineId");
const QString voucherColumns = QStringLiteral(
    "SanadId, SanadYear, SanadNum, SanadDate, SanadYearC, SanadNumC, SanadNumNew, SanadState, UserId, UserName, "
    "UserDate, "
    "UserTime");

QString text(const char16_t* characters) {
    return QString::fromUtf16(characters);
}

}  // namespace

Ledger::Ledger(sqlserver::Connection& connection, int year)
    : m_year(year),
      m_documents(connection, QStringLiteral("Documents"), lineColumns),
      m_headers(connection, QStringLiteral("Factor"), headerColumns),
      m_rows(connection, QStringLiteral("FactorRow"), rowColumns),
      m_vouchers(connection, QStringLiteral("Sanads"), voucherColumns),
      m_ids(connection, QStringLiteral("RasIdNum"), QStringLiteral("RasIdNum, [User]")) {}

// The old voucher is closed before the date changes, because its row takes m_date; the other way
// round it would bear the new day's date.
void Ledger::openDay(const QString& date) {
    closeVoucher();
    m_date = date;
}

// Looks up the number without taking it, so a caller can put it into line texts before post. The
// two agree as long as no other document of the same form is posted in between.
int Ledger::nextNumber(const DocumentKind& kind) const {
    const auto last = m_numbers.find(kind.form);
    return last == m_numbers.end() ? 1 : last->second + 1;
}

void Ledger::closeVoucher() {
    // m_order is 0 while no voucher is open, so a second close or a day without postings adds no
    // empty voucher.
    if (m_order == 0) return;
    const QString year = QString::number(m_year), number = QString::number(m_voucher);
    m_vouchers.add(m_voucher).add(m_year).add(m_voucher).add(m_date).add(year).add(number).add(m_voucher);
    m_vouchers.add(QStringLiteral("SAVE")).add(owner).add(ownerName).add(m_date).add(closingTime).endRow();
    m_order = 0;
}

void Ledger::roomFor(int lines) {
    // The lines of one posting stay together: with 195 lines in the voucher, eight more would make
    // 203, so a new voucher begins, while 192 and eight fill it exactly. More than 200 lines at
    // once still go into one voucher.
    if (m_order + lines > linesOfVoucher) closeVoucher();
    if (m_order == 0) ++m_voucher;
}

void Ledger::post(const Document& document) {
    const DocumentKind& kind = *document.kind;
    const int number = m_numbers[kind.form] = nextNumber(kind);
    const int id = ++m_idCount, header = ++m_headerCount;
    const QString aTypeText = text(kind.aTypeText), sTypeText = text(kind.sTypeText);
    // This id goes into RasidNum of the header and of the document's lines and so links the two.
    m_ids.add(id).add(QString()).endRow();
    // Has to come before the header, which stores m_voucher; otherwise a document that starts a
    // voucher would name the one before.
    roomFor(int(document.lines.size()));

    m_headers.add(header)
        .add(m_year)
        .add(number)
        .add(m_date)
        .add(kind.aType)
        .add(kind.sType)
        .add(aTypeText)
        .add(sTypeText);
    m_headers.add(document.opening)
        .add(document.party)
        .add(document.partyName)
        .add(document.total)
        .add(document.discount);
    m_headers.add(document.vatPercent).add(document.vat).add(document.due).add(document.cash).add(document.card);
    const bool isInvoice = kind.sType == goodsGroup;  // a receipt or payment leaves nothing open
    // What is still owed: an invoice of 1,100,000 with 550,000 by card leaves 550,000.
    m_headers.add(isInvoice ? document.due - document.cash - document.card : 0)
        .add(m_voucher)
        .add(id)
        .add(QStringLiteral("SAVE"));
    m_headers.add(owner).add(ownerName).add(m_date).add(closingTime);
    m_headers.add(kind.aType == openingStockKind
                      ? QString()
                      : amountInWords(QString::number(document.due), session().CurrentLanguageId));
    for (const QString& account : document.accounts) m_headers.add(account);
    m_headers.add(document.walkIn).endRow();

    int lineId = 0;  // numbers only rows whose item stands in another row, too, as each save does
    for (const DocumentRow& row : document.rows) {
        const bool goods = !row.code.isEmpty();
        m_rows.add(++m_rowCount).add(header).add(m_year).add(number).add(m_date).add(kind.aType).add(kind.sType);
        m_rows.add(aTypeText).add(sTypeText).add(QString()).add(document.party).add(document.partyName);
        m_rows.add(goods ? store : QString())
            .add(goods ? named(storeName) : QString())
            .add(row.code)
            .add(row.name)
            .add(row.name);
        m_rows.add(row.unit).add(row.count).add(row.unitPrice).add(row.amount).add(row.sign * row.count);
        m_rows.add(row.cashCode)
            .add(row.cashName)
            .add(row.cheque.drawer)
            .add(row.cheque.drawerName)
            .add(row.cheque.bank);
        m_rows.add(row.cheque.account).add(row.cheque.due).add(row.cheque.number).add(owner).add(ownerName);
        // Rows with items A, B, A get 1, null and 2: the count runs over all repeated rows of the
        // document, not per item.
        const bool isRepeated = goods && std::ranges::count(document.rows, row.code, &DocumentRow::code) > 1;
        (isRepeated ? m_rows.add(++lineId) : m_rows.addNull()).endRow();
    }
    for (const LedgerLine& line : document.lines) writeLine(line, kind, number, id, document.opening);
}

void Ledger::postByHand(const QString& note, const std::vector<LedgerLine>& lines, const QString& opening) {
    roomFor(int(lines.size()));
    for (LedgerLine line : lines) {
        if (line.note.isEmpty()) line.note = note;
        writeLine(line, byHand, 0, 0, opening);
    }
}

void Ledger::writeLine(const LedgerLine& line, const DocumentKind& kind, int number, int id, const QString& opening) {
    const qint64 amount = line.credit - line.debit;
    const qint64 inSecondBook = kind.aType == openingStockKind ? 0 : amount;
    // ++m_order gives the position in the voucher and is also what roomFor and closeVoucher go by.
    m_documents.add(++m_lineCount).add(m_year).add(m_voucher).add(++m_order).add(m_date).add(QString::number(m_year));
    m_documents.add(QString::number(m_voucher)).add(line.account).add(line.name).add(line.note).add(line.debit);
    m_documents.add(line.credit)
        .add(amount)
        .add(inSecondBook)
        .add(line.credit > 0 ? 1 : 0)
        .add(kind.aType)
        .add(kind.sType);
    m_documents.add(text(kind.aTypeText)).add(text(kind.sTypeText)).add(id).add(number).add(kind.form).add(opening);
    m_documents.add(kind.form > 0 ? 1 : 0)
        .add(QStringLiteral("*"))
        .add(owner)
        .add(ownerName)
        .add(m_date)
        .add(closingTime);
    m_documents.add(line.cheque.drawer).add(line.cheque.bank).add(line.cheque.number).add(line.cheque.account);
    m_documents.add(line.cheque.due).endRow();
}

void Ledger::finish() {
    // Adds the last voucher's row, which would otherwise miss the flush.
    closeVoucher();
    for (BulkInsert* table : {&m_documents, &m_headers, &m_rows, &m_vouchers, &m_ids}) table->flush();
}
