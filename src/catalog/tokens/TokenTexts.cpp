// What the names in brackets of stored texts stand for: three sets of names, each for statements and for plain texts.
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/tokens/SqlTokens.h"
#include "catalog/tokens/Tokens.h"
#include "catalog/tokens/ValueNames.h"
#include "session/Session.h"
#include "sqlserver/Server.h"

namespace {

// The null character counts as a break here, as it does in expandSql() when breaks are dropped.
bool isBreak(QChar letter) {
    return letter == u'\r' || letter == u'\n' || letter.isNull();
}

QString withoutBreaks(QString text) {
    text.removeIf(isBreak);
    return text;
}

// In so short a text this takes a fraction of the time of contains().
bool has(QStringView name, QChar letter) {
    return std::ranges::find(name, letter) != name.end();
}

QString zeroWhenEmpty(const QString& value) {
    const QString text = value.trimmed();
    return text.isEmpty() ? QStringLiteral("0") : text;
}

// Of the variables only those that name a document, a store, an account, or begin with "Var" reach a statement.
bool isHiddenVariable(QStringView name) {
    if (!has(name, u'V') || !name.contains(u"Variable")) return false;  // the first test is much cheaper
    for (const QStringView shown :
         {u"Variable.FactorNum", u"Variable.AnbarColCode", u"Variable.SubjectCode", u"Variable.Var"}) {
        // "Variable.VarRate" is shown because it contains "Variable.Var", while "Variable.Price"
        // stays hidden.
        if (name.contains(shown)) return false;
    }
    return true;
}

TokenValue storedToken(TFormInfo& form, QStringView name) {
    // A name without a point is a placeholder. One with a point is a place and a field, where a
    // hidden variable comes out as '' in bare SQL and as nothing in plain text.
    if (!has(name, u'.')) return placeholderValue(name, form.filter, form.ActiveYear);
    return isHiddenVariable(name) ? TokenValue{.kind = TokenValue::EmptyText} : namedValue(form, name);
}

// A name that is no column reads back as itself, and the definition wrote it.
bool isConstant(const TFormInfo& form, const QString& name) {
    if (name.contains(u'.') || name.contains(u'[')) return false;
    // Has to agree with GetValue(), which returns the name itself under the same conditions: no
    // grid, or no column by field or display name.
    return !form.Grid || (form.Grid->fieldIndex(name) < 0 && form.Grid->nameIndex(name) < 0);
}

QString kindCode(const TFormInfo& form, QStringView kind) {
    const auto is = [kind](QStringView name) { return kind.compare(name, Qt::CaseInsensitive) == 0; };
    // A kind other than these three gives "0".
    return QString::number(is(u"AType") ? form.AType : is(u"SType") ? form.SType : is(u"VType") ? form.VType : 0);
}

constexpr QStringView kindPrefix = u"Forminfo.";

TokenValue formToken(TFormInfo& form, QStringView token) {
    // A token ends at the first "]", so "[[Name]" would otherwise leave a bracket in the name.
    const QString name = token.toString().remove(u'[');
    if (name.startsWith(kindPrefix, Qt::CaseInsensitive)) return {kindCode(form, name.mid(kindPrefix.size()))};
    TokenValue value = name == u"DateEmrooz" ? placeholderValue(name) : namedValue(form, name);
    if (isConstant(form, name) && name != u"DateEmrooz") value.kind = TokenValue::Sql;
    // The kind has to be settled before this: SQL from the definition keeps its inner line breaks,
    // data lose theirs, and blank text of either kind becomes "0".
    value.text = zeroWhenEmpty(value.kind == TokenValue::Sql ? value.text : withoutBreaks(value.text));
    return value;
}

}  // namespace

void TFormInfo::CopyValue(const QString& target, const QString& source) {
    const TokenValue value = namedValue(*this, source);
    // The mark as SQL travels with the value, and a constant from the definition gains it;
    // SetValue() is given only the text.
    if (value.kind == TokenValue::Sql || isConstant(*this, source)) return SetSqlValue(target, value.text);
    SetValue(target, value.text);
}

QString TFormInfo::ExpandSqlText(const QString& text, bool keepBreaks) {
    const auto valueOf = [this](QStringView name) { return storedToken(*this, name); };
    const QString result =
        text.contains(u'[') ? expandSql(text, valueOf, keepBreaks ? LineBreaks::Keep : LineBreaks::Drop) : text;
    if (result == u"Name='Select?'")
        return QStringLiteral("Name=") + sqlserver::literal(session().ProgramName.trimmed());
    return result;
}

QString TFormInfo::ExpandPlainText(const QString& text) {
    // Only the text is used, since the kind matters to statements alone.
    return expand(text, u"[", [this](const Token& token) { return storedToken(*this, token.name).text; });
}

QString ResolveFormTokens(TFormInfo& form, const QString& text) {
    // Takes the breaks out of constants, too, which formToken() leaves in.
    return expand(text, u"[", [&](const Token& token) { return withoutBreaks(formToken(form, token.name).text); });
}

QString ResolveFormTokensInSql(TFormInfo& form, const QString& statement) {
    return expandSql(statement, [&](QStringView name) { return formToken(form, name); });
}

QString ResolveKindTokens(const TFormInfo& form, QString text) {
    // Replaces these three tokens in any case of letters and leaves other bracketed names as they
    // are.
    for (const QStringView kind : {u"AType", u"SType", u"VType"})
        text.replace(QStringLiteral("[%1%2]").arg(kindPrefix, kind), kindCode(form, kind), Qt::CaseInsensitive);
    return text;
}

QString ResolveQueryTokens(TZyQuery& query, const QString& text) {
    return expand(text, u"[", [&](const Token& token) { return zeroWhenEmpty(query.text(token.name)); });
}

QString ResolveQueryTokensInSql(TZyQuery& query, const QString& statement) {
    // Field values go in as data, so expandSql() spells them by where the token stands; an empty
    // field is "0" even within a literal.
    return expandSql(statement, [&](QStringView name) { return TokenValue{zeroWhenEmpty(query.text(name))}; });
}
