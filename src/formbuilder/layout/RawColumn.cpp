// The reading of stored rows through the list of definition fields.
#include "formbuilder/layout/RawColumn.h"

#include "catalog/FormInfo.h"
#include "formbuilder/layout/Captions.h"
#include "session/Markers.h"
#include "session/Session.h"

namespace {

bool placeholderIs(const QString& placeholder, const QStringList& words) {
    return words.contains(ResolvePlaceholder(placeholder).trimmed(), Qt::CaseInsensitive);
}

bool showsFullNames() {
    return placeholderIs(QStringLiteral("[FullName]"), {QStringLiteral("on")});
}

// Options decide, too, which fields are shown.
void settleVisibility(RawColumn& raw) {
    // A title name without a bracket keeps the stored flag. With one, the option overrides it:
    // "[UseBatches]" resolving to "Yes" gives "1", to anything but on or yes "0".
    if (!raw[Raw::TitleName].contains(QLatin1Char('['))) return;
    raw[Raw::Visible] = isSwitchedOn(raw[Raw::TitleName]) ? QStringLiteral("1") : QStringLiteral("0");
}

// All rows of a definition carry the same columns in the same order, so their places are looked up once.
class RowReader {
public:
    explicit RowReader(const TDualList& sample) {
        for (int field = 0; field < definitionFieldCount; ++field)
            m_places[field] = placeOf(sample, definitionFields[field].rowColumn);
        const int language = session().CurrentLanguageId;
        // Language 2 reads RowCaption2. In the first language, or with the marker set, the place
        // stays -1 and the row's own caption reads as empty.
        if (language > 1 && !isSet(Marker::FirstLanguageCaptions))
            m_caption = placeOf(sample, QByteArray("RowCaption" + QByteArray::number(language)).constData());
        m_fullName = showsFullNames();
    }

    QStringList missing() const {
        QStringList names;
        for (int field = 0; field < definitionFieldCount; ++field) {
            const char* name = definitionFields[field].rowColumn;
            // SetFocusGrid may be absent without being reported. Two fields can read the same
            // column, hence the removal of duplicates below.
            if (name && m_places[field] < 0 && qstrcmp(name, "SetFocusGrid") != 0) names << QString::fromLatin1(name);
        }
        names.removeDuplicates();
        return names;
    }

    // Turns a row into texts in the order of definitionFields. A column that the table lacks reads
    // as empty, which for a flag means "0". Flags are normalised before settle runs, because
    // settle may replace some of them.
    RawColumn read(const TDualList& row) const {
        RawColumn raw;
        for (int field = 0; field < definitionFieldCount; ++field) {
            raw[field] = value(row, m_places[field]);
            if (definitionFields[field].kind == DefinitionField::Flag)
                raw[field] = isTrue(raw[field]) ? QStringLiteral("1") : QStringLiteral("0");
        }
        settle(raw, value(row, m_caption).trimmed());
        return raw;
    }

private:
    static int placeOf(const TDualList& row, const char* name) {
        if (!name) return -1;
        for (int index = 0; index < row.Count(); ++index)
            if (row[index].Name.compare(QLatin1String(name), Qt::CaseInsensitive) == 0) return index;
        return -1;
    }
    static QString value(const TDualList& row, int place) {
        return place >= 0 && place < row.Count() ? row[place].Value : QString();
    }
    // Empty, "0" and "False" in any case are false; other texts, "2" or "no" among them, are true.
    // The last compare is non-zero when the texts differ.
    static bool isTrue(const QString& text) {
        return !text.isEmpty() && text != QLatin1String("0") &&
               text.compare(QLatin1String("False"), Qt::CaseInsensitive);
    }

    // Values that depend on the session.
    void settle(RawColumn& raw, const QString& ownCaption) const {
        // The caption of the session's language wins when it isn't blank; otherwise the general
        // title stands in.
        raw[Raw::Title] = localiseTitle(ownCaption.isEmpty() ? raw[Raw::Title].trimmed() : ownCaption);
        // toInt also answers 0 for an empty or non-numeric text, so these get 100 as well.
        if (raw[Raw::MaxLength].toInt() == 0) raw[Raw::MaxLength] = QStringLiteral("100");
        raw[Raw::IsMove] = QStringLiteral("1");
        raw[Raw::MoveOnly] = raw[Raw::SortKind] = QStringLiteral("0");
        raw[Raw::Charset] = QStringLiteral("DEFAULT_CHARSET");
        // The field itself is exchanged, not just its title: MaterialNameD1 becomes FullNameD1.
        // Columns with a title angle of 45 keep the short name.
        if (m_fullName && raw[Raw::TitleAngle].toInt() != 45)
            if (raw[Raw::FieldName] == QLatin1String("MaterialName") ||
                raw[Raw::FieldName] == QLatin1String("MaterialNameD1") ||
                raw[Raw::FieldName] == QLatin1String("MaterialNameD2"))
                raw[Raw::FieldName].replace(QLatin1String("MaterialName"), QLatin1String("FullName"));
        // What follows the plus gives way to the session's code: with "14" active, "Stock+13"
        // becomes "Stock14".
        const qsizetype plus = raw[Raw::LookupTable].indexOf(QLatin1Char('+'));
        if (plus >= 0) raw[Raw::LookupTable] = raw[Raw::LookupTable].left(plus) + session().ActiveDorehCode;
        settleVisibility(raw);
        raw[Raw::SortIndex] = sortIndex(raw[Raw::SortIndex]);
    }

    // Blanks may stand before the digits, never after them: every other word counts as 1.
    static QString sortIndex(const QString& stored) {
        // " 3" gives 3, while "3 " and "x" give 1. toInt would accept the trailing blank, so it is
        // tested apart; back() needs the text to be non-empty, which this return ensures.
        if (stored.trimmed().isEmpty()) return QStringLiteral("0");
        bool isNumber = false;
        const int number = stored.toInt(&isNumber);
        return QString::number(isNumber && !stored.back().isSpace() ? number : 1);
    }

    std::array<int, definitionFieldCount> m_places{};
    int m_caption = -1;
    bool m_fullName = false;
};

RawGroup readGroup(const TDualList& row) {
    return {row.ByName(u"RowName"),  row.ByName(u"RowCaption"), row.ByName(u"RowWidth"), row.ByName(u"FontName"),
            row.ByName(u"FontSize"), row.ByName(u"FontColor"),  row.ByName(u"FontStyle")};
}

}  // namespace

// Sorts the rows into master fields, grid columns and groups, keeping their stored order within
// each. Class names must match in case; rows of other classes are dropped. A definition without
// rows gives an empty result that reports no missing columns either.
RawDefinition rawDefinition(const Definition& source, const QString& masterClass, const QString& gridClass) {
    RawDefinition result;
    if (source.rows.empty()) return result;

    // The first row stands for all: its column places are used to read every later one.
    const RowReader reader(source.rows.front());
    result.missing = reader.missing();
    for (const TDualList& row : source.rows) {
        const QString className = row.ByName(u"ClassName").trimmed();
        if (className == masterClass)
            result.masterFields.push_back(reader.read(row));
        else if (className == gridClass)
            result.gridColumns.push_back(reader.read(row));
        else if (className == QLatin1String("Group"))
            result.groups.push_back(readGroup(row));
    }
    return result;
}

bool isSwitchedOn(const QString& option) {
    return placeholderIs(option, {QStringLiteral("on"), QStringLiteral("yes")});
}
