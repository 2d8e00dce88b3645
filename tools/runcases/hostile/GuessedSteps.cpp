/*
 * Makes up the parameters with which a command is tried. describedStep() takes the command's own
 * description of its parameters apart and has guessed() put a value in place of each item, while
 * the separators stay. plausibleSteps() varies the table and the optional parts; carelessSteps()
 * starts from the same guess, shortens it and adds nonsense.
 */
#include "GuessedSteps.h"

#include <QRegularExpression>

namespace {

struct Guess {
    const char* described;  // a pattern; the first that fits is taken
    const char* given;
};

// The order decides, since a pattern may fit anywhere in the text: "store code" meets "code"
// before "store" and gives "SubjectCode". "value name" has to stand before "value" and "name". An
// empty text leaves the parameter empty.
const Guess guesses[] = {
    {"value name", "Master.SubjectCode"},
    {"condition|clause", "1=1"},
    {"statement", "Select * From FactorRow"},
    {"definition|picker|report|layout", "SaleInvoice"},
    {"script|command", ""},
    {"^(.*kinds?|[ASV]Type)\\b", "9"},
    {"value", "Master.SubjectCode"},
    {"detail", "SubjectFreeCode"},
    {"account|party|person|code", "SubjectCode"},
    {"item|goods|product", "MaterialCode"},
    {"store", "AnbarColCode"},
    {"date", "FactorDate"},
    {"debit", "Bedehkar"},
    {"credit", "Bestankar"},
    {"count|quantity", "FCount"},
    {"amount|price|formula|total|balance|rate|sum", "Price"},
    {"tick|mark", "Tick"},
    {"key|number|\\bid\\b", "FactorNum"},
    {"column|field|target|source|name", "SubjectName"},
};

QString guessed(const QString& description, const QString& table) {
    if (description.contains(u"archive")) return "FactorEbtRow";  // a table copied into itself doubles each time
    if (description.contains(u"table") && !description.contains(u"value name")) return table;
    for (const Guess& guess : guesses)
        if (description.contains(QRegularExpression(guess.described))) return guess.given;
    // A choice such as "0 or 1" gives its first digit, "0"; what fits nothing gives "1". The item
    // pattern matches at least one character, so front() has one to look at.
    return description.front().isDigit() ? description.left(1) : QStringLiteral("1");
}

// "table; key column[-amount]" becomes "FactorRow; FactorNum-Price".
Step describedStep(const Command& command, const QString& table, bool withOptional) {
    // Finds only brackets with none inside, so the loop below works from the inside out:
    // "a[;b[,c]]" becomes "a[;b]" and then "a".
    static const QRegularExpression optional(R"(\[[^\[\]]*\])"), unspoken(R"([\[\]…]|\.\.\.)"),
        item(R"([\w(][\w '()]*)");
    QString text = QString::fromUtf8(command.parameters);
    while (!withOptional && text.contains(optional)) text.remove(optional);
    // If the optional parts are kept, only their brackets and dots go. The space after a separator
    // would otherwise be copied into the parameter.
    text.remove(unspoken).replace(u", "_qs, u","_qs).replace(u"; "_qs, u";"_qs);
    QString given;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch& match : item.globalMatch(text)) {
        given += text.mid(copied, match.capturedStart() - copied) + guessed(match.captured(), table);
        copied = match.capturedEnd();
    }
    const QStringList parameters = given.split(u';');
    // Missing parts become empty texts, and parts after the third are dropped.
    return {command.name, parameters.value(0), parameters.value(1), parameters.value(2)};
}

}  // namespace

Steps carelessSteps(const Command& command) {
    const Step whole = describedStep(command, "FactorRow", true);
    // No parameters, the first alone, and the first without its last item: "a,b,c" becomes "a,b",
    // and a single value becomes empty.
    Steps steps{{command.name}, {command.name, whole.p1}, {command.name, whole.p1.section(u',', 0, -2)}};
    for (const QString nonsense : {"", "0", "-1", "99999999999999999999", "nonsense", "Price", "a-b:c=d"}) {
        // Each word comes once alone and once as a list of 16, so the seven words add 14 steps to
        // the three above.
        const QString many = QStringList(16, nonsense).join(u',');
        steps.push_back({command.name, nonsense, nonsense, nonsense});
        steps.push_back({command.name, many, many, many});
    }
    return steps;
}

Steps plausibleSteps(const Command& command) {
    Steps steps;
    for (const QString table : {"FactorRow", "Documents"}) {
        for (const bool withOptional : {false, true}) {
            const Step step = describedStep(command, table, withOptional);
            const auto same = [&](const Step& other) {
                return other.p1 == step.p1 && other.p2 == step.p2 && other.p3 == step.p3;
            };
            // A description without a table or optional parts gives the same step four times; it
            // is tried once.
            if (std::ranges::none_of(steps, same)) steps.push_back(step);
        }
    }
    return steps;
}
