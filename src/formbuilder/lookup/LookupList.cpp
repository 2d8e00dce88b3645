/*
 * Reads the choices of a drop-down column from its look-up table. LookupFields splits the column's
 * definition into the fields for text, code, colour and order, and fillLookupList builds the
 * select from them. Each record adds one entry to PickList and one to IndexList, so the same
 * position in both means the same choice; ItemColors runs beside them only if a colour field is
 * named.
 */
#include "formbuilder/lookup/LookupList.h"

#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

namespace {

// "value,code,colour$order", "field;mark" and "field-rest" of a look-up list.
struct LookupFields {
    QString value, code, color, order, all;

    explicit LookupFields(const QString& text) : all(text) {
        const QString parts[] = {part(text, u'$', 0), part(text, u'$', 1)};
        if (text.contains(u'$')) {
            all = parts[0];
            order = parts[1];
        }
        // Something behind ";" makes the first field both text and code: "Name,Code;1" gives value
        // and code "Name", and sorts by "Name" alone.
        bool doubled = false;
        if (all.contains(u';')) {
            doubled = !part(text, u';', 1).isEmpty();
            all = part(text, u';', 0);
        }
        if (text.contains(u'-')) all = part(text, u'-', 0);
        all = all.trimmed();
        value = part(all, u',', 0);
        code = doubled ? value : part(all, u',', 1);
        color = part(all, u',', 2);
        if (doubled) all = value;
    }

    // SQL Server refuses a column named twice in Order By, so "Name,Name" must be sorted by one
    // "Name".
    QString sortFields() const { return value == code ? value : all; }

private:
    static QString part(const QString& text, QChar separator, int index) {
        return text.section(separator, index, index).trimmed();
    }
};

}  // namespace

bool fillLookupList(TZyColumn& column, const QString& condition) {
    const LookupFields fields(column.LookupFiledName);
    QString statement = sql("Select * From %c", column.LookupTable);
    if (!condition.isEmpty()) statement += sql(" Where %c", condition);
    // The order behind "$" counts only together with a condition. Otherwise the setting
    // SortComboBox decides whether the list's own fields sort it.
    if (!fields.order.isEmpty() && !condition.isEmpty())
        statement += sql(" Order By %c", fields.order);
    else if (!sameName(column.FieldName.trimmed(), u"activemonth") &&
             sameName(placeholderNamed(u"SortComboBox"), u"yes"))
        statement += sql(" Order By %c", fields.sortFields());

    TZyQuery query = companyRecords(statement);
    column.PickList.clear();
    column.IndexList.clear();
    column.ItemColors.clear();
    for (; !query.atEnd(); query.next()) {
        column.PickList << query.text(fields.value).trimmed();
        // Records count from 1 and positions from 0: the first choice gets "0".
        column.IndexList << (fields.code.isEmpty() ? QString::number(query.recNo() - 1)
                                                   : query.text(fields.code).trimmed());
        if (!fields.color.isEmpty()) column.ItemColors << query.integer(fields.color);
    }
    return !fields.code.isEmpty();
}
