#include "toolkit/table/OtherNames.h"

#include "session/Services.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/ShownLines.h"

namespace {

constexpr Phrase othersHere{
    u"نام این کدها در این دفاتر چیز دیگری است. کد به حساب می‌آید، نه نام:",
    u"These codes have other names in these books. The codes count, not the names:",
    u"لهذه الرموز أسماء أخرى في هذه الدفاتر. المعتمد هو الرمز لا الاسم:"},
    otherName{u"%1: %2 (در برگه: %3)", u"%1: %2 (in the sheet: %3)", u"%1: %2 (في الورقة: %3)"};

}  // namespace

QString bareName(const QString& text) {
    return latinDigits(comparableText(text)).remove(u'\u200c').remove(u' ');
}

bool areOtherNames(const QString& one, const QString& other) {
    const QString name = bareName(one), otherName = bareName(other);
    return !name.isEmpty() && !otherName.isEmpty() && name != otherName;
}

void OtherNames::add(const QString& code, const QString& name, const QString& inSheet) {
    m_lines += otherName.text().arg(code, name, inSheet.simplified());
}

void OtherNames::tell() const {
    if (!m_lines.isEmpty()) ShowInfoBox(othersHere + u'\n' + shownLines(m_lines));
}
