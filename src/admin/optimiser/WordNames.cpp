/*
 * Cuts the event columns of a definition, its fields and its menus into words that may name other
 * definitions, and notes where each was found. The definition's own columns are only cut at
 * separators, while words of fields and menus also lose all but Latin letters, digits and _.
 */
#include "admin/optimiser/WordNames.h"

#include <QRegularExpression>

namespace {

QStringList piecesOf(const QString& text) {
    static const QRegularExpression wordEnd(QStringLiteral(R"([,#=\-;\r\n])"));
    return text.split(wordEnd, Qt::SkipEmptyParts);
}

QStringList withParameters(std::initializer_list<const char*> events) {
    QStringList columns;
    // "OnExit" gives OnExit, OnExitP1, OnExitP2 and OnExitP3.
    for (const QString event : events) columns << event << event + "P1" << event + "P2" << event + "P3";
    return columns;
}

}  // namespace

QStringList wordsOf(const QString& text) {
    static const QRegularExpression skipped(QStringLiteral("[^A-Za-z0-9_]"));
    // Cutting comes before dropping, since the separators would be dropped too: "A;B.c" gives "A"
    // and "Bc", not "ABc". A piece of dropped characters only becomes empty and is removed.
    QStringList words = piecesOf(text).replaceInStrings(skipped, QString());
    words.removeAll(QString());
    return words;
}

std::vector<FoundWord> wordsOfEvents(const TDualList& object, const std::vector<TDualList>& fields,
                                     const std::vector<TDualList>& menus) {
    static const QStringList ofObject = QStringList{"AsnadDName", "AsnadPName", "SanadName"} +
                                        withParameters({"EditRow", "LoadEvent", "CloseEvent", "InsertRow"}),
                             ofField = withParameters({"OnButton", "OnEnter", "OnExit"}),
                             ofMenu{"MenuEventP1", "MenuEventP2"};
    std::vector<FoundWord> found;
    const auto scan = [&](const TDualList& row, const QStringList& columns, QStringList (*cut)(const QString&)) {
        // The place names the definition even for a field or menu row. Repeated words are kept.
        for (const QString& column : columns)
            for (const QString& word : cut(row.ByName(column)))
                found.push_back({word, object.ByName(u"Name") + u'-' + column});
    };
    // Names in these columns may have Persian letters, which wordsOf() would drop.
    scan(object, ofObject, piecesOf);
    for (const TDualList& field : fields) scan(field, ofField, wordsOf);
    for (const TDualList& menu : menus) scan(menu, ofMenu, wordsOf);
    return found;
}
