/*
 * Asks for a lower and an upper document number and turns them into an SQL condition and a small
 * text file. All of it hangs on m_asked: until ask() has succeeded, narrow() adds no range and
 * remember() writes nothing. lastRange() reads the file back as mere text for the caption of the
 * questions.
 */
#include "forms/document/commands/upkeep/NumberRange.h"

#include "forms/document/commands/upkeep/StoredWrites.h"
#include "session/Prompts.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QFile>

QString NumberRange::lastRange() const {
    static constexpr Phrase last{u"آخرین بازه وارد شده [ %1 - %2 ]", u"Last range [ %1 - %2 ]",
                                 u"آخر نطاق [ %1 - %2 ]"};
    QFile file(m_file);
    if (!file.open(QIODevice::ReadOnly)) return {};
    const QStringList lines = SplitText(QString::fromUtf8(file.readAll()).trimmed(), u"\n");
    // A file with more or fewer than two lines counts as no range, and the caption stays empty.
    return lines.size() == 2 ? last.text().arg(lines[0], lines[1]) : QString();
}

bool NumberRange::ask(const QString& title, const QString& lowerLabel, const QString& upperLabel) {
    const auto answer = [&](const QString& label) {
        return askValue({.title = title, .label = label, .caption = lastRange()}).trimmed();
    };
    const QString lower = answer(lowerLabel), upper = lower.isEmpty() ? lower : answer(upperLabel);
    if (upper.isEmpty()) return false;
    // Either call throws on a bad answer, so m_asked is set after both.
    m_lower = documentNumberIn(lower);
    m_upper = documentNumberIn(upper);
    return m_asked = true;
}

// Keeps the range, which the next question mentions but doesn't fill in. So a file that can't be written is no failure.
void NumberRange::remember() const {
    if (!m_asked) return;
    QDir().mkpath(QFileInfo(m_file).path());
    if (QFile file(m_file); file.open(QIODevice::WriteOnly))
        file.write(QStringLiteral("%1\n%2\n").arg(m_lower).arg(m_upper).toUtf8());
}

QString NumberRange::narrow(const QString& condition, const QString& field) const {
    // The brackets keep an Or inside the condition from bypassing the range, which includes both
    // of its ends.
    return m_asked ? sql("(%c) And %c Between %n And %n", condition, field, m_lower, m_upper) : sql("(%c)", condition);
}
