// Orders of a frame shop. An order is typed as one row: the picture's size in centimetres, the number of frames, up to
// four profiles, and further items by name. Its components have rows of their own, most with codes that begin with 10
// (sheets, priced by area), 11 (profiles, by length) or 12 (charges). For the command SaveGhab, a charge ends the
// order.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "forms/document/commands/LookUps.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Columns of an order.
namespace frameOrder {
// FC14 is read in two ways. In a row without width and height its whole text is one item's name,
// while in an order of frames it may hold several sheet names, which SaveGhab joins with "/".
constexpr QStringView width = u"FC2", height = u"FC3", frames = u"FC9", items = u"FC14", charge = u"FC18",
                      discount = u"FC15", net = u"FC16";
constexpr QStringView profiles[] = {u"FC11", u"FC12", u"FC13", u"FC19"};  // the innermost first
}  // namespace frameOrder
constexpr QStringView profileWidth = u"FC20";  // of a component
// Sheets are looked for in this order, so their component rows also stand in it, whatever the
// order in the typed text.
constexpr const char *sheetCodes[] = {"100001", "100003", "100002", "100004"}, *chargeCode = "120001",
                     *discountCode = "120002";

// A light view of one grid row: it holds a reference, so the grid must outlive it, and loops move
// it by changing the number. Number 0 means no row and reads as empty text and zero amounts. The
// setters have no such guard and need a real row.
struct Row {
    GridTable& grid;
    int number;

    QString text(QStringView name) const { return number > 0 ? Column::byName(grid, name).text(number) : QString(); }
    Amount amount(QStringView name) const { return amountOrZero(text(name)); }
    void set(QStringView name, const QString& text) const { Column::byName(grid, name).set(number, text); }
    void set(QStringView name, Amount amount) const { set(name, amount.text()); }

    bool isSheet() const { return text(u"MaterialCode").startsWith(u"10"); }
    bool isProfile() const { return text(u"MaterialCode").startsWith(u"11"); }
    bool isCharge() const { return text(u"MaterialCode").startsWith(u"12"); }
    bool hasCode() const { return !amount(u"MaterialCode").isZero(); }
};

// Centimetres in, square metres out: two sheets of 50 x 70 give 50 * 70 * 2 / 10000 = 0.7.
Amount area(Amount length, Amount width, Amount count) {
    return length * width * count / Amount(10000);
}

// Centimetres in, metres out: two frames of 50 x 70 give (50 + 70) * 2 * 2 / 100 = 4.8.
Amount perimeter(Amount length, Amount width, Amount count) {
    return (length + width) * Amount(2) * count / Amount(100);
}

struct Item {
    QString code = {}, name = {};
    Amount price = {}, width = {};
};

// Callers take an empty code or name as the sign that no goods match. The field goes into the
// statement as a column name, so it comes from constants here, and only the value is typed text.
Item itemBy(const char* field, const QString& value) {
    TZyQuery item =
        companyRecords(sql("Select MaterialCode,MaterialName,M3,M20 From Material Where %c=%u", field, value));
    return {item.text(u"MaterialCode").trimmed(), item.text(u"MaterialName").trimmed(), amountOrZero(item.text(u"M3")),
            amountOrZero(item.text(u"M20"))};
}

// Writes the component rows of orders and adds their prices up.
class Components {
public:
    explicit Components(GridTable& grid) : m_grid(grid) {}

    // The price stays in m_sum until the next addOrder writes it, so these items have to be added
    // before the orders of frames.
    void addByName(const Row& order) {
        const Item item = itemBy("MaterialName", order.text(frameOrder::items));
        item.code.isEmpty() ? addUnknown(order.text(frameOrder::items))
                            : void(add(item, order.amount(frameOrder::frames)));
    }

    // Sheets and the charge depend on the innermost profile: if it is missing or unknown, they get
    // no rows, though the outer profiles are still added. The discount is taken from profile
    // prices alone, with a row of its own behind each profile.
    void addOrder(const Row& order) {
        m_allowance = {};
        if (const std::optional<Amount> price = addProfile(order, frameOrder::profiles[0])) {
            addSheets(order);
            if (!order.text(frameOrder::charge).isEmpty()) addCharge(chargeCode, order.amount(frameOrder::charge));
            addDiscount(order, *price);
        }
        for (const QStringView column : std::span(frameOrder::profiles).subspan(1))
            if (const std::optional<Amount> price = addProfile(order, column)) addDiscount(order, *price);
        // Emptying the sum here keeps one order's prices out of the next one's PriceNet.
        order.set(u"PriceNet", std::exchange(m_sum, {}));
    }

private:
    Amount add(const Item& item, Amount count) {
        const Row row{m_grid, takeRowAtEnd(m_grid)};
        row.set(u"MaterialCode", item.code);
        row.set(u"MaterialName", item.name);
        row.set(u"Fi", item.price);
        row.set(u"FCount", count);
        row.set(u"Price", item.price * count);
        m_sum += item.price * count;
        return item.price * count;
    }

    void addUnknown(const QString& name) { Row{m_grid, takeRowAtEnd(m_grid)}.set(u"MaterialName", name); }

    // Only the name comes from the table of goods; the price is the caller's. It goes through
    // add() with a count of 1, so it counts in the order's sum too.
    void addCharge(const char* code, Amount price) { add({code, itemBy("MaterialCode", code).name, price}, Amount(1)); }

    // The discount is a percentage and becomes a negative charge: 10 on a profile of 200 gives 10
    // * 200 / -100 = -20, which lowers the sum to 180.
    void addDiscount(const Row& order, Amount price) {
        const Amount discount = order.amount(u"TakhfifKK") * price / Amount(-100);
        if (!discount.isZero()) addCharge(discountCode, discount);
    }

    // Adds a profile and returns its price. No price: the order names no profile, or one that isn't in the table of
    // goods and gets a row with only its name. Each profile goes round the ones before it, so it is longer.
    std::optional<Amount> addProfile(const Row& order, QStringView column) {
        if (order.text(column).isEmpty()) return {};
        const Item profile = itemBy("MaterialName", order.text(column));
        if (profile.code.isEmpty()) {
            addUnknown(order.text(column));
            return {};
        }
        // The allowance grows by each known profile's width, its own included. A width adds to
        // both ends of both sides, hence 4 times before perimeter() doubles. For one picture of 50
        // x 70, a profile 3 wide needs (50 + 12 + 70) * 2 / 100 = 2.64 metres, and one 2 wide
        // around it (50 + 20 + 70) * 2 / 100 = 2.8.
        m_allowance += profile.width;
        return add(profile, perimeter(order.amount(frameOrder::width) + Amount(4) * m_allowance,
                                      order.amount(frameOrder::height), order.amount(frameOrder::frames)));
    }

    void addSheets(const Row& order) {
        // The test for an empty name matters: every text contains the empty string, so a code
        // without goods would otherwise match each order.
        for (const char* code : sheetCodes)
            if (const Item sheet = itemBy("MaterialCode", code);
                !sheet.name.isEmpty() && order.text(frameOrder::items).contains(sheet.name))
                add(sheet, area(order.amount(frameOrder::width), order.amount(frameOrder::height),
                                order.amount(frameOrder::frames)));
    }

    GridTable& m_grid;
    Amount m_sum, m_allowance;
};

// Orders are counted, and the grid is then cut to that count, so they must stand at the top
// without gaps. Component rows fill neither of the two columns and don't count. Without orders one
// row stays.
void keepOrders(Call& call) {
    GridTable& grid = call.grid();
    int orders = 0;
    for (Row row{grid, 1}; row.number < grid.rowCount(); ++row.number)
        if (!row.text(frameOrder::profiles[0]).isEmpty() || !row.text(frameOrder::items).isEmpty()) ++orders;
    grid.setRowCount(std::max(orders, 1) + 1);
    grid.AppendRow();
    grid.Modify = true;
}

// Writes the components of the ordered picture frames into rows at the grid's end, below all orders. The prices of
// items without a size are added to the first order of frames.
void expandOrders(Call& call) {
    GridTable& grid = call.grid();
    const bool hasFrames = std::ranges::none_of(
        std::array<QStringView, 4>{frameOrder::profiles[0], frameOrder::frames, frameOrder::width, frameOrder::height},
        [&](QStringView name) { return Row{grid, 1}.text(name).isEmpty(); });
    // This drops the components of an earlier run, so running the command again doesn't double
    // them. It has to come before the row count is read below.
    if (hasFrames) keepOrders(call);
    Components components(grid);
    // Taken before components are added, so that the loop doesn't run into the new rows.
    const int end = grid.rowCount();
    for (Row row{grid, 1}; row.number < end; ++row.number)
        if (row.text(frameOrder::width).isEmpty() && row.text(frameOrder::height).isEmpty() &&
            !row.text(frameOrder::items).isEmpty())
            components.addByName(row);
    // Stops at the first row without an innermost profile; component rows have none, so it can't
    // go on into them.
    for (Row row{grid, 1}; hasFrames && !row.text(frameOrder::profiles[0]).isEmpty(); ++row.number)
        components.addOrder(row);
    grid.Modify = true;
    grid.CalCulateFooter();
}

// Collects one order from its components. Names go into the order's row at once, while amounts
// wait for close().
struct FoldedOrder {
    size_t profiles = 0;
    Amount net, discount, fc8, fc7, frames;
    QString fc10, charge;

    void take(const Row& row, const Row& order) {
        if (!row.hasCode()) return;
        if (!row.amount(u"TakhfifKK").isZero()) discount = row.amount(u"TakhfifKK");
        net += row.amount(u"PriceNet");
        // These five values come together from the first component with an FC8; later ones don't
        // change them.
        if (fc8.isZero() && !row.amount(u"FC8").isZero()) {
            fc8 = row.amount(u"FC8");
            fc7 = row.amount(u"FC7");
            frames = row.amount(frameOrder::frames);
            fc10 = row.text(u"FC10");
            charge = row.text(u"FC21");
        }
        const QString name = row.text(u"MaterialName"), sheets = order.text(frameOrder::items);
        if (row.isSheet()) order.set(frameOrder::items, sheets.isEmpty() ? name : QString(sheets + u'/' + name));
        if (row.isProfile() && profiles < std::size(frameOrder::profiles))
            order.grid.SetByField(frameOrder::profiles[profiles++], order.number, name);
    }

    // Besides writing the amounts, this moves the order on to a new row and clears itself for the
    // next one. The row count is read before AppendRow because rows count from 0, so it is the new
    // row's number.
    void close(Row& order) {
        order.set(frameOrder::net, net);
        order.set(frameOrder::discount, discount);
        order.set(u"FC8", fc8);
        order.set(u"FC7", fc7);
        order.set(frameOrder::frames, frames);
        order.set(u"FC17", fc10);
        order.set(frameOrder::charge, charge);
        order.number = order.grid.rowCount();
        order.grid.AppendRow();
        *this = {};
    }
};

void foldOrders(Call& call) {
    GridTable& grid = call.grid();
    const int end = grid.rowCount();
    // The first order goes into the first row without a code, or into a new row if all have one.
    // The component rows stay.
    Row order{grid, 1};
    while (order.number < end && order.hasCode()) ++order.number;
    if (order.number == end) grid.AppendRow();
    FoldedOrder folded;
    for (Row row{grid, 1}; row.number < end; ++row.number) {
        folded.take(row, order);
        if (row.isCharge()) folded.close(order);
    }
    // Writes what was collected behind the last charge, or everything if there is no charge.
    folded.close(order);
    grid.Modify = true;
}

void measureComponent(Call& call) {
    GridTable& grid = call.grid();
    const Row own{grid, grid.currentRow()};
    const QString &length = call.p1, &width = call.p2, &count = call.p3;
    // Reads the three columns back from the row, so size and count must be set before it is
    // called.
    const auto quantity = [&](auto formula) {
        own.set(u"FCount", formula(own.amount(length), own.amount(width), own.amount(count)));
    };
    // The first sheet of a group takes the picture's size from its own row. In row 1 the row above
    // is number 0, which reads as no sheet.
    if (own.isSheet() && !Row{grid, own.number - 1}.isSheet()) {
        own.set(length, own.amount(frameOrder::height));
        own.set(width, own.amount(frameOrder::width));
        quantity(area);
        call.result = own.text(frameOrder::frames);
        return;
    }
    // Rows of this order that can give the component its size. `measured`: the last one with a width. `picture`: the
    // last one with the picture's size, for use while no row has a width. 0: no row.
    int measured = 0, picture = 0;
    for (Row row{grid, 1}; row.number <= own.number; ++row.number) {
        if (!row.amount(width).isZero()) measured = row.number;
        if (measured == 0 && !row.amount(frameOrder::width).isZero()) picture = row.number;
        // A charge ends an order, so sizes above it belong to another one.
        if (row.isCharge()) measured = picture = 0;
    }
    if (measured != own.number || picture != 0) {
        const Row inner{grid, measured != 0 ? measured : picture};
        // The component reaches beyond the inner one by its width on both sides: around 50 x 70, a
        // width of 3 gives 56 x 76. The next component starts from that result, so widths add up
        // outwards.
        const Amount margin = Amount(2) * own.amount(profileWidth);
        own.set(length, margin + inner.amount(measured != 0 ? QStringView(length) : frameOrder::height));
        own.set(width, margin + inner.amount(measured != 0 ? QStringView(width) : frameOrder::width));
        own.set(count, inner.text(count));
        own.set(u"TakhfifKK", inner.text(u"TakhfifKK"));
    }
    quantity(own.isSheet() && measured != own.number ? area : perimeter);
    call.result = own.text(frameOrder::frames);
}

}  // namespace

extern const Commands documentFrameCommands = {
    {"SaveGhab1", In::Document, "", "Writes the priced components of the frame orders below them", expandOrders},
    {"SaveGhab", In::Document, "", "Folds component rows into one row for each frame order", foldOrders},
    {"ToolArzGhab", In::Document, "length column; width column; count column",
     "Size and quantity of the current component follow from the rows above it; the result is its FC9",
     measureComponent},
    {"DelGhab", In::Document, "", "Keeps only the frame orders at the top", keepOrders},
};
