/*
 * Fills a document's row and header from the record of the chosen item, led by a map of
 * "target=source" pairs. fillItemFields splits the map, records in the script state whether the
 * row gets another item, reads the record and passes the pairs in their order to an ItemFiller.
 * That flag has to be set before the filler is built, because its constructor reads it, together
 * with the current row and the document's currency. The order of the pairs matters, since a later
 * pair sees what an earlier one has written.
 */
#include "formbuilder/lookup/ItemFields.h"

#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/ConversionError.h"
#include "toolkit/values/Texts.h"

namespace {

// EmptyCell never overwrites a value. The other two also overwrite when the item has changed, and
// ZeroCellOrOtherItem treats "0" like an empty cell.
enum class Fill { EmptyCell, EmptyCellOrOtherItem, ZeroCellOrOtherItem };
enum class Currency { Any, Home, OfItem };

struct Sign {
    QChar sign;
    Fill fill;
    Currency currency;  // of the document, by its header field ExchangeName
};
constexpr Sign signs[] = {
    // Signs in the order in which they count.
    {u'@', Fill::EmptyCellOrOtherItem, Currency::Any},    {u'%', Fill::EmptyCellOrOtherItem, Currency::Home},
    {u'!', Fill::EmptyCellOrOtherItem, Currency::Any},    {u'$', Fill::EmptyCell, Currency::Any},
    {u'^', Fill::EmptyCellOrOtherItem, Currency::OfItem}, {u'~', Fill::ZeroCellOrOtherItem, Currency::Any},
};

struct FieldMapItem {
    QString target, source;
};

QList<FieldMapItem> readMap(const QString& text) {
    QList<FieldMapItem> items;
    for (const QString& item : text.split(u',', Qt::SkipEmptyParts)) {
        // A pair without "=" gets an empty source, and fillItemFields then passes it on only if
        // its target ends with "@".
        items += {item.section(u'=', 0, 0).trimmed(), item.section(u'=', 1, 1).trimmed()};
    }
    return items;
}

class ItemFiller {
public:
    ItemFiller(const TZyQuery& item, GridTable& grid, TFormInfo& form)
        : m_item(item),
          m_grid(grid),
          m_form(form),
          m_row(grid.currentRow()),
          m_otherItem(scriptState().ItemChangedFlag == 1),
          m_currency(form.MasterColumn.ItemByField(u"ExchangeName").trimmed()) {}

    void take(const FieldMapItem& item) {
        // Comes before the signs, because the source of "Control" has a grammar of its own and
        // isn't a field name.
        if (item.target == u"Control") return takePriceOfKind(item.source);
        for (const Sign& sign : signs) {
            // The first sign of the table found in the target decides alone, and only that sign is
            // cut from the name. A target should therefore carry one sign.
            if (item.target.contains(sign.sign)) return takeSigned(item, sign);
        }
        const QString value = m_item.text(item.source);
        if (item.target.contains(u"Master")) {
            // Cuts off the seven characters of "Master.", so "Master.Tel" sets the header field
            // "Tel". "Top." below has four.
            m_form.MasterColumn.setItemByField(item.target.mid(7), value);
        } else if (item.target.contains(u"Top")) {
            for (const int row : m_grid.dataRows()) m_grid.SetByField(item.target.mid(4), row, value);
            showCellOnPanel(m_grid, item.target.mid(4));
        } else {
            setCell(item.target, value);
        }
    }

private:
    QString cell(const QString& field) const { return m_grid.GetByField(field, m_row); }
    void setCell(const QString& field, const QString& value) { m_grid.SetByField(field, m_row, value); }

    void takeSigned(const FieldMapItem& item, const Sign& sign) {
        const QString target = QString(item.target).remove(sign.sign);
        if (sign.currency == Currency::Home && m_currency != optionText(u"FRial")) return;
        // A record without the field m20 has no currency to compare, so the cell stays as it is.
        if (sign.currency == Currency::OfItem &&
            (!m_item.hasField(u"m20") || m_currency != m_item.text(u"m20").trimmed())) {
            return;
        }
        // With "0" in the cell and the same item, "Fi~=Price1" takes the price, while "Fi@=Price1"
        // keeps the 0.
        const bool isFree = cell(target).isEmpty() || (sign.fill == Fill::ZeroCellOrOtherItem && cell(target) == u"0");
        if (isFree || (m_otherItem && sign.fill != Fill::EmptyCell))
            setCell(target, item.source.isEmpty() ? QString() : m_item.text(item.source));
    }

    // "M;Fi:Price;G": the header field M chooses one of the prices Price1, Price2 … for the cell Fi, and the cell G
    // remembers which, so that a typed price stays until M or the item changes.
    void takePriceOfKind(const QString& source) {
        const QString header = source.section(u';', 0, 0), remembered = source.section(u';', 2, 2);
        const QString target = source.section(u';', 1, 1).section(u':', 0, 0);
        const QString prices = source.section(u';', 1, 1).section(u':', 1, 1);
        const QString kind = m_form.MasterColumn.ItemByField(header);
        // Zero marks the price as open for the steps below. Say G holds "1" and M is now "2": Fi
        // becomes "0", then takes Price2, and G becomes "2". On the next run with the same item G
        // equals M, so a price typed into Fi stays.
        if (m_otherItem || cell(remembered) != kind) setCell(target, QStringLiteral("0"));
        const QString price = cell(target);
        // A price still here belongs to the kind already remembered, so there is nothing to write.
        if (!price.isEmpty() && price != u"0") return;
        if (kind.isEmpty()) {
            setCell(target, {});
        } else {
            bool isNumber = false;
            const int number = kind.trimmed().toInt(&isNumber);
            // Thrown before the kind is remembered, so the next run tries again.
            if (!isNumber) throw ConversionError(QStringLiteral("%1: «%2»").arg(header, kind));
            // Kind 0 or a negative one has no price field; the cell keeps its zero.
            if (number > 0) setCell(target, m_item.text(prices + kind.trimmed()));
        }
        setCell(remembered, kind);
    }

    // References only: the query, grid and form must outlive the filler, and the query must stay
    // on the item's record.
    const TZyQuery& m_item;
    GridTable& m_grid;
    TFormInfo& m_form;
    int m_row;
    bool m_otherItem;
    QString m_currency;
};

// Whoever walks through a row again, or saves it, keeps the prices typed there. From an empty cell a picker opens,
// which brings another item without a letter typed.
bool isOtherItem(const QString& code) {
    // With a left cell, its earlier code is compared if it was edited: "15" typed over "15" is no
    // other item. Unedited, only a cell that was empty counts. Without a left cell, the code of
    // the last call is the measure.
    const std::optional<LeftCell>& left = leftCell();
    if (!left) return scriptState().LastMaterialCode != code;
    const QString before = left->before.trimmed();
    return left->changed ? before != code : before.isEmpty();
}

}  // namespace

void fillItemFields(const QString& fieldMap, const QString& table, const QString& code, GridTable& grid,
                    TFormInfo& form) {
    const QList<FieldMapItem> items = readMap(fieldMap);
    if (code.isEmpty()) {
        for (const FieldMapItem& item : items)
            if (item.target.startsWith(u"Master."))
                form.MasterColumn.setItemByField(item.target.mid(7), {});
            else
                grid.SetByField(item.target, grid.currentRow(), {});
        // Leaves before the script state is touched, so the flag and the last code keep their
        // values when a code is cleared.
        return;
    }
    ScriptState& state = scriptState();
    // Must precede the next line, which overwrites the last code that isOtherItem may compare
    // with.
    state.ItemChangedFlag = isOtherItem(code.trimmed());
    state.LastMaterialCode = code.trimmed();
    TZyQuery query = companyQuery();
    // An unknown code leaves the row as it is, though the flag and the last code are already set.
    if (query.ExecSQL(sql("Select * from %c where %cCode=%s", table, table, code)) == 0) return;
    if (const QString id = table + "Id"; query.hasField(id))
        form.chosenCodes[{table, code.trimmed()}] = query.integer(id);
    ItemFiller filler(query, grid, form);
    for (const FieldMapItem& item : items) {
        // An empty source gets through only for a target ending with "@", which takeSigned then
        // empties.
        if (!item.source.isEmpty() || item.target.endsWith(u'@')) filler.take(item);
    }
}
