// Commands that bring the table Serial in line with the document's rows after a save. Units whose item left the rows
// are released or deleted. While a return note has a unit, the unit's sale is kept in the columns that end in 1.
#include "actions/engines/messages/Refusals.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "forms/document/commands/LookUps.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase noSerials{u"جهت کالای فوق شماره سریالی تعریف نشده است", u"This item has no serial numbers",
                           u"لا توجد أرقام تسلسلية لهذا الصنف"};

constexpr const char* saleNumbers[] = {"ActiveYearF", "FactorNumF", "ATypeF", "STypeF", "VTypeF", "FlagSale"};
constexpr const char* saleCaptions[] = {"ATypeTextF", "STypeTextF", "VTypeTextF"};
// Endings of the columns with a unit's sale: "" usually, "1" while a return note has the unit.
constexpr auto sale = "", keptSale = "1";
constexpr auto offTheNote = "BH=0,FactorNumBH=0,ActiveYearBH=0";

QString cleared(const char* ending, const char* caption = "") {
    QStringList assignments;
    for (const char* column : saleNumbers) assignments << sql("%c%c=0", column, ending);
    for (const char* column : saleCaptions) assignments << sql("%c%c=%s", column, ending, caption);
    return assignments.join(u',');
}

QString moved(const char* from, const char* to) {
    QStringList assignments;
    for (const char* column : saleNumbers) assignments << sql("%c%c=%c%c", column, to, column, from);
    for (const char* column : saleCaptions) assignments << sql("%c%c=%c%c", column, to, column, from);
    return assignments.join(u',') + u',' + cleared(from);
}

QString isFilled(const char* ending) {
    return sql("(FactorNumF%c<>0 Or FlagSale%c=1)", ending, ending);
}

// Condition on Serial: the unit's item is in the grid. If the document has no stored rows, the condition holds for no
// unit.
QString itemIsInDocument(const Call& call) {
    const QString rows = ResolveFormTokensInSql(call.form, call.p2);
    if (companyQuery().ExecSQL(sql("Select Top 1 FactorNum From FactorRow Where %c", rows)) == 0) return "1=0";
    const QString items = itemCodeList(call);
    return items.isEmpty() ? QStringLiteral("1=0") : sql("IsNull(MaterialCode,'') In (%c)", items);
}

// Releases or deletes units whose item has left the document. "**" marks units that an older version was about to drop
// when it was interrupted.
void dropLostUnits(Call& call) {
    const QString lost = sql("((%c) And Not (%c))", ResolveFormTokensInSql(call.form, call.p1), itemIsInDocument(call));
    companyQuery().RunSQL(call.p3.trimmed() == u"1"
                              ? sql("Update Serial Set %c Where %c Or ATypeTextF='**'", cleared(sale, "0"), lost)
                              : sql("Delete From Serial Where %c Or MaterialCode='**'", lost));
}

// Puts the sale of a unit aside while a return note has the unit, and brings it back afterwards. Only a filled sale is
// moved: at a second save, an empty one would overwrite the sale that was put aside.
void followReturnNote(Call& call) {
    TZyQuery serials = companyQuery();
    sqlserver::Transaction transaction(DmHesab().connection());
    const QStringList keys = serials.ExecSQL(
        sql("Select SerialId From Serial Where %c", ResolveFormTokensInSql(call.form, call.p1)), "SerialId");
    if (keys.isEmpty()) return;
    const QString units = sql("SerialId In (%c)", keys.join(u','));
    const QString held = sql("(IsNull(BH,0)=1 And %c)", itemIsInDocument(call));
    const auto update = [&](const QString& assignments, const QString& condition) {
        serials.RunSQL(sql("Update Serial Set %c Where %c And %c", assignments, units, condition));
    };
    update(moved(sale, keptSale), sql("%c And %c", held, isFilled(sale)));
    update(moved(keptSale, sale), sql("Not %c And %c", held, isFilled(keptSale)));
    update(offTheNote, sql("Not %c", held));
    transaction.commit();
}

void takeOffNote(Call& call) {
    companyQuery().RunSQL(
        sql("Update %c Set %c Where %c", call.p2, offTheNote, call.form.ExpandSqlText(call.p1, false)));
}

struct DropRule {
    // A script that gives all parameters in one text, as "table,condition", deletes the units. False: only a third
    // parameter does.
    bool packedDeletes = false;
};

void dropUnits(DocumentCall& call, const DropRule& rule) {
    const QString units = call.form.ExpandSqlText(call.p2, false);
    const bool deletes = !call.p3.trimmed().isEmpty() || (rule.packedDeletes && call.packed.size() > 0);
    call.query().RunSQL(deletes ? sql("Delete From %c Where %c", call.p1, units)
                                : sql("Update %c Set %c Where %c", call.p1, cleared(sale), units));
}

void warnOfNoSerials(Call& call) {
    if (optionIs(u"SerialQue", u"yes") && scriptState().ListTableEmptyFlag == 1) warn(call, noSerials);
}

struct SwitchRule {
    bool forgetsEmptyList = false;
};

void stopWithoutSerials(Call& call, const SwitchRule& rule) {
    if (rule.forgetsEmptyList) scriptState().ListTableEmptyFlag = 0;
    if (optionIs(u"SerialQue", u"no")) call.stop();
}

constexpr Unpack twoTrimmed{2, 2, true}, threeTrimmed{3, 3, true};

}  // namespace

extern const Commands documentSerialUpkeepCommands = {
    {"ControlSerial", In::FullDocuments, "condition on Serial; on the document's rows; 1 for a sale",
     "Units whose item left the document are released (a sale) or deleted", needs(Right::Any, dropLostUnits)},
    {"ControlSerialBH", In::FullDocuments, "condition on Serial; on the document's rows",
     "Units on the return note lose their sale; those that left it get it back", needs(Right::Any, followReturnNote)},
    {"DelSerialBH", In::FullDocuments, "condition; table", "Takes the units off their return note",
     needs(Right::Any, takeOffNote), twoTrimmed},
    {"DeleteSerial", In::Document | In::QuickSale, "table; condition; any text to delete",
     "The units count as unsold again, or are deleted", needs(Right::Any, with(dropUnits, {})), threeTrimmed},
    {"DeleteSerial", In::Document2, "table; condition; any text to delete",
     "The units count as unsold again, or are deleted; \"table,condition\" always deletes",
     needs(Right::Any, with(dropUnits, {.packedDeletes = true})), twoTrimmed},
    {"AlarmSerial", In::FullDocuments, "", "Says so when the list of serial numbers was empty", warnOfNoSerials},
    {"ChkSerial", In::Document, "", "Stops while the option SerialQue is \"no\"", with(stopWithoutSerials, {})},
    {"ChkSerial", In::Document2, "", "Stops while the option SerialQue is \"no\"; forgets that a list was empty",
     with(stopWithoutSerials, {.forgetsEmptyList = true})},
};
