// Commands that append the lines of an order. The quantity starts at 0: the script's next steps or the user fill in
// what is delivered now. Fc14 is what was ordered, Fc15 delivered, Fc16 the rest. By the order's number in Fc17, the
// saved rows count as delivered.
#include "actions/Command.h"
#include "actions/engines/loading/AppendRecords.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/Percentages.h"
#include "forms/document/commands/appending/Source.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

enum class OrderNumber { Asked, InScriptOrAsked, InVariable };

struct OrderRule {
    OrderNumber number = OrderNumber::Asked;
    bool anyYear = false;
    bool lessReturns = false;    // goods that came back (ItemBack) don't count as delivered
    bool notesCustomer = false;  // rows name the order's account, and a document without an account takes the order's
    bool secondUnit = false;
    // A document to which the order is appended takes the order's sales representative (VizitorCode) and account.
    bool takesVisitor = false;
    bool onlyOpenLines = false;
};

struct Order {
    QString deliveryKind, number, condition;
};

QString withoutPrice(const TZyColumn& column, const QString& field) {
    return column.FieldName.trimmed() == u"Price" ? QString() : field;
}

// Number of the order, from the script or the user; "": none.
QString orderNumber(const Call& call, OrderNumber from) {
    if (from == OrderNumber::InVariable) return call.value("Variable.FactorNum").trimmed();
    const Items parts = itemsOf(call.p1, u"^");
    if (from == OrderNumber::Asked || parts.size() < 2) {
        warnOfOldTotals();
    } else if (parts[1].contains(u'[')) {
        const QString given = StripSeparators(call.form.ExpandPlainText(parts[1])).trimmed();
        if (!given.isEmpty()) return given;
    }
    return askSourceNumber();
}

Order findOrder(const Call& call, const QString& condition, const QString& number, const OrderRule& rule) {
    const QString found = narrowed(call, call.p2, condition);
    // The number is compared as a text, so "1,005" and "01005" must be written alike.
    return {itemsOf(itemsOf(call.p1, u"^")[0], u"-")[0], amountOrZero(number).text(),
            ofOneDocument(call, "FactorRow", rule.anyYear ? found : inActiveYear(found))};
}

void takeParty(const Call& call, const QString& table, const Order& order) {
    if (headerMode(itemsOf(call.p1, u"^")[0]) != u"Header") return;
    if (const TZyQuery header = recordsOf(table, order.condition); !header.atEnd()) copyParty(call, header);
}

struct Delivered {
    Amount first, second;  // delivered part of a line's quantity, and of its quantity in the second unit
};
// Quantities delivered of an order or returned of an invoice, by the line's FacCode. No entry: none of the line's item.
using DeliveredLines = QHash<QString, Delivered>;

// What was delivered of each line. If the rule says so, goods that came back (ItemBack) are open again, beginning with
// the last line.
DeliveredLines deliveredLines(TZyQuery& lines, const Order& order, const OrderRule& rule) {
    QSet<QString> orders;
    for (; !lines.atEnd(); lines.next()) orders << lines.text(u"FactorId");
    lines.first();

    DeliveredLines delivered;
    for (const QString& id : orders) {
        TZyQuery taken = companyRecords(
            sql("Select FacCode,MaterialCode,Taken,ItemSent,ItemSentK,ItemBack From LinesTaken Where FactorId=%n And "
                "TakenBy=%n And TakenIn=%n Order By FacCode Desc",
                id, order.deliveryKind, session().ActiveYear));
        QHash<QString, Amount> openAgain;
        for (; !taken.atEnd(); taken.next()) {
            const auto amount = [&](const char* column) { return amountOrZero(taken.text(QString(column))); };
            Delivered& line = delivered[taken.text(u"FacCode")];
            line.first = amount("Taken");
            if (const Amount all = amount("ItemSent"); !all.isZero())
                line.second = amount("ItemSentK") * line.first / all;
            if (!rule.lessReturns) continue;
            const QString item = taken.text(u"MaterialCode").trimmed();
            if (!openAgain.contains(item)) openAgain[item] = amount("ItemBack");
            const Amount back = std::min(openAgain[item], line.first);
            line.first -= back;
            openAgain[item] -= back;
        }
    }
    return delivered;
}

// For goods that a customer returns: whether a piece with a serial number came back already, whichever document brought
// it. No value: the line has no such piece, or no customer returns it here.
std::optional<bool> isPieceBack(const TZyQuery& line, const Order& order) {
    const QString serial =
        order.deliveryKind == u"10" && line.hasField(u"FC9") ? line.text(u"FC9").trimmed() : QString();
    TZyQuery piece = companyQuery();
    if (serial.isEmpty() ||
        piece.ExecSQL(sql("Select FlagSale,FlagSaleBF As Back,FactorNumF From Serial Where SerialNo=%u", serial)) == 0)
        return {};
    return !piece.boolean(u"FlagSale") || piece.boolean(u"Back") || piece.text(u"FactorNumF") != order.number;
}

void openLine(GridTable& grid, int row, const TZyQuery& line, const Order& order, const OrderRule& rule,
              const DeliveredLines& sent) {
    const auto amount = [&](QStringView field) { return amountOrZero(grid.GetByField(field, row)); };
    const auto setAside = [&](QStringView quantity, QStringView ordered) {
        grid.SetByField(ordered, row, grid.GetByField(quantity, row));
        grid.SetByField(quantity, row, "0");
    };
    setAside(u"FCount", orderLine::ordered);
    // Marks the item as known, so that the order's price holds, even a 0.
    grid.SetByField(u"MaterialCodeTmp", row, grid.GetByField(u"MaterialCode", row));
    if (rule.secondUnit) setAside(u"FCountK", u"FC1");
    grid.SetByField(goodsFrom::order, row, order.number);
    if (!amount(orderLine::delivered).isZero()) return;  // the order itself says what was delivered

    const QString key = line.text(u"FacCode");
    const std::optional<bool> isBack = isPieceBack(line, order);
    const Amount delivered = isBack ? (*isBack ? amount(orderLine::ordered) : Amount()) : sent.value(key).first;
    const bool none = (isBack ? delivered.isZero() : !sent.contains(key)) && !rule.lessReturns;
    grid.SetByField(orderLine::delivered, row, none ? QString() : delivered.text());
    grid.SetByField(orderLine::left, row, (amount(orderLine::ordered) - delivered).text());
    if (!rule.secondUnit) return;
    const Amount second = sent.value(key).second;
    grid.SetByField(u"FC6", row, none ? QString() : second.text());
    grid.SetByField(u"FC7", row, (amount(u"FC1") - second).text());
}

// Notes in the row which line of which order it takes from, since several lines may have the same item, and several
// orders the same number.
void nameLine(const Call& call, int row, const TZyQuery& line) {
    if (!sameName(call.form.TableName, u"FactorRow")) return;
    StoredRows::keep(call.grid(), row, "LineTaken", line.text(u"LineId"));
    StoredRows::keep(call.grid(), row, "LineId", {});
    StoredRows::keep(call.grid(), row, "TakenFrom", line.text(u"FactorId"));
}

void appendLines(const Call& call, TZyQuery& lines, const Order& order, const OrderRule& rule) {
    GridTable& grid = call.grid();
    const DeliveredLines delivered = deliveredLines(lines, order, rule);
    const RecordCopier copier(grid, lines, {.asLoaded = true, .fieldFor = withoutPrice});
    const Items ownColumns = itemsOf(itemsOf(call.p3, u"^").value(1), u"-");
    for (; !lines.atEnd(); lines.next()) {
        const int row = rowToFill(grid);
        const auto take = [&](QStringView column, QStringView field) {
            grid.SetByField(column, row, lines.text(field));
        };
        copier.copyTo(row);
        openLine(grid, row, lines, order, rule, delivered);
        nameLine(call, row, lines);
        if (rule.notesCustomer) {
            take(orderLine::party, u"SubjectCode");
            take(orderLine::partyName, u"SubjectName");
            take(u"FC1", u"FiEx");
        }
        for (const QString& column : ownColumns)
            if (!column.isEmpty()) take(column, column);
        if (!rule.onlyOpenLines) continue;
        take(orderLine::day, u"FactorDate");
        if (amountOrZero(grid.GetByField(orderLine::ordered, row)) ==
            amountOrZero(grid.GetByField(orderLine::delivered, row)))
            grid.Clear(row);
    }
    rowToFill(grid);
    grid.CalCulateFooter();
}

// Whether the script has the word "Open": the document begins with this order.
bool isOpened(const Call& call) {
    return headerMode(itemsOf(call.p1, u"^")[0]) == u"Open";
}

// If the document begins with the order: refuses an order that was delivered in full, or an invoice whose goods all
// came back. True: the user was told.
bool refusesDelivered(const Call& call, const Order& order) {
    static constexpr Phrase delivered{u"سفارش %1 کامل تحویل شده است", u"Order %1 has been delivered in full",
                                      u"تم تسليم الطلب %1 بالكامل"},
        returned{u"همه کالاهای فاکتور %1 برگشت شده است", u"All goods of invoice %1 were returned",
                 u"أعيدت كل أصناف الفاتورة %1"};
    if (!isOpened(call)) return false;
    GridTable& grid = call.grid();
    const Column source = Column::byField(grid, goodsFrom::order), ordered = Column::byField(grid, orderLine::ordered),
                 sent = Column::byField(grid, orderLine::delivered);
    for (const int row : grid.dataRows())
        if (source.text(row) == order.number && ordered.amount(row) > sent.amount(row)) return false;
    keepRows(grid, [&](int row) { return source.text(row) != order.number; });
    rowToFill(grid);
    const bool isReturn = order.deliveryKind == u"10" || order.deliveryKind == u"12";
    refuse(call, {(isReturn ? returned : delivered).text().arg(order.number)});
    return true;
}

void takeOrderHeader(const DocumentCall& call, const TZyQuery& line, const Order& order, const OrderRule& rule) {
    if (!rule.takesVisitor) {
        const TZyQuery header =
            recordsOf("Factor", rule.notesCustomer ? sql("FactorId=%n", line.text(u"FactorId")) : order.condition);
        const QStringList fields = itemsOf(itemsOf(call.p3, u"^")[0], u"-").all();
        copyToHeader(call, header, fields);
        if (!isReturn(call)) copyPercentages(call, header, fields);  // a return has its share of the invoice's amount
    } else {
        call.setHeader(u"VizitorCode", line.text(u"FC6"));
        call.setHeader(u"VizitorName", line.text(u"FC7"));
    }
    if (rule.takesVisitor || (rule.notesCustomer && call.header(u"SubjectCode").isEmpty()))
        copyToHeader(call, line, {"SubjectCode", "SubjectName"});
}

void appendOrder(DocumentCall& call, const OrderRule& rule) {
    const QString number = orderNumber(call, rule.number);
    if (number.isEmpty()) return;
    const Order order = findOrder(call, sql("FactorNum=%n", number), number, rule);
    takeParty(call, "Factor", order);
    TZyQuery lines = recordsOf("FactorRow", order.condition, "FacCode");
    if (lines.atEnd()) return sayNothingFound();
    GridTable& grid = call.grid();
    const bool wasModified = grid.Modify;
    if (isOpened(call))  // drops the empty row, in which a mistyped order number may have left a 0
        keepRows(grid, [item = Column::byField(grid, u"MaterialCode")](int row) { return !item.text(row).isEmpty(); });
    appendLines(call, lines, order, rule);
    if (refusesDelivered(call, order)) {
        grid.Modify = wasModified;
        return;
    }
    lines.first();
    takeOrderHeader(call, lines, order, rule);
    call.window.refreshEditors();
}

// Fills the current row from the order's line with the same item; if several lines have the item, from the last.
void fillFromOrder(DocumentCall& call, const OrderRule& rule) {
    const QString number = call.value("Variable.FacCode").trimmed();
    if (number.isEmpty() || !currentCell(call, goodsFrom::order).isEmpty()) return;
    const Order order =
        findOrder(call, sql("FactorNum=%n And MaterialCode=%s", number, call.value("Main.MaterialCode")), number, rule);
    takeParty(call, "FactorRow", order);
    TZyQuery lines = recordsOf("FactorRow", order.condition, "FacCode");
    if (lines.atEnd()) return sayNothingFound();
    if (!rule.takesVisitor) copyToHeader(call, lines, itemsOf(call.p3, u"-").all());

    GridTable& grid = call.grid();
    const int row = grid.currentRow();
    QList<std::pair<QString, QString>> own{{"FiEx", "0"},
                                           {"PriceEx", "0"},
                                           {"FC1", call.value("Variable.FiSe")},
                                           {orderLine::party, call.value("Variable.SubjectCodeSe")},
                                           {orderLine::partyName, call.value("Variable.SubjectNameSe")},
                                           {"Fc8", currentCell(call, u"Fc8")}};
    if (rule.takesVisitor) own.emplaceBack("Pursant", currentCell(call, u"Pursant"));
    const DeliveredLines delivered = deliveredLines(lines, order, rule);
    lines.last();
    RecordCopier(grid, lines, {.asLoaded = true, .fieldFor = withoutPrice}).copyTo(row);
    openLine(grid, row, lines, order, rule, delivered);
    nameLine(call, row, lines);
    for (const auto& [column, text] : own) grid.SetByField(column, row, text);
    call.window.refreshEditors();
}

constexpr auto
    fullForm = "kind of the deliveries[-Header or -Open][^order number]; [condition]; header column-…[^row column-…]",
    ordersForm = "kind of the deliveries[-Header]; [condition]; header column-…",
    shortForm = "kind of the deliveries[-Header]; [condition]";
constexpr OrderRule plainOrder{.number = OrderNumber::InScriptOrAsked, .notesCustomer = true},
    openLines{.number = OrderNumber::InVariable, .onlyOpenLines = true},
    visitorsOrder{.anyYear = true, .takesVisitor = true};

}  // namespace

extern const Commands documentOrderCommands = {
    {"ElhaghSefaresh", In::FullDocuments, fullForm,
     "Appends an order's lines with what was delivered and what is left; with \"Open\" it refuses one without a rest",
     with(appendOrder, plainOrder)},
    {"ElhaghSefareshAhan", In::Document, fullForm,
     "Appends an order's lines with what was delivered and what is left; with \"Open\" it refuses one without a "
     "rest",
     with(appendOrder, plainOrder)},
    {"ElhaghSefareshAhan2", In::Document, fullForm,
     "Appends an order's lines with what was delivered, less what came back (Mavad), and what is left; with "
     "\"Open\" it refuses one without a rest",
     with(appendOrder, {.number = OrderNumber::InScriptOrAsked, .lessReturns = true, .notesCustomer = true})},
    {"ElhaghSefaresh2V", In::FullDocuments, ordersForm,
     "Appends an order's lines in two units: the second in FC1, FC6 and FC7", with(appendOrder, {.secondUnit = true})},
    {"ElhaghSefareshTarvesh", In::FullDocuments, shortForm,
     "Appends the lines of an order of any year, with its account and visitor", with(appendOrder, visitorsOrder)},
    {"ElhaghSefareshRkn", In::Document, ordersForm, "Appends the open lines of the order in Variable.FactorNum",
     with(appendOrder, openLines)},
    {"ElhaghSefareshBzl", In::Document2, ordersForm, "Appends the open lines of the order in Variable.FactorNum",
     with(appendOrder, openLines)},
    {"ElhaghSefareshCode", In::FullDocuments, ordersForm,
     "Fills the current row from its item's line of the order in Variable.FacCode", with(fillFromOrder, {})},
    {"ElhaghSefareshCodeTarvesh", In::FullDocuments, shortForm,
     "Fills the current row from its item's line of the order of any year in Variable.FacCode; the row keeps its "
     "commission",
     with(fillFromOrder, visitorsOrder)},
};
