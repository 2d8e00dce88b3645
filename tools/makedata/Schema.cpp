#include "Schema.h"

#include <QDir>
#include <QRegularExpression>

namespace {

QString copyOfTable(const QString& directive, const QString& script, const Place& place) {
    static const QRegularExpression form(QStringLiteral(R"(^(\w+) = (\w+)((?:, .*)?)$)"));
    const auto match = form.match(directive);
    if (!match.hasMatch()) throw SourceError(place, QStringLiteral("should read \"-- @copy NEW = TABLE\""));

    const QRegularExpression block(QStringLiteral(R"(CREATE TABLE %1 \((.*?)\n\);)").arg(match.captured(2)),
                                   QRegularExpression::DotMatchesEverythingOption);
    const auto table = block.match(script);
    if (!table.hasMatch())
        throw SourceError(place, QStringLiteral("no table %1 above this line").arg(match.captured(2)));

    QString columns = table.captured(1);
    for (const QString& change : match.captured(3).split(QStringLiteral(", "), Qt::SkipEmptyParts)) {
        const QStringList names = change.split(QStringLiteral(" > "));
        if (change == QLatin1String("plain key"))
            columns.remove(QStringLiteral(" IDENTITY(1,1) PRIMARY KEY"));
        else if (names.size() == 2)
            columns.replace(QRegularExpression(QStringLiteral(R"(\b%1(?=\w* [a-z]+))").arg(names[0])), names[1]);
        else
            throw SourceError(place, QStringLiteral("\"%1\" is neither \"plain key\" nor \"A > B\"").arg(change));
    }
    return QStringLiteral("CREATE TABLE %1 (%2\n);").arg(match.captured(1), columns);
}

}  // namespace

std::vector<Batch> batchesOf(const QString& file) {
    const QString script = readText(file);
    const QStringList lines = script.split(QLatin1Char('\n'));
    const QString copyMark = QStringLiteral("-- @copy ");

    std::vector<Batch> batches{{{file, 1}, {}}};
    qsizetype position = 0;
    for (int i = 0; i < lines.size(); ++i) {
        const Place next{file, i + 2};
        if (lines[i].trimmed().compare(QLatin1String("go"), Qt::CaseInsensitive) == 0) {
            batches.push_back({next, {}});
        } else if (lines[i].startsWith(copyMark)) {
            const Place here{file, i + 1};
            batches.push_back({here, copyOfTable(lines[i].mid(copyMark.size()), script.left(position), here)});
            batches.push_back({next, {}});
        } else {
            batches.back().text += lines[i] + QLatin1Char('\n');
        }
        position += lines[i].size() + 1;
    }
    return batches;
}

QStringList scriptsOf(const QString& folder) {
    QStringList files;
    for (const QString& name : QDir(folder).entryList({QStringLiteral("*.sql")}, QDir::Files, QDir::Name))
        files << QDir(folder).filePath(name);
    return files;
}

void runScript(sqlserver::Connection& connection, const QString& file) {
    for (Batch& batch : batchesOf(file)) {
        if (batch.text.trimmed().isEmpty()) continue;
        try {
            connection.run(batch.text);
        } catch (const sqlserver::Error& error) {
            batch.place.line += std::max(error.line(), 1) - 1;
            throw SourceError(batch.place, error.message());
        }
    }
}

void runScripts(sqlserver::Connection& connection, const QString& folder) {
    for (const QString& file : scriptsOf(folder)) runScript(connection, file);
}
