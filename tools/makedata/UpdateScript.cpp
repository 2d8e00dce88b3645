#include "UpdateScript.h"

#include "Schema.h"

#include <QRegularExpression>

namespace {

QStringList columnsOf(QString block) {
    static const QRegularExpression comment(QStringLiteral("--[^\n]*"));
    block.remove(comment);
    QStringList columns{QString()};
    int depth = 0;
    for (const QChar character : std::as_const(block)) {
        if (character == QLatin1Char('(')) ++depth;
        if (character == QLatin1Char(')')) --depth;
        if (character == QLatin1Char(',') && depth == 0)
            columns << QString();
        else
            columns.last() += character;
    }
    for (QString& column : columns) column = column.simplified();
    return columns;
}

QString plain(QString name) {
    return name.remove(QLatin1Char('[')).remove(QLatin1Char(']'));
}

QString addTables(const QString& text) {
    static const QRegularExpression table(QStringLiteral(R"(CREATE TABLE (\S+) \((.*?)\n\);)"),
                                          QRegularExpression::DotMatchesEverythingOption);
    QString script;
    for (auto found = table.globalMatch(text); found.hasNext();) {
        const auto match = found.next();
        const QString name = match.captured(1);
        const QStringList columns = columnsOf(match.captured(2));
        script += QStringLiteral(
                      "if not exists (select * from sysobjects where name='%1' and xtype='U')\n"
                      "  CREATE TABLE %2 (%3)\ngo\n")
                      .arg(plain(name), name, columns.join(QStringLiteral(", ")));
        for (const QString& column : columns) {
            if (column.contains(QLatin1String("PRIMARY KEY"))) continue;
            script += QStringLiteral(
                          "if not exists (select * from syscolumns where id=OBJECT_ID('%1') and name='%2')\n"
                          "  ALTER TABLE %3 ADD %4\n")
                          .arg(plain(name), plain(column.section(QLatin1Char(' '), 0, 0)), name, column);
        }
        script += QLatin1String("go\n");
    }
    return script;
}

QString addIndexes(const QString& text) {
    static const QRegularExpression index(QStringLiteral("CREATE (?:UNIQUE )?INDEX [^;]+;"));
    QString script;
    for (auto found = index.globalMatch(text); found.hasNext();)  // fails where it exists
        script += QStringLiteral("BEGIN TRY %1 END TRY BEGIN CATCH END CATCH\ngo\n").arg(found.next().captured());
    return script;
}

// Views, triggers and procedures hold no rows, so they are made anew.
QString replaceObject(const QString& text) {
    static const QRegularExpression object(QStringLiteral(R"(^CREATE (VIEW|TRIGGER|PROCEDURE) (\w+))"),
                                           QRegularExpression::MultilineOption);
    const auto match = object.match(text);
    if (!match.hasMatch()) return {};
    return QStringLiteral("if exists (select * from sysobjects where name='%2') DROP %1 %2\ngo\n%3go\n")
        .arg(match.captured(1), match.captured(2), text.mid(match.capturedStart()));
}

}  // namespace

QString updateScript(const QString& schemaFolder) {
    QString script = QStringLiteral("-- Brings an older company database up to date. Made by the build.\n");
    for (const QString& file : scriptsOf(schemaFolder)) {
        for (const Batch& batch : batchesOf(file))
            script += addTables(batch.text) + addIndexes(batch.text) + replaceObject(batch.text);
    }
    return script;
}
