// The goods of ticked invoices go into the open document, a delivery note as a rule. An item that it has already grows;
// goodsFrom::papers lists the invoices that a row came from, and "NoteParts" what it takes of each. The variables
// FFPrice and FFCount add up over several runs.
#include "actions/Command.h"
#include "actions/engines/handover/SharedGrid.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "forms/list/commands/handover/HandOver.h"
#include "forms/list/engines/Packs.h"
#include "forms/list/engines/RowWalk.h"
#include "toolkit/values/AmountRules.h"

#include <functional>

namespace {

enum class Merge { Never, ByItem, ByItemAndPrice };

struct InvoiceRule {
    const char* fields = "FullName";  // besides item, units and quantities; "target:source" where they differ
    Merge merge = Merge::ByItem;
    bool wholeSums = true;
    bool staysApart = false;  // rows that differ in the second parameter's fields; no invoice is taken twice
    bool threeUnits = false;  // also keeps the invoices' numbers in the variable Sharh
};

// Amount that a line of an invoice has for the document: its price, unless only a part of that goes there.
const QString amountOfLine = QStringLiteral("C5");
constexpr int longestList = 255;  // letters that the column goodsFrom::papers holds

// A row's quantity (FCount) may come from several invoices or notes. Each part has the id of its source, and the
// quantity up to which it reaches, in a fixed width by which the views read them.
QString partOf(const QString& invoice, Amount upTo) {
    return invoice.rightJustified(10, u'0') + upTo.text().rightJustified(16, u'0');
}

// Adds a part to a row's sources. Parts beyond a quantity that was lowered since end there. Neighbouring lines of the
// same source become a single part.
QString withPart(const QString& parts, Amount before, const QString& invoice, Amount upTo) {
    QString all;
    for (qsizetype at = 0; at + 26 <= parts.size(); at += 26)
        all += partOf(parts.mid(at, 10), std::min(before, amountOrZero(parts.mid(at + 10, 16))));
    const QString added = partOf(invoice, upTo);
    if (all.right(26).startsWith(added.left(10))) all.chop(26);
    return all + added;
}

// What invoices have billed of the lines of notes, by their keys.
QHash<QString, Amount> billedOfNotes(const QStringList& ids) {
    QHash<QString, Amount> billed;
    TZyQuery lines = companyRecords(sql(
        "Select FacCode,Sum(Taken) As Taken From LinesTaken Where AType In (%n,%n) And FactorId In (%c) Group By FacCode",
        deliveryNoteKind, goodsReceivedKind, ids.join(u',')));
    for (; !lines.atEnd(); lines.next()) billed.insert(lines.text(0), amountOrZero(lines.text(1)));
    return billed;
}

class DocumentRows {
public:
    // Rows of one item that differ in the fields `apart` stay apart. What the document has no column for doesn't count.
    DocumentRows(GridTable& grid, const InvoiceRule& rule, const QString& apart = {}) : m_grid(grid), m_rule(rule) {
        for (const QString& field : apart.split(u',', Qt::SkipEmptyParts))
            if (column(field).exists()) m_fields.emplace_back(column(field), field), m_apart << field;
        const QString fields = "MaterialCode,MaterialName,MaterialUnit,MaterialUnit2,FCount,FCountK,FCountJ,Nesbat,";
        for (const QString& field : (fields + rule.fields).split(u','))
            m_fields.emplace_back(column(field.section(u':', 0, 0)), field.section(u':', -1));
        // Of rows with the same key, the first counts.
        for (int row = grid.rowCount() - 1; row >= 1; --row) m_rows.insert(keyOfRow(row), row);
    }

    TZyQuery read(const QString& table, const QString& condition) const {
        QStringList names{"FactorNum", amountOfLine, "FacCode"};
        for (const auto& [column, source] : m_fields)
            if (!names.contains(source)) names << source;
        TZyQuery records =
            companyRecords(sql("Select %c From %c Where %c Order By FacCode", names.join(u','), table, condition));
        return records;
    }

    void leaveOutBilled(const QStringList& ids) {
        if (!ids.isEmpty()) m_billed = billedOfNotes(ids);
    }

    bool has(const QString& invoice) const {
        for (const int row : m_grid.dataRows())
            if (column(goodsFrom::papers).text(row).split(u'-').contains(invoice)) return true;
        return false;
    }

    void take(TZyQuery& records, const QString& invoice) {
        for (; !records.atEnd(); records.next()) {
            const bool byPrice = m_rule.merge == Merge::ByItemAndPrice;
            const QString item = records.text(u"MaterialCode").trimmed();
            const Amount billed = m_billed.value(records.text(u"FacCode"));
            m_quantity = amountOrZero(records.text(u"FCount")) - billed;
            if (!billed.isZero() && m_quantity <= Amount()) continue;
            const int row = m_rows.value(key(item, byPrice ? amountOrZero(records.text(u"Fi")) : Amount(),
                                             [&](const QString& field) { return records.text(field).trimmed(); }));
            if (row == 0 || item.isEmpty() || m_rule.merge == Merge::Never ||
                column(goodsFrom::papers).text(row).size() + invoice.size() >= longestList)
                append(records, invoice);
            else
                merge(records, invoice, row);
            if (const QString number = records.text(u"FactorNum"); !m_numbers.contains(number)) m_numbers << number;
        }
    }

    QString invoiceNumbers() const { return m_numbers.join(u" - "); }

private:
    Column column(QStringView field) const { return Column::byField(m_grid, field); }
    QString key(const QString& item, Amount price, const std::function<QString(const QString&)>& textOf) const {
        QStringList parts{item, price.text()};
        for (const QString& field : m_apart) parts << textOf(field);
        return parts.join(u'\n');
    }
    QString keyOfRow(int row) const {
        return key(column(u"MaterialCode").text(row),
                   m_rule.merge == Merge::ByItemAndPrice ? column(u"Fi").amount(row) : Amount(),
                   [&](const QString& field) { return column(field).text(row); });
    }

    void append(const TZyQuery& record, const QString& invoice) {
        if (!column(u"MaterialCode").text(m_grid.rowCount() - 1).isEmpty()) m_grid.AppendRow();
        const int row = m_grid.rowCount() - 1;
        for (const auto& [target, source] : m_fields) target.set(row, record.text(source));
        column(u"FCount").set(row, m_quantity.text());
        column(goodsFrom::papers).set(row, invoice);
        column(u"NoteParts").set(row, partOf(invoice, m_quantity));
        m_rows.insert(keyOfRow(row), row);
        m_grid.AppendRow();
    }

    void merge(const TZyQuery& record, const QString& invoice, int row) const {
        const auto add = [&](QStringView field, Amount more) {
            const Amount sum = column(field).amount(row) + more;
            column(field).set(row, m_rule.wholeSums ? FormatRoundNumber(WholeNumber, sum.toDouble()) : sum.text());
        };
        column(goodsFrom::papers).set(row, column(goodsFrom::papers).text(row) + u'-' + invoice);
        const Amount before = column(u"FCount").amount(row);
        column(u"NoteParts").set(row, withPart(column(u"NoteParts").text(row), before, invoice, before + m_quantity));
        add(u"FCount", m_quantity);
        add(u"Price", amountOrZero(record.text(amountOfLine)));
        const Amount perPack = amountOrZero(record.text(u"Nesbat"));
        const Packs split = packsOf(column(u"FCount").amount(row), perPack);
        const qint64 perCarton = m_rule.threeUnits ? CleanTextToInt64(record.text(u"NesbatB")) : 1;
        column(u"FCountJ").set(row, roundedText(split.rest));
        if (perCarton != 0 || perPack.isZero())
            column(u"FCountK").set(row, QString::number(perCarton == 0 ? 0 : split.whole / perCarton));
        if (m_rule.threeUnits)
            column(u"FCountB").set(row, QString::number(perCarton == 0 ? split.whole : split.whole % perCarton));
    }

    GridTable& m_grid;
    const InvoiceRule m_rule;
    std::vector<std::pair<Column, QString>> m_fields;  // target columns, each with its source field
    QHash<QString, int> m_rows;
    QHash<QString, Amount> m_billed;
    Amount m_quantity;  // unbilled quantity of the record that is being copied
    QStringList m_numbers, m_apart;
};

const QString markedRows = QStringLiteral("Selected7=1");

void addToTotals(const Call& call, const std::vector<int>& rows) {
    Amount price = amountOrZero(GlobalVariables().ByName(u"FFPrice"));
    for (const int row : rows) price += Column::byField(call.grid(), invoiceMoney::onAccount).amount(row);
    const qint64 count = CleanTextToInt64(GlobalVariables().ByName(u"FFCount")) + std::ssize(rows);
    if (!price.isZero()) call.setValue("Variable.FFPrice", roundedText(price));
    if (count != 0) call.setValue("Variable.FFCount", QString::number(count));
}

void moveInvoices(Call& call, const InvoiceRule& rule) {
    GridTable* target = receiver(call, SavedSgMain().get());
    if (!target) return;
    const Column id = Column::byField(call.grid(), call.p1);
    std::vector<int> ticked = tickedRows(call.grid());
    DocumentRows document(*target, rule, rule.staysApart ? call.p2 : QString());
    if (rule.staysApart) std::erase_if(ticked, [&](int row) { return document.has(id.text(row)); });
    if (rule.staysApart) {
        QStringList ids;
        for (const int row : ticked) ids << sql("%n", id.text(row));
        document.leaveOutBilled(ids);
    }
    std::vector<TZyQuery> invoices;  // all are read before the first is moved: a failure moves none
    for (const int row : ticked) invoices.push_back(document.read("FactorFull", sql("FactorId=%n", id.text(row))));
    for (size_t index = 0; index < ticked.size(); ++index) document.take(invoices[index], id.text(ticked[index]));
    if (!ticked.empty()) noteChange(*target);
    addToTotals(call, ticked);
    const QString numbers = document.invoiceNumbers();
    if (rule.threeUnits && !numbers.isEmpty()) call.setValue("Variable.Sharh", numbers);
}

void moveWithPrices(Call& call) {
    const Items items = itemsOf(call.p1, u",");
    const Merge merge = items[2] == u"Gheimat" ? Merge::ByItemAndPrice : Merge::ByItem;
    call.p1 = items[0];
    moveInvoices(call, {.fields = "Fi,Price", .merge = merge});
}

bool takeMarkedRows(const Call& call, const InvoiceRule& rule) {
    GridTable* target = receiver(call, SavedSgMain().get());
    if (!target) return false;
    DocumentRows document(*target, rule);
    TZyQuery records = document.read("FactorRow", markedRows);
    document.take(records, Column::byField(call.grid(), call.p1).text(1));
    if (records.recordCount() > 0) noteChange(*target);
    return true;
}

void moveMarkedRows(Call& call) {
    if (takeMarkedRows(call, {.fields = "FullName,FacFro:FactorNum", .merge = Merge::Never}))
        DmHesab().connection().run(sql("Update FactorRow Set Selected7=0 Where %c", markedRows));
}

void mergeMarkedRows(Call& call) {
    if (!Column::byName(call.grid(), u"Selected").text(1).isEmpty() && takeMarkedRows(call, {})) addToTotals(call, {1});
}

constexpr auto idField = "field of the invoice's id";

}  // namespace

// clang-format off
extern const Commands listInvoiceMoveCommands = {
    {"Move2Havaleh", In::List, "field of the invoice's id; [field,field that is taken, too]",
     "The goods of the ticked invoices that it hasn't yet go into the document, one row an item, or for each difference in "
     "those fields",
     with(moveInvoices, {.wholeSums = false, .staysApart = true})},
    {"Move2Havaleh", In::List2, idField,
     "The goods of the ticked invoices go into the document, one row an item; sums are whole numbers",
     with(moveInvoices, {})},
    {"Move2HavalehRkn", In::List, idField,
     "The goods of the ticked invoices go into the document with their FC2, one row an item; sums are whole "
     "numbers", with(moveInvoices, {.fields = "FullName,FC2"})},
    {"Move2HavalehJome", In::List, idField, "Every line gets a row of its own, with its invoice, customer and store",
     with(moveInvoices, {.fields = "FullName,FC19:FactorNum,FC18:SubjectCode,FC17:SubjectName,AnbarColCode,AnbarColName,FC15:M7",
                         .merge = Merge::Never})},
    {"Move2Havaleh3V", In::PlainLists, idField,
     "The goods of the ticked invoices go into the document in three units, one row an item; the invoices' "
     "numbers go into Variable.Sharh", with(moveInvoices, {.fields = "FCountB,NesbatB", .threeUnits = true})},
    {"Move2Factor", In::List, "field of the invoice's id,,Gheimat for a row a price",
     "The goods of the ticked invoices go into the document with their prices, one row an item, or an item and "
     "price", moveWithPrices},
    {"Move2HavalehSel7", In::List, idField, "The marked invoice lines become rows of the document and lose their mark",
     moveMarkedRows},
    {"Move2HavalehSel7", In::List2, idField, "While the first row is ticked, the marked invoice lines are merged into the document",
     mergeMarkedRows},
};
// clang-format on
