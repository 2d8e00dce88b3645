/*
 * Works out a typed expression by recursive descent: sum calls product, product calls factor, and
 * factor calls number or, inside brackets, sum again. All of them eat from the front of one shared
 * view, m_rest, so the order of the calls is the precedence of the signs. Any fault leaves as a
 * std::runtime_error whose text is ready for the user.
 */
#include "dialogs/tools/Arithmetic.h"

#include "session/Texts.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypedNumber.h"

#include <QRegularExpression>

#include <cmath>

namespace {

constexpr double largest = 1e22;
constexpr int longest = 500;

constexpr Phrase incomplete{u"عبارت کامل نیست.", u"This can't be worked out.", u"العبارة غير مكتملة."},
    byZero{u"تقسیم بر صفر ممکن نیست.", u"Nothing can be divided by zero.", u"لا يمكن القسمة على صفر."},
    tooLarge{u"عدد بیش از حد بزرگ است.", u"The number is too large.", u"العدد كبير جدا."};

[[noreturn]] void fail(const Phrase& reason) {
    throw std::runtime_error(reason.text().toStdString());
}

// Takes an estimate in double, made before the exact operation, so a result of 1e22 or more is
// refused without being computed.
void checkSize(double estimate) {
    if (std::abs(estimate) >= largest) fail(tooLarge);
}

class Reader {
public:
    explicit Reader(const QString& text) : m_rest(text) {}

    // What sum leaves over is an error: "2)3" stops at the bracket and fails here.
    Amount whole() {
        const Amount value = sum();
        if (!m_rest.isEmpty()) fail(incomplete);
        return value;
    }

private:
    struct Term {
        Amount value;
        bool isPercent = false;  // alone after + or -, it is a share of what stands before
    };

    bool take(QStringView signs) {
        if (m_rest.isEmpty() || !signs.contains(m_rest.front())) return false;
        m_rest = m_rest.mid(1);
        return true;
    }

    static Amount times(Amount one, Amount other) {
        checkSize(one.toDouble() * other.toDouble());
        return one * other;
    }

    // A percent is taken of the running total, not of the first number: "200-10%+10%" goes from
    // 200 to 180 and then to 198.
    Amount sum() {
        Amount total = product().value;
        for (bool adds; (adds = take(u"+")) || take(u"-");) {
            const Term term = product();
            const Amount change = term.isPercent ? times(total, term.value) : term.value;
            total += adds ? change : -change;
        }
        return total;
    }

    // A lone factor keeps its percent mark for sum, but a multiplication or division builds a new
    // Term without it: "200+50%×10" adds 5 and gives 205.
    Term product() {
        Term result = factor();
        for (bool multiplies; (multiplies = take(u"*×")) || take(u"÷");) {
            const Amount other = factor().value;
            if (!multiplies && other.isZero()) fail(byZero);
            if (!multiplies) checkSize(result.value.toDouble() / other.toDouble());
            result = {multiplies ? times(result.value, other) : result.value / other};
        }
        return result;
    }

    Term factor() {
        if (take(u"-")) return {-factor().value};
        const bool bracket = take(u"(");
        const Amount value = bracket ? sum() : number();
        if (bracket && !take(u")")) fail(incomplete);
        return take(u"%٪") ? Term{value / Amount(100), true} : Term{value};
    }

    Amount number() {
        // Cutting the unread rest from the start leaves just what was taken: for "12+3" the rest
        // is "+3", which leaves "12".
        const QStringView start = m_rest;
        while (take(u"0123456789.")) {
        }
        const TypedNumber typed = readTypedNumber(start.chopped(m_rest.size()).toString(), {.isMoney = true});
        if (!typed.fault.isEmpty()) throw std::runtime_error(typed.fault.toStdString());
        const auto value = Amount::parse(typed.text);
        if (!value) fail(incomplete);
        return *value;
    }

    QStringView m_rest;
};

}  // namespace

Amount calculate(const QString& expression) {
    // A separator goes only when exactly three digits follow: "12/500" becomes 12500, while "1,25"
    // keeps its comma and is refused later. The digits must be Latin by then, as \d matches no
    // others here.
    static const QRegularExpression grouping(QStringLiteral("\\s|[,/٬](?=\\d{3}(?!\\d))"));
    // Brackets and leading minus signs each nest one call deeper, so this limit also bounds the
    // depth of the recursion.
    if (expression.size() > longest) fail(incomplete);
    const QString plain = latinDigits(expression).replace(u'٫', u'.').remove(grouping);
    return Reader(plain).whole();
}
