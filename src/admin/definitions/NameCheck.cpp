/*
 * Looks through a definition for names that lead nowhere and for settings that can't work, and
 * returns lines of text about them. nameProblems builds a NameCheck, whose constructor gathers the
 * names that the form knows; run() then goes through tables, fields, menu entries and posting
 * rules, or through the tables and elements of a printed layout. The words that scripts write must
 * be collected before a script is checked, as the checks of formulas accept them. Scripts are read
 * with patterns, not run. The functions at the end work without a form's names.
 */
#include "admin/definitions/NameCheck.h"

#include "catalog/DocumentKinds.h"
#include "catalog/WindowTypes.h"
#include "catalog/tokens/FormNames.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

constexpr Phrase ruleFor{u"قاعده صدور سند برای %1", u"Posting rule for %1", u"قاعدة الترحيل لـ %1"},
    keyUsedTwice{u"کلید %1 در «%2» هم به کار رفته است", u"the key %1 is that of \"%2\", too",
                 u"المفتاح %1 مستخدم أيضا في «%2»"},
    scriptWithoutFunction{u"تابع خالی است و این دستور هرگز اجرا نمی‌شود",
                          u"the function is empty, so this script never runs", u"الدالة فارغة فلن يعمل هذا الأمر أبدا"},
    givesZero{u"فرمول «%1» همیشه 0 می‌دهد: %2", u"the formula \"%1\" always gives 0: %2",
              u"الصيغة «%1» تعطي 0 دائما: %2"},
    hasBlank{u"فاصله دارد", u"it has a blank", u"فيها مسافة"},
    noSuchSign{u"نشانه %1 ندارد", u"there is no %1", u"لا يوجد %1"},
    unevenBrackets{u"پرانتزهای فرمول «%1» جفت نیست", u"a round bracket is missing in the formula \"%1\"",
                   u"ينقص قوس في الصيغة «%1»"},
    lacksBrackets{u"نام‌ها در [ ] می‌آیند", u"names stand in [ ]", u"تكتب الأسماء بين [ ]"},
    needsPlace{u"گزینه با [Option.%1] خوانده می‌شود", u"an option is read as [Option.%1]",
               u"يقرأ الخيار هكذا: [Option.%1]"},
    knowsColumns{u"در فهرست تنها ستون‌های آن شناخته است، نه [%1]",
                 u"in a list it knows the list's columns, not [%1]", u"في القائمة تعرف أعمدتها فقط، لا [%1]"},
    noFormula{u"Math فرمول ندارد: پارامتر اول جای نتیجه و دومی فرمول است",
              u"Math has no formula: the first parameter takes the result, the second is the formula",
              u"لا صيغة في Math: المعامل الأول مكان النتيجة والثاني هو الصيغة"},
    blankInReport{u"[%1] در این شرط خالی است؛ سطر پنجره [Main.%1] است",
                  u"[%1] is blank in this condition; the window's row is [Main.%1]",
                  u"[%1] فارغ في هذا الشرط؛ سطر النافذة هو [Main.%1]"},
    requiredUnseen{u"باید پر شود ولی دیده نمی‌شود", u"it must be filled, but isn't shown",
                   u"يجب ملؤه لكنه لا يظهر"},
    optionInBrackets{u"گزینه در «نمایش با تنظیم» با [%1] می‌آید",
                     u"an option that shows it is written [%1]", u"يكتب الخيار الذي يظهره هكذا: [%1]"},
    bothSides{u"یک ردیف سند بدهکار یا بستانکار است، نه هر دو", u"a voucher line has a debit or a credit, not both",
              u"سطر القيد مدين أو دائن، لا كلاهما"},
    noTable{u"جدول «%1» وجود ندارد", u"there is no table \"%1\"", u"لا يوجد الجدول «%1»"},
    noDescription{u"شرح ندارد و در سند ثبت نمی‌شود",
                  u"it has no description, so it won't be booked", u"بلا بيان فلن يرحل"},
    noNumber{
        u"شرح فروش باید [Master.FactorNum] را داشته باشد، وگرنه در سند ثبت نمی‌شود",
        u"the description of a sale has to hold [Master.FactorNum], or it won't be booked",
        u"يجب أن يرد [Master.FactorNum] في بيان البيع وإلا فلن يرحل"};

constexpr int formulaColumn = 6;  // value of ExtentionType: the column has a formula

// Names in brackets, such as "[Price]" and "[Master.C1]".
const QRegularExpression& bracketed() {
    static const QRegularExpression name(QStringLiteral(R"(\[([^\[\]]*)\])"));
    return name;
}

// Formulas in a script's Math steps: "Math#Price;[FCount]*[Fi];#" or "Math=Price,[FCount]*[Fi]".
QStringList formulasIn(const QString& script) {
    static const QRegularExpression step(
        QStringLiteral(R"((?:^|[#\r\n])\s*Math(?:Int|Grid|GridInt|NotZero|Master)?\s*[#=]([^#\r\n]*))")),
        separator(QStringLiteral("[;,]")), sign(QStringLiteral("[-+*/^×÷]"));
    // "Math#Price;[FCount]*[Fi];#" is split into "Price", "[FCount]*[Fi]" and a blank, and just
    // the second has a sign outside of brackets. Names are taken out first, so the hyphen in
    // "[Net-Price]" makes no formula.
    QStringList formulas;
    for (const auto& found : step.globalMatch(script))
        for (const QString& item : found.captured(1).split(separator))
            if (QString(item).remove(bracketed()).contains(sign)) formulas << item.trimmed();
    return formulas;
}

QString zeroBecause(const QString& formula, const QString& why) {
    // Both texts go into one call of arg(), so a "%2" inside the formula isn't taken for a place
    // to fill.
    return givesZero.text().arg(formula, why);
}

// Serves for one definition and one call of run(): a second would find the fields' keys used
// already. It keeps references to the definition and the sources, so both must outlive it.
class NameCheck {
public:
    NameCheck(const Design& design, const NameSources& sources)
        : m_design(design), m_sources(sources), m_names(sources.isPlaceholder) {
        // A column is entered with its FieldName and its RowName, a header field with one name
        // only: the RowName, or the FieldName if that is blank.
        for (const TDualList& row : design.rows) {
            const QString field = row.ByName(u"FieldName"), name = row.ByName(u"RowName");
            const QString shown = name.trimmed().isEmpty() ? field : name;
            if (row.ByName(u"ClassName") == u"Row") m_names.addColumn(field, shown);
            if (row.ByName(u"ClassName") == u"MainRow") m_names.addHeaderField(shown);
        }
        // Posting's own columns, which a form may have without a field in its definition.
        for (const char* key : {"ColumnNum", "UserId", "RasidNum"}) m_names.addColumn(key, key);
        m_names.addHeaderField(QStringLiteral("RasidNum"));
        const int type = design.object.ByName(u"Type").toInt();
        m_isList = isList(type);
        m_isLoaded = !isDocument(type) && !isDataEntry(type);
        // The comma puts both statements into the loop, so m_hasData becomes true only if the
        // sources tell at least one column. Without it, checks that need these columns are left
        // out, since right names would seem unknown, too.
        if (design.isReport() || m_isLoaded)
            for (const QString& column : sources.dataColumns(design.object))
                m_names.addColumn(column, column), m_hasData = true;
    }

    QStringList run() {
        checkTable(m_design.name(), m_design.object, "DataSet", "Source");
        checkTable(m_design.name(), m_design.object, "BaseTable", "Source");
        // The callbacks that are tested before their call, such as this one, may be empty; their
        // check is then left out.
        if (m_sources.objectionToKind)
            if (const QString said = m_sources.objectionToKind(m_design.object); !said.isEmpty())
                tell(m_design.name(), said);
        if (m_design.isReport()) {
            for (const TDualList& element : m_design.rows) checkElement(element);
            return m_found;
        }
        // Has to come before the scripts are checked: a formula in the first field may read what a
        // menu entry's script writes.
        collectTargets();
        checkEvents(m_design.object, m_design.name(), {"LoadEvent", "CloseEvent"});
        for (const TDualList& row : m_design.rows) {
            const QString place = row.ByName(u"FieldName").trimmed();
            checkEvents(row, place, {"OnButton", "OnEnter", "OnExit", "OnClick"});
            checkTable(place, row, "LookupTable", "LookupSource");
            checkShowing(place, row);
            checkPlaced(place, row.ByName(u"Extention"));
            // Extention is read as a calculation only for formula columns. Names with their place,
            // such as "Master.Price", are checked in it for other fields, too.
            if (row.ByName(u"ExtentionType").toInt() == formulaColumn)
                checkCalculation(place, row.ByName(u"Extention"));
            // Fields are noted before menu entries, so if both have the same key, the text stands
            // at the menu entry. A field passes no command, so a key that it shares is told in any
            // case.
            noteKey(row.ByName(u"HotKey"), place, {});
        }
        for (const TDualList& entry : m_design.menus) {
            const QString place = shownCaption(entry, QStringLiteral("MenuCaption")).trimmed();
            checkEvents(entry, place, {"MenuEvent"});
            checkCondition(place, entry.ByName(u"MenuName"));
            // Only the command and its first parameter are compared: two entries with one key that
            // both run "ShowObject" with "Ledger" aren't told, even if their other parameters
            // differ.
            noteKey(entry.ByName(u"ShortCut"), place, entry.ByName(u"MenuEvent") + entry.ByName(u"MenuEventP1"));
        }
        for (const TDualList& rule : m_design.rules) checkRule(rule);
        return m_found;
    }

private:
    void tell(const QString& place, const QString& problem) {
        const QString text = place + QStringLiteral(": ") + problem;
        // Several checks may come upon the same name in one script, so a text is kept once.
        if (!m_found.contains(text)) m_found << text;
    }
    void unknown(const QString& place, const QString& name) { tell(place, Unknown::name.text().arg(name)); }

    void checkTable(const QString& place, const TDualList& record, const QString& column, const QString& source) {
        const QString table = record.ByName(column).trimmed();
        if (m_sources.lacksTable && m_sources.lacksTable(table, record.ByName(source).toInt()))
            tell(place, noTable.text().arg(table));
    }

    static QStringList parametersOf(const TDualList& record, const QString& event) {
        return {record.ByName(event + "P1"), record.ByName(event + "P2"), record.ByName(event + "P3")};
    }

    // Collects the words that scripts write outside of brackets. They may be columns that a list's steps work out, or
    // options that a step sets, so formulas may read them.
    void collectTargets() {
        // The prefix "Option." stays with its word, as checkFormulas looks for it in that form.
        // "Math" with the parameters "Price" and "[FCount]*[Fi]" yields just "price", since names
        // in brackets are read, not written.
        static const QRegularExpression word(QStringLiteral(R"((?:Option\.)?[A-Za-z_]\w*)"));
        const auto collect = [&](const TDualList& record, const char* event) {
            for (QString text : parametersOf(record, QString::fromLatin1(event)))
                for (const auto& found : word.globalMatch(text.remove(bracketed())))
                    m_targets << found.captured().toLower();
        };
        collect(m_design.object, "LoadEvent");
        for (const TDualList& entry : m_design.menus) collect(entry, "MenuEvent");
        for (const TDualList& row : m_design.rows)
            for (const char* event : {"OnButton", "OnEnter", "OnExit", "OnClick"}) collect(row, event);
    }

    void checkEvents(const TDualList& record, const QString& place, const QStringList& events) {
        for (const QString& event : events) {
            const QStringList parameters = parametersOf(record, event);
            if (record.ByName(event).trimmed().isEmpty()) {
                if (!parameters.first().trimmed().isEmpty())
                    tell(QStringLiteral("%1 (%2)").arg(place, event), scriptWithoutFunction);
                continue;
            }
            // These two checks look at each parameter by itself. Those below need the command,
            // too, so they get one text, such as "Math#Price;[FCount]*[Fi];".
            for (const QString& text : parameters) {
                checkPlaced(QStringLiteral("%1 (%2)").arg(place, event), text);
                checkFormulas(QStringLiteral("%1 (%2)").arg(place, event), text);
            }
            const QString script = record.ByName(event).trimmed() + u'#' + parameters.join(u';');
            checkSharedScripts(QStringLiteral("%1 (%2)").arg(place, event), script);
            checkMath(QStringLiteral("%1 (%2)").arg(place, event), script);
            checkTargets(QStringLiteral("%1 (%2)").arg(place, event), script);
            checkPrinting(QStringLiteral("%1 (%2)").arg(place, event), script);
            checkCharts(QStringLiteral("%1 (%2)").arg(place, event), script);
            checkOrder(QStringLiteral("%1 (%2)").arg(place, event), script);
        }
    }

    // Finds missing shared scripts, as in "ReferenceGo#Reference;77;Price#", which would work out nothing.
    void checkSharedScripts(const QString& place, const QString& script) {
        if (!m_sources.hasSharedScript) return;
        for (const QString& name : sharedScriptsIn(script))
            if (!m_sources.hasSharedScript(name)) tell(place, Unknown::script.text().arg(name));
    }

    // Finds unknown fields that are written with their place, such as "Master.Price".
    void checkPlaced(const QString& place, const QString& text) {
        // The look-behind passes over a place that is itself part of a longer name, as in
        // "Old.Master.Price". Brackets don't matter: "[Master.Price]" is found as "Master.Price".
        static const QRegularExpression placed(
            QStringLiteral(R"((?<![\w.])(?:Master|Main|Top|Bottom|Default)\.[A-Za-z_]\w*)"));
        for (const auto& found : placed.globalMatch(text))
            if (!m_names.knows(found.captured())) unknown(place, found.captured());
    }

    // Finds unknown names in the formulas of a script, such as "[FCount]*([Fi]-[Tax])" or "[CashCustomer]".
    void checkFormulas(const QString& place, const QString& text) {
        // A text counts as a formula only if it consists of names in brackets, signs, digits and
        // round brackets. "[FCount]*2" is one; "Invoice [No]" isn't because of its word, nor
        // "[FCount] * [Fi]" because of its blanks.
        static const QRegularExpression marks(QStringLiteral(R"([#;,=\r\n])")),
            formula(QStringLiteral(R"(^[-+*/^().\d]*(?:\[[^\[\]]+\][-+*/^().\d]*)+$)"));
        if (m_isLoaded && !m_hasData) return;  // the definition doesn't tell the columns of the window's data
        for (const QString& item : text.split(marks)) {
            if (!formula.match(item.trimmed()).hasMatch()) continue;
            for (const auto& operand : bracketed().globalMatch(item)) {
                const QString name = operand.captured(1);
                const bool isOption = name.startsWith(u"Option.");
                // The pattern lets no empty brackets through, so name[0] exists. "[2]" is a number
                // and passes; other names with a dot are left to checkPlaced. mid(7) cuts off
                // "Option.".
                if (isOption ? !m_sources.isOption(name.mid(7)) && !m_targets.contains(name.toLower())
                             : name[0].isLetter() && !name.contains(u'.') && !isKnownOperand(name))
                    unknown(place, name);
            }
        }
    }
    void checkMath(const QString& place, const QString& text) {
        for (const QString& problem : formulaFaults(text, m_isList)) tell(place, problem);
        checkHeaderFields(place, text);
        for (const QString& formula : formulasIn(text)) {
            for (const auto& operand : bracketed().globalMatch(formula)) {
                const QString name = operand.captured(1);
                // A name counts as an option only if no column, header field or written word has
                // it. In a list even "[Option.X]" is told, as only the list's columns are known
                // there; elsewhere just the bare "[X]" is.
                const bool isOption = !name.contains(u'.') && m_names.isPlaceholder(name) && !isValue(name);
                if (m_isList && (isOption || name.startsWith(u"Option.") || name.startsWith(u"Variable.")))
                    tell(place, zeroBecause(formula, knowsColumns.text().arg(name)));
                else if (isOption)
                    tell(place, zeroBecause(formula, needsPlace.text().arg(name)));
            }
        }
    }
    // Finds header fields without "Master." in a formula: "[SumFactor]*[2]" is 0, and should be
    // "[Master.SumFactor]*[2]".
    void checkHeaderFields(const QString& place, const QString& text) {
        // Only Math and MathGrid match, not steps such as MathMaster. A name that is both header
        // field and column isn't told, since the row has a value for it.
        static const QRegularExpression step(QStringLiteral(R"(\bMath(?:Grid)?\s*[#=]([^#\r\n]*))"));
        if (m_isLoaded) return;
        for (const auto& found : step.globalMatch(text)) {
            for (const auto& operand : bracketed().globalMatch(found.captured(1))) {
                const QString name = operand.captured(1);
                if (!name.contains(u'.') && m_names.hasHeaderField(name) && !m_names.hasColumn(name))
                    unknown(place, name);
            }
        }
    }
    // Finds results that no column takes, as in "Math#Price;[FCount]*[Fi];#" for a form without the column Price.
    void checkTargets(const QString& place, const QString& text) {
        // Only "Math#" matches, not "Math=" or "MathGrid#". "Math#Price;#" has a target but no
        // formula, and then the target isn't checked any more. A target with a dot is left to
        // checkPlaced.
        static const QRegularExpression step(QStringLiteral(R"((?:^|#)\s*Math\s*#([^;#]*);?([^;#]*))"));
        if (m_isLoaded) return;
        for (const auto& found : step.globalMatch(text)) {
            const QString target = found.captured(1).trimmed();
            if (found.captured(2).trimmed().isEmpty())
                tell(place, noFormula);
            else if (!target.contains(u'.') && !m_names.hasColumn(target))
                unknown(place, target);
        }
    }
    // Finds columns that are blank in a report's condition, since they lack "Main.". Right is
    // "ShowReport#GoodsLabel;;MaterialCode='[Main.MaterialCode]'#".
    void checkPrinting(const QString& place, const QString& text) {
        // The condition is the third parameter, so two are skipped. Of
        // "ShowReport#GoodsLabel;;MaterialCode='[MaterialCode]'#" it captures
        // "MaterialCode='[MaterialCode]'", and the name in brackets is told if the form has such a
        // column.
        static const QRegularExpression step(QStringLiteral(R"(\bShowReport\s*#[^;#]*;[^;#]*;([^#]*))"));
        for (const auto& found : step.globalMatch(text)) {
            for (const auto& read : bracketed().globalMatch(found.captured(1))) {
                const QString name = read.captured(1).trimmed();
                if (!name.contains(u'.') && m_names.hasColumn(name) && !m_names.isPlaceholder(name))
                    tell(place, blankInReport.text().arg(name));
            }
        }
    }
    // Finds unknown columns of a chart, as in "ChartGrid#NetSales,SaleMonth,…".
    void checkCharts(const QString& place, const QString& text) {
        static const QRegularExpression chart(QStringLiteral(R"(\bChartGrid\s*[#=]([^#;\r\n]*))"));
        for (const auto& found : chart.globalMatch(text)) {
            const QStringList items = found.captured(1).split(u',');
            // The first two parameters may each hold several columns, joined with "-":
            // "NetSales-Tax,SaleMonth" becomes "NetSales-Tax-SaleMonth" and so three names.
            // value() gives a blank text if there is no second parameter. Later parameters aren't
            // checked.
            for (const QString& name : (items.value(0) + u'-' + items.value(1)).split(u'-', Qt::SkipEmptyParts))
                if (!m_names.hasColumn(name)) unknown(place, name.trimmed());
        }
    }
    // Finds unknown columns in a list's order, as in "OrderBy=SaleMonth".
    void checkOrder(const QString& place, const QString& text) {
        // The look-ahead lets only a single column through: "OrderBy=SaleMonth Desc" or an order
        // by two columns doesn't match and isn't checked.
        static const QRegularExpression order(QStringLiteral(R"(\bOrderBy\s*[#=]\s*([A-Za-z]\w*)\s*(?=[#;\r\n]|$))"));
        if (!m_isLoaded || !m_hasData) return;
        for (const auto& found : order.globalMatch(text))
            if (!m_names.hasColumn(found.captured(1))) unknown(place, found.captured(1));
    }
    bool isValue(const QString& name) const {
        // Words that scripts write count as values, or a column that a list's step works out would
        // be told. They are stored in small letters.
        return m_names.hasColumn(name) || m_names.hasHeaderField(name) || m_targets.contains(name.toLower());
    }
    bool isKnownOperand(const QString& name) const { return isValue(name) || m_names.isPlaceholder(name); }

    // Finds unknown columns in a calculated column's formula, which has no brackets: "Debit-Credit".
    void checkCalculation(const QString& place, const QString& text) {
        static const QRegularExpression signs(QStringLiteral(R"([-+*/])"));
        for (const QString& name : text.split(signs, Qt::SkipEmptyParts))
            if (!name.trimmed().isEmpty() && !m_names.hasColumn(name)) unknown(place, name.trimmed());
    }

    void checkCondition(const QString& place, const QString& text) {
        // Only a text that is wholly in brackets is a condition. A plain menu name or a blank text
        // passes; for fields, checkShowing deals with an option that lacks brackets.
        const QString option = text.trimmed();
        if (option.startsWith(u'[') && option.endsWith(u']') && !m_names.knows(option)) unknown(place, option);
    }

    // Finds an unknown option that decides whether a field shows, and a required field that never shows. Required
    // filter fields may be hidden, since the filter dialog shows them.
    void checkShowing(const QString& place, const TDualList& field) {
        const QString option = field.ByName(u"TitleName").trimmed();
        checkCondition(place, option);
        if (!option.isEmpty() && !option.contains(u'[')) {
            if (m_names.isPlaceholder(option))
                tell(place, optionInBrackets.text().arg(option));
            else
                unknown(place, option);
        }
        // A column that the record lacks isn't off; only a stored value that isn't true counts.
        const auto isOff = [&](QStringView column) {
            const TDualItem* item = field.ItemByName(column);
            return item && !isTrue(item->Value);
        };
        const bool isHeader = field.ByName(u"ClassName") == u"MainRow";
        // A field with an option may show at some time, so only those without one count as unseen.
        // RowTops matters for header fields alone.
        const bool isUnseen = option.isEmpty() && !field.ByName(u"Mahiat").contains(u"Search") &&
                              (isOff(u"RowVisible") || (isHeader && isOff(u"RowTops")));
        if (isOff(u"IsNull1") && isUnseen) tell(place, requiredUnseen);
    }

    void checkRule(const TDualList& rule) {
        // Columns of a posting rule: those that aren't checked, those with a field's name, and those with a code or an
        // amount. A word among codes and amounts must be a known name.
        static const QStringList steering{"ObjectDocId", "ObjectID", "ObjectDocPro", "ObjectDocDetail",
                                          "TabName",     "RowName",  "Relation"},
            fields{"ObjectDocSum", "NoSanadForLine"},
            values{"SubjectCode",  "Bedehkar",     "Bestankar",  "SubjectFreeCode", "SubjectFree2Code",
                   "AnbarColCode", "ExchangeCode", "BedehkarEx", "BestankarEx"};
        static const QRegularExpression code(QStringLiteral("^\\d+$"));
        const QString account = rule.ByName(u"SubjectCode").trimmed(), place = ruleFor.text().arg(account);
        // An account may also be a name, such as "[Master.C1]", so only one that is all digits is
        // asked about.
        if (m_sources.objectionToAccount && code.match(account).hasMatch())
            if (const QString said = m_sources.objectionToAccount(account); !said.isEmpty()) tell(place, said);
        checkDescription(place, rule.ByName(u"DocNote"));
        // Blank and "0" are no amount. A column's name or a formula is one, even if it may work
        // out to 0.
        const auto has = [&](QStringView side) {
            const QString amount = rule.ByName(side).trimmed();
            return !amount.isEmpty() && amount != u"0";
        };
        if (has(u"Bedehkar") && has(u"Bestankar")) tell(place, bothSides);
        for (const TDualItem& item : rule) {
            const QString text = item.Value.trimmed();
            if (text.isEmpty() || steering.contains(item.Name, Qt::CaseInsensitive)) continue;
            // Descriptions are free text, so only names in brackets are checked in them. That
            // holds for all columns that begin with DocNote, while checkDescription above sees
            // DocNote alone.
            if (item.Name.startsWith(u"DocNote")) {
                checkWords(place, text);
            } else if (fields.contains(item.Name)) {
                if (!m_names.hasColumn(text)) unknown(place, text);
            } else {
                // An unknown word such as "Cash" is told in Bedehkar, where it must be a name. In
                // a column that is in none of the lists it may be plain text, so only "[Cash]" or
                // "Main.Cash" is told.
                for (const QString& name : unknownNamesInRule(text, m_names))
                    if (values.contains(item.Name) || name.startsWith(u'[') || name.contains(u'.'))
                        unknown(place, name);
            }
        }
    }

    // Finds posting rules whose lines would be refused: they lack a description, or a sale's description lacks the
    // invoice's number.
    void checkDescription(const QString& place, const QString& text) {
        // A blank text gets the first message only, even for a sale. The number is asked for only
        // where the sources say so, and "FactorNum" may stand anywhere in the text.
        if (text.trimmed().isEmpty())
            tell(place, noDescription);
        else if (m_sources.salesNameTheirNumber && m_design.object.ByName(u"AType").toInt() == saleKind &&
                 !text.contains(u"FactorNum"))
            tell(place, noNumber);
    }

    // Finds unknown names in a description, such as "Invoice [Master.FactorNum]{, cheque [FC16]}".
    void checkWords(const QString& place, const QString& text) {
        for (const auto& found : bracketed().globalMatch(text)) {
            const QString name = found.captured(1);
            if (name != u"STypeText" && !m_names.knows(name) && !m_names.isPlaceholder(name)) unknown(place, name);
        }
    }

    void checkElement(const TDualList& element) {
        static const QStringList printed{"Title", "Filter", "Row", "Page", "Pages", "Date", "Time", "UserName"};
        if (!m_hasData) return;  // a layout without data of its own prints a window's columns, which aren't known here
        // An element may name a field itself and more of them in its three captions: "Total
        // [Price]" adds "Price".
        QStringList names{element.ByName(u"FieldName").trimmed()};
        for (const QStringView caption : {u"RowCaption", u"RowCaption2", u"RowCaption3"})
            for (const auto& found : bracketed().globalMatch(element.ByName(caption)))
                names << found.captured(1).trimmed();
        for (const QString& name : std::as_const(names)) {
            // A name after "Master." is looked up through the sources, not among the layout's own
            // names; mid(7) cuts off that prefix. Blank names pass, since an element may have a
            // caption only.
            const bool isKnown =
                name.isEmpty() || printed.contains(name) || name.startsWith(u"ChapKhas") ||
                m_names.isPlaceholder(name) ||
                (name.startsWith(u"Master.") ? m_sources.isInAnyHeader(name.mid(7)) : m_names.knows(name));
            if (!isKnown) unknown(element.ByName(u"RowName").trimmed(), name);
        }
    }

    void noteKey(const QString& key, const QString& place, const QString& action) {
        // "F5" and "f5" are the same key. Its first owner stays noted, so a third use is compared
        // with the first as well, and names it.
        const QString name = key.trimmed().toLower();
        if (name.isEmpty()) return;
        const auto other = m_keys.constFind(name);
        if (other == m_keys.constEnd())
            m_keys.insert(name, {place, action});
        else if (action.isEmpty() || other->second != action)
            tell(place, keyUsedTwice.text().arg(key.trimmed(), other->first));
    }

    const Design& m_design;
    const NameSources& m_sources;
    FormNames m_names;
    // Lists have formulas of their own. They and other windows that aren't for typing also show columns of their data.
    bool m_isList = false, m_isLoaded = false, m_hasData = false;
    // In small letters, as collectTargets puts them; some begin with "option.".
    QSet<QString> m_targets;
    // by shortcut: the field or menu entry, and the menu entry's command
    QHash<QString, std::pair<QString, QString>> m_keys;
    QStringList m_found;
};

}  // namespace

// A formula may have several faults, and each is told: "([FCount] × [Fi]" has three, namely its
// blanks, the sign × and the uneven round brackets. Whether the names exist isn't checked here.
QStringList formulaFaults(const QString& script, bool ofList) {
    static const QRegularExpression letter(QStringLiteral("[A-Za-z]"));
    QStringList faults;
    for (const QString& formula : formulasIn(script)) {
        // Names are taken out first, so the blank in "[Net Price]" doesn't matter. Those at the
        // formula's ends have been trimmed by formulasIn.
        const QString outside = QString(formula).remove(bracketed());
        if (outside.contains(u' ')) faults << zeroBecause(formula, hasBlank);
        for (const QChar sign : {u'^', u'×', u'÷'})
            if (outside.contains(sign)) faults << zeroBecause(formula, noSuchSign.text().arg(sign));
        if (outside.count(u'(') != outside.count(u')')) faults << unevenBrackets.text().arg(formula);
        if (!ofList && outside.contains(letter)) faults << zeroBecause(formula, lacksBrackets);
    }
    return faults;
}

// Returns targets and operands of the Math steps written with "#", whatever follows "Math" in
// their name. "Math#Price;[FCount]*[Fi]*[2];#" gives Price, FCount and Fi.
QStringList namesInFormulas(const QString& script) {
    static const QRegularExpression step(QStringLiteral(R"((?:^|#)\s*Math\w*\s*#([^;#]*);?([^;#]*))"));
    QStringList names;
    for (const auto& found : step.globalMatch(script)) {
        names << found.captured(1).trimmed();
        for (const auto& operand : bracketed().globalMatch(found.captured(2))) names << operand.captured(1).trimmed();
    }
    names.removeDuplicates();
    // Anchored at both ends, since filter() also keeps texts of which just a part matches. It
    // drops blanks and numbers such as "2".
    static const QRegularExpression name(QStringLiteral(R"(^[A-Za-z_][\w.]*$)"));
    return names.filter(name);
}

QStringList sharedScriptsIn(const QString& script) {
    // ReferenceGo names the script in its second parameter, EachRow in its first:
    // "ReferenceGo#Reference;77;Price#" gives "77". The word has to fill the parameter, so a name
    // that is put together, as in "Step[No]", is passed over.
    static const QRegularExpression call(
        QStringLiteral(R"((?:\bReferenceGo\s*[#=][^;,#]*[;,]|\bEachRow\s*[#=])\s*(\w+)\s*(?=[;,#]|$))"));
    QStringList names;
    for (const auto& found : call.globalMatch(script)) names << found.captured(1);
    names.removeDuplicates();
    return names;
}

QStringList nameProblems(const Design& design, const NameSources& sources) {
    return NameCheck(design, sources).run();
}

QString emptySelection(const TDualList& object) {
    // Order By at the end of a subquery is refused by SQL Server unless the subquery has a Top, so
    // it is cut off. No round bracket may follow it, which keeps an inner one, as in "Over (Order
    // By Code)".
    static const QRegularExpression order(QStringLiteral(R"(\s+Order\s+By\s[^()]*$)"),
                                          QRegularExpression::CaseInsensitiveOption);
    const QString statement = object.ByName(u"SqlField").trimmed().remove(order),
                  table = object.ByName(u"DataSet").trimmed();
    // Top 0 yields the columns without any rows. The subquery needs a name, here Behind. A text
    // that doesn't begin with Select isn't put into brackets; the table is used then, and without
    // a table the result is blank.
    if (statement.startsWith(u"Select", Qt::CaseInsensitive))
        return QStringLiteral("Select Top 0 * From (%1) Behind").arg(statement);
    return table.isEmpty() ? QString() : QStringLiteral("Select Top 0 * From %1").arg(table);
}
