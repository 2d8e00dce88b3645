/*
 * Keeps the store in the header of a paper in step with the stores of its rows. The defaults of
 * the two row columns hold the store that new rows begin with, and ofRows() reads it back from
 * there. A store entered in the header goes through follow(), which changes these defaults and
 * then rewrites the unsaved rows that had the former store. The defaults that the form came with
 * wait in m_call.state.usualStore, which outlives a StoreAbove, until giveUsualBack() restores
 * them.
 */
#include "forms/document/goods/StoreAbove.h"

#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/codes/CustomersStore.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/commands/LookUps.h"
#include "toolkit/values/Texts.h"

QString storeFieldOf(const TFormInfo& form) {
    for (int index = 0; index < form.MasterColumn.columnCount(); ++index)
        if (const TZyColumn& field = form.MasterColumn.column(index);
            field.Visible() && !roleOf(field).nameOfStore.isEmpty())
            return field.FieldName;
    return {};
}

// m_name is found through m_code, so m_code must stay declared before it. Without m_code there is
// no m_name either, which is why exists() needn't test m_code.
StoreAbove::StoreAbove(const DocumentCall& call)
    : m_call(call),
      m_code(call.form.MasterColumn.ColumnByField(storeFieldOf(call.form))),
      m_name(m_code ? call.form.MasterColumn.ColumnByField(roleOf(*m_code).nameOfStore) : nullptr),
      m_rowCode(call.grid().ColumnByField(u"AnbarColCode")),
      m_rowName(call.grid().ColumnByField(u"AnbarColName")) {}

void StoreAbove::beginRowsWith(const QStringList& store) const {
    QStringList& usual = m_call.state.usualStore;
    // Kept at the first change only: a second one would otherwise store a paper's own store as the
    // usual one. ofRows() answers two texts even if both are empty, so the list counts as filled
    // from then on.
    if (usual.isEmpty()) usual = ofRows();
    m_rowCode->Default = store[0];
    m_rowName->Default = store[1];
}

void StoreAbove::show(const QStringList& store) const {
    m_code->setValue(store[0]);
    m_name->setValue(store[1]);
}

void StoreAbove::giveUsualBack() const {
    if (!exists()) return;
    // The usual store is cleared only after this call. Cleared before it, beginRowsWith() would
    // keep the last paper's store as the usual one.
    if (!m_call.state.usualStore.isEmpty()) beginRowsWith(m_call.state.usualStore);
    m_call.state.usualStore.clear();
    m_code->Default = ofRows()[0];
    m_name->Default = ofRows()[1];
}

// A paper that names no store keeps none: its rows may lie anywhere. A code without a store is a shop's own text of
// former times.
void StoreAbove::read() const {
    if (!exists()) return;
    const QStringList store{m_code->Value().trimmed(), m_name->Value().trimmed()};
    if (store[0].isEmpty() && m_call.state.FactorMode == FmNewMode) return show(ofRows());
    // With an empty default in the header, follow() lets the store stay empty, too, instead of
    // filling it in again.
    if (store[0].isEmpty()) {
        m_code->Default.clear();
        m_name->Default.clear();
    } else if (store[0] != ofRows()[0] && !codeTableValue("AnbarCol", "AnbarColCode", store[0]).isEmpty()) {
        beginRowsWith(store);
    }
}

// One pair of code and name for each row with an item, repeated ones included: onlyStore() and
// whereGoodsLie() count rows by them.
QList<QStringList> StoreAbove::storesOfGoods() const {
    GridTable& rows = m_call.grid();
    const Column item = Column::byField(rows, u"MaterialCode"), code = Column::byField(rows, m_rowCode->FieldName),
                 name = Column::byField(rows, m_rowName->FieldName);
    QList<QStringList> stores;
    for (const int row : rows.dataRows())
        if (!item.text(row).isEmpty()) stores.push_back({code.text(row), name.text(row)});
    return stores;
}

QStringList StoreAbove::onlyStore() const {
    const QList<QStringList> stores = storesOfGoods();
    // Three rows in store 1 give 3 == 3, so that store is the answer; if one of them lies in store
    // 2, it's 2 against 3. Names are compared as well as codes.
    return !stores.isEmpty() && stores.count(stores[0]) == stores.size() ? stores[0] : QStringList();
}

// Rows that have `before` get the store in ofRows(), so the new defaults must be set before this
// call. Rows without an item are changed, too.
void StoreAbove::replaceInRows(const QString& before, Rows rowsMeant) const {
    GridTable& rows = m_call.grid();
    const std::optional<UnitScan> scan = unitScanOf(rows);
    const Column code = Column::byField(rows, m_rowCode->FieldName), name = Column::byField(rows, m_rowName->FieldName),
                 piece = Column::byField(rows, scan && scan->role == u"F" ? scan->field : QString());
    for (int row = 1; row < rows.rowCount(); ++row) {
        // A save that was refused has perhaps moved stored rows: these are unsaved, too.
        const bool isStored = !m_call.state.storedRows.isNew(rows, row) &&
                              m_call.state.storedRows.storedCell(rows, row, code.index()) == before,
                   isMeant = rowsMeant == Rows::All || !isStored;
        // A piece that leaves does so where it lies, and what a customer has sold leaves from him.
        if (!isMeant || code.text(row) != before || before == customersStore || !piece.text(row).isEmpty()) continue;
        code.set(row, ofRows()[0]);
        name.set(row, ofRows()[1]);
    }
}

void StoreAbove::follow() const {
    if (!exists()) return;
    const QStringList store{m_code->Value().trimmed(), m_name->Value().trimmed()};
    if (store[0].isEmpty()) {
        // An emptied field gets the store of the rows back.
        if (!m_code->Default.isEmpty()) show(ofRows());
        return;
    }
    // Must be read before beginRowsWith() overwrites it. If rows began with store 1 and 2 is
    // entered, unsaved rows in 1 go to 2, and a row in 3 stays there.
    const QString before = ofRows()[0];
    beginRowsWith(store);
    replaceInRows(before, Rows::Unsaved);
}

void StoreAbove::stay() const {
    if (exists()) show(ofRows());
}

void StoreAbove::join() const {
    if (!exists()) return;
    // If the rows lie in several stores, onlyStore() is empty and name() changes nothing.
    if (entered().isEmpty())
        name(onlyStore());
    else if (!m_call.state.usualStore.isEmpty())
        replaceInRows(m_call.state.usualStore[0], Rows::Unsaved);
}

void StoreAbove::moveSaved(bool becomeNext) const {
    // Any typed or changed row means that the entered store may be meant for the new rows alone,
    // so the saved ones stay unless the document becomes the next one.
    const bool isAlone = m_call.state.typed.rows.isEmpty() &&
                         m_call.state.storedRows.changeOf(m_call.grid()) == StoredRows::Change::None;
    if (!exists() || entered().isEmpty() || !(isAlone || becomeNext)) return;
    const QStringList all = onlyStore();
    // Saved under store 1 with all goods in 3, a paper for which 2 is entered moves from 3 to 2.
    // With goods in both 1 and 3, only those in 1 move.
    replaceInRows(all.isEmpty() ? m_call.savedHeader(m_code->FieldName) : all[0], Rows::All);
    m_call.grid().Modify = true;
}

void StoreAbove::takeBack() const {
    // By way of name() and follow(), unsaved rows and the defaults go back along with the header.
    if (!entered().isEmpty()) name({m_call.savedHeader(m_code->FieldName), m_call.savedHeader(m_name->FieldName)});
}

// Only the code's field decides. A code that the user has emptied counts as entered, since the
// list then holds two texts and isn't empty.
QStringList StoreAbove::entered() const {
    const bool isEntered = m_name && m_call.state.typed.has(m_code->FieldName);
    return isEntered ? QStringList{m_code->Value(), m_name->Value()} : QStringList();
}

void StoreAbove::name(const QStringList& store) const {
    if (store.isEmpty()) return;
    show(store);
    follow();
}

QString StoreAbove::whereGoodsLie() const {
    static constexpr Phrase one{u"%1: 1 سطر", u"%1: 1 row", u"%1: سطر واحد"},
        several{u"%2: %1 سطر", u"%2: %1 rows", u"%2: %1 أسطر"}, comma{u"، ", u", ", u"، "};
    if (!exists() || (m_call.state.typed.rows.isEmpty() && entered().isEmpty())) return {};
    QList<QStringList> stores = storesOfGoods();
    const auto isAbove = [above = ofRows()[0]](const QStringList& store) { return store[0] == above; };
    // Also true without any goods, so the loop below has at least one store outside the one above.
    if (std::ranges::all_of(stores, isAbove)) return {};
    QStringList places;
    while (!stores.isEmpty()) {
        const QStringList store = stores[0];
        // Removes all rows of this store at once and tells their number, so each store is named
        // once, in the order of its first row.
        const qsizetype rows = stores.removeAll(store);
        // arg() fills the lowest number first: "%2: %1 rows" becomes "%2: 2 rows", then "Main
        // store: 2 rows". The name comes last, so a "%1" inside it isn't replaced.
        const QString place = (rows == 1 ? one.text() : several.text().arg(rows)).arg(store[1]);
        places << QChar(0x2068) + place + QChar(0x2069);  // a name may be written the other way than the sentence
    }
    return places.join(comma.text());
}
