// Names in a definition that lead nowhere: in formulas, conditions, posting rules and printed texts. At work such a
// name is blank and counts as 0, so whoever saves, imports or builds definitions looks for them first. Also a key that
// two entries have, and a script without the function that would run it.
#pragma once

#include "admin/definitions/Design.h"
#include "session/Texts.h"

#include <functional>

struct NameSources {
    std::function<bool(QStringView name)> isPlaceholder;              // of an option or a value of the session
    std::function<QStringList(const TDualList& object)> dataColumns;  // of the rows behind it; none where unknown
    std::function<bool(const QString& field)> isInAnyHeader;          // of the windows that may print a layout
    // What only the open books can tell, in the user's words.
    std::function<QString(const QString& code)> objectionToAccount = {};  // "": none
    std::function<QStringList(const TDualList& object)> objections = {};  // to its tables and kind
    bool salesNameTheirNumber = true;
};

QStringList nameProblems(const Design& design, const NameSources& sources);  // each with its place
QStringList formulaFaults(const QString& script, bool ofList = false);       // what makes its formulas 0 in any form
QString emptySelection(const TDualList& object);  // has the columns of the rows behind a definition; "" without any

// The same with what the running program knows.
QStringList nameProblems(const Design& design);
QStringList nameProblems(const QStringList& storedDefinitions);  // "Name: problem"
inline constexpr Phrase namesInImport{u"نام‌های ناشناخته در فرم‌های واردشده",
                                      u"Unknown names in the imported forms", u"أسماء غير معروفة في النماذج المستوردة"};
