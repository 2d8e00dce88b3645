// Commands for the second document of a transfer. It has the number of the document on show, but other kinds, and its
// rows come from the columns of materials. Each save writes it anew, in one transaction.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "forms/document/saving/SaveRules.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"
#include "toolkit/values/Texts.h"

namespace {

// User whose number the transfer has, where each user has numbers of his own; 0: all users share them.
int ownerOfNumber(const DocumentCall& call) {
    if (!saveRules(call.profile).numbersByUser || !optionIs(u"Serial2User", u"on")) return 0;
    const QString shown =
        sql("Select UserId From %c Where FactorId=%n", call.form.BaseTable, CleanTextToInt64(call.header(u"FactorId")));
    // The stored document's user counts, not the one who is working now, so a colleague's change
    // still reaches the same transfer. Without a stored record, the current user is the owner.
    const qint64 owner = CleanTextToInt64(companyQuery().ExecSQLScaler(shown, "UserId"));
    return owner != 0 ? int(owner) : session().CurrentUserId;
}

// The second document as the command's first parameter describes it, a list in the order header
// table, row table, SType, AType, further AType. Number and owner come from the document on show.
// A number that can't be read throws here, before remove() has deleted a thing.
struct Counterpart {
    Counterpart(const DocumentCall& call, const Items& items)
        : headers(items[0]),
          rows(items[1]),
          sType(items[2]),
          aType(items[3]),
          otherAType(items[4]),
          number(documentNumberIn(call.header(u"FactorNum"))),
          owner(ownerOfNumber(call)) {}

    QString headers, rows, sType, aType, otherAType;
    qint64 number;
    int owner;
};

// Deletes by kind, number and year, since the second document's own id is not kept here. Rows go
// under either AType, the header under the first alone.
void remove(const Counterpart& document) {
    const QString own = inActiveYear(sql("SType=%n And FactorNum=%n", document.sType, document.number));
    QString rows = sql("%c And AType In (%n,%n)", own, document.aType, document.otherAType),
            header = sql("%c And AType=%n", own, document.aType);
    // With numbers by user, another user's transfer may have the same number and must survive. A
    // header without a UserId counts as the owner's in both conditions: its rows pass because
    // Null<>owner is not true, and the header itself because IsNull puts the owner in.
    if (document.owner != 0) {
        rows += sql(" And Not Exists (Select 1 From %c h Where h.FactorId=%c.FactorId And h.UserId<>%n)",
                    document.headers, document.rows, document.owner);
        header += sql(" And IsNull(UserId,%n)=%n", document.owner, document.owner);
    }
    companyQuery().RunSQL(sql("Delete From %c Where %c", document.rows, rows));
    companyQuery().RunSQL(sql("Delete From %c Where %c", document.headers, header));
}

// Fields that the header and the rows of the second document have in common.
TDualList commonPart(const DocumentCall& call, const Counterpart& document) {
    TDualList record;
    record.AddItem("SanadYear", session().ActiveYear, ftInteger);
    record.AddItem("FactorNum", QString::number(document.number), ftInteger);
    record.AddItem("FactorDate", call.header(u"FactorDate"));
    record.AddItem("SType", document.sType);
    record.AddItem("AType", document.aType);
    record.AddItem("STypeText", DmHesab().kindCaption("Stype", document.sType, 1));
    record.AddItem("ATypeText", DmHesab().kindCaption("Atype", document.aType, 1));
    return record;
}

// Takes the record by value, so the party and user fields added here stay out of the caller's
// copy, from which the rows are built. Returns the new FactorId.
int insertHeader(const Counterpart& document, TDualList record) {
    record.AddItem("SubjectCode", {});
    record.AddItem("SubjectName", {});
    // Must be the owner that remove() looks for, or the next save would leave this header in
    // place. Name, date and time are those of the present save.
    record.AddItem("UserId", QString::number(document.owner != 0 ? document.owner : session().CurrentUserId),
                   ftInteger);
    record.AddItem("UserName", session().CurrentUserFullName);
    record.AddItem("UserDate", DateToCalendarText(dayOnWall()));
    record.AddItem("UserTime", QTime::currentTime().toString(u"HH:mm:ss"));
    return companyQuery().ProInsert(session().CharsetText, document.headers, record, "FactorId");
}

// Fills a row of the second document from the material columns of a grid row. The caller has
// already passed over rows whose Tedad is 0.
void addCells(const GridTable& grid, int row, TDualList& record) {
    const auto cell = [&](QStringView field) { return grid.GetByField(field, row).trimmed(); };
    record.AddItem("AnbarColCode", cell(u"AnbarCodeD2"));
    record.AddItem("AnbarColName", codeTableValue("AnbarCol", "AnbarColName", cell(u"AnbarCodeD2")));
    record.AddItem("MaterialCode", cell(u"MavadCode"));
    record.AddItem("MaterialName", cell(u"MavadName"));
    record.AddItem("MaterialUnit", cell(u"Unit"));
    record.AddItem("FCount", StripSeparators(cell(u"Tedad")), ftInteger);
    // The grid's names have an M in front: MFi fills Fi, and MPrice fills Price. A cell with
    // "12,500" is stored as the number 12500 and again, grouped in thousands, as text in
    // FiWithSlash.
    for (const QString name : {"Fi", "Price"}) {
        const QString amount = StripSeparators(cell(QString(u'M' + name)));
        record.AddItem(name, amount, ftInteger);
        record.AddItem(name + "WithSlash", FormatThousands(amount));
    }
}

struct TransferRule {
    bool carriesMarked = true;  // takes the rows whose NoSanadForLine is "1"; false: all others
};

// Replaces the second document as a whole, so rows that were taken out of the grid or lost their
// mark vanish from it as well. The header is written even if no row qualifies.
void writeCounterpart(DocumentCall& call, const TransferRule& rule) {
    if (!mayStore(call)) return;
    const Counterpart document(call, itemsOf(call.p1, u","));
    const SignColumns signs({.secondStock = saveRules(call.profile).signs.secondStock, .goodsOnly = true},
                            document.rows);
    const GridTable& grid = call.grid();
    TDualList common = commonPart(call, document);

    sqlserver::Transaction transaction(DmHesab().connection());
    remove(document);
    // The header goes in first because its new id links the rows to it. The id joins the common
    // fields after that, so the header's own insert doesn't contain it.
    common.AddItem("FactorId", QString::number(insertHeader(document, common)), ftInteger);
    for (const int row : grid.dataRows()) {
        const bool marked = grid.GetByField(u"NoSanadForLine", row).trimmed() == u"1";
        // With carriesMarked, a row with "1" and Tedad 5 is taken and one with an empty mark is
        // not; without it, the reverse. Tedad 0 rules a row out in both cases.
        if (marked != rule.carriesMarked || CleanTextToReal(grid.GetByField(u"Tedad", row)) == 0) continue;
        // A new copy for each row, so that nothing from the row before is left in it.
        TDualList record = common;
        addCells(grid, row, record);
        signs.addTo(record, SignColumns::Extent::Stock);
        record.SetByName(u"FCountSignRH", "0");  // the stock by receipts and issue notes leaves transfers out
        companyQuery().ProInsert(session().CharsetText, document.rows, record, {});
    }
    transaction.commit();
}

// Needs the same parameter as the save, or remove() would look for other kinds. Where users have
// their own numbers, the document on show must still be stored at this point, since its record
// tells the owner.
void deleteCounterpart(DocumentCall& call) {
    if (!mayChange(call, Right::Delete)) return;
    sqlserver::Transaction transaction(DmHesab().connection());
    remove(Counterpart(call, itemsOf(call.p1, u",")));
    transaction.commit();
}

constexpr const char* form = "header table,row table,SType,AType,further AType of old rows";

}  // namespace

// SaveEnteghal has two entries because the forms read the mark NoSanadForLine in opposite ways;
// the kind of form decides which one runs.
extern const Commands documentTransferCommands = {
    {"SaveEnteghal", In::Document | In::QuickSale, form,
     "Writes the transfer's second document from the rows whose NoSanadForLine is 1", with(writeCounterpart, {})},
    {"SaveEnteghal", In::Document2, form,
     "Writes the transfer's second document from the rows whose NoSanadForLine isn't 1",
     with(writeCounterpart, {.carriesMarked = false})},
    {"DelEnteghal", In::Documents, form, "Deletes the transfer's second document", deleteCounterpart},
};
