// A definition with its fields, posting rules and menus, as records that designers and packages load, change and store
// as a whole.
#pragma once

#include "session/Texts.h"
#include "toolkit/query/DualList.h"

#include <optional>
#include <vector>

// Records of a definition. An empty item of the type ftUnknown stands for null.
struct Design {
    TDualList object;              // row of Objects; without an ObjectID the definition is new
    std::vector<TDualList> rows;   // fields: rows of ObjectRows
    std::vector<TDualList> rules;  // posting rules: rows of ObjectDoc, in their order
    std::vector<TDualList> menus;  // rows of MenuDesign; codes of new menu entries are provisional until stored
    int copiedFrom = 0;            // a new definition gets the rights on this ObjectID; 0: the usual first rights

    QString name() const { return object.ByName(u"Name").trimmed(); }
    int objectId() const { return object.ByName(u"ObjectID").toInt(); }
    bool isReport() const { return object.ByName(u"Model") == u"2"; }  // reports are printed layouts
};

// Items with a caption's translations in a loaded form or menu entry; stored in table Captions.
inline const QString EnglishCaption = QStringLiteral("CaptionEnglish"), ArabicCaption = QStringLiteral("CaptionArabic");

// Caption in the user's language; without a translation the text of the column `first`.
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
enum class ChangedBy { User, Package };
// Stores a definition with all its parts in one transaction of the main catalog, and returns its ObjectID. A stored
// definition keeps its ObjectID and the rights on it. What users may do with a new one: catalog/users/FirstRights.h.
int storeDesign(const Design& design, ChangedBy by = ChangedBy::User);
void deleteDesign(int objectId);
// Raises the design version by 0.01. After a change by the user, DesignDate becomes today: by this date updates know
// the forms that the shop has changed.
void UpdateDetail(int objectId, ChangedBy by = ChangedBy::User);
