/*
 * Decides who may write to stored documents, finds the one document that a number means, and
 * carries a renumbering over to the records that refer to it. documentOfNumber() builds a
 * condition from kinds, number and year, and leaves the choice to ofOneDocument() where the id on
 * show can't settle it. Renumbering takes two passes: note() for each document while the voucher
 * lines still have the old numbers, then write() once.
 */
#include "forms/document/commands/upkeep/StoredWrites.h"

#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/Options.h"
#include "forms/document/commands/LookUps.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

bool mayStore(const DocumentCall& call) {
    return mayChange(call, call.window.UserAccess.CanInsert ? Right::Insert : Right::Edit);
}

qint64 documentNumberIn(const QString& text) {
    static constexpr Phrase noNumber{u"«%1» شماره برگه نیست: یک عدد صحیح بنویسید",
                                     u"\"%1\" is not the number of a document: type a whole number",
                                     u"«%1» ليس رقم مستند: اكتب عددا صحيحا"};
    bool isNumber = false;
    // Documents are loaded by an int number, so a larger one is refused, too.
    const int number = StripSeparators(latinDigits(text)).trimmed().toInt(&isNumber);
    // 0 passes, while empty text and negative numbers are refused.
    if (!isNumber || number < 0) throw ScriptError(noNumber.text().arg(text));
    return number;
}

QString documentOfNumber(const DocumentCall& call, const QString& number) {
    const QString wanted = StripSeparators(number).trimmed();
    QString document =
        sql("%c And (FactorNum=%n)", kindCondition(call.form.SType, call.form.AType, call.form.VType), wanted);
    const qint64 id = CleanTextToInt64(call.header(u"FactorId"));
    // For the number on show, the id must match as well, since another user's document may have the same number.
    if (id != 0 && wanted == StripSeparators(call.header(u"FactorNum")) && sameName(call.form.BaseTable, u"Factor"))
        return inActiveYear(document + sql(" And (FactorId=%n)", id));
    return ofOneDocument(call, call.form.BaseTable, inActiveYear(document));
}

QString ofOneDocument(const Call& call, const QString& table, const QString& condition) {
    if (!sameName(table, u"Factor") && !sameName(table, u"FactorRow")) return condition;
    const QString party = call.value("Master.SubjectCode").trimmed();
    // The order ranks the candidates: first those of the party on show, unless that is the
    // CashCustomer, then the user's own, then the rest. The lowest id decides a tie.
    const QString id = companyQuery().ExecSQLScaler(
        sql("Select Top 1 f.FactorId From Factor f Join SameNumber s On s.FactorId=f.FactorId Where f.FactorId In (Select "
            "FactorId From %c Where %c) Order By Case When f.SubjectCode=%s And f.SubjectCode<>%s Then 0 When f.UserId=%n "
            "Then 1 Else 2 End,f.FactorId",
            table, condition, party, optionText(u"CashCustomer").trimmed(), session().CurrentUserId),
        "FactorId");
    // None of the matches has an entry in SameNumber, so there is nothing to choose between.
    if (id.isEmpty()) return condition;
    const QStringList others =
        companyQuery().ExecSQL(sql("Select OtherId From SameNumber Where FactorId=%n", id), "OtherId");
    // Shuts out the others instead of asking for the chosen id, so records without a FactorId stay
    // selected. Without IsNull, comparing their Null would drop them.
    return sql("(%c) And IsNull(FactorId,0) Not In (%c)", condition, others.join(u','));
}

namespace {

// Key shared by note() and serialUnits(), so both must build it here: SType 2, AType 1 and number
// 105 give "2-1-105".
QString numberOfKind(const TZyQuery& record) {
    return QStringLiteral("%1-%2-%3")
        .arg(record.integer(u"SType"))
        .arg(record.integer(u"AType"))
        .arg(record.integer(u"FactorNum"));
}

}  // namespace

void FollowingRecords::note(const TZyQuery& header, qint64 newNumber) {
    const bool hasKinds = header.hasField(u"SType") && header.hasField(u"AType") && header.hasField(u"VType");
    if (hasKinds) m_documents.insert(numberOfKind(header), newNumber);
    QString own;
    // A RasidNum other than 0 identifies the voucher lines; otherwise kinds and year do. With
    // neither, there are no lines to look for.
    if (header.hasField(u"RasidNum") && header.integer(u"RasidNum") != 0)
        own = sql("RasidNum=%n", header.text(u"RasidNum"));
    else if (hasKinds)
        own = inActiveYear(kindCondition(header.integer(u"SType"), header.integer(u"AType"), header.integer(u"VType")));
    else
        return;
    const QStringList keys = companyQuery().ExecSQL(
        sql("Select DocCode From Documents Where %c And MadrakNo=%n", own, header.text(u"FactorNum")), "DocCode");
    // An empty list would give "In ()" in write(), which SQL Server rejects.
    if (!keys.isEmpty()) m_lines.emplace_back(keys.join(u','), newNumber);
}

FollowingRecords::Numbers FollowingRecords::serialUnits(const QString& role) const {
    Numbers numbers;
    // The role is a suffix of the column names: "BF" reads STypeBF, FactorNumBF and ActiveYearBF,
    // but "K" has its year in plain ActiveYear. The aliases let numberOfKind() read every role
    // alike.
    TZyQuery units =
        companyRecords(sql("Select SerialId,SType%c As SType,AType%c As AType,FactorNum%c As FactorNum From Serial "
                           "Where FactorNum%c<>0 And ActiveYear%c=%n",
                           role, role, role, role, role == u"K" ? QString() : role, session().ActiveYear));
    for (; !units.atEnd(); units.next())
        if (const auto moved = m_documents.find(numberOfKind(units)); moved != m_documents.end())
            numbers.emplace_back(units.text(u"SerialId"), *moved);
    return numbers;
}

// The list of a role is complete before its first update. If 5 becomes 6 and 6 becomes 7, a unit
// just moved to 6 is therefore not found again and moved on to 7.
void FollowingRecords::write() const {
    for (const auto& [keys, number] : m_lines)
        companyQuery().RunSQL(sql("Update Documents Set MadrakNo=%n Where DocCode In (%c)", number, keys));
    // Documents that a piece with a serial number names: its purchase, the one that took it out, that one again while a
    // return note has the piece, and the returns from the customer and to the supplier.
    for (const QString role : {"K", "F", "F1", "BF", "BR"})
        for (const auto& [unit, number] : serialUnits(role))
            companyQuery().RunSQL(sql("Update Serial Set FactorNum%c=%n Where SerialId=%n", role, number, unit));
}
