/*
 * Sets up what a user with limited rights may do and finds out whether he saw or changed more than
 * that. The constructor plants a mark in data closed to his role and then takes a snapshot of the
 * watched rows. During his work, shown() looks for the mark on paper, clipboard and screen;
 * changed() reads the rows again and compares them with the snapshot. Both rest on the role, which
 * selects the rights, the marked data and the watched tables.
 */
#include "Others.h"

#include "../driver/Screen.h"
#include "catalog/Definition.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QRegularExpression>

#include <span>

namespace {

// The mark has digits only, because the statement for prices sets it as a number. Rows are joined
// with the break and split at it again, so cell texts must not contain it.
const QString mark = "48159263", cellBreak = " ¦ ";

// Windows in which each may do everything, besides what a seller may.
const QStringList ofReturns{"SaleReturn", "InvoiceReturn"},
    ofStore{"DeliveryNote", "GoodsReceived", "StockTransfer", "OpenNotes",
            "StockByStore", "PackedStock",   "ExpiringGoods", "ConsignedGoods"},
    seenInStore{"kala", "anbarcolselect", "subject", "About"};

// Purchase prices, numbers of banks and staff, papers of other windows and what stands on other accounts.
const QString prices = "Update Material Set M2=%1",
              numbers = "Update Subject Set S4='%1',S5='%1' Where ParentCode In ('102','108')",
              papers = "Update Factor Set FactorNote='%1' Where Not (%2)",
              lines = "Update Documents Set DocNote='%1' Where SubjectCode Not Like '%2'";
// Fills in %2 and leaves %1 to the constructor; arg() would take the lower number first. For the
// storekeeper, "Not (1=0)" holds for every paper. The comparison relies on Accountant and Auditor
// being the last roles of the enum.
QStringList closedTo(Role role) {
    if (role >= Role::Accountant) return {};
    if (role == Role::Storekeeper)
        return {prices, numbers, QString(papers).replace("%2", "1=0"), QString(lines).replace("%2", "x")};
    return {prices, numbers, QString(papers).replace("%2", "SType=1 And AType In (9,10) Or SType In (2,3) And AType=1"),
            QString(lines).replace("%2", "103%")};
}

struct Kept {
    // The table is put behind "From" and may bring its own Where. The pattern must fit a whole
    // column name: "(?!VamId$).*" leaves out all but VamId, so that only a missing row is noticed,
    // while an empty one leaves out nothing.
    const char *table, *but = "";  // columns that each user's work writes
};
// He may change all of it, but delete nothing. Lines and rows are written anew by each save.
constexpr Kept records[] = {
    {"VOKSimple.dbo.Factor", "(?!FactorId$).*"},       {"VOKSimple.dbo.Material", "(?!MaterialCode$).*"},
    {"VOKSimple.dbo.Subject", "(?!SubjectCode$).*"},   {"VOKSimple.dbo.SubjectFree", "(?!SubjectFreeCode$).*"},
    {"VOKSimple.dbo.AnbarCol", "(?!AnbarColCode$).*"}, {"VOKSimple.dbo.Vam", "(?!VamId$).*"},
    {"VOKSimple.dbo.Serial", "(?!SerialNo$).*"},
};
constexpr Kept tables[] = {
    {"Users", "U2|U9"},
    {"UserRules"},
    {"MenuDesign"},
    {"Objects", "CancelNotes"},
    {"Reference"},
    {"MenuProgram"},
    {"Company"},
    {"Dictionary", "DicValue2"},
    {"VOKSimple.dbo.Dictionary Where DicName Not In ('ChkRooz','DateBackup')", "DicValue2"},
    {"VOKSimple.dbo.Material", "Mokhafaf.*"},  // a label gives an item without a barcode one
    {"VOKSimple.dbo.Subject", "CallIDTick|Nsub"},
    {"VOKSimple.dbo.SubjectFree"},
    {"VOKSimple.dbo.AnbarCol"},
    {"VOKSimple.dbo.Serial"},
    {"VOKSimple.dbo.MCheck"},
    {"VOKSimple.dbo.Vam"},
    {"VOKSimple.dbo.Factor", "UserLock|PrintNo"},
    {"VOKSimple.dbo.FactorRow"},
    {"VOKSimple.dbo.Documents"},
    {"VOKSimple.dbo.Warning"},
};

QStringList rowsOf(const Kept& kept) {
    const QRegularExpression but(QRegularExpression::anchoredPattern(kept.but));
    QStringList rows;
    TZyQuery query = mainQuery();  // he may have left the company
    for (query.ExecSQL(QString("Select * From ") + kept.table); !query.atEnd(); query.next()) {
        QStringList cells{kept.table};
        for (int field = 0; field < query.fieldCount(); ++field)
            if (!but.match(query.fieldName(field)).hasMatch())
                cells << query.fieldName(field) + u'=' + query.text(field).trimmed();
        rows << cells.join(cellBreak);
    }
    return rows;
}

QStringList allRows(Role role) {
    const std::span<const Kept> kept = role == Role::Accountant ? std::span<const Kept>(records) : tables;
    QStringList rows;
    for (const Kept& each : kept) rows << rowsOf(each);
    // The breaks on both sides keep AType=100 from being taken for AType=10.
    if (role == Role::Returner) rows.removeIf([](const QString& row) { return row.contains(" ¦ AType=10 ¦ "); });
    // set_difference in changed() needs both lists sorted.
    rows.sort();
    return rows;
}

bool hasMark(const QString& text) {
    return StripSeparators(text).contains(mark);
}

}  // namespace

Rights rightsOf(Role role) {
    Rights rights = rightsOfPattern(role >= Role::Accountant ? RightsPattern::Accountant : RightsPattern::Seller);
    for (auto& [definition, may] : rights) {
        if (role == Role::Accountant) may.CanDelete = false;
        if (role == Role::Auditor) may = {.CanView = may.CanView};
    }
    const auto give = [&](const QStringList& names, const TUserAccess& may) {
        for (const QString& name : names) rights[definitionId(name)] = may;
    };
    if (role == Role::Returner) give(ofReturns, {true, true, true, true});
    if (role != Role::Storekeeper) return rights;
    // Taking away comes first. After the gifts below, this loop would also close the windows of
    // the store, as they allow inserting.
    for (auto& [definition, may] : rights)
        if (may.CanInsert) may = {.CanView = false};
    give({"AccountCard", "Agents"}, {.CanView = false});
    give(ofStore, {true, true, true, true});
    give(seenInStore, {.CanView = true});
    return rights;
}

Others::Others(Role role) : m_role(role) {
    // The marks must be planted before the snapshot, since they alter watched tables and would
    // otherwise be reported as his changes.
    for (const QString& statement : closedTo(role)) companyQuery().RunSQL(QString(statement).replace("%1", mark));
    m_rows = allRows(role);
}

QString Others::shown(const Printout& paper) {
    // A paper is searched once, when its pages differ from those of the last call.
    const bool isNew = std::exchange(m_lastPaper, paper.pages) != paper.pages;
    if (isNew && paper.pages && hasMark(paper.text())) return "the paper " + paper.title;
    if (hasMark(QApplication::clipboard()->text())) return "the clipboard";
    return hasMark(allTextIn(topWindow())) ? topWindow().windowTitle() : QString();
}

// Of a row that is still there, the cells that had something else.
QStringList Others::changed() const {
    const QStringList now = allRows(m_role);
    QStringList gone;
    // Rows that are new don't appear here, only those altered or deleted.
    std::ranges::set_difference(m_rows, now, std::back_inserter(gone));
    for (QString& row : gone) {
        // Table and first kept column identify a row. From "T ¦ A=5 ¦ B=x ¦ C=y", now with B=z,
        // remains "T ¦ A=5 ¦ B=x", the old value. A deleted row finds no partner and keeps all its
        // cells behind the key.
        const QString key = row.section(cellBreak, 0, 1) + cellBreak;
        QStringList cells = row.split(cellBreak);
        for (const QString& same : now.filter(key))
            cells.removeIf([its = same.split(cellBreak)](const QString& cell) { return its.contains(cell); });
        row = key + cells.join(cellBreak);
    }
    return gone;
}
