// Stored texts with names in brackets, filled in. Values that land inside a quoted text of a statement are escaped, so
// a typed apostrophe stays a letter; outside quotes they go in as they are, because definitions keep whole conditions
// in variables and options.
#include "catalog/FormInfo.h"
#include "catalog/Tokens.h"
#include "session/Session.h"
#include "sqlserver/Server.h"

namespace {

bool isBreak(QChar letter) {
    return letter == u'\r' || letter == u'\n' || letter.isNull();
}

QString withoutBreaks(QString text) {
    text.removeIf(isBreak);
    return text;
}

QString zeroWhenEmpty(const QString& value) {
    const QString text = value.trimmed();
    return text.isEmpty() ? QStringLiteral("0") : text;
}

// Of the variables only those that name a document, a store, an account, or begin with "Var" reach a statement.
bool isHiddenVariable(QStringView name) {
    if (!name.contains(u'V') || !name.contains(u"Variable")) return false;  // the first test is much cheaper
    for (const QStringView shown :
         {u"Variable.FactorNum", u"Variable.AnbarColCode", u"Variable.SubjectCode", u"Variable.Var"}) {
        if (name.contains(shown)) return false;
    }
    return true;
}

}  // namespace

QString TFormInfo::ExpandSqlText(const QString& text, bool keepBreaks) {
    QString result = text;
    if (text.contains(u'[')) {
        bool quoted = false;
        result = expand(keepBreaks ? text : withoutBreaks(text), u"[", [&](const Token& token, const QString& before) {
            if (token.plain.count(u'\'') % 2) quoted = !quoted;
            QString value;
            if (!token.name.contains(u'.')) {
                value = placeholderNamed(token.name);
            } else if (!isHiddenVariable(token.name)) {
                value = GetValue(token.name).trimmed();
            } else if (!quoted) {
                return QStringLiteral("''");
            }
            if (quoted) return value.replace(u'\'', QStringLiteral("''"));
            return value.isEmpty() && QStringView(before).trimmed().endsWith(u'=') ? QStringLiteral("0") : value;
        });
    }
    if (result == u"Name='Select?'")
        return QStringLiteral("Name=") + sqlserver::literal(session().ProgramName.trimmed());
    return result;
}

QString ResolveFormTokens(TFormInfo& form, const QString& text) {
    return expand(text, u"[", [&](const Token& token, const QString&) {
        QString name = token.name.toString();
        name.remove(u'[');
        QString value;
        if (name == u"DateEmrooz") {
            value = ResolvePlaceholder(QStringLiteral("[DateEmrooz]"));
        } else if (name.startsWith(u"forminfo.", Qt::CaseInsensitive)) {
            const QString kind = name.mid(9).toLower();
            value = kind == u"atype"   ? QString::number(form.AType)
                    : kind == u"stype" ? QString::number(form.SType)
                    : kind == u"vtype" ? QString::number(form.VType)
                                       : QString();
        } else {
            value = form.GetValue(name);
        }
        return zeroWhenEmpty(withoutBreaks(value));
    });
}

QString ResolveQueryTokens(TZyQuery& query, const QString& text) {
    return expand(text, u"[",
                  [&](const Token& token, const QString&) { return zeroWhenEmpty(query.text(token.name)); });
}
