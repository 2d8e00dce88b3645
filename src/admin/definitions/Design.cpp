/*
 * Loads a definition as generic records, and writes it back so that rows which other data refers
 * to keep their keys where possible. A save settles the row of Objects first, since the other
 * parts need its ObjectID. Fields and translations are then deleted and inserted anew, while
 * posting rules and menu entries are matched with the stored ones. RecordWriter turns the records
 * into SQL, guided by the table's own columns. The steps of a save share one transaction of the
 * main catalog, and deleteParts must run before any translation or field is inserted.
 */
#include "admin/definitions/Design.h"

#include "admin/definitions/MenuLinks.h"
#include "admin/definitions/Reachable.h"
#include "admin/tables/TableCopy.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "catalog/users/FirstRights.h"
#include "session/Texts.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

using sqlserver::ResultSet;

namespace {

constexpr Phrase nameless{u"فرم باید نام داشته باشد.", u"A definition needs a name.", u"يجب أن يكون للنموذج اسم."};
constexpr Phrase nameTaken{u"فرم دیگری با نام «%1» وجود دارد.", u"Another definition is named \"%1\".",
                           u"يوجد نموذج آخر باسم «%1»."},
    keepsKind{u"برنامه به فرم «%1» با همین نوع پنجره نیاز دارد.",
              u"The program needs \"%1\" as the kind of window that it is.",
              u"يحتاج البرنامج إلى النموذج «%1» بنوع نافذته الحالي."};

sqlserver::Connection& catalog() {
    return DmLocal().connection();
}

// Types without a counterpart here, such as dates, become ftString, so RecordWriter writes them as
// quoted text.
TFieldType fieldType(sqlserver::Type type) {
    using enum sqlserver::Type;
    return type == Integer ? ftInteger : type == Float ? ftFloat : type == Bit ? ftBoolean : ftString;
}

// Reads each row into a record whose items follow the order of the columns. Null cells get the
// type ftUnknown, by which literal() can tell them from empty texts and write them back as null.
std::vector<TDualList> records(const QString& statement) {
    const ResultSet rows = catalog().select(statement);
    std::vector<TDualList> result(size_t(rows.rowCount()));
    for (int row = 0; row < rows.rowCount(); ++row) {
        for (int i = 0; i < rows.columnCount(); ++i) {
            const TFieldType type = rows.isNull(row, i) ? ftUnknown : fieldType(rows.column(i).type);
            result[size_t(row)].AddItem(rows.column(i).name, rows.text(row, i), type);
        }
    }
    return result;
}

// Writes rows of definitions. Column names in the SQL are the table's, never the record's: a package from a stranger
// may name anything.
class RecordWriter {
public:
    // The condition 1=2 fetches no rows, only the columns with their types and identity marks.
    explicit RecordWriter(const QString& table)
        : m_table(table), m_shape(catalog().select(sql("Select * From %i Where 1=2", table))) {}

    // Returns the key that the table gave. A key in the record is skipped if its column is an
    // identity, so a loaded record can be inserted again as a new row.
    int insert(const TDualList& record) const {
        QStringList names, values;
        for (const auto& [name, value] : written(record)) names += name, values += value;
        return int(catalog()
                       .run(sql("Insert Into %i (%c) Values (%c)", m_table, names.join(u','), values.join(u',')))
                       .identity);
    }

    // Columns that the record doesn't name get their defaults, as in a new row.
    void replace(const TDualList& record, const QString& key, int id) {
        // Fetched at the first replacement and then kept, because newRecord has to insert and
        // delete a row to learn the defaults.
        if (m_defaults.Count() == 0) m_defaults = newRecord(m_table);
        TDualList whole = record;
        for (const TDualItem& item : m_defaults) {
            if (!record.ItemByName(item.Name)) whole.Add() = item;
        }
        QStringList assignments;
        for (const auto& [name, value] : written(whole)) assignments += name + u'=' + value;
        catalog().run(sql("Update %i Set %c Where %i=%n", m_table, assignments.join(u','), key, id));
    }

private:
    // Walks through the table's columns, not the record's items, so items without a column, such
    // as the caption's translations, are dropped. Identity columns are left out because SQL Server
    // refuses to update them.
    QList<QPair<QString, QString>> written(const TDualList& record) const {
        QList<QPair<QString, QString>> values;
        for (int i = 0; i < m_shape.columnCount(); ++i) {
            const sqlserver::Column& column = m_shape.column(i);
            const TDualItem* item = record.ItemByName(column.name);
            if (item && !column.identity) values.append({sql("%i", column.name), literal(*item, column.type)});
        }
        return values;
    }

    // An empty value becomes NULL in a column that isn't text, and in a text column only if its
    // type is ftUnknown. So an empty caption that was loaded as '' stays '', and one that was null
    // stays null.
    static QString literal(const TDualItem& item, sqlserver::Type type) {
        const bool isText = type == sqlserver::Type::Text;
        if (item.Value.isEmpty() && (item.FieldType == ftUnknown || !isText)) return QStringLiteral("NULL");
        if (type == sqlserver::Type::Bit) return isTrue(item.Value) ? QStringLiteral("1") : QStringLiteral("0");
        return fieldType(type) == ftString ? sql("%u", item.Value) : sql("%n", item.Value);
    }

    QString m_table;
    ResultSet m_shape;
    TDualList m_defaults;
};

// SQL condition for the translations (table Captions) of a definition's caption and its menu entries.
QString ownCaptions(int objectId) {
    // The menu entries are found through MenuDesign, so this condition works only as long as the
    // definition's entries are still stored there.
    return sql(
        "((TableName='Objects' And RowKey=%n) Or (TableName='MenuDesign' And RowKey In (Select MenuCode From "
        "MenuDesign Where ObjectID=%n)))",
        objectId, objectId);
}

void loadTranslations(Design& design) {
    if (!hasTable(catalog(), "Captions")) return;
    const auto stored = records("Select * From Captions Where " + ownCaptions(design.objectId()));
    const auto attach = [&](TDualList& record, QStringView table, QStringView key, QStringView caption) {
        for (const TDualList& row : stored) {
            // A translation is attached only if its Farsi text still equals the caption. After a
            // caption was changed elsewhere, the translation of the old wording is thus ignored.
            if (row.ByName(u"RowKey") != record.ByName(key) || row.ByName(u"TableName") != table ||
                row.ByName(u"Farsi") != record.ByName(caption).trimmed())
                continue;
            setValue(record, EnglishCaption, row.ByName(u"English"));
            setValue(record, ArabicCaption, row.ByName(u"Arabic"));
        }
    };
    attach(design.object, u"Objects", u"ObjectID", u"Caption");
    // Needs the menus already loaded, as the translations are put into their records.
    for (TDualList& entry : design.menus) attach(entry, u"MenuDesign", u"MenuCode", u"MenuCaption");
}

// Only inserts, so the old translations must be gone by then. The Farsi caption is stored beside
// them, since loadTranslations compares it with the caption later.
void storeTranslation(const TDualList& record, const char* table, int key, QStringView caption) {
    const QString english = record.ByName(EnglishCaption), arabic = record.ByName(ArabicCaption);
    if ((english.isEmpty() && arabic.isEmpty()) || !hasTable(catalog(), "Captions")) return;
    catalog().run(sql("Insert Into Captions (TableName,RowKey,Farsi,English,Arabic) Values (%s,%n,%u,%u,%u)", table,
                      key, record.ByName(caption).trimmed(), english, arabic));
}

// Rules and menu entries are spared here: storeRules and storeMenus still have to match them with
// the new ones. The translations go while MenuDesign can still tell which entries are the
// definition's.
void deleteParts(int objectId) {
    if (hasTable(catalog(), "Captions")) catalog().run("Delete From Captions Where " + ownCaptions(objectId));
    catalog().run(sql("Delete From ObjectRows Where ObjectID=%n", objectId));
}

// Refuses to turn the definition of a company's menus, or that of a window such as the form designer, into another kind
// of definition: the shop might be unable to undo this.
void requireSameKind(const TDualList& stored, const TDualList& now) {
    constexpr int startMenu = 1, fixedWindow = 5;
    const int type = stored.ByName(u"Type").toInt();
    // A record without the item Model can't change the stored model, so it counts as unchanged.
    const bool isForm = !now.ItemByName(u"Model") || now.ByName(u"Model").toInt() == stored.ByName(u"Model").toInt();
    if ((type != startMenu && type != fixedWindow) || (isForm && now.ByName(u"Type").toInt() == type)) return;
    // Other definitions of these two types may change their kind; only one that is opened by its
    // name is protected.
    if (opensByName(catalog(), stored.ByName(u"Name")))
        throw std::runtime_error(keepsKind.text().arg(stored.ByName(u"Name")).toStdString());
}

int storeObject(const Design& design) {
    const auto isControl = [](QChar letter) { return letter.category() == QChar::Other_Control; };
    if (design.name().isEmpty() || std::ranges::any_of(design.name(), isControl))
        throw std::runtime_error(nameless.text().toStdString());
    // This is 0 for a new definition; otherwise its own row is excepted from the search for the
    // name.
    const int stored = design.objectId();
    if (catalog()
            .select(sql("Select Name From Objects Where Name=%u And ObjectID<>%n", design.name(), stored))
            .rowCount())
        throw std::runtime_error(nameTaken.text().arg(design.name()).toStdString());
    RecordWriter objects("Objects");
    TDualList object = design.object;
    setValue(object, "Name", design.name());
    // If the ObjectID is no longer in the table, for instance because the definition was deleted
    // meanwhile, nothing is found and the definition is inserted as a new one. Callers must
    // therefore go on with the returned number, not with the one in the design.
    if (const auto before = records(sql("Select Name,Model,Type,DesignVersion From Objects Where ObjectID=%n", stored));
        !before.empty()) {
        requireSameKind(before.front(), object);
        // Names that the program's code knows keep their capitals: it may compare them letter for letter.
        if (sameName(before.front().ByName(u"Name"), design.name()) && opensByName(catalog(), design.name()))
            setValue(object, "Name", before.front().ByName(u"Name"));
        // No save lowers the design version: by it a designer that is open elsewhere sees that its draft is outdated.
        if (const QString version = before.front().ByName(u"DesignVersion");
            version.toDouble() > object.ByName(u"DesignVersion").toDouble())
            setValue(object, "DesignVersion", version);
        objects.replace(object, "ObjectID", stored);
        return stored;
    }
    const int id = objects.insert(object);
    giveFirstRights(catalog(), id, design.copiedFrom);
    return id;
}

// Inserts without looking for stored fields: unless deleteParts ran before, every field would be
// there twice.
void storeRows(const std::vector<TDualList>& rows, int objectId) {
    const RecordWriter writer("ObjectRows");
    for (TDualList record : rows) {
        setValue(record, "ObjectID", QString::number(objectId));
        writer.insert(record);
    }
}

// For each of the `rules` the number of the stored rule that it replaces; 0: none. Accounts and amounts are compared
// first, since a package's rules have the numbers of another installation.
QList<int> storedNumbers(const std::vector<TDualList>& rules, std::vector<TDualList> stored) {
    // The first pass pairs rules with equal contents, the second pairs the remaining ones by
    // number. A rule whose account was edited thus still finds its stored row in the second pass.
    static const QStringList marks[] = {
        {"ObjectDocPro", "SubjectCode", "Bedehkar", "Bestankar", "ObjectDocSum", "TabName"}, {"ObjectDocId"}};
    QList<int> numbers(std::ssize(rules), 0);
    for (const QStringList& columns : marks) {
        for (qsizetype index = 0; index < numbers.size(); ++index) {
            const auto same = std::ranges::find_if(stored, [&](const TDualList& old) {
                return std::ranges::all_of(columns, [&](const QString& column) {
                    return old.ByName(column) == rules[size_t(index)].ByName(column);
                });
            });
            if (numbers[index] != 0 || same == stored.end()) continue;
            numbers[index] = same->ByName(u"ObjectDocId").toInt();
            // A stored rule can be taken once only. Of two equal rules, the second gets the next
            // equal stored one, or none.
            stored.erase(same);
        }
    }
    return numbers;
}

// The numbers of posting rules keep them in their order. A stored rule whose number no longer fits its place gets a new
// one, and so do its voucher lines in the open company.
void storeRules(std::vector<TDualList> rules, int objectId) {
    RecordWriter writer("ObjectDoc");
    const QList<int> before =
        storedNumbers(rules, records(sql("Select * From ObjectDoc Where ObjectID=%n Order By ObjectDocId", objectId)));
    // The leading 0 is the bound for the first rule, and keeps the list for "Not In" from being
    // empty when the last rule was removed.
    QStringList numbers{QStringLiteral("0")};
    for (size_t index = 0; index < rules.size(); ++index) {
        setValue(rules[index], "ObjectID", QString::number(objectId));
        const int old = before[qsizetype(index)];
        // Numbers must rise along the list. If stored rules 4, 7 and 9 now come in the order 7, 4,
        // 9, then 7 stays, 4 gets a new number such as 12, and 9 gets 13, since it is below 12.
        const bool stays = old > numbers.last().toInt();
        if (stays) writer.replace(rules[index], "ObjectDocId", old);
        numbers += QString::number(stays ? old : writer.insert(rules[index]));
        if (stays || old == 0 || !DmHesab().isOpen()) continue;
        // The replaced rules are still in the table at this point, so a new number differs from
        // all old ones. Lines that were moved to it can't be caught again by a later rule's
        // update.
        DmHesab().connection().run(sql("Update Documents Set RowName=%s Where ObjectNum=%n And RowName=%s",
                                       numbers.last(), objectId, QString::number(old)));
    }
    // Removes both the rules that the design no longer has and the old rows of those that got a
    // new number.
    catalog().run(
        sql("Delete From ObjectDoc Where ObjectID=%n And ObjectDocId Not In (%c)", objectId, numbers.join(u',')));
}

// Stored menu entries keep their codes, since other menus may link to them. New entries are inserted first, because
// links and submenus need the codes that the table gives.
void storeMenus(std::vector<TDualList> entries, int objectId) {
    RecordWriter writer("MenuDesign");
    // Codes of stored entries that no entry of the design has claimed yet; what remains after the
    // first loop is deleted.
    QStringList left =
        TZyQuery(&catalog()).ExecSQL(sql("Select MenuCode From MenuDesign Where ObjectID=%n", objectId), "MenuCode");
    QHash<QString, QString> codes;
    for (TDualList& entry : entries) {
        setValue(entry, "ObjectID", QString::number(objectId));
        const QString before = entry.ByName(u"MenuCode").trimmed();
        // Claiming a code removes it from the list, so a second entry with the same code is
        // inserted as a new one. The entries of a copied definition are all inserted, as nothing
        // is stored under its new ObjectID.
        if (!left.removeOne(before)) setValue(entry, "MenuCode", QString::number(writer.insert(entry)));
        // Maps the code an entry came with to its final one, for the second loop. Code 0 is no
        // entry's code and is left out.
        if (before.toInt() != 0) codes[before] = entry.ByName(u"MenuCode");
    }
    for (const QString& code : std::as_const(left))
        catalog().run(sql("Delete From MenuDesign Where MenuCode=%n", code));
    for (TDualList& entry : entries) {
        const QString parent = entry.ByName(u"ParentCode").trimmed(), link = QString::number(linkedCode(entry));
        // If provisional code 90001 became 6105, a child's ParentCode 90001 turns into 6105 and a
        // link to it into "[6105]". Codes that aren't in the map, such as those of other
        // definitions' menus, stay as they are.
        entry.SetByName(u"ParentCode", codes.value(parent, parent));
        if (codes.contains(link)) entry.SetByName(u"MenuCaption", u'[' + codes[link] + u']');
        const int code = entry.ByName(u"MenuCode").toInt();
        writer.replace(entry, "MenuCode", code);
        // Comes after the link was rewritten, so that the Farsi text stored with the translation
        // equals the stored caption.
        storeTranslation(entry, "MenuDesign", code, u"MenuCaption");
    }
}

// Writes the form's print choices into the open company (table TChap): the fields with "maTChap" in the column Mahiat.
// A choice stays ticked if its caption hasn't changed.
void storePrintChoices(const std::vector<TDualList>& rows, int objectId) {
    // The choices belong to the open company; without one there is nowhere to write them.
    if (!DmHesab().isOpen()) return;
    TZyQuery books = companyQuery();
    // Has to be read before the rows are deleted, as the ticks are known from nowhere else.
    const QStringList ticked =
        books.ExecSQL(sql("Select Sharh From TChap Where ObjectId=%n And Tik=1", objectId), "Sharh");
    books.RunSQL(sql("Delete From TChap Where ObjectId=%n", objectId));
    for (const TDualList& row : rows) {
        if (!sameName(row.ByName(u"Mahiat").trimmed(), u"maTChap")) continue;
        const QString caption = row.ByName(u"RowCaption");
        books.RunSQL(sql("Insert Into TChap (ObjectId,Sharh,FieldName1,FieldName2,Tik) Values (%n,%u,%u,%u,%n)",
                         objectId, caption, row.ByName(u"RowName"), row.ByName(u"FieldName"),
                         int(ticked.contains(caption))));
    }
}

}  // namespace

void setValue(TDualList& record, const QString& column, const QString& value) {
    if (record.ItemByName(column)) {
        record.SetByName(column, value);
    } else {
        record.AddItem(column, value);
    }
}

TDualList newRecord(const QString& table) {
    // The table's first column is taken as its key, and is expected to be the identity that the
    // insert returns.
    const sqlserver::Column key = catalog().select(sql("Select * From %i Where 1=2", table)).column(0);
    sqlserver::Transaction unseen(catalog());
    // The server itself fills in the defaults: a row is made from them, read back and deleted. The
    // transaction hides it from others, but its number is used up, so keys may have gaps.
    const qint64 id = catalog().run(sql("Insert Into %i Default Values", table)).identity;
    TDualList record = records(sql("Select * From %i Where %i=%n", table, key.name, id)).at(0);
    catalog().run(sql("Delete From %i Where %i=%n", table, key.name, id));
    unseen.commit();
    // Item 0 is the key, as the items follow the order of the columns. A record that kept it would
    // point to the deleted row.
    record.Delete(0);
    return record;
}

std::optional<Design> loadDesign(const QString& name) {
    const auto found = records(sql("Select * From Objects Where Name=%u", name.trimmed()));
    if (found.empty()) return std::nullopt;
    Design design;
    design.object = found.front();
    // Captures the number by value, so the row of Objects must be in the design before this line.
    const auto parts = [id = design.objectId()](const char* table, const char* order) {
        return records(sql("Select * From %i Where ObjectID=%n Order By %c", table, id, order));
    };
    design.rows = parts("ObjectRows", "ClassName,OrderRow,ObjectRowID");
    design.rules = parts("ObjectDoc", "ObjectDocId");
    design.menus = parts("MenuDesign", "MenuType,MenuOrder,MenuCode");
    loadTranslations(design);
    return design;
}

Design copyOfDesign(Design design, const QString& name) {
    // An unsaved copy has no ObjectID. Copying it again keeps the earlier source, whose rights the
    // new definition will get.
    if (design.objectId() != 0) design.copiedFrom = design.objectId();
    // An empty ObjectID reads as 0, which makes storeDesign insert the definition instead of
    // replacing the original.
    setValue(design.object, "ObjectID", {});
    setValue(design.object, "Name", name.trimmed());
    return design;
}

int storeDesign(const Design& design, ChangedBy by) {
    sqlserver::Transaction whole(catalog());
    const int id = storeObject(design);
    deleteParts(id);
    storeTranslation(design.object, "Objects", id, u"Caption");
    storeRows(design.rows, id);
    storeRules(design.rules, id);
    storeMenus(design.menus, id);
    storePrintChoices(design.rows, id);
    // Runs after storeObject has written the version to start from; before it, the raise would be
    // overwritten.
    UpdateDetail(id, by);
    whole.commit();
    return id;
}

void deleteDesign(int objectId) {
    sqlserver::Transaction whole(catalog());
    // Must come before the loop: once MenuDesign is emptied, the translations of its entries can't
    // be found any more.
    deleteParts(objectId);
    for (const char* table : {"ObjectDoc", "MenuDesign", "UserRules", "Objects"})
        catalog().run(sql("Delete From %i Where ObjectID=%n", table, objectId));
    // Without rows this only deletes the stored choices.
    storePrintChoices({}, objectId);
    whole.commit();
    forgetMenus();
}

void UpdateDetail(int objectId, ChangedBy by) {
    const QString date =
        by == ChangedBy::User ? sql(",DesignDate=%s", DateToCalendarText(QDate::currentDate())) : QString();
    // A missing version counts as 1, so the first change gives 1.01 and the next 1.02. Rounding
    // keeps the error of repeated additions from piling up.
    catalog().run(sql("Update Objects Set DesignVersion=Round(IsNull(DesignVersion,1)+0.01,2)%c Where ObjectID=%n",
                      date, objectId));
    forgetMenus();
}
