/*
 * Computes small arithmetic formulas over named values. The constructor sorts the infix text into
 * postfix order with a stack of waiting operations, so that brackets and priorities are settled
 * once. value() then runs the postfix list in floating point, and exactValue() runs it in
 * fractions of amounts that are divided at the very end. Both fetch named operands through the
 * caller's lookup, and the Eval functions at the end differ in where that lookup searches and how
 * strict it is.
 */
#include "catalog/formulas/Formula.h"

#include "catalog/FormInfo.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/ConversionError.h"
#include "toolkit/values/Texts.h"

#include <cmath>

namespace {

// Stands for the sign in "[Price]*-1", which binds stronger than any operation. It is no character, so that no formula
// has it.
constexpr QChar negation(0xFFFF);

// Brackets and all letters of operands have priority 0. A waiting "(" therefore stops the
// constructor from putting out operations beyond it.
int priority(QChar operation) {
    if (operation == negation) return 4;
    if (operation == u'^') return 3;
    if (operation == u'*' || operation == u'/') return 2;
    return operation == u'+' || operation == u'-' ? 1 : 0;
}

double apply(QChar operation, double first, double second) {
    switch (operation.unicode()) {
        case '+':
            return first + second;
        case '-':
            return first - second;
        case '*':
            return first * second;
        case '/':
            // "^" has no case of its own and ends in the default, which gives 0 too.
            return second == 0 ? 0 : first / second;
        default:
            return 0;
    }
}

double convert(const QString& text, bool strict) {
    if (!strict) return CleanTextToReal(text);
    if (const auto number = textToNumber(text)) return *number;
    throw ConversionError(Phrase{u"«%1» عدد نیست", u"\"%1\" is not a number", u"«%1» ليس رقما"}.text().arg(text));
}

struct Fraction {
    Amount above, below = Amount(1);
};

// Decimals are cut off, so a value below 1 has size 0. That is enough for guarding against results
// that are too large.
double sizeOf(Amount amount) {
    return std::abs(amount.truncated().toDouble());  // toDouble() is slow with many decimals
}

Amount product(Amount a, Amount b) {
    constexpr double largest = 1e25;
    if (sizeOf(a) * sizeOf(b) >= largest)
        throw ConversionError(Phrase{u"حاصل فرمول بیش از حد بزرگ است", u"The result of the formula is too large",
                                     u"ناتج الصيغة كبير جدا"});
    return a * b;
}

// Sums use a/b + c/d = (a*d + c*b) / (b*d), and a difference is the sum with the second part
// negated. A quotient multiplies by the swapped second fraction. So 100/3*3 becomes 100/3, then
// 300/3, and only the last step divides.
Fraction apply(QChar operation, Fraction first, Fraction second) {
    if (operation == u'^' || (operation == u'/' && second.above.isZero())) return {};
    if (operation == u'/') std::swap(second.above, second.below);
    if (operation == u'-') second.above = -second.above;
    // Long chains of divisions are divided out before their parts outgrow an amount.
    const auto size = [](const Fraction& f) { return std::max(sizeOf(f.above), sizeOf(f.below)); };
    const bool whole = first.below == Amount(1) && second.below == Amount(1);
    // With both denominators 1, dividing out would shrink nothing, so product() alone judges the
    // size.
    if (!whole && size(first) * size(second) >= 1e24) {
        first = {first.above / first.below};
        // In a division the second fraction is already swapped. Dividing it out would round a
        // reciprocal such as 1/3, so it stays a fraction.
        if (operation != u'/') second = {second.above / second.below};
    }
    const Amount below = product(first.below, second.below);
    if (priority(operation) == 2) return {product(first.above, second.above), below};
    return {product(first.above, second.below) + product(second.above, first.below), below};
}

}  // namespace

Formula::Formula(QStringView expression) {
    std::vector<QChar> waiting;
    QString operand;
    const auto endOperand = [&] {
        if (operand.isEmpty()) return;
        // An operand without its own pair of brackets keeps its text but is marked as not
        // readable. value() counts it as 0, or refuses it when strict, while exactValue() reads
        // its text as an amount.
        const bool readable = operand.startsWith(u'[') && operand.endsWith(u']') && operand.size() > 1;
        m_postfix.push_back({{}, readable ? operand.mid(1, operand.size() - 2) : operand, readable});
        operand.clear();
    };
    const auto output = [&] {
        m_postfix.push_back({waiting.back() == negation ? u'-' : waiting.back(), {}});
        waiting.pop_back();
    };

    bool inBrackets = false, awaitsOperand = false;
    for (const QChar letter : expression) {
        if (letter == u'[') inBrackets = true;
        const bool grouping = letter == u'(' || letter == u')';
        // Inside brackets a "-" or "/" belongs to the operand, as in "[-1]". A blank outside is no
        // operation and sticks to the operand beside it, which then is no longer readable.
        if (inBrackets || (priority(letter) == 0 && !grouping)) {
            operand += letter;
            if (letter == u']') inBrackets = false;
            continue;
        }
        // A "-" directly after an operation or "(" is a sign. It is put out as a subtraction from
        // 0: "[Price]*-1" becomes Price, 0, 1, -, *. After an operand or ")" it subtracts, and at
        // the very start it does too, with its first operand missing.
        const bool isSign = letter == u'-' && awaitsOperand && operand.isEmpty();
        awaitsOperand = letter != u')';
        endOperand();
        if (letter == u'(') {
            waiting.push_back(letter);
        } else if (isSign) {
            m_postfix.push_back({{}, QStringLiteral("0")});
            waiting.push_back(negation);
        } else if (letter == u')') {
            while (!waiting.empty() && waiting.back() != u'(') output();
            if (waiting.empty()) {
                throw ConversionError(Phrase{u"پرانتز اضافه در فرمول: %1", u"A bracket too many in the formula: %1",
                                             u"قوس زائد في الصيغة: %1"}
                                          .text()
                                          .arg(expression));
            }
            waiting.pop_back();
        } else {
            while (!waiting.empty() && priority(waiting.back()) >= priority(letter)) output();
            // Waiting operations of the same priority have been put out before, so 8-3-2 is read
            // as (8-3)-2 and gives 3.
            waiting.push_back(letter);
        }
    }
    endOperand();
    while (!waiting.empty()) {
        if (waiting.back() == u'(')
            throw ConversionError(
                Phrase{u"پرانتز باز در فرمول: %1", u"An open bracket in the formula: %1", u"قوس مفتوح في الصيغة: %1"}
                    .text()
                    .arg(expression));
        output();
    }
}

double Formula::value(const Lookup& lookup, bool strict) const {
    struct Value {
        const Item* operand;  // null: already a number
        double number;
    };
    const auto numberOf = [&](const Value& value) {
        if (!value.operand) return value.number;
        const Item& item = *value.operand;
        // Operands missing beside an operation arrive here too, as the unreadable item "missing"
        // that pop() gives for an empty stack.
        if (!item.readable) return strict ? convert(u'[' + item.text, true) : 0;
        if (item.text.isEmpty() || !item.text[0].isLetter()) return convert(item.text, strict);
        const QString text = StripSeparators(lookup(item.text)).trimmed();
        // An empty value counts as 0 even when strict; only text that is no number is an error.
        return text.isEmpty() ? 0 : convert(text, strict);
    };

    static const Item missing{{}, {}, false};
    std::vector<Value> stack;
    const auto pop = [&] {
        if (stack.empty()) return Value{&missing, 0};
        const Value top = stack.back();
        stack.pop_back();
        return top;
    };
    for (const Item& item : m_postfix) {
        if (item.operation.isNull()) {
            stack.push_back({&item, 0});
            continue;
        }
        const Value second = pop(), first = pop();
        // The left side is read in a statement of its own, since C++ leaves the order of arguments
        // open. Lookups and errors thus come in reading order.
        const double left = numberOf(first);
        stack.push_back({nullptr, apply(item.operation, left, numberOf(second))});
    }
    if (stack.empty()) return 0;
    const Value result = stack.back();
    if (!result.operand) return CleanTextToReal(numberText(result.number));  // 15 digits: 0.1 + 0.2 is 0.3
    return convert(result.operand->text, true);
}

Amount asInvoiced(Amount value) {
    const int decimals = numberFormat().roundFactor;
    return decimals > 0 ? value.rounded(decimals) : value.truncated();
}

Amount Formula::exactValue(const Lookup& lookup) const {
    std::vector<Fraction> stack;
    const auto pop = [&] {
        if (stack.empty()) return Fraction{};
        const Fraction top = stack.back();
        stack.pop_back();
        return top;
    };
    for (const Item& item : m_postfix) {
        if (!item.operation.isNull()) {
            const Fraction second = pop(), first = pop();
            stack.push_back(apply(item.operation, first, second));
            continue;
        }
        // Operands that begin with a letter are names; the others are numbers and never reach the
        // lookup.
        const bool named = item.readable && !item.text.isEmpty() && item.text[0].isLetter();
        const QString text = latinDigits(named ? lookup(item.text) : item.text);
        stack.push_back({amountOrZero(text)});
    }
    const Fraction result = pop();
    // The denominator is 1 unless something was divided, and apply() has already turned a division
    // by 0 into 0.
    return result.above / result.below;
}

double EvalMasterExpression(const QString& expression, TFormInfo& form) {
    const auto header = [&](const QString& name) {
        // An unknown column gives empty text, which value() counts as 0 rather than as an error.
        const TZyColumn* column = form.MasterColumn.ColumnByName(name);
        return column ? column->Value() : QString();
    };
    return Formula(expression).value(header, true);
}

double EvalRamTableExpression(const QString& expression, int row, const GridTable& table) {
    return Formula(expression).value([&](const QString& name) { return table.GetByField(name, row); }, false);
}

Amount EvalFormValueExpression(const QString& expression, TFormInfo& form, const QString& place) {
    return Formula(expression).exactValue([&](const QString& name) {
        // With the place "Master.", the name "Qty" is read as "Master.Qty", while "Detail.Qty"
        // stays as it is.
        return form.GetValue(name.contains(u'.') ? name : place + name);
    });
}

Amount EvalQueryRecordExpression(const QString& expression, TFormInfo& form, const TZyQuery& record) {
    return Formula(expression).exactValue([&](const QString& name) {
        return name.contains(u'.') ? form.GetValue(name) : record.text(name);
    });
}
