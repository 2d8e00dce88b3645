// Names in a definition that lead nowhere: in formulas, conditions, posting rules and printed texts. At work such a
// name is blank and counts as 0, so whoever saves, imports or builds definitions looks for them first. Also a key that
// two entries have, and a script without the function that would run it.
#pragma once

#include "admin/definitions/Design.h"
#include "session/Texts.h"

#include <functional>

namespace Unknown {
inline constexpr Phrase name{u"نام «%1» شناخته نیست", u"nothing is named \"%1\"", u"لا يوجد شيء باسم «%1»"},
    script{u"دستور مشترک «%1» وجود ندارد", u"there is no shared script \"%1\"", u"لا يوجد الأمر المشترك «%1»"};
}

struct NameSources {
    std::function<bool(QStringView name)> isPlaceholder;              // true for options and values of the session
    std::function<QStringList(const TDualList& object)> dataColumns;  // columns of the definition's data, if known
    std::function<bool(const QString& field)> isInAnyHeader;          // a window that prints the layout has the field
    // Objections that only the open books can raise, in the user's words.
    std::function<QString(const QString& code)> objectionToAccount = {};  // "": no objection
    std::function<bool(const QString& table, int source)> lacksTable = {};
    std::function<QString(const TDualList& object)> objectionToKind = {};
    std::function<bool(const QString& name)> hasSharedScript = {};
    bool salesNameTheirNumber = true;
};

QStringList nameProblems(const Design& design, const NameSources& sources);  // problems, each with its place
QStringList formulaFaults(const QString& script, bool ofList = false);       // slips that make a formula 0 in any form
QStringList namesInFormulas(const QString& script);  // names that "Math" reads and writes: "Price", "Master.C1"
QStringList sharedScriptsIn(const QString& script);  // shared scripts that a script calls by name
// SQL that selects the columns of a definition's data, but no row; "" for a definition without data.
QString emptySelection(const TDualList& object);

// Problems by what the running program knows of options, tables and scripts.
QStringList nameProblems(const Design& design);
QStringList nameProblems(const QStringList& storedDefinitions);  // problems as "Name: problem"
inline bool isOfShop(int code) {
    return code >= 300 && code <= 399;
}  // 300 to 399: kinds and variants for shops' own forms
QString whatItsKindLacks(const TDualList& object);  // "" for the program's own kinds of documents, which lack nothing
// Checks a shared script, which runs in many forms. A form may lack a name, which then stands for itself there; a name
// that no form has is a slip. `others`: further shared scripts that will be stored along with it.
QStringList nameProblemsOfShared(const QString& script, const QStringList& others);
inline constexpr Phrase findingsOfImport{u"آنچه در فرم‌های واردشده باید دید",
                                         u"To check in the imported forms", u"ما يجب فحصه في النماذج المستوردة"};
