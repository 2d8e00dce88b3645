// Commands that make new goods of what was typed into a document: they propose codes and store the items. Only rows
// that aren't saved yet bring new goods, and all of these are stored or none.
#include "actions/Command.h"
#include "actions/engines/codes/CodedTable.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/LookUps.h"
#include "session/MessageNumbers.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Turns typed grid rows into goods records and fills in their codes. The table at the end binds
// command names to functions that read their settings from p1 to p3. The storing commands ask
// mayWrite first, collect their rows with unsavedRowsWith and pass each new item to insertItem
// inside one transaction. Codes count up through codeAfter, and freeCode skips those in use.
// createNamedGoods writes codes back to the grid only after the commit, while the two numbering
// commands change the grid alone.
constexpr Phrase goodsSaved{u"کالاها ذخیره گردید", u"The goods were saved", u"تم حفظ الأصناف"},
    createItem{u"آیا مایلید کالای فوق ایجاد گردد ؟", u"Create this item?", u"هل تريد إنشاء هذا الصنف؟"},
    existsAlready{u"کالای ثبت شده در ردیف %1 تکراری می باشد", u"The item in row %1 exists already",
                  u"الصنف في السطر %1 مكرر"},
    lastCodeTitle{u"بسیار حساس : شماره آخرین کد بعلاوه 1 را وارد نمایید", u"Take care: enter the last code plus 1",
                  u"تنبيه: أدخل آخر رمز زائد 1"},
    lastCodeLabel{u"آخرین کد", u"Last code", u"آخر رمز"};
// The group is the fallback when a command's first parameter names none after the dash.
const QString generalGroup = QStringLiteral("10"), salePriceColumn = QStringLiteral("FC11"),
              typedPriceColumn = QStringLiteral("FC10");

using Record = QList<std::pair<QString, QString>>;

// The condition 1=0 fetches no rows, only the table's fields, to which one record is appended. The
// group goes in first, so a value in fields for ParentCode or Level0 would replace it.
void insertItem(const QString& table, const QString& group, Record fields) {
    TZyQuery goods = companyRecords(sql("Select * From %c Where 1=0", table));
    goods.append();
    for (const auto& [field, value] : Record{{"ParentCode", group}, {"Level0", group}} + fields)
        goods.setField(field, value);
    goods.post();
}

bool isStored(const QString& table, const QString& column, const QString& value) {
    return companyQuery().ExecSQL(sql("Select Top 1 %c From %c Where %c=%u", column, table, column, value)) > 0;
}

// Number columns lose their thousands separators, so the text can be parsed or stored. The check
// for existence comes first because a missing column has no index to look up.
QString cell(const Call& call, QStringView name, int row) {
    const Column column = Column::byName(call.grid(), name);
    const bool isNumber = column.exists() && call.grid().column(column.index()).isNumber();
    return isNumber ? StripSeparators(column.text(row)) : column.text(row);
}

// A row counts as unsaved while its FacCode is empty or zero. The row numbers are gathered before
// the callers change anything.
std::vector<int> unsavedRowsWith(const Call& call, const QString& column) {
    std::vector<int> rows;
    for (const int row : call.grid().dataRows())
        if (!cell(call, column, row).isEmpty() && amountOrZero(cell(call, u"FacCode", row)).isZero())
            rows.push_back(row);
    return rows;
}

// Leading zeros survive because the result is padded to the old length: 0099 becomes 0100, while
// 99 becomes 100.
QString codeAfter(const QString& code, int steps = 1) {
    const QString next = (amountOrZero(code) + Amount(steps)).text();
    return code.startsWith(u'0') ? next.rightJustified(code.size(), u'0') : next;
}

// First code from this one on naming no goods.
QString freeCode(const QString& table, QString code) {
    while (!CodedTable(table, table).ownerOf(code).isEmpty()) code = codeAfter(code);
    // A code that is free already comes back unchanged, so callers that want a later one must step
    // on first.
    return code;
}

QString nextCodeInGroup(const QString& table, const QString& group) {
    return freeCode(table, codeAfter(lastGoodsCode(table, group)));
}

// Goods that exist get only their selling price replaced; the others are inserted whole.
void storeGoodsWithPrices(DocumentCall& call) {
    if (!mayWrite(call)) return;
    const QString column = itemsOf(call.p1, u"-")[0];
    sqlserver::Transaction transaction(DmHesab().connection());
    for (const int row : unsavedRowsWith(call, column)) {
        const QString code = cell(call, column, row), salePrice = amountOrZero(cell(call, salePriceColumn, row)).text();
        // The number of updated rows doubles as the test for existence: above zero the code is
        // known and nothing is inserted.
        if (companyQuery().RunSQL(sql("Update %c Set M3=%n Where %c=%s", call.p2, salePrice, column, code)) > 0)
            continue;
        // A code such as 100023 is split into group 10 and Level1 0023.
        insertItem(call.p2, code.left(2),
                   {{"Level1", code.right(4)},
                    {"MaterialCode", code},
                    {"MaterialName", cell(call, u"MaterialName", row)},
                    {"Mokhafaf", cell(call, itemAbbreviation, row)},
                    {"M1", cell(call, u"MaterialUnit", row)},
                    {"M2", amountOrZero(cell(call, u"Fi", row)).text()},
                    {"M3", salePrice},
                    {"M9", "0"},
                    {"M16", "0"},
                    {"M20", "0"}});
    }
    transaction.commit();
    ShowInfoBox(goodsSaved);
}

// With p1 "MaterialCode-20" and p3 "MaterialName,M1-MaterialName,MaterialUnit", the code goes into
// group 20 and M1 takes the cell of MaterialUnit. Fields and columns pair up by position, so each
// field needs a column at its place.
void storeGoodsByMap(DocumentCall& call) {
    if (!mayWrite(call)) return;
    const Items key = itemsOf(call.p1, u"-"), map = itemsOf(call.p3, u"-");
    const Items fields = map.size() > 1 ? itemsOf(map[0], u",") : Items(), columns = itemsOf(map.value(1), u",");
    std::vector<int> known;
    sqlserver::Transaction transaction(DmHesab().connection());
    for (const int row : unsavedRowsWith(call, key[0])) {
        const QString code = cell(call, key[0], row);
        if (isStored(call.p2, key[0], code)) {
            known.push_back(row);
            continue;
        }
        Record record{{"Level1", code}};
        // The key column is also a field of the table. It is added here unless the map fills it
        // already, so that it isn't set twice.
        if (!fields.all().contains(key[0], Qt::CaseInsensitive)) record.append({key[0], code});
        for (qsizetype index = 0; index < fields.size(); ++index)
            record.append({fields[index], cell(call, columns[index], row)});
        insertItem(call.p2, key.value(1, generalGroup), record);
    }
    transaction.commit();
    // The warnings follow the commit, so the new goods stay stored even though the script then
    // stops.
    for (const int row : known) warn(call, existsAlready.text().arg(row));
    if (!known.empty()) call.stop();
}

struct TypedItem {  // an item that the user has typed as "name" or "name-price"
    int row;
    // An empty price means that none was typed. The code stays empty until storeTypedItems assigns
    // it.
    QString name, price, code = {};
};

// "Tea-1,500" gives the name Tea and the price 1500. "T-shirt" stays whole, as its second part is
// no number, and so does text with more than two parts. A MaterialName that differs from the typed
// text is kept as the name.
TypedItem typedItem(const Call& call, const QString& column, int row) {
    const Items parts = itemsOf(cell(call, column, row), u"-");
    const QString name = cell(call, u"MaterialName", row);
    if (parts.size() != 2 || !Amount::parseGrouped(parts[1])) return {row, name, {}};
    return {row, name == cell(call, column, row) ? parts[0] : name, amountOrZero(parts[1]).text()};
}

void storeTypedItems(const QString& table, const QString& group, std::vector<TypedItem>& items) {
    sqlserver::Transaction transaction(DmHesab().connection());
    QString code = nextCodeInGroup(table, group);
    for (TypedItem& item : items) {
        // The code just inserted is taken by now, so the search moves on from it: after 100007 the
        // items get 100008, 100009 and so on, less those in use.
        item.code = code = freeCode(table, code);
        insertItem(table, group,
                   {{"Level1", code.right(4)},
                    {"MaterialCode", code},
                    {"MaterialName", item.name},
                    {"M3", amountOrZero(item.price).text()}});
    }
    transaction.commit();
}

void createNamedGoods(DocumentCall& call) {
    GridTable& grid = call.grid();
    const Items names = itemsOf(call.p1, u"-");
    std::vector<TypedItem> items;
    for (const int row : unsavedRowsWith(call, "MaterialName"))
        if (cell(call, u"MaterialCode", row).isEmpty()) items.push_back(typedItem(call, names[0], row));
    const auto current = std::ranges::find(items, grid.currentRow(), &TypedItem::row);
    // Nothing happens unless the current row is itself one of the new items, though all of them
    // are stored together.
    if (current == items.end() || !mayWrite(call)) return;
    if (!confirmUsual(createItem, messageText(messages::attention))) return;

    // Looked up before storing, since afterwards the new item itself would bear this name. A taken
    // name warns and stops the script at the end, but the goods are still stored.
    const bool nameIsTaken = isStored(call.p2, "MaterialName", current->name);
    if (nameIsTaken) warn(call, existsAlready.text().arg(current->row));
    storeTypedItems(call.p2, names.value(1, generalGroup), items);
    for (const TypedItem& item : items) {
        grid.SetByName(u"MaterialCode", item.row, item.code);
        if (item.price.isEmpty()) continue;
        grid.SetByName(u"Fi", item.row, item.price);
        grid.SetByName(typedPriceColumn, item.row, item.price);
    }
    call.result = names[0];
    if (nameIsTaken) call.stop();
}

void proposeCode(DocumentCall& call) {
    const Column code = Column::byName(call.grid(), call.p1);
    // In a new document only the first row is filled, from the group's last code, and the
    // command's result is left alone.
    if (call.p2.trimmed() == u"1" && call.state.FactorMode == FmNewMode) {
        if (code.text(1).isEmpty()) code.set(1, nextCodeInGroup("Material", call.p3.trimmed()));
        return;
    }
    const int row = call.grid().currentRow();
    // Row 1 has no row above to count on from.
    if (row > 1 && code.text(row).isEmpty()) code.set(row, codeAfter(code.text(row - 1)));
    call.result = code.text(row);
}

void numberAllRows(Call& call) {
    const QString lastCode = askValue(lastCodeTitle, lastCodeLabel);
    if (lastCode.trimmed().isEmpty()) return;
    GridTable& grid = call.grid();
    TZyQuery known = companyQuery();
    for (const int row : grid.dataRows()) {
        const QString shortCode = cell(call, itemAbbreviation, row);
        const Amount price = amountOrZero(cell(call, u"Fi", row)) * amountOrZero(cell(call, u"FCount", row));
        const bool isBlank = shortCode.isEmpty() && cell(call, u"MaterialName", row).isEmpty() && price.isZero();
        // Only a blank last row ends the numbering; a blank one further up still gets a code.
        if (isBlank && row == grid.rowCount() - 1) break;
        if (!shortCode.isEmpty() &&
            known.ExecSQL(sql("Select MaterialCode,MaterialName From Material Where Mokhafaf=%u", shortCode)) > 0) {
            grid.SetByName(u"MaterialCode", row, known.text(0));
            grid.SetByName(u"MaterialName", row, known.text(1));
        } else {
            // The row number is the step: after 0100, row 3 gets 0103. Rows matched by
            // abbreviation therefore leave their numbers unused.
            grid.SetByName(call.p1, row, codeAfter(lastCode, row));
        }
        grid.SetByName(u"Price", row, price.text());
        grid.Modify = true;
    }
    // The footer is worked out once, after all the prices have changed.
    grid.CalCulateFooter();
}

}  // namespace

// The semicolons in each parameter text separate p1, p2 and p3, in that order.
extern const Commands documentNewGoodsCommands = {
    {"SaveToMaterialGrid", In::Document, "code column; table",
     "Stores the goods of the unsaved rows; those that exist take the selling price FC11", storeGoodsWithPrices},
    {"SaveToMaterial", In::FullDocuments, "code column[-group]; table; field,field…-column,column…",
     "Stores the goods of the unsaved rows; stops afterwards when some existed already", storeGoodsByMap},
    {"AddMaterial", In::Document, "name column[-group]; table",
     "After a question, rows with a name (or \"name-price\") and no code become new goods", createNamedGoods},
    {"AutoNumberKala", In::FullDocuments, "code column; 1 to begin a new document; group",
     "An empty code follows that of the row above, or the last one of the group", proposeCode},
    {"AutoNumberKala_grid", In::Document, "code column",
     "Asks for the last code and numbers all rows on from it, but those whose FC10 is an item's abbreviation",
     numberAllRows},
};
