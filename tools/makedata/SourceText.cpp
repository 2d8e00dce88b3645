#include "SourceText.h"

#include <QDir>
#include <QFile>

QString Place::text() const {
    return QDir().relativeFilePath(file) + u':' + QString::number(line);
}

SourceError::SourceError(const Place& place, const QString& message)
    : std::runtime_error((place.text() + QStringLiteral(": ") + message).toStdString()) {}

QStringList SourceLine::childTexts() const {
    QStringList texts;
    for (const SourceLine& child : children) {
        texts << child.text;
        for (const QString& deeper : child.childTexts()) texts << QStringLiteral("  ") + deeper;
    }
    return texts;
}

QString readText(const QString& file) {
    QFile source(file);
    if (!source.open(QIODevice::ReadOnly)) throw SourceError({file, 1}, QStringLiteral("can't be read"));
    const QByteArray bytes = source.readAll();
    const QString text = QString::fromUtf8(bytes);
    if (text.contains(QChar::ReplacementCharacter)) {
        const int line = int(text.left(text.indexOf(QChar::ReplacementCharacter)).count(QLatin1Char('\n'))) + 1;
        throw SourceError({file, line}, QStringLiteral("this is no UTF-8 text"));
    }
    return text;
}

std::vector<SourceLine> readLines(const QString& file) {
    struct Level {
        qsizetype indent;
        std::vector<SourceLine>* lines;
    };
    std::vector<SourceLine> top;
    std::vector<Level> open{{0, &top}};  // innermost last

    const QStringList texts = readText(file).split(QLatin1Char('\n'));
    for (int i = 0; i < texts.size(); ++i) {
        const QString text = texts[i].trimmed();
        if (text.isEmpty() || text.startsWith(QLatin1Char('#'))) continue;
        const Place place{file, i + 1};
        const qsizetype indent = texts[i].indexOf(text);
        if (texts[i].left(indent).contains(QLatin1Char('\t')))
            throw SourceError(place, QStringLiteral("indent with blanks, not with tabs"));
        if (indent > open.back().indent) {
            if (open.back().lines->empty())
                throw SourceError(place, QStringLiteral("nothing above that this belongs to"));
            open.push_back({indent, &open.back().lines->back().children});
        }
        while (indent < open.back().indent) open.pop_back();
        if (indent != open.back().indent)
            throw SourceError(place, QStringLiteral("the indentation fits no line above"));
        open.back().lines->push_back({place, text, {}});
    }
    return top;
}
