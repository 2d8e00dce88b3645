// Finds mistakes in definitions that would only show at work: mostly unknown names, which are blank in texts and 0 in
// formulas. Definitions are checked when they are built, imported or changed in a designer.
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
    std::function<bool(QStringView name)> isOption;                   // true for options alone
    std::function<QStringList(const TDualList& object)> dataColumns;  // a definition's data columns; empty: none known
    std::function<bool(const QString& field)> isInAnyHeader;
    // Each function below may be missing: its check is then left out. Most of these checks need the open books.
    std::function<QString(const QString& code)> objectionToAccount = {};  // in the user's words; "": no objection
    std::function<bool(const QString& table, int source)> lacksTable = {};
    std::function<QString(const TDualList& object)> objectionToKind = {};
    std::function<bool(const QString& name)> hasSharedScript = {};
    bool salesNameTheirNumber = true;
};

QStringList nameProblems(const Design& design, const NameSources& sources);  // problems, each with its place
// Mistakes in how a script's formulas are written, such as a missing bracket.
QStringList formulaFaults(const QString& script, bool ofList = false);
QStringList namesInFormulas(const QString& script);  // names that "Math" reads and writes: "Price", "Master.C1"
QStringList sharedScriptsIn(const QString& script);
// SQL that selects the columns of a definition's data, but no row; "" for a definition without data.
QString emptySelection(const TDualList& object);

// Problems of a definition in the running program. Tables, accounts and kinds of documents are only checked while a
// company is open.
QStringList nameProblems(const Design& design);
QStringList nameProblems(const QStringList& storedDefinitions);  // as "SaleInvoice - place: problem"
// True for 300 to 399, the codes for a shop's own variants of documents. A VType may have such a code; an AType that
// has one is a mistake.
inline bool isOfShop(int code) {
    return code >= 300 && code <= 399;
}
// Objection to an AType from 300 to 399, since the program knows no such kind of documents; "": none.
QString whatItsKindLacks(const TDualList& object);
// Problems of a shared script. Any form may run it, so a name is only wrong if no form has it. `others`: names of the
// shared scripts that it may call.
QStringList nameProblemsOfShared(const QString& script, const QStringList& others);
inline constexpr Phrase findingsOfImport{u"آنچه در فرم‌های واردشده باید دید",
                                         u"To check in the imported forms", u"ما يجب فحصه في النماذج المستوردة"};
