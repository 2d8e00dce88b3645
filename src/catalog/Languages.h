// The interface languages of the table Language, and what follows from the chosen one: reading order, character set,
// and the wording of all message texts.
#pragma once

#include <QHash>
#include <QStringList>

struct ProgramLanguage {
    int LanguageId = 1;
    QString name, textColumn, alignment, charset;  // textColumn: the column of Translate with its texts
    bool chosen = false;
};

QList<ProgramLanguage> programLanguages();
void useLanguage(const ProgramLanguage& language);     // for this run
void chooseLanguage(const ProgramLanguage& language);  // also for the next start
// What the dialog stands on: the last choice under this account of the computer, else the installation's.
int offeredLanguage(const QList<ProgramLanguage>& languages);
// The last choice under this account of the computer, for questions before the main catalog can be read.
void useLanguageOfLastStart();
// While the installation has no language dialog: takes the stored choice. False: show the dialog.
bool useStoredLanguage();

// Captions of windows and menus have one column, which all users share: each program translates what it shows, by the
// table Captions. A caption that somebody changed is shown as it is.
class CaptionTable {
public:
    // `tableName` is the table whose captions are shown, such as Objects. A condition on "RowKey" may limit its rows.
    explicit CaptionTable(QStringView tableName, const QString& condition = QStringLiteral("1=1"));
    QString shown(int rowKey, const QString& stored) const;

private:
    struct Caption {
        QString first, translated;
    };
    QMultiHash<int, Caption> m_rows;
};

// Month names of the company's Dictionary, for languages other than the first.
void loadMonthNames();
