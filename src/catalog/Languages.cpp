/*
 * Sets the interface language for the session and remembers the choice, both for the account and
 * for the installation. A row from programLanguages goes to useLanguage, which fills the session
 * with message texts, reading order and character set; chooseLanguage also stores it.
 * loadMonthNames goes by the session's language number, so it has to run after the language is
 * set.
 */
#include "catalog/Languages.h"

#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"
#include "sqlserver/remote/ArabicLetters.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int lastText = 119;

const QString ownChoices = QStringLiteral("Language");

// The language is asked before anybody logs in.
QString account() {
    return qEnvironmentVariable("USER", qEnvironmentVariable("USERNAME", QStringLiteral("default")));
}

// Text N is the N-th row by Id. A table with fewer rows repeats its last text.
void loadMessageTexts(const QString& column) {
    TZyQuery query = mainQuery();
    const QStringList texts = query.ExecSQL("Select * From Translate Order By Id", column);
    // Without rows the session keeps the texts it has.
    if (texts.isEmpty()) return;
    for (int number = 1; number <= lastText; ++number) {
        // Message numbers start at 1 and list places at 0. With 100 rows, text 1 is texts[0], and
        // texts 100 to 119 are all texts[99].
        session().MessageTexts[size_t(number)] = texts[std::min<qsizetype>(number, texts.size()) - 1];
    }
}

}  // namespace

QList<ProgramLanguage> programLanguages() {
    TZyQuery query = mainQuery();
    QList<ProgramLanguage> languages;
    for (query.ExecSQL("Select * From Language Order By LanguageId"); !query.atEnd(); query.next()) {
        // The values are taken by position, so they must keep the order of the fields in
        // ProgramLanguage.
        languages +=
            {query.integer(u"LanguageId"),       query.text(u"ELanguage").trimmed(), query.text(u"Dialog").trimmed(),
             query.text(u"Alignment").trimmed(), query.text(u"Charset").trimmed(),   query.integer(u"Sel") == 1};
    }
    return languages;
}

void useLanguage(const ProgramLanguage& language) {
    loadMessageTexts(language.textColumn);
    session().CurrentLanguageId = language.LanguageId;
    sqlserver::readerIsArabic = language.LanguageId == 3;
    session().BiDiModeText = language.alignment;
    session().CharsetText = language.charset;
    forgetMenus();
}

void chooseLanguage(const ProgramLanguage& language) {
    useLanguage(language);
    setSetting(ownChoices, account(), QString::number(language.LanguageId));
    // The flag dates from when the list was read. If the installation already stands on this
    // language, just the account's setting is written.
    if (language.chosen) return;
    mainQuery().RunSQL(sql("Update Language Set Sel=case when LanguageId=%n then 1 else 0 end", language.LanguageId));
}

// Returns a place in the list, not a LanguageId. With languages 1, 2, 3 and Sel on 2, an account
// that chose 3 gets place 2, and one without a choice gets place 1. An empty list gives 0 too, so
// check for that before using the result.
int offeredLanguage(const QList<ProgramLanguage>& languages) {
    const int own = setting(ownChoices, account()).toInt();
    int offered = 0;
    for (int place = 0; place < languages.size(); ++place) {
        if (languages[place].LanguageId == own) return place;
        if (languages[place].chosen) offered = place;
    }
    return offered;
}

void useLanguageOfLastStart() {
    const int own = setting(ownChoices, account()).toInt();
    // 0 means that no usable number is stored for this account; the session then stays as it is.
    if (own == 0) return;
    session().CurrentLanguageId = own;
    session().BiDiModeText = Phrase{u"RightToLeft", u"LeftToRight", u"RightToLeft"};
}

CaptionTable::CaptionTable(QStringView tableName, const QString& condition) {
    constexpr Phrase column{u"Farsi", u"English", u"Arabic"};
    // In these cases m_rows stays empty, and shown() returns each caption as stored.
    if (column.text() == u"Farsi" || isSet(Marker::FirstLanguageCaptions)) return;
    TZyQuery query = mainQuery();
    if (query.ExecSQLScaler("SELECT OBJECT_ID('Captions') as id", "id").isEmpty()) return;  // an older catalog
    query.ExecSQL(
        sql("Select RowKey,Farsi,%i From Captions Where TableName=%s And %c", column.text(), tableName, condition));
    for (; !query.atEnd(); query.next())
        m_rows.insert(query.integer(u"RowKey"), {query.text(u"Farsi"), query.text(column.text())});
}

QString CaptionTable::shown(int rowKey, const QString& stored) const {
    // A key may have several captions. The one whose Farsi text equals the stored caption counts,
    // so a changed caption finds no match; an empty translation is passed over.
    for (auto [row, end] = m_rows.equal_range(rowKey); row != end; ++row) {
        if (row->first == stored.trimmed() && !row->translated.isEmpty()) return row->translated;
    }
    return stored;
}

bool useStoredLanguage() {
    if (!isSet(Marker::LanguageChosen)) return false;
    const QList<ProgramLanguage> languages = programLanguages();
    if (languages.isEmpty()) return false;
    const auto chosen = std::find_if(languages.begin(), languages.end(), [](const auto& row) { return row.chosen; });
    // If no row is marked, the language with the lowest LanguageId is used. The account's own
    // choice isn't consulted here.
    useLanguage(chosen == languages.end() ? languages.first() : *chosen);
    return true;
}

void loadMonthNames() {
    // Cleared before the early return, so that going back to the first language leaves no names
    // from another one.
    session().MonthNames = {};
    const int language = session().CurrentLanguageId;
    if (language <= 1 || isSet(Marker::FirstLanguageCaptions)) return;
    const QString caption = QStringLiteral("DicCaption%1").arg(language);
    for (TZyQuery query = companyRecords("Select * From Dictionary Where DicModel='Month'"); !query.atEnd();
         query.next()) {
        const int month = query.integer(u"DicValue");
        // The check keeps the index within the twelve names; a month without a row stays empty.
        if (month >= 1 && month <= 12) session().MonthNames[size_t(month - 1)] = query.text(caption).trimmed();
    }
}
