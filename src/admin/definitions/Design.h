// A definition with all that belongs to it, as records that can be changed, copied and stored as a whole. The designers
// and the packages both go through here, so a definition is written in one way.
#pragma once

#include "session/Texts.h"
#include "toolkit/query/DualList.h"

#include <optional>
#include <vector>

// An empty item of the type ftUnknown is null. An item that its table has no column for is not stored.
struct Design {
    TDualList object;              // Objects; without an ObjectID it is a new definition
    std::vector<TDualList> rows;   // ObjectRows
    std::vector<TDualList> rules;  // ObjectDoc, in their order
    std::vector<TDualList> menus;  // MenuDesign; a new entry has a provisional code of its own
    int copiedFrom = 0;            // the ObjectID of a copy's original

    QString name() const { return object.ByName(u"Name").trimmed(); }
    int objectId() const { return object.ByName(u"ObjectID").toInt(); }
    bool isReport() const { return object.ByName(u"Model") == u"2"; }  // a printed layout
};

// The translations of a form's or menu entry's caption ride in its record under these names.
inline const QString EnglishCaption = QStringLiteral("CaptionEnglish"), ArabicCaption = QStringLiteral("CaptionArabic");

// In the user's language where the record has it.
inline QString shownCaption(const TDualList& record, const QString& first, const QString& english = EnglishCaption,
                            const QString& arabic = ArabicCaption) {
    const int language = Phrase{u"0", u"1", u"2"}.text().toInt();
    const QString own = record.ByName(QStringList{first, english, arabic}[language]);
    return own.trimmed().isEmpty() ? record.ByName(first) : own;
}

void setValue(TDualList& record, const QString& column, const QString& value);  // adds the item where it is missing
TDualList newRecord(const QString& table);  // as the table's defaults make it, without a key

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
