// A definition with all that belongs to it, as records that can be changed, copied and stored as a whole. The designers
// and the packages both go through here, so a definition is written in one way.
#pragma once

#include "session/Texts.h"
#include "toolkit/query/DualList.h"

#include <optional>
#include <vector>

// Records of a definition. An empty item of the type ftUnknown is null, and an item without a column in its table isn't
// stored.
struct Design {
    TDualList object;              // row of Objects; without an ObjectID the definition is new
    std::vector<TDualList> rows;   // fields: rows of ObjectRows
    std::vector<TDualList> rules;  // posting rules: rows of ObjectDoc, in their order
    std::vector<TDualList> menus;  // menu entries: rows of MenuDesign; a new entry has a provisional code
    int copiedFrom = 0;            // ObjectID of the definition that this one is a copy of

    QString name() const { return object.ByName(u"Name").trimmed(); }
    int objectId() const { return object.ByName(u"ObjectID").toInt(); }
    bool isReport() const { return object.ByName(u"Model") == u"2"; }  // a report is a printed layout
};

// Items that hold the translations of a form's or menu entry's caption in its record.
inline const QString EnglishCaption = QStringLiteral("CaptionEnglish"), ArabicCaption = QStringLiteral("CaptionArabic");

// Caption in the user's language, if the record has its translation.
inline QString shownCaption(const TDualList& record, const QString& first, const QString& english = EnglishCaption,
                            const QString& arabic = ArabicCaption) {
    const int language = Phrase{u"0", u"1", u"2"}.text().toInt();
    const QString own = record.ByName(QStringList{first, english, arabic}[language]);
    return own.trimmed().isEmpty() ? record.ByName(first) : own;
}

void setValue(TDualList& record, const QString& column, const QString& value);  // adds the item if the record lacks it
TDualList newRecord(const QString& table);  // a record with the table's defaults, without a key

std::optional<Design> loadDesign(const QString& name);
Design copyOfDesign(Design design, const QString& name);
// Stores a definition in one transaction, raises its design version and answers its ObjectID. A definition that exists
// keeps ObjectID, rights, the codes of its menu entries and, as far as their order allows, the numbers of its rules. A
// new definition may be used by the group of users and seen by everybody; a copy also has its original's rights of
// single users.
enum class ChangedBy { User, Package };
int storeDesign(const Design& design, ChangedBy by = ChangedBy::User);
void deleteDesign(int objectId);
// Raises the design version by 0.01. DesignDate is the day of the last change by a user: it becomes today, or keeps the
// package's value. Definitions of the starter have no DesignDate.
void UpdateDetail(int objectId, ChangedBy by = ChangedBy::User);
