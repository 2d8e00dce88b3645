#include "admin/definitions/Losses.h"

#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

#include <ranges>

namespace {

constexpr Phrase lostFields{u"فیلدها: %1", u"Fields: %1", u"الحقول: %1"},
    keys{u"کلیدها: %1", u"Keys: %1", u"المفاتيح: %1"},
    entries{u"گزینه‌های منو: %1", u"Menu entries: %1", u"عناصر القائمة: %1"},
    templates{u"قاعده‌های سند: %1", u"Voucher templates: %1", u"قواعد القيد: %1"},
    otherSteps{u"کار دیگری می‌کنند: %1", u"They do something else: %1", u"تؤدي عملا آخر: %1"},
    changes{u"تغییرهای %1", u"Changes of %1", u"تغييرات %1"};

using Records = std::vector<TDualList>;

// A field's part of the form and its name, since header and rows may have fields of the same name. For a label without
// a name, its caption.
QString placeOf(const TDualList& field) {
    const QString name = field.ByName(u"FieldName").trimmed();
    return field.ByName(u"ClassName").trimmed() + u'.' +
           (name.isEmpty() ? field.ByName(u"RowCaption").trimmed() : name);
}

bool filters(const TDualList& field) {
    return field.ByName(u"Mahiat").contains(u"Search");
}

bool onlyFilters(const TDualList& field) {
    return filters(field) && sameName(field.ByName(u"Frame").trimmed(), u"fkCalculated");
}

// Whether the field `now` takes the place of a stored one. A list's column and its filter field have the same name, but
// one field may also be both.
bool isSameField(const TDualList& stored, const TDualList& now) {
    return sameName(placeOf(stored), placeOf(now)) && (onlyFilters(stored) ? filters(now) : !onlyFilters(now));
}

// The fields, with a filter field of its own for each that is column and filter at once: a new form may lack either.
Records withFilters(Records fields) {
    for (size_t index = 0, count = fields.size(); index < count; ++index) {
        if (!filters(fields[index]) || onlyFilters(fields[index])) continue;
        TDualList filter = fields[index];
        setValue(filter, "Frame", "fkCalculated");
        fields.push_back(filter);
    }
    return fields;
}

QString bookingOf(const TDualList& rule) {
    QStringList said;
    for (const QStringView column : {u"SubjectCode", u"Bedehkar", u"Bestankar", u"ObjectDocSum", u"TabName"})
        said << rule.ByName(column).trimmed();
    return said.join(u'\n');
}

QString keyOf(const TDualList& entry) {
    return entry.ByName(u"ShortCut").trimmed();
}

// Edit mask in the column ParentName, such as "-" for a field that takes amounts below 0. A text with letters is no
// mask, but the title above a group of columns.
QString kindOfFigure(const TDualList& field) {
    const QString sign = field.ByName(u"ParentName").trimmed();
    return std::ranges::any_of(sign, [](QChar letter) { return letter.isLetter(); }) ? QString() : sign;
}

// A menu entry counts as the same if it has kept its caption, or what it opens.
bool isSameEntry(const TDualList& a, const TDualList& b) {
    const auto isSame = [&](QStringView column) {
        return sameName(a.ByName(column).trimmed(), b.ByName(column).trimmed());
    };
    const bool opens = !a.ByName(u"MenuEventP1").trimmed().isEmpty();
    return isSame(u"MenuCaption") || (opens && isSame(u"MenuEvent") && isSame(u"MenuEventP1"));
}

// A shortcut that has moved to another menu entry counts as lost.
bool isSameKey(const TDualList& a, const TDualList& b) {
    return sameName(keyOf(a), keyOf(b)) && isSameEntry(a, b);
}

template <class Same, class Said>
void addMissing(QStringList& lines, const Phrase& sort, const Records& stored, const Records& now, Same&& isSame,
                Said&& said) {
    constexpr int mostNamed = 8;
    QStringList names;
    for (const TDualList& record : stored)
        if (std::ranges::none_of(now, [&](const TDualList& other) { return isSame(record, other); }))
            names << said(record).simplified();
    names.removeDuplicates();
    names.removeAll(QString());
    if (names.size() > mostNamed) names = names.first(mostNamed) << QStringLiteral("…");
    if (!names.isEmpty()) lines << sort.text().arg(names.join(QStringLiteral(", ")));
}

void addLoss(std::vector<Loss>& losses, const Design& newcomer, const QStringList& lost) {
    if (lost.isEmpty()) return;
    losses.push_back({newcomer.name(), shownCaption(newcomer.object, QStringLiteral("Caption")).trimmed() +
                                           QStringLiteral(" (") + newcomer.name() + QStringLiteral("): ") +
                                           lost.join(QStringLiteral("; "))});
}

}  // namespace

QStringList lossesBy(const Design& newcomer) {
    const std::optional<Design> stored = loadDesign(newcomer.name());
    if (!stored) return {};
    const auto isSameRule = [](const TDualList& a, const TDualList& b) { return sameName(bookingOf(a), bookingOf(b)); };
    Records withKey, withoutKey;
    for (const TDualList& entry : stored->menus) {
        const QString caption = entry.ByName(u"MenuCaption").trimmed();
        if (!keyOf(entry).isEmpty())
            withKey.push_back(entry);
        else if (caption != u"-" && !caption.startsWith(u'['))
            withoutKey.push_back(entry);
    }
    const auto captionOf = [](const TDualList& entry) { return shownCaption(entry, QStringLiteral("MenuCaption")); };
    QStringList lines;
    addMissing(lines, lostFields, withFilters(stored->rows), newcomer.rows, isSameField, [](const TDualList& field) {
        const QString caption = shownCaption(field, "RowCaption", "RowCaption2", "RowCaption3").trimmed();
        return caption.isEmpty() ? field.ByName(u"FieldName") : caption;
    });
    addMissing(lines, keys, withKey, newcomer.menus, isSameKey,
               [&](const TDualList& entry) { return keyOf(entry) + u' ' + captionOf(entry); });
    addMissing(lines, entries, withoutKey, newcomer.menus, isSameEntry, captionOf);
    addMissing(lines, templates, stored->rules, newcomer.rules, isSameRule, [](const TDualList& rule) {
        return rule.ByName(u"SubjectCode") + u' ' + rule.ByName(u"Bedehkar") + rule.ByName(u"Bestankar");
    });
    return lines;
}

QString otherStepsIn(const Design& newcomer) {
    const std::optional<Design> stored = loadDesign(newcomer.name());
    if (!stored) return {};
    const auto stepsOf = [](const TDualList& record) {
        QString steps = kindOfFigure(record) + u'\n';
        for (const TDualItem& item : record)
            if (item.Name.startsWith(u"On") || item.Name.startsWith(u"MenuEvent"))
                steps += item.Value.simplified() + u'\n';
        return steps.remove(u' ');
    };
    QStringList names;
    const auto compare = [&](const Records& ours, const Records& theirs, auto isSame, auto said) {
        // Several entries of the new menu may open the form that a stored entry opens. Nothing is told if one of them
        // runs the stored entry's steps.
        for (const TDualList& record : ours) {
            auto same = theirs | std::views::filter([&](const TDualList& it) { return isSame(record, it); });
            const auto doesThis = [&](const TDualList& it) { return stepsOf(it) == stepsOf(record); };
            if (!same.empty() && std::ranges::none_of(same, doesThis)) names << said(record).simplified();
        }
    };
    compare(stored->menus, newcomer.menus, isSameEntry,
            [](const TDualList& entry) { return shownCaption(entry, QStringLiteral("MenuCaption")); });
    compare(stored->rows, newcomer.rows, isSameField,
            [](const TDualList& field) { return shownCaption(field, "RowCaption", "RowCaption2", "RowCaption3"); });
    names.removeDuplicates();
    names.removeAll(QString());
    constexpr int mostNamed = 8;
    if (names.size() > mostNamed) names = names.first(mostNamed) << QStringLiteral("…");
    return names.isEmpty() ? QString() : otherSteps.text().arg(names.join(QStringLiteral(", ")));
}

std::vector<Loss> lossesBy(const std::vector<Design>& newcomers) {
    std::vector<Loss> losses;
    for (const Design& newcomer : newcomers) addLoss(losses, newcomer, lossesBy(newcomer));
    return losses;
}

// Forms with a DesignDate count as changed by the shop. If half of all forms share the date, it tells nothing: earlier
// versions gave all forms the date of an update. Then only what the newer form lacks shows a change.
OwnWork ownWorkUnder(const std::vector<Design>& update, bool mayBeOlder) {
    QHash<QString, QString> days;  // DesignDate by the form's name in small letters
    QHash<QString, int> formsOfDay;
    TZyQuery stored = mainQuery();
    for (stored.ExecSQL("Select Name,DesignDate From Objects"); !stored.atEnd(); stored.next())
        ++formsOfDay[days[stored.text(0).trimmed().toLower()] = stored.text(1).trimmed()];
    OwnWork own;
    for (const Design& newcomer : update) {
        const QString day = days.value(newcomer.name().toLower());
        if (day.isEmpty() && !mayBeOlder) continue;
        QStringList lost = lossesBy(newcomer);
        if (!day.isEmpty() && formsOfDay[day] < stored.recordCount() / 2) lost << changes.text().arg(day);
        if (!newcomer.isReport() || day.isEmpty())
            addLoss(own.windows, newcomer, lost);
        else if (!lost.isEmpty())
            own.papers << newcomer.name();
    }
    return own;
}
