/*
 * Turns typed text into SQL conditions, which others run. They grow from the inside out: a Test
 * compares one column, inAny joins the columns with Or, and eachInAny joins the words with And.
 * openingSearch and lineSearch fill the three steps from these parts, while contactSearch gives a
 * single condition. The abbreviations are compared as a whole in the first step; how names are
 * matched in the second is read from an option at each search.
 */
#include "forms/accounts/codes/SearchRules.h"

#include "catalog/Options.h"
#include "pickers/TypedText.h"
#include "toolkit/values/Texts.h"

namespace {

using Test = QString (*)(const QString& column, const QString& text);

QString equalsCondition(const QString& column, const QString& text) {
    return sql("%i=%c", column, quotedText(text));
}

QStringList series(const char* name, int first, int last) {
    QStringList columns;
    for (int number = first; number <= last; ++number) columns << QLatin1String(name) + QString::number(number);
    return columns;
}

// The first column has no number, so 7 abbreviations are Mokhafaf and Mokhafaf1 to Mokhafaf6.
QStringList abbreviationsOf(const SearchRules& rules) {
    return QStringList{QStringLiteral("Mokhafaf")} + series("Mokhafaf", 1, rules.abbreviations - 1);
}

// Any value of the option other than "seek" means that the text may stand anywhere in a name.
Test nameTest(const CodedTable& table, const SearchRules& rules) {
    const bool ofGoods = rules.goodsHaveOwnOption && table.holdsGoods();
    const bool seeks = optionText(ofGoods ? u"SearchInMaterial" : u"SearchInSubject").toLower() == u"seek";
    return seeks ? startsWithCondition : containsCondition;
}

QStringList wordsOf(const QString& text) {
    QStringList words = SplitText(text, u"+");
    // "a++b" or a "+" at the end leaves empty words, and a Like pattern made of one would fit
    // every name.
    words.removeAll(QString());
    return words;
}

// Not every table has every column: stores have no address.
QString inAny(const CodedTable& table, const QStringList& columns, Test test, const QString& text) {
    QStringList tests;
    for (const QString& column : columns)
        if (table.has(column)) tests << test(column, text);
    // If none of the columns exists, the condition stays valid and finds nothing. The brackets
    // keep the Ors together when And joins several groups.
    return tests.isEmpty() ? QStringLiteral("(1=2)") : u'(' + tests.join(u" Or ") + u')';
}

// The words may be spread over the columns: "a+b" also finds a row with a in its name and b in its
// address. The list must not be empty, or the condition is an empty text.
QString eachInAny(const CodedTable& table, const QStringList& columns, Test test, const QStringList& words) {
    QStringList groups;
    for (const QString& word : words) groups << inAny(table, columns, test, word);
    return groups.join(u" And ");
}

// Finds names without regard to the marks of vowels, which only some writers use. If the typed text has a blank, blanks
// and half-spaces don't count either, since writers mix them. Without a blank it means a single word: "مینا" isn't in
// "کریمی ناصر".
QString barelyNamed(const CodedTable& table, const QStringList& columns, const QString& typed) {
    const QString unheeded = (typed.contains(u' ') ? QStringLiteral(u" \u00A0\u200C") : QString()) +
                             QStringLiteral(u"\u0640\u064B\u064C\u064D\u064E\u064F\u0650\u0651\u0652\u0654");
    const QString text = QString(typed).removeIf([&](QChar letter) { return unheeded.contains(letter); });
    QStringList tests;
    for (const QString& column : columns) {
        QString name = sql("%i", column);
        // One Replace is wrapped around the column for each unheeded letter, so that the column
        // loses the same letters as the typed text.
        for (const QChar letter : unheeded) name = sql("Replace(%c,%u,'')", name, QString(letter));
        if (table.has(column)) tests << sql("%c Like %c", name, quotedText(u'%' + likeEscaped(text) + u'%'));
    }
    // A text of nothing but such marks is empty by now, and its pattern would match every name.
    return tests.isEmpty() || text.isEmpty() ? QStringLiteral("(1=2)") : u'(' + tests.join(u" Or ") + u')';
}

QString either(const QString& one, const QString& other) {
    return sql("(%c) Or (%c)", one, other);
}

}  // namespace

QString startsWithCondition(const QString& column, const QString& text) {
    return sql("%i Like %c", column, quotedText(likeEscaped(text) + u'%'));
}

QString containsCondition(const QString& column, const QString& text) {
    return sql("%i Like %c", column, quotedText(u'%' + likeEscaped(text) + u'%'));
}

SearchSteps openingSearch(const CodedTable& table, const SearchRules& rules, const QString& typed) {
    const QString text = tidyTyped(typed), fullName = QStringLiteral("FullName");
    const QStringList abbreviations = abbreviationsOf(rules), words = wordsOf(text);
    const Test test = nameTest(table, rules);
    SearchSteps steps{inAny(table, abbreviations, equalsCondition, text),
                      {},
                      barelyNamed(table, {table.nameField(), fullName}, text)};
    if (rules.firstAbbreviationSeeks) steps.exact = either(steps.exact, startsWithCondition(abbreviations[0], text));
    if (text.contains(u'+') && !words.isEmpty()) {
        // Unlike in lineSearch, one column must hold all the words: either the name field or
        // FullName, not some words in each.
        steps.pattern =
            either(eachInAny(table, {table.nameField()}, test, words), eachInAny(table, {fullName}, test, words));
    } else {
        const QStringList names{fullName, table.nameField()};
        // Abbreviations join the second step only when names are matched from their start.
        steps.pattern = inAny(table, test == startsWithCondition ? names + abbreviations : names, test, text);
    }
    return steps;
}

SearchSteps lineSearch(const CodedTable& table, const SearchRules& rules, const QString& typed) {
    const QString text = tidyTyped(typed), fullName = QStringLiteral("FullName");
    const QStringList abbreviations = abbreviationsOf(rules), words = wordsOf(text);
    if (words.isEmpty()) return {};
    const Test test = nameTest(table, rules);
    const QString exact = eachInAny(table, abbreviations, equalsCondition, words);
    QStringList columns = QStringList{table.nameField()} + abbreviations;
    // A single text is also compared with the beginning of the code, whatever the option says
    // about names.
    if (!text.contains(u'+'))
        return {exact,
                either(startsWithCondition(table.codeField(), text), inAny(table, columns << fullName, test, text)),
                barelyNamed(table, {table.nameField(), fullName}, text)};
    columns << table.codeField();
    // Tables without goods are searched in FullName, the address and S4 to S11 too; inAny drops
    // those that a table lacks.
    if (!table.holdsGoods()) columns << fullName << QStringLiteral("Address") << series("S", 4, 11);
    return {exact, eachInAny(table, columns, test, words), {}};
}

QString contactSearch(const CodedTable& table, const QString& text) {
    const QStringList columns = QStringList{"Tel", "Address", "Fax", "Mobile"} + series("S", 1, 20);
    // The text is taken as one piece here, so a "+" in a telephone number is searched for like any
    // other character.
    return inAny(table, columns, containsCondition, tidyTyped(text));
}
