// Bills of materials. The tables "Analyze…", whose names end in the production period if there is one, list for each
// product its materials (KindHazineh 0) and overheads. In the grid, their columns have an M in front: MFCount for
// FCount.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/stock/CalcFifoCost.h"
#include "actions/engines/stock/StockWalk.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "forms/document/commands/LookUps.h"
#include "posting/costing/StockValue.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase analysing{u"محاسبه آنالیز محصولات", u"Working out the products' materials", u"حساب مكونات المنتجات"},
    noPeriod{u"جهت انجام محاسبات لطفاً دوره را مشخص نمائید", u"Choose the production period first",
             u"يرجى تحديد فترة الإنتاج أولا"},
    notPerUnit{u"سربار و تعداد باید عدد باشند و تعداد صفر نباشد",
               u"Overheads and quantity must be numbers, and the quantity not 0",
               u"يجب أن تكون التكاليف والكمية أعدادا، وألا تكون الكمية صفرا"};

// The amount passes through a double, so digits beyond about the fifteenth are lost.
QString rounded(Amount amount) {
    return FormatRoundNumber(WithDecimals, amount.toDouble());
}

// Production period of the active year that meets the condition. Callers put it behind "Analyze"
// to get the table's name, so an empty one leads to the table without a period.
QString periodWhere(const QString& condition) {
    return companyQuery()
        .ExecSQLScaler(sql("Select TolidDoreh From Doreh Where %c", inActiveYear(condition)), "TolidDoreh")
        .trimmed();
}

// Reads the bill's lines for the active year in the order of the table's first column. Period "3"
// reads the table Analyze3.
TZyQuery billOf(const QString& period, const QString& condition) {
    TZyQuery bill = companyRecords(
        sql("Select * From %i Where %c Order By 1", QString("Analyze" + period), inActiveYear(condition)));
    return bill;
}

struct ExpandRule {
    // Components without a batch size (TolidAmount) get 0 in the column MFiHazineh. False: materials with a batch size
    // get that 0 instead.
    bool zeroesWithoutBatch = false;
};

// Writes the components of products into rows. A component that several products need gets one row with the sum. If the
// component is an overhead, that row moves to the end.
class ComponentRows {
public:
    // Rows that are in the grid already are noted first, so a component that stands there grows
    // instead of getting a second row. The first parameter holds the product field and then the
    // kinds in and out, the third the fields to fill.
    ComponentRows(const Call& call, const ExpandRule& rule, const QString& date)
        : m_grid(call.grid()),
          m_rule(rule),
          m_kinds(itemsOf(call.p1, u",")),
          m_fields(itemsOf(call.p3, u"-")),
          m_date(date) {
        for (const int row : m_grid.dataRows()) noteRow(row);
    }

    // A material is looked up by its own code, and a line without one by its overhead code. An
    // empty code is never noted, so it finds no row and the line is appended.
    void add(const TZyQuery& component, Amount produced) {
        const QString material = component.text(u"MaterialCode").trimmed();
        const QString overhead = material.isEmpty() ? component.text(u"HazineCode").trimmed() : QString();
        // A missing key gives 0, which stands for no row. take() also removes the overhead's
        // entry, because its row is about to be deleted and noteRow() wouldn't replace an entry
        // that is still there.
        if (const int row = m_materials.value(material))
            addToMaterial(row, amountOrZero(component.text(u"FCount")) * produced);
        else if (const int earlier = m_overheads.take(overhead))
            moveOverhead(earlier, overheadOf(component, produced));
        else
            addRow(component, produced);
    }

private:
    Column column(QStringView field) const { return Column::byField(m_grid, field); }

    // Share of a batch's overhead: 600 for a batch of 100 gives 600 * 25 / 100 = 150 for 25
    // produced.
    static Amount overheadOf(const TZyQuery& component, Amount produced) {
        return amountOrZero(component.text(u"FiHazineh")) * produced /
               amountOrZero(component.text(u"TolidAmount"));  // overhead is 0 without a batch size: x / 0 gives 0
    }

    // If a code stands in several rows, the first one stays noted and later amounts go there.
    void noteRow(int row) {
        const QString material = column(u"MMaterialCode").text(row), overhead = column(u"MHazineCode").text(row);
        if (!material.isEmpty() && !m_materials.contains(material)) m_materials.insert(material, row);
        if (!overhead.isEmpty() && !m_overheads.contains(overhead)) m_overheads.insert(overhead, row);
    }

    // The unit cost stays the one that was found for the first quantity. The price is worked out
    // from the new count, which must be in its cell by then: 10 pieces at 50 and 4 more give 14
    // and 700.
    void addToMaterial(int row, Amount count) {
        column(u"MFCount").set(row, rounded(column(u"MFCount").amount(row) + count));
        column(u"MPrice").set(row, rounded(column(u"MFi").amount(row) * column(u"MFCount").amount(row)));
    }

    // Code, name and sum are read first, since deleting the row takes them away. The new row gets
    // the cells listed below and nothing else from the old one.
    void moveOverhead(int from, Amount more) {
        const QString code = column(u"MHazineCode").text(from), name = column(u"MHazineName").text(from);
        const QString sum = rounded(column(u"MFiHazineh").amount(from) + more);
        m_grid.DelRow(from);
        // Rows below the deleted one move up, and the noted numbers must follow: after row 4 is
        // deleted, 5 and 7 become 4 and 6, while 3 stays. Otherwise later amounts would be added
        // to the wrong component.
        for (QHash<QString, int>* rows : {&m_materials, &m_overheads})
            for (int& row : *rows) row -= row > from ? 1 : 0;
        const int row = takeRowAtEnd(m_grid);
        const std::pair<QStringView, QString> cells[] = {
            {u"MMavad", "1"},       {u"AnbarGroupCode", "1"}, {u"MFiHazineh", sum},  {u"MPrice", sum},
            {u"MHazineCode", code}, {u"MCodeHesab", code},    {u"MHazineName", name}};
        for (const auto& [field, text] : cells) column(field).set(row, text);
        // This enters the overhead again under its new row, after add() took out the old entry.
        noteRow(row);
    }

    void addRow(const TZyQuery& component, Amount produced) {
        const int row = takeRowAtEnd(m_grid);
        const bool isOverhead = component.integer(u"KindHazineh") != 0;
        // The script's fields are filled in their order. Without its leading M, each name is the
        // column of the bill: MMaterialCode takes MaterialCode. Marks, quantities and overheads
        // are the exceptions.
        for (const QString& field : m_fields) {
            const QString source = field.mid(1);
            if (sameName(source, u"Mavad"))
                for (const QString& mark : {field, QStringLiteral("AnbarGroupCode")}) column(mark).set(row, "1");
            else if (sameName(source, u"FCount"))
                writeCount(row, column(field), component, produced, isOverhead);
            else if (sameName(source, u"FiHazineh"))
                writeOverhead(row, column(field), component, produced, isOverhead);
            else
                column(field).set(row, component.text(source));
        }
        // Set after the loop, so that for overheads it prevails over a value that the script's own
        // fields put there.
        if (isOverhead) column(u"MCodeHesab").set(row, component.text(u"HazineCode"));
        // The codes are read back from the grid, so the row must be filled by now. If the script
        // doesn't list MMaterialCode or MHazineCode, that code isn't noted and its next component
        // gets a row of its own.
        noteRow(row);
    }

    // Writes a component's quantity and cost. If it is an overhead, its price may already be there from
    // writeOverhead(), and stays.
    void writeCount(int row, const Column& count, const TZyQuery& component, Amount produced, bool isOverhead) {
        // The rounded count is read back from its cell for the cost and the price, so that both
        // fit the quantity on show. The cost is asked for without the sign, but the price keeps
        // it.
        count.set(row, rounded(amountOrZero(component.text(u"FCount")) * produced));
        const Amount cost = itemCost({.rule = fifoCosting,
                                      .item = component.text(u"MaterialCode"),
                                      .date = m_date,
                                      .inputs = KindList(m_kinds[1]),
                                      .outputs = KindList(m_kinds[2]),
                                      .count = magnitude(count.amount(row))})
                                .amount();
        // The price below uses the unrounded cost, so it may differ a little from MFi times
        // MFCount.
        column(u"MFi").set(row, rounded(cost));
        if (!isOverhead || column(u"MPrice").amount(row).isZero())
            column(u"MPrice").set(row, rounded(cost * count.amount(row)));
    }

    // An overhead with a batch size gets its share as amount and as price. Of the other
    // components, the rule picks which get a 0: by default materials with a batch size, else all
    // that lack one. The rest keep their cell as it is.
    void writeOverhead(int row, const Column& cell, const TZyQuery& component, Amount produced, bool isOverhead) {
        const bool hasBatch = !amountOrZero(component.text(u"TolidAmount")).isZero();
        if (hasBatch && isOverhead) {
            cell.set(row, rounded(overheadOf(component, produced)));
            column(u"MPrice").set(row, rounded(overheadOf(component, produced)));
        } else if (hasBatch != m_rule.zeroesWithoutBatch) {
            cell.set(row, "0");
        }
    }

    GridTable& m_grid;
    const ExpandRule m_rule;
    const Items m_kinds, m_fields;
    const QString m_date;
    // The numbers hold as long as rows are deleted through moveOverhead() alone, which corrects
    // them.
    QHash<QString, int> m_materials, m_overheads;  // row of each material and overhead, by its code
};

// Replaces nothing: the products' rows stay, and their components are added to the same grid. The
// second parameter gives the quantity field and where the date comes from.
void expandProducts(Call& call, const ExpandRule& rule) {
    GridTable& grid = call.grid();
    const Items second = itemsOf(call.p2, u"-");
    const Column code = Column::byField(grid, itemsOf(call.p1, u",")[0]), count = Column::byField(grid, second[0]);
    // Both ends of a period belong to it. The date also decides the costs of the materials.
    const QString date = call.value(second[1]),
                  period = periodWhere(sql("TolidStart<=%s And TolidEnd>=%s", date, date));
    // The products are copied before anything is appended, since the loop below adds and deletes
    // rows in the grid that they come from.
    std::vector<std::pair<QString, Amount>> products;
    for (const int row : grid.dataRows())
        if (!code.text(row).isEmpty()) products.emplace_back(code.text(row), count.amount(row));

    const CostingScope costing;
    const WaitBoxGuard waiting(int(products.size()) + 1);
    ComponentRows rows(call, rule, date);
    int position = 0;
    for (const auto& [product, produced] : products) {
        SetWaitDProgressText(++position, analysing);
        // A product without a bill adds no rows and doesn't mark the grid as modified.
        for (TZyQuery bill = billOf(period, sql("MahsoulCode=%s", product)); !bill.atEnd(); bill.next()) {
            rows.add(bill, produced);
            grid.Modify = true;
        }
    }
    grid.CalCulateFooter();
}

// What a "*" in the third parameter prices materials by: the average of the first purchases, the
// same with shares of discount and charges, the last purchase, or the cost in the workshop's
// store.
enum class StarPrice { FirstPurchases, FirstPurchasesWithShares, LastPurchase, WorkshopStore };
// All writes each cost that the script names a field for. MaterialAndOther leaves out the
// overheads of kinds 1 and 2. PerUnitOnceCosted does so too while the material cost is 0, and
// afterwards divides those two overheads by the quantity instead.
enum class Outputs { All, MaterialAndOther, PerUnitOnceCosted };

// Defaults of the costing commands. A registered command overrides some of them, and the script's
// third parameter may then replace the costing, the store and the kinds in and out.
struct ProductRule {
    CostRule costing = fifoCosting;
    QString store = {};  // of the materials; empty: all stores
    QString inputs = QStringLiteral("22"), outputs = QStringLiteral("70");
    bool fixedCosting = false;  // the script can't choose another one
    bool billByNumber = false;
    bool needsPeriod = false;
    // Kind of document that takes the materials out of stock. It serves to find the document's own
    // row, which must not count against itself.
    int consumptionKind = 70;
    StarPrice starPrice = StarPrice::FirstPurchases;
    // Goes into an SQL list as it stands, so it needs commas, unlike inputs and outputs, which are
    // parted by "-".
    const char* purchaseKinds = "14,11,34";
    Outputs written = Outputs::All;
};

// Weighted by quantity, over the ten oldest purchases up to and including the date: 10 pieces for
// 1000 and 30 for 3600 give 4600 / 40 = 115. Without purchases the division by 0 gives 0.
Amount averageOfFirstPurchases(const ProductRule& rule, const QString& item, const QString& date) {
    const bool withShares = rule.starPrice == StarPrice::FirstPurchasesWithShares;
    TZyQuery rows = companyRecords(
        sql("Select Top 10 Price,FCount,SumFactor,Hazineh,Takhfif,AType From FactorFull Where MaterialCode=%s "
            "And FactorDate<=%s And AType In (%c) Order By FactorDate,FacCode",
            item, date, rule.purchaseKinds));
    Amount value, count;
    for (; !rows.atEnd(); rows.next()) {
        count += amountOrZero(rows.text(u"FCount"));
        // Net prices are taken for ordinary purchases; rows of the other kinds count with their
        // plain price.
        value +=
            withShares && rows.integer(u"AType") == purchaseKind ? netPriceOf(rows) : amountOrZero(rows.text(u"Price"));
    }
    return withShares ? amountOrZero(rounded(value / count)) : value / count;
}

// Price of the item's last purchase before the date; 0: none. A kind of document is a purchase if its number stands
// anywhere in the option LastFiii.
Amount lastPurchasePrice(const QString& item, const QString& date) {
    const QString kinds = optionText(u"LastFiii");
    // Purchases on the date itself don't count here, though they do in averageOfFirstPurchases().
    // Free goods are left out by Price<>0. The rows come newest first, so the loop stops at the
    // last purchase of a fitting kind.
    TZyQuery rows =
        companyRecords(sql("Select Fi,AType From FactorFull Where MaterialCode=%s And FactorDate<%s And Price<>0 "
                           "Order By FactorDate Desc,FacCode Desc",
                           item, date));
    while (!rows.atEnd() && !kinds.contains(rows.text(u"AType"))) rows.next();
    return rows.atEnd() ? Amount() : amountOrZero(rows.text(u"Fi"));
}

// Key of the row by which the stored document consumes the item. The item's cost is worked out without that row, as if
// the item were still there.
std::optional<int> ownRowOf(const DocumentCall& call, const ProductRule& rule, const QString& item) {
    const TZyQuery rows =
        companyRecords(sql("Select FacCode From FactorRow Where %c Order By FacCode",
                           inActiveYear(sql("SType=1 And AType=%n And FactorNum=%n And MaterialCode=%s",
                                            rule.consumptionKind, call.header(u"FactorNum"), item))));
    // A document that isn't stored yet has no such row, and then nothing is left out. If several
    // rows consume the item, the one with the lowest key is taken.
    return rows.atEnd() ? std::nullopt : std::optional(rows.integer(u"FacCode"));
}

const QString workshopStore = QStringLiteral("30");

// The two kinds of "*" that go by purchases answer at once, without looking at the stock or the
// quantity. With the workshop's store, that store prevails over one that the script chose.
Amount unitCost(const DocumentCall& call, const ProductRule& rule, const QString& item, Amount count) {
    const bool starred = call.p3.contains(u'*');
    const QString date = call.header(u"FactorDate");
    if (starred && rule.starPrice == StarPrice::LastPurchase) return lastPurchasePrice(item, date);
    if (starred && rule.starPrice != StarPrice::WorkshopStore) return averageOfFirstPurchases(rule, item, date);
    if (starred) call.form.filter.FilterStoreCode = workshopStore;  // it stays chosen for the commands that follow
    return itemCost({.rule = rule.costing,
                     .item = item,
                     .date = date,
                     .inputs = KindList(rule.inputs),
                     .outputs = KindList(rule.outputs),
                     .count = magnitude(count),
                     .store = starred ? workshopStore : rule.store,
                     .excludedRow = ownRowOf(call, rule, item)})
        .amount();
}

// Cost of a unit by the value that leaves the stock with it. The kinds and the costing mode that a script names don't
// matter here.
Amount valuedCost(const DocumentCall& call, const ProductRule& rule, const QString& item, Amount count) {
    // Unlike unitCost(), this passes the quantity on with its sign.
    return Amount(
        costOfIssue(item, call.header(u"FactorDate"), count, rule.consumptionKind, ownRowOf(call, rule, item)));
}

using Costs = std::array<Amount, 4>;  // costs of materials, and of overheads of kind 1, of kind 2 and of other kinds

// Turns totals into amounts per unit: an overhead of 900 for 30 pieces becomes 30. Both cells are
// checked before either is written, so an error leaves the row unchanged.
void divideOverheads(GridTable& grid, const Items& fields) {
    const int row = grid.currentRow();
    const Column first = Column::byField(grid, fields[1]), second = Column::byField(grid, fields[2]);
    const Amount count = Column::byField(grid, u"FCount").amount(row);
    if (count.isZero() || !Amount::parseGrouped(first.text(row)) || !Amount::parseGrouped(second.text(row)))
        throw ScriptError(notPerUnit);
    for (const Column& overhead : {first, second}) overhead.set(row, rounded(overhead.amount(row) / count));
}

// The fields stand in the same order as the costs: materials, overhead 1, overhead 2, others. One
// index therefore serves both.
void writeCosts(GridTable& grid, const Items& fields, const Costs& costs, Outputs written) {
    const int row = grid.currentRow();
    // A material cost in the first field shows that the row was costed before, so the freshly
    // computed costs aren't written this time.
    if (written == Outputs::PerUnitOnceCosted && !Column::byField(grid, fields[0]).amount(row).isZero())
        return divideOverheads(grid, fields);
    const auto write = [&](int index) { Column::byField(grid, fields[index]).set(row, rounded(costs[size_t(index)])); };
    if (written == Outputs::All && fields.size() > 1)
        // The third field comes first: if the script doesn't name it, this fails before anything is written.
        for (const int index : {2, 1}) write(index);
    write(0);
    // Overheads of other kinds are dropped if the script names no fourth field for them.
    if (fields.size() > 3) write(3);
}

// Costs the product in the current row by its bill. The third parameter is cut at "*" and then at
// "+": fields, costing mode, kinds in, kinds out. Parts that are left out keep the preset.
void costProduct(DocumentCall& call, const ProductRule& preset) {
    const Items columns = itemsOf(call.p1, u"-"), third = itemsOf(call.p3.section(u'*', 0, 0), u"+");
    // A copy, since what the script chooses holds for this call alone.
    ProductRule rule = preset;
    if (!rule.fixedCosting && third.size() > 1) {
        CostQuestion chosen;
        chooseCosting(chosen, third[1], call.form.filter);
        rule.costing = chosen.rule;
        rule.store = chosen.store;
    }
    // These apply even where fixedCosting bars another costing mode.
    rule.inputs = third.value(2, rule.inputs);
    rule.outputs = third.value(3, rule.outputs);
    // A "-" in the second parameter skips the period and reads the table without one. A command
    // that needs a period ignores the "-".
    const QString period = rule.needsPeriod || !call.p2.contains(u'-') ? periodWhere("ActiveDoreh<>''") : QString();
    if (rule.needsPeriod && period.isEmpty()) return ShowInfoBox(noPeriod);
    const QString code = currentCell(call, columns[0]).trimmed();
    if (code.isEmpty()) return call.stop();
    const Amount produced = amountOrZero(currentCell(call, columns[1]));

    // Column in which the bill keeps the cost of a unit of each material, as the stock is valued; "": none.
    const QString kept = rule.billByNumber ? third[0].section(u':', 1) : QString();
    // All start at 0, so a product without a bill gets costs of 0 written.
    Costs costs;
    TZyQuery bill =
        billOf(period, rule.billByNumber ? sql("FactorNum=%n", StripSeparators(code)) : sql("MahsoulCode=%s", code));
    for (; !bill.atEnd(); bill.next()) {
        const int kind = bill.integer(u"KindHazineh");
        // Quantity for the whole production: 0.5 a unit for 200 units is 100, which at a cost of
        // 30 adds 3000.
        const Amount count = amountOrZero(bill.text(u"FCount")) * produced;
        // Kind 0 is a material and is costed from stock or purchases. Overheads need no costing:
        // their HazineFi is an amount per produced unit, whereas expandProducts() divides
        // FiHazineh by a batch size. Kinds 1 and 2 have their own sums, and the others share the
        // last.
        if (kind == 0) {
            const QString material = bill.text(u"MaterialCode");
            const Amount cost =
                kept.isEmpty() ? unitCost(call, rule, material, count) : valuedCost(call, rule, material, count);
            costs[0] += count * cost;
            // The bill keeps the unrounded cost of one unit, not the amount for the production.
            // Its line is found by number and material within the active year.
            if (!kept.isEmpty())
                companyQuery().RunSQL(
                    sql("Update %i Set %i=%n Where %c", QString("Analyze" + period), kept, cost.text(),
                        inActiveYear(sql("FactorNum=%n And MaterialCode=%s", StripSeparators(code), material))));
        } else
            costs[kind == 1 || kind == 2 ? size_t(kind) : 3] += amountOrZero(bill.text(u"HazineFi")) * produced;
    }
    // What follows ":" names a column of the bill and not of the grid, so it is cut off first.
    writeCosts(call.grid(), itemsOf(third[0].section(u':', 0, 0), u"-"), costs, rule.written);
}

constexpr const char *expandForm = "product field,kinds in,kinds out; quantity field-value of the date; field-field…",
                     *costForm =
                         "product field-quantity field; \"-\" for no period; "
                         "materials[-overhead 1-overhead 2[-others]][+mode+kinds in+kinds out][*]";

}  // namespace

// A name may stand here several times, once for each kind of form, with presets that suit that
// form. Fields that an entry doesn't mention keep the defaults of ProductRule or ExpandRule, so
// changing a default changes those commands too.
extern const Commands documentBillCommands = {
    {"AnalyzeMavad", In::Document | In::QuickSale, expandForm,
     "Appends the materials, at their FIFO cost, and the overheads of all products", with(expandProducts, {})},
    {"AnalyzeMavad", In::Document2, expandForm,
     "Appends the materials, at their FIFO cost, and the overheads of all products; an overhead without a batch "
     "size is 0",
     with(expandProducts, {.zeroesWithoutBatch = true})},
    {"SearchAnalyze", In::Document, costForm,
     "The current product's material cost by FIFO, with \"*\" by its first ten purchases, and its overheads",
     with(costProduct, {.purchaseKinds = "14,11,111,34"})},
    {"SearchAnalyze", In::Document2, costForm,
     "The current product's material cost by FIFO, with \"*\" by its first ten purchases with their shares of "
     "discount and charges, and its overheads",
     with(costProduct, {.starPrice = StarPrice::FirstPurchasesWithShares, .purchaseKinds = "14,11"})},
    {"SearchAnalyze", In::QuickSale, costForm,
     "The current product's material cost by FIFO, with \"*\" by its first ten purchases, and its overheads, only "
     "while a production period is active",
     with(costProduct, {.needsPeriod = true, .purchaseKinds = "14,11,111,34"})},
    {"SearchAnalyzeAvg", In::Document, costForm,
     "The current product's material cost by the newest purchases that cover the stock, with \"*\" by its first "
     "ten purchases, and its overheads",
     with(costProduct, {.costing = newestCosting, .inputs = "11-14"})},
    {"SearchAnalyzeRadif", In::Document, costForm,
     "Material cost by FIFO, with \"*\" by the first ten purchases, and overheads of the bill whose number the "
     "first field holds; with a column of the bill behind \":\" at the stock's value, which that column keeps",
     with(costProduct, {.billByNumber = true})},
    {"SearchAnalyzeLastFi", In::Document, costForm,
     "The current product's material cost by the latest arrival, with \"*\" by the last purchase before the date, "
     "and its overheads of other kinds than 1 and 2",
     with(costProduct, {.costing = latestCosting,
                        .inputs = "11-14",
                        .fixedCosting = true,
                        .consumptionKind = 45,
                        .starPrice = StarPrice::LastPurchase,
                        .written = Outputs::MaterialAndOther})},
    {"SearchAnalyzeTShode", In::Document, costForm,
     "The current product's material cost, with \"*\" from store 30, and its overheads of other kinds than 1 and "
     "2; a costed row gets those of kinds 1 and 2 per unit",
     with(costProduct, {.starPrice = StarPrice::WorkshopStore, .written = Outputs::PerUnitOnceCosted})},
    {"SearchAnalyzeFifo", In::Document, costForm,
     "The current product's material cost by FIFO of purchases and sales, with \"*\" in store 30, and its "
     "overheads of other kinds than 1 and 2",
     with(costProduct, {.inputs = "11-14",
                        .outputs = "9-12",
                        .starPrice = StarPrice::WorkshopStore,
                        .written = Outputs::MaterialAndOther})},
};
