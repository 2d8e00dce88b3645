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
    std::function<bool(QStringView name)> isPlaceholder;              // of an option or a value of the session
    std::function<QStringList(const TDualList& object)> dataColumns;  // of the rows behind it; none where unknown
    std::function<bool(const QString& field)> isInAnyHeader;          // of the windows that may print a layout
    // What only the open books can tell, in the user's words.
    std::function<QString(const QString& code)> objectionToAccount = {};  // "": none
    std::function<bool(const QString& table, int source)> lacksTable = {};
    std::function<QString(const TDualList& object)> objectionToKind = {};
    std::function<bool(const QString& name)> hasSharedScript = {};
    bool salesNameTheirNumber = true;
};

QStringList nameProblems(const Design& design, const NameSources& sources);  // each with its place
QStringList formulaFaults(const QString& script, bool ofList = false);       // what makes its formulas 0 in any form
QStringList namesInFormulas(const QString& script);  // what "Math" reads and writes: "Price", "Master.C1"
QStringList sharedScriptsIn(const QString& script);  // by their names; without those that it works out at run time
QString emptySelection(const TDualList& object);     // has the columns of the rows behind a definition; "" without any

// The same with what the running program knows.
QStringList nameProblems(const Design& design);
QStringList nameProblems(const QStringList& storedDefinitions);  // "Name: problem"
inline bool isOfShop(int code) {
    return code >= 300 && code <= 399;
}  // of a kind or variant: no shipped form has it
QString whatItsKindLacks(const TDualList& object);  // "" for the program's own kinds
// Of a shared script, which runs in many forms: a name that one of them lacks stands for itself there, but one that no
// form has is a slip. `others`: the scripts that will stand beside it.
QStringList nameProblemsOfShared(const QString& script, const QStringList& others);
inline constexpr Phrase findingsOfImport{u"آنچه در فرم‌های واردشده باید دید",
                                         u"To check in the imported forms", u"ما يجب فحصه في النماذج المستوردة"};
