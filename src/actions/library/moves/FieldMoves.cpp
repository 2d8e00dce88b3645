// Functions that bring options, captions or single columns over from another table. Each is one transaction. Tables and
// clauses are the script's SQL; what the rows hold is never.
#include "actions/engines/messages/Refusals.h"
#include "actions/library/moves/SecondBooks.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/Texts.h"

#include <QHash>

namespace {

// The defaults read the company's own books, apply the script's clause and also reach options
// whose model is NULL.
struct OptionRule {
    bool fromSecondDatabase = false;
    bool takesClause = true;
    bool emptyModelMeetsNull = true;
};

// Sends one Update for each source row, found by model and name. Source rows without a partner
// change nothing, since nothing is inserted. If two source rows have the same model and name, the
// later one wins, and the count includes both writes.
void loadOptions(Call& call, const OptionRule& rule) {
    sqlserver::Connection& books = DmHesab().connection();
    TZyQuery source(rule.fromSecondDatabase ? &secondBooks() : &books);
    source.ExecSQL(sql("Select * From %c %c", call.p2, rule.takesClause ? call.p3 : QString()));
    services().waiting->startRows(source.recordCount());
    sqlserver::Transaction transaction(books);
    qint64 written = 0;
    for (; !source.atEnd(); source.next()) {
        const QString value = source.text(u"DicValue");
        // A value that is only a quote mark, with or without blanks around it, is emptied. From
        // the company's own books it is copied as it stands.
        const bool isLoneQuote = rule.fromSecondDatabase && value.trimmed() == u"'";
        // In SQL NULL equals nothing, so a bare DicModel leaves options with a NULL model
        // untouched. IsNull(DicModel,'') lets them meet a source row whose model is empty text.
        written +=
            books
                .run(sql("Update %c Set DicValue=%u Where %c=%u And DicName=%u", call.p1,
                         isLoneQuote ? QString() : value, rule.emptyModelMeetsNull ? "IsNull(DicModel,'')" : "DicModel",
                         source.text(u"DicModel"), source.text(u"DicName")))
                .rowsAffected;
        services().waiting->stepRows(source.recNo());
    }
    transaction.commit();
    tellRowsWritten(call.p1, written);
}

void replaceCaptions(Call& call) {
    sqlserver::Connection& books = DmHesab().connection();
    TZyQuery source(&secondBooks());
    services().waiting->startRows(source.ExecSQL(sql("Select * From %c %c", call.p2, call.p3)));
    sqlserver::Transaction transaction(books);
    books.run(sql("Delete From %c %c", call.p2, call.p3));
    for (; !source.atEnd(); source.next()) {
        books.run(sql("Insert Into %c(DicParent,DicType,DicState,DicCaption) Values(%n,%n,%n,%u)", call.p1,
                      source.text(u"DicParent"), source.text(u"DicType"), source.text(u"DicState").trimmed(),
                      source.text(u"DicCaption")));
        services().waiting->stepRows(source.recNo());
    }
    transaction.commit();
    tellRowsWritten(call.p1, source.recordCount());
}

struct OneOptionRule {
    const char* foundBy = "";
};

// Here the value comes first and the table second, unlike in the other functions. The caption or
// name in p3 may match several options, and each gets the value.
void setOption(Call& call, const OneOptionRule& rule) {
    DmHesab().connection().run(sql("Update %c Set DicValue=%u Where %i=%u", call.p2, call.p1, rule.foundBy, call.p3));
}

QString keyOf(const QString& text) {  // texts that the database takes as equal have the same key
    return sqlserver::withPersianLetters(text.trimmed()).toLower();
}

// Reads the wanted columns of the second database first, then goes through the company's table and
// updates the rows whose key is found there. Rows without a match keep their values, and none are
// added.
void moveFields(Call& call) {
    constexpr Phrase moving{u"جابجايي اطلاعات", u"Moving data", u"نقل البيانات"};
    // The key leads the column list. With p2 "Code" and p3 "Name,Title-Tel,Phone" the query
    // selects Code,Title,Phone: column 0 is the key, column 1 fills Name and column 2 fills Tel.
    QStringList targets, sources{call.p2};
    for (const QString& pair : itemsOf(call.p3, u"-")) {
        const Items fields = itemsOf(pair, u",");
        targets += fields[0];
        sources += fields[1];
    }
    const sqlserver::ResultSet from = secondBooks().select(sql("Select %c From %c", sources.join(u','), call.p1));
    QHash<QString, int> firstOfKey;
    // Goes backwards so that of rows with the same key the first one stays: of rows 2 and 5, row 5
    // is entered first and row 2 replaces it. NULL keys are left out.
    for (int row = from.rowCount() - 1; row >= 0; --row)
        if (!from.isNull(row, 0)) firstOfKey.insert(keyOf(from.text(row, 0)), row);

    sqlserver::Connection& books = DmHesab().connection();
    TZyQuery stored(&books);
    const WaitBoxGuard waiting(stored.ExecSQL(sql("Select * From %c", call.p1)));
    sqlserver::ResultSet rows = stored.rows();
    sqlserver::Transaction transaction(books);
    int written = 0;
    for (; !stored.atEnd(); stored.next()) {
        SetWaitDProgressText(stored.recNo(), moving);
        const int match = firstOfKey.value(keyOf(stored.text(call.p2.trimmed())), -1);
        if (match < 0) continue;
        sqlserver::FieldValues values;
        for (int field = 1; const QString& target : targets) {
            // A NULL in the source arrives as NULL and not as empty text.
            values.append({target, from.isNull(match, field) ? QVariant() : QVariant(from.text(match, field))});
            ++field;
        }
        // recNo() counts from 1, the rows of the result set from 0.
        books.updateRow(rows, stored.recNo() - 1, values);
        ++written;
    }
    transaction.commit();
    tellRowsWritten(call.p1, written);
}

// "A,B,Char" becomes Set A=B,B='' and "A,0,Int" becomes Set A=0. SQL takes the right sides from
// the row as it was before the Update, so A gets B's old value although B is cleared in the same
// statement.
void replaceField(Call& call) {
    const Items items = itemsOf(call.p2, u",");
    const QString &target = items[0], &source = items[1];
    const char* cleared = items[2] == u"Char" ? "''" : items[2] == u"Int" ? "0" : nullptr;
    // A source equal to the target counts as none. Otherwise "A,A,Int" would set A twice, which
    // SQL Server refuses.
    const bool hasSource = !source.isEmpty() && source != u"0" && !sameName(source, target);
    QStringList changes;
    if (hasSource) changes += sql("%i=%i", target, source);
    if (cleared) changes += sql("%i=%c", hasSource ? source : target, cleared);
    if (changes.isEmpty()) return;
    // 1=1 keeps the Where complete, so an empty condition means the whole table.
    const QString rows = call.p3.trimmed().isEmpty() ? QStringLiteral("1=1") : call.p3;
    tellRowsWritten(
        call.p1, secondBooks().run(sql("Update %c Set %c Where %c", call.p1, changes.join(u','), rows)).rowsAffected);
}

}  // namespace

extern const Commands fieldMoveFunctions = {
    {"LoadDictionarySym", In::Library, "table; source table",
     "Options take the values of those with their model and name in another table of the company",
     needs(Right::Edit, with(loadOptions, {.takesClause = false, .emptyModelMeetsNull = false}))},
    {"LoadDictionaryD", In::Library, "table; source table; clause",
     "Options, also those without a model, take the values of those with their model and name in another table of "
     "the company",
     needs(Right::Edit, with(loadOptions, {}))},
    {"LoadDictionarySql", In::Library, "table; source table; clause",
     "Options, also those without a model, take the values of those with their model and name in the second "
     "database",
     needs(Right::Edit, with(loadOptions, {.fromSecondDatabase = true}))},
    {"LoadDictionaryKhas", In::Library, "table; source table; clause",
     "Replaces these captions by those of the second database", needs(Right::Edit, replaceCaptions)},
    {"LoadDicItem", In::Library, "value; table; caption", "Stores the value of the option with that caption",
     with(setOption, {.foundBy = "DicCaption"})},
    {"LoadDicName", In::Library, "value; table; name", "Stores the value of the option of that name",
     with(setOption, {.foundBy = "DicName"})},
    {"MoveField", In::Library, "table; key; field,source field[-field,source field]",
     "Fills fields from the row with the same key in the second database", needs(Right::Edit, moveFields)},
    {"ReplaceField", In::Library, "table; field,source field or 0,Char or Int; condition",
     "In the second database: moves a field's value into another, or clears a field", needs(Right::Edit, replaceField)},
};
