/*
 * Works out how many characters the codes of a level have, by adding up the options of that level
 * and those above it. A text that names levels is first turned into numbers, then each number into
 * a length.
 */
#include "actions/engines/accounts/CodeLevels.h"

#include "actions/ScriptError.h"
#include "catalog/Options.h"
#include "session/Texts.h"

namespace {

int digitOf(QChar letter, const QString& levels) {
    static constexpr Phrase noLevel{u"«%1» سطح حساب نیست", u"\"%1\" is not a level of accounts",
                                    u"«%1» ليس مستوى حساب"};
    // Digits of other scripts, such as Persian ones, pass this test too and give their value.
    if (!letter.isDigit()) throw ScriptError(noLevel.text().arg(levels));
    return letter.digitValue();
}

int neededOption(const QString& name) {
    static constexpr Phrase noNumber{u"تنظیم «%1» عدد نیست", u"The option \"%1\" is not a number",
                                     u"الخيار «%1» ليس رقما"};
    bool isNumber = false;
    const int number = optionText(name).toInt(&isNumber);
    if (!isNumber) throw ScriptError(noNumber.text().arg(name));
    return number;
}

std::vector<int> namedLevels(const QString& text) {
    std::vector<int> levels;
    if (text.size() == 1 || text.contains(u'-')) {
        // Digits stand at even places, so 1-3-4 is read at 0, 2 and 4.
        for (qsizetype at = 0; at < text.size(); at += 2) levels.push_back(digitOf(text[at], text));
    } else if (text.contains(u'>') || text.contains(u'<')) {
        const bool signLeads = text[0] == u'>' || text[0] == u'<';  // ">3" means "3>", typed from right to left
        const int bound = digitOf(text[signLeads ? 1 : 0], text);
        const bool deeper = text.contains(u'>');
        // With 3> and a level count of 5 the levels are 4 and 5; with 3< they are 1 and 2.
        const int last = deeper ? neededOption(QStringLiteral("SubjectLevelCount")) : bound - 1;
        for (int level = deeper ? bound + 1 : 1; level <= last; ++level) levels.push_back(level);
    }
    return levels;
}

}  // namespace

int codeLength(const QString& scheme, int level) {
    int length = 0;
    for (int above = 0; above < level; ++above) {
        const QString name = QStringLiteral("%1Level%2").arg(scheme).arg(above);
        // A blank option is passed over here, whereas accountCodeLengths() treats it as an error.
        if (!optionText(name).trimmed().isEmpty()) length += neededOption(name);
    }
    return length;
}

QSet<int> accountCodeLengths(const QString& levels) {
    QSet<int> lengths;
    for (const int level : namedLevels(levels.trimmed())) {
        int length = 0;
        // If SubjectLevel0 is 2 and SubjectLevel1 is 3, level 2 has codes of five characters.
        // Level 0 comes to no length and is left out.
        for (int above = 0; above < level; ++above) length += neededOption(QStringLiteral("SubjectLevel%1").arg(above));
        if (length != 0) lengths.insert(length);
    }
    return lengths;
}
