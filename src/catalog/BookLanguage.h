// What the program writes into the books, onto papers and to customers is in the language of the books, whoever works
// there: the option BooksLanguage, 1 Persian, 2 English, 3 Arabic.
#pragma once

#include "session/Session.h"
#include "session/Texts.h"

int booksLanguage();

// Who reads papers in another language than Persian may not know the days of the books: "2026/04/20 (1405/01/31)". Any
// other text stays.
QString dayOnPaper(const QString& text);

// The name of the books' currency, which takes the place of the rials in the program's own texts.
QString moneyName(int language = session().CurrentLanguageId);
QString withMoneyName(const Phrase& text, int language = session().CurrentLanguageId);

// The caption of a kind of document ("Atype", "Stype") is stored as whoever saves reads it. Conditions compare the
// Persian one.
QString persianKind(const QString& model, const QString& code, const QString& stored);

// What the user reads in its place, since the states of cheques are stored in Persian only.
QString kindWord(int kind, const QString& stored, int language = session().CurrentLanguageId);
QString kindWordOf(const QString& row);  // SQL for kindWord() of a row with AType and ATypeText
