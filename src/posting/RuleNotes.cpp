/*
 * Remembers in Dictionary which rules have been noted, so that a rule isn't noted again while the
 * design keeps its version. noteRules() adds a row for rules not yet noted and then calls
 * tellOfRules(), which shows the waiting texts to a supervisor. Showing a note empties its text
 * but keeps the row, whose ids are still needed for the comparison.
 */
#include "posting/RuleNotes.h"

#include "catalog/Definition.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

// Kind of note on a form's posting rules. A note is a row of Dictionary in the main catalog, the database that all
// companies share: DicName is `name`, DicCode the form, DicValue the version of the form's design with the ids of the
// rules, as "3|51|52", and DicValue2 the text until a supervisor has read it.
struct NoteText {
    const char* name;
    Phrase heading;
};

// Indexed by RuleNote, so the order must be that of the enum: WithoutEffect is 0, OnGroups is 1.
// tellOfRules() names both entries in its condition, so a further kind has to be added there too.
constexpr NoteText noteTexts[] = {
    {"LeftOverRules",
     {u"این قاعده‌های صدور سند در فرم «%1» اثری ندارند. در طراحی فرم آن‌ها را اصلاح یا حذف کنید:\n%2",
      u"These posting rules of \"%1\" have no effect. Mend or delete them in the form designer:\n%2",
      u"قواعد الترحيل هذه في النموذج «%1» بلا أثر. أصلحها أو احذفها في مصمم النماذج:\n%2"}},
    {"RulesOnGroups",
     {u"این قاعده‌های صدور سند در فرم «%1» روی حساب گروه ثبت می‌کنند و مانده گروه با حساب‌های زیر آن نمی‌خواند. در طراحی فرم حساب دیگری بدهید:\n%2",
      u"These posting rules of \"%1\" book on a group, whose balance then isn't that of the accounts below it. Give them "
      u"another account in the form designer:\n%2",
      u"قواعد الترحيل هذه في النموذج «%1» ترحل إلى حساب مجموعة فلا يطابق رصيدها حساباتها الفرعية. أعطها حسابا آخر في مصمم النماذج:\n%2"}}};

}  // namespace

void noteRules(const TFormInfo& form, RuleNote note, const RulesToMend& rules) {
    const auto design = designOf(form);
    if (rules.isEmpty() || !design) return;
    const QString version = design->object.ByName(u"DesignVersion").trimmed();
    const auto& [name, heading] = noteTexts[int(note)];
    TZyQuery rows = mainQuery();
    const QString ofForm = sql("DicName=%s And DicCode=%n", name, form.ObjectId);
    RulesToMend untold = rules;
    for (const QString& noted : rows.ExecSQL(sql("Select DicValue From Dictionary Where %c", ofForm), "DicValue")) {
        QStringList ids = noted.split(u'|');
        // takeFirst() also removes the version from the list. At version 3, "3|51|52" leaves 51
        // and 52, which count as told. At version 4 the row is deleted, and its rules are noted
        // anew if they still have the fault.
        if (ids.takeFirst() != version)
            rows.RunSQL(sql("Delete From Dictionary Where %c And DicValue=%s", ofForm, noted));
        else
            for (const QString& id : std::as_const(ids)) untold.remove(id.toInt());
    }
    // Just the new ids get a row: if 51 and 52 are noted and 53 is found as well, "3|53" is added
    // beside "3|51|52".
    if (!untold.isEmpty()) {
        QString noted = version;
        for (const int id : untold.keys()) noted += u'|' + QString::number(id);
        rows.RunSQL(sql("Insert Into Dictionary (DicName,DicCode,DicValue,DicValue2) Values (%s,%n,%s,%u)", name,
                        form.ObjectId, noted, heading.text().arg(form.Caption, inLines(untold))));
    }
    tellOfRules();
}

void tellOfRules() {
    // For other users the texts stay in the table until a supervisor gets here.
    if (session().CurrentUserSupervisor != 1) return;
    const QString waiting =
        sql("DicName In (%s,%s) And IsNull(DicValue2,'')<>''", noteTexts[0].name, noteTexts[1].name);
    const QStringList texts =
        mainQuery().ExecSQL(sql("Select DicValue2 From Dictionary Where %c", waiting), "DicValue2");
    if (texts.isEmpty()) return;
    mainQuery().RunSQL(sql("Update Dictionary Set DicValue2='' Where %c", waiting));
    ShowInfoBox(texts.join(QStringLiteral("\n\n")));
}
