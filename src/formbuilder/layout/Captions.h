// Words that stand for something else: the words of accounting sides in titles, and the Persian captions by which the
// designers store types, models and languages of fields.
#pragma once

#include "toolkit/table/ZyColumn.h"

// "بدهکار" and its kin become the words of the session's language; any other title stays.
QString localiseTitle(const QString& title);

TVelmoraEditorType EditorTypeFromCaption(const QString& caption);
TVelmoraEditorModel EditorModelFromCaption(const QString& caption);
TLanguage LanguageFromCaption(const QString& caption);

// "Bold", "Italic" or "Underline"; any other text is plain.
void setFontStyle(FontSpec& font, const QString& style);
