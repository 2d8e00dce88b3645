// Types as Transact-SQL declares them, and how a value gets there.
#include "sqlserver/engine/Functions.h"

namespace sqlserver {
namespace {

struct TypeName {
    const char* name;
    Type type;
};

// Searched from the top by parseType, which compares names in lower case. Several names share a
// Type, so code that must tell decimal from float, or date from datetime, looks at
// DeclaredType::base instead.
constexpr TypeName typeNames[] = {
    {"int", Type::Integer},        {"integer", Type::Integer},
    {"tinyint", Type::Integer},    {"smallint", Type::Integer},
    {"bigint", Type::Integer},     {"float", Type::Float},
    {"real", Type::Float},         {"decimal", Type::Float},
    {"numeric", Type::Float},      {"money", Type::Float},
    {"smallmoney", Type::Float},   {"bit", Type::Bit},
    {"nvarchar", Type::Text},      {"varchar", Type::Text},
    {"nchar", Type::Text},         {"char", Type::Text},
    {"ntext", Type::Text},         {"text", Type::Text},
    {"sysname", Type::Text},       {"uniqueidentifier", Type::Text},
    {"datetime", Type::DateTime},  {"smalldatetime", Type::DateTime},
    {"datetime2", Type::DateTime}, {"date", Type::DateTime},
    {"time", Type::DateTime},      {"image", Type::Binary},
    {"varbinary", Type::Binary},   {"binary", Type::Binary},
    {"timestamp", Type::Binary},
};

// Gives the second argument of to_int with its comma: ", 'tinyint'" for tinyint, nothing for int
// and integer.
QString integerType(const DeclaredType& type) {
    return type.base == u"int" || type.base == u"integer" ? QString() : QStringLiteral(", '%1'").arg(type.base);
}

// Wraps the date for the two types that hold half of it: date gives date_only(...), time gives
// time_only(...). The others keep the expression unchanged.
QString dateOfType(const QString& date, const DeclaredType& type) {
    return type.base == u"date" || type.base == u"time" ? QStringLiteral("%1_only(%2)").arg(type.base, date) : date;
}

}  // namespace

// Cuts at the first bracket, looks up the base, and then reads the numbers: "decimal (18, 2)"
// gives the base decimal, length 18 and scale 2.
std::optional<DeclaredType> parseType(QStringView declared) {
    const qsizetype bracket = declared.indexOf(u'(');
    QString base = (bracket < 0 ? declared : declared.left(bracket)).trimmed().toString().toLower();
    // The length is already cut off here, so "[nvarchar](50)" loses its square brackets too.
    if (base.startsWith(u'[') && base.endsWith(u']')) base = base.sliced(1, base.size() - 2);
    for (const TypeName& known : typeNames) {
        if (base != QLatin1String(known.name)) continue;
        DeclaredType type{base, known.type, -1, 0};
        // Set before the early return below, because money is usually declared without numbers and
        // would otherwise keep a scale of 0.
        if (type.isMoney()) type.scale = 4;
        if (bracket < 0) return type;
        const QStringView inner = declared.sliced(bracket + 1);
        const QStringView numbers = inner.left(inner.indexOf(u')'));
        const qsizetype comma = numbers.indexOf(u',');
        bool isNumber = false;
        const int length = numbers.left(comma < 0 ? numbers.size() : comma).trimmed().toInt(&isNumber);
        // In "nvarchar(max)" the text isn't a number, so the length stays -1, which means
        // unlimited.
        if (isNumber) type.length = length;
        if (comma >= 0) type.scale = numbers.sliced(comma + 1).trimmed().toInt();
        return type;
    }
    return {};
}

// Builds nested calls from the inside out: a conversion function first, then a CAST that gives the
// result its affinity. Texts and dates also get a COLLATE, since a computed value has no column to
// take the collation from. For decimal(18, 2) the result is CAST(to_decimal(x, 2) AS REAL); the
// precision 18 isn't used.
QString castExpression(const QString& expression, const DeclaredType& type, const QString& style) {
    // Carries its own comma, so that it can be appended even when there is no style. Only dates
    // and texts take it.
    const QString styleArgument = style.isEmpty() ? QString() : QStringLiteral(", ") + style;
    switch (type.type) {
        case Type::Integer:
            return QStringLiteral("CAST(to_int(%1%2) AS INTEGER)").arg(expression, integerType(type));
        case Type::Bit:
            return QStringLiteral("CAST(to_bit(%1) AS INTEGER)").arg(expression);
        case Type::Float:
            return type.hasScale()
                       ? QStringLiteral("CAST(to_decimal(%1, %2) AS REAL)").arg(expression, QString::number(type.scale))
                       : QStringLiteral("CAST(to_float(%1) AS REAL)").arg(expression);
        case Type::DateTime:
            return QStringLiteral("CAST(%1 AS TEXT) COLLATE %2")
                .arg(dateOfType(QStringLiteral("to_date(%1%2)").arg(expression, styleArgument), type),
                     QLatin1String(textCollation));
        case Type::Binary:
            return QStringLiteral("CAST(%1 AS BLOB)").arg(expression);
        case Type::Text:
            break;
    }
    const QString length = QString::number(type.length);
    // The length is always passed, as -1 if there is none. For char(10) this grows into
    // padded(to_text(x, 10), 10) before the CAST is put around it.
    QString text = QStringLiteral("to_text(%1, %2%3)").arg(expression, length, styleArgument);
    if (type.isPadded()) text = QStringLiteral("padded(%1, %2)").arg(text, length);
    return QStringLiteral("CAST(%1 AS TEXT) COLLATE %2").arg(text, QLatin1String(textCollation));
}

// Uses the same conversions as castExpression but without CAST and COLLATE: the column that
// receives the value brings its own affinity and collation. Texts are converted without their
// declared length, and char isn't padded here.
QString assignExpression(const QString& expression, const DeclaredType& type) {
    switch (type.type) {
        case Type::Integer:
            return QStringLiteral("to_int(%1%2)").arg(expression, integerType(type));
        case Type::Bit:
            return QStringLiteral("to_bit(%1)").arg(expression);
        case Type::Float:
            return type.hasScale() ? QStringLiteral("to_decimal(%1, %2)").arg(expression, QString::number(type.scale))
                                   : QStringLiteral("to_float(%1)").arg(expression);
        case Type::DateTime:
            return dateOfType(QStringLiteral("to_date(%1)").arg(expression), type);
        // Binary values are written as they are, with no conversion function.
        case Type::Binary:
            return expression;
        case Type::Text:
            break;
    }
    return QStringLiteral("to_text(%1)").arg(expression);
}

}  // namespace sqlserver
