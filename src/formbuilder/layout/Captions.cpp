// Caption tables. Arabic and Persian forms of Kaf and Yeh count as one letter in titles, never in the designers' words.
#include "formbuilder/layout/Captions.h"

#include "session/Markers.h"
#include "session/Texts.h"
#include "sqlserver/Collation.h"

#include <utility>

namespace {

struct SideWord {
    const char16_t* title;
    int message;  // number of the word in the message table
};
// localiseTitle folds the title but not these words, so they must be written with the letters and
// single spaces that folding yields.
constexpr SideWord sideWords[] = {
    {u"بد", 84},      {u"بس", 85},        {u"بدهکار", 82},       {u"بستانکار", 83},
    {u"بدهکاری", 86}, {u"بستانکاری", 87}, {u"مانده بدهکار", 88}, {u"مانده بستانکار", 89},
};

// Both sides are folded when compared, so either form of Kaf and Yeh will do here and in the two
// tables below. The first row of each is also the answer for a caption that no row matches, so it
// has to stay first.
constexpr std::pair<const char16_t*, TVelmoraEditorType> typeCaptions[] = {
    {u"متني", EtText},
    {u"عددي", EtNumber},
    {u"بله/خير", EtBoolean},
    {u"ريالي", EtCurency},
    {u"تاريخ", EtDate},
    {u"زمان", EtTime},
    {u"تاريخ مرجع", EtMasterDate},
    {u"عکس", EtImage},
    {u"کليد", EtBotton},
    {u"مولتي مديا", EtMultiMedia},
};
constexpr std::pair<const char16_t*, TVelmoraEditorModel> modelCaptions[] = {
    {u"خالی", EmNone},          {u"کليد", EmButton},           {u"متني انبوه", EmMemo},         {u"تاريخ", EmDateBox},
    {u"تيک", EmCheckbox},       {u"کشويي", EmComboBox},        {u"کشويي ليست", EmComboBoxList}, {u"ليستي", EmListbox},
    {u"باکس تاريخ", EmDatePic}, {u"باکس شناسنامه", EmPassPic},
};
constexpr std::pair<const char16_t*, TLanguage> languageCaptions[] = {
    {u"", LaParent},
    {u"فارسی", laFarsi},
    {u"انگلیسی", laEnglish},
};

template <class Table>
auto fromCaption(const Table& table, const QString& caption) {
    for (const auto& [text, value] : table)
        if (sqlserver::withPersianLetters(caption) == sqlserver::withPersianLetters(text)) return value;
    return std::begin(table)->second;
}

}  // namespace

QString localiseTitle(const QString& title) {
    // The longest title looked up below has 14 characters; the limit of 20 leaves room for surplus
    // blanks, which simplified() removes.
    if (title.size() < 2 || title.size() > 20) return title;
    const QString folded = sqlserver::withPersianLetters(title).simplified();
    for (const SideWord& word : sideWords)
        if (folded == QStringView(word.title)) {
            const QString text = messageText(word.message);
            return text.isEmpty() ? title : text;
        }
    const QString amount = QStringLiteral("مبلغ ");
    if (folded != amount + QStringLiteral("بدهکار") && folded != amount + QStringLiteral("بستانکار")) return title;
    // The word for the amount stays as it is and only the side is translated, with the numbers of
    // the table above: 82 for "بدهکار", else 83, which after the check above can only mean
    // "بستانکار".
    const QString side = messageText(folded.endsWith(QStringLiteral("بدهکار")) ? 82 : 83);
    return side.isEmpty() ? title : amount + side;
}

TVelmoraEditorType EditorTypeFromCaption(const QString& caption) {
    return fromCaption(typeCaptions, caption);
}
TVelmoraEditorModel EditorModelFromCaption(const QString& caption) {
    return fromCaption(modelCaptions, caption);
}
TLanguage LanguageFromCaption(const QString& caption) {
    return isSet(Marker::NoKeyboardSwitch) ? LaParent : fromCaption(languageCaptions, caption);
}

void setFontStyle(FontSpec& font, const QString& style) {
    const QString word = style.trimmed();
    // All three flags are written each time, so at most one is on and an empty style clears them.
    // The match is exact: "bold" or "Bold Italic" gives a plain font.
    font.bold = word == QLatin1String("Bold");
    font.italic = word == QLatin1String("Italic");
    font.underline = word == QLatin1String("Underline");
}
