#include "forms/document/commands/upkeep/StoredWrites.h"

#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "forms/document/commands/LookUps.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

bool mayStore(const DocumentCall& call) {
    return mayChange(call, call.window.UserAccess.CanInsert ? Right::Insert : Right::Edit);
}

qint64 documentNumberIn(const QString& text) {
    static constexpr Phrase noNumber{u"«%1» شماره برگه نیست", u"\"%1\" is not the number of a document",
                                     u"«%1» ليس رقم مستند"};
    bool isNumber = false;
    const int number = StripSeparators(latinDigits(text)).trimmed().toInt(&isNumber);
    if (!isNumber || number < 0) throw ScriptError(noNumber.text().arg(text));
    return number;
}

QString documentOfNumber(const DocumentCall& call, const QString& number) {
    return inActiveYear(sql("%c And (FactorNum=%n)", kindCondition(call.form.SType, call.form.AType, call.form.VType),
                            StripSeparators(number).trimmed()));
}

void FollowingLines::note(const TZyQuery& header, qint64 newNumber) {
    QString own;
    if (header.hasField(u"RasidNum") && header.integer(u"RasidNum") != 0)
        own = sql("RasidNum=%n", header.text(u"RasidNum"));
    else if (header.hasField(u"SType") && header.hasField(u"AType") && header.hasField(u"VType"))
        own = inActiveYear(kindCondition(header.integer(u"SType"), header.integer(u"AType"), header.integer(u"VType")));
    else
        return;
    const QStringList keys = companyQuery().ExecSQL(
        sql("Select DocCode From Documents Where %c And MadrakNo=%n", own, header.text(u"FactorNum")), "DocCode");
    if (!keys.isEmpty()) m_numbers.emplace_back(keys.join(u','), newNumber);
}

void FollowingLines::write() const {
    for (const auto& [keys, number] : m_numbers)
        companyQuery().RunSQL(sql("Update Documents Set MadrakNo=%n Where DocCode In (%c)", number, keys));
}
