/*
 * Stores forms one after another as rows of the main catalog, and remembers what can be judged
 * only when all of them are there. write() builds one context for a form, stores its Objects row
 * and hands the same context to the writers of fields, elements, menus and postings. checkNames()
 * has to run after the last write(): it compares the forms that were asked for with those that
 * were written, then reads each form's rows back and checks the names in them. Mistakes end as
 * SourceError with the place in the form's text.
 */
#include "FormWriter.h"

#include "admin/definitions/NameCheck.h"
#include "catalog/WindowTypes.h"
#include "session/Session.h"
#include "sqlserver/Server.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

// Settings that name a form; some have options behind a comma.
const QStringList formSettings =
    QStringLiteral("FFrosh FKharid FCP FCD FNP FND FKala FHesab SanadName AsnadDName AsnadPName")
        .split(QLatin1Char(' '));

// An empty setting counts as a missing one: both give the fallback.
QString settingOf(const FormSource& form, const char* name, const QString& otherwise = {}) {
    const auto setting = form.settings.find(QLatin1String(name));
    return setting == form.settings.end() || setting->second.text.isEmpty() ? otherwise : setting->second.text;
}

std::vector<TDualList> records(const sqlserver::ResultSet& rows) {
    std::vector<TDualList> found(size_t(rows.rowCount()));
    for (int row = 0; row < rows.rowCount(); ++row)
        for (int column = 0; column < rows.columnCount(); ++column)
            found[size_t(row)].AddItem(rows.column(column).name, rows.text(row, column));
    return found;
}

// The form's own place where the name comes from a shared part.
Place lineThatNames(const QString& problem, const Place& form) {
    // The name stands between the first two double quotes of the problem: no field "Price" gives
    // Price. Without quotes it is empty, the loop doesn't run and the form's own place is the
    // answer.
    const QString name = problem.section(u'"', 1, 1);
    const QStringList lines = readText(form.file).split(u'\n');
    // The first line that contains the name wins, even inside a longer word. The index starts at
    // 0, the line of a Place at 1.
    for (int line = 0; line < lines.size() && !name.isEmpty(); ++line)
        if (lines[line].contains(name)) return {form.file, line + 1};
    return form;
}

// A key that shows the filter must have something to ask for.
void checkFilterKeys(const FormSource& form, const Macros& macros) {
    // Multiline, because expandAll() returns the key and the lines below it as one text. Deeper
    // lines come indented, so blanks may stand in front.
    static const QRegularExpression asks(QStringLiteral(R"(^\s*ShowFilter=.*$)"), QRegularExpression::MultilineOption);
    const auto fields = form.fields.find(QStringLiteral("filter"));
    const bool hasFields = fields != form.fields.end() && !fields->second.empty();
    for (const SourceLine& key : form.keys) {
        const QString line = asks.match(macros.expandAll(key)).captured();
        if (!line.isEmpty() && (!hasFields || line.endsWith(u",None")))
            throw SourceError(key.place,
                              QStringLiteral("this key asks the filter: that needs fields in [filter] and no "
                                             "\"None\""));
    }
}

}  // namespace

FormWriter::FormWriter(sqlserver::Connection& main, sqlserver::Connection& company, const QString& sharedColumns)
    : m_main(main),
      m_company(company),
      m_objects(main, QStringLiteral("Objects"), {}),
      m_captions(main),
      m_fields(main, sharedColumns),
      m_elements(main),
      m_menus(main),
      m_postings(main) {
    // Read once here, since each form's context gets the same options and accounts.
    const auto options = company.select(QStringLiteral("SELECT DicName FROM Dictionary WHERE DicName <> ''"));
    for (int row = 0; row < options.rowCount(); ++row) m_options.insert(options.text(row, 0));
    const auto accounts =
        company.select(QStringLiteral("SELECT DicValue FROM Dictionary WHERE DicParent = 1400 AND DicValue <> ''"));
    for (int row = 0; row < accounts.rowCount(); ++row) m_accounts.insert(accounts.text(row, 0));
}

void FormWriter::write(const FormSource& form) {
    FormContext context{settingOf(form, "ObjectID").toInt(),
                        settingOf(form, "Name"),
                        Macros(form.values),
                        m_options,
                        m_accounts,
                        m_wanted};
    const QString none = QStringLiteral("0");
    // {K} is made from three settings unless [let] has its own. With nothing but SType = 5 it
    // reads (SType=5) And (AType=0) And (VType=0). It must be there before the writers below
    // expand texts.
    if (!context.macros.has(QStringLiteral("K")))
        context.macros.set(QStringLiteral("K"), QStringLiteral("(SType=%1) And (AType=%2) And (VType=%3)")
                                                    .arg(settingOf(form, "SType", none), settingOf(form, "AType", none),
                                                         settingOf(form, "VType", none)));
    // Goes first: it refuses a form without number or name and puts the columns of the form's
    // tables into the context that the later writers get.
    writeObject(context, form);
    m_fields.write(context, form.fields);
    m_elements.write(context, form.fields);
    checkFilterKeys(form, context.macros);
    m_menus.write(context, form.menu, form.keys);
    m_postings.write(context, form.posting);
}

void FormWriter::checkNames() const {
    // A form may open one that is written after it, so a missing form can't be told before this
    // point.
    for (const auto& [name, place] : m_wanted) {
        if (m_forms.count(name) == 0) throw SourceError(place, QStringLiteral("there is no form %1").arg(name));
    }
    for (const auto& [id, place] : m_places) checkFields(id, place);
}

void FormWriter::checkFields(int objectId, const Place& place) const {
    const auto recordsOf = [&](const char* table) {
        return records(m_main.select(QStringLiteral("SELECT * FROM %1 WHERE ObjectID=%2").arg(table).arg(objectId)));
    };
    // The rows come from the catalog, so what was stored is checked and not the text. front()
    // relies on the Objects row that writeObject() has stored for this number.
    const Design design{recordsOf("Objects").front(), recordsOf("ObjectRows"), recordsOf("ObjectDoc"),
                        recordsOf("MenuDesign")};
    const auto dataColumns = [this](const TDualList& object) {
        const QString none = emptySelection(object);
        QStringList columns;
        // Just the column names matter here. Without a selection an empty result is used, and one
        // that fails leaves the list empty instead of ending the check.
        try {
            const auto rows = none.isEmpty() ? sqlserver::ResultSet() : m_company.select(none);
            for (int index = 0; index < rows.columnCount(); ++index) columns << rows.column(index).name;
        } catch (const sqlserver::Error&) {  // a table that a script makes later
        }
        return columns;
    };
    const auto isInAnyHeader = [this](const QString& field) {
        const QString header =
            QStringLiteral("SELECT TOP 1 ObjectID FROM ObjectRows WHERE ClassName='MainRow' AND FieldName='%1'");
        return m_main.select(header.arg(field)).rowCount() > 0;
    };
    const NameSources sources{[this](QStringView name) { return isOptionOrValue(m_options, name.toString()); },
                              [this](QStringView name) { return m_options.count(name.toString()) > 0; }, dataColumns,
                              isInAnyHeader};
    // 2 is English. The former language comes back when the function ends, also by the throw
    // below.
    const QScopedValueRollback english(session().CurrentLanguageId, 2);
    const QStringList problems = nameProblems(design, sources);
    if (!problems.isEmpty()) throw SourceError(lineThatNames(problems.first(), place), problems.join(u'\n'));
}

void FormWriter::writeObject(FormContext& context, const FormSource& form) {
    const QString name = settingOf(form, "Name");
    // toInt() gives 0 for a missing or unreadable ObjectID, so one test covers both. Behind it,
    // at("Name") below can't fail.
    if (context.id <= 0 || name.isEmpty())
        throw SourceError(form.place, QStringLiteral("[form] needs an ObjectID and a Name"));
    const Place& place = form.settings.at(QStringLiteral("Name")).place;
    if (QFileInfo(form.place.file).completeBaseName() != name)
        throw SourceError(place, QStringLiteral("the file should have the form's name"));
    m_forms.insert(name);
    m_places[context.id] = place;

    ColumnValues values{{QStringLiteral("RowHeight"), QStringLiteral("24")}};
    for (const auto& [column, value] : form.settings) {
        if (column == QLatin1String("Caption")) {
            // The captions go to m_captions together, while the Objects row keeps the first. That
            // is why Caption goes past applySetting().
            const QStringList captions = captionsOf(value.text, value.place);
            m_captions.write(QStringLiteral("Objects"), context.id, captions, value.place);
            values[column] = captions.first();
            continue;
        }
        context.applySetting(m_objects, column, value, values);
        // Read from values, where applySetting() has left its result, not from the written text.
        // Options behind a comma are cut off: "Sale,New" asks for the form Sale.
        if (formSettings.contains(column) && !values[column].isEmpty())
            m_wanted.emplace(values[column].section(QLatin1Char(','), 0, 0), value.place);
    }
    m_objects.write(values, place);

    // Documents and data entry store their fields, so each needs its column. Lists also show what their steps work out,
    // and a sale from lists (Type 25) shows the goods.
    const int type = values[QStringLiteral("Type")].toInt(), source = values[QStringLiteral("Source")].toInt();
    // Leaving here keeps both column sets of the context empty.
    if (type == 25 || (!isDocument(type) && !isDataEntry(type))) return;
    const auto columns = [&](const QString& setting) {
        // A setting that the form doesn't have gives no columns. For one that it has, the place
        // goes along so that a wrong table is reported at its line.
        const auto table = form.settings.find(setting);
        return table == form.settings.end() ? Names() : columnsOf(values[setting], source, table->second.place);
    };
    context.gridColumns = columns(QStringLiteral("DataSet"));
    context.headerColumns = columns(QStringLiteral("BaseTable"));
    // An empty set has to stay empty: with nothing but aliases in it, it would pass for the list
    // of the table's columns.
    if (context.gridColumns.empty()) return;
    static const QRegularExpression alias(QStringLiteral(R"( As (\w+))"));  // columns that the load makes itself
    // "Sum(Price) As Total" adds Total. The pattern wants "As" in just this spelling, with a blank
    // on both sides.
    for (const QRegularExpressionMatch& match : alias.globalMatch(values[QStringLiteral("LoadEventP1")]))
        context.gridColumns.insert(match.captured(1));
}

Names FormWriter::columnsOf(const QString& table, int source, const Place& place) {
    // Tables of these sources are looked up in the company's database, those of other sources in
    // the main catalog.
    static const QList<int> companySources{0, 1, 2, 5};
    sqlserver::Connection& connection = companySources.contains(source) ? m_company : m_main;
    try {
        // The condition is never true, so no rows are fetched, but the result still describes its
        // columns.
        const auto none =
            connection.select(QStringLiteral("SELECT * FROM %1 WHERE 1=2").arg(sqlserver::identifier(table)));
        Names columns;
        for (int i = 0; i < none.columnCount(); ++i) columns.insert(none.column(i).name);
        return columns;
    } catch (const sqlserver::Error& error) {
        throw SourceError(place, error.message());
    }
}
