/*
 * Ties an open window to the definition and menus it was made of, and reads its kind codes and
 * their captions. Both are loaded when first asked for and then kept in the window, so that later
 * changes in the catalog show only in isOutdated(), which reads them afresh to compare.
 */
#include "catalog/FormInfo.h"

#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/menus/Menus.h"
#include "session/Markers.h"
#include "session/Session.h"

std::shared_ptr<const Definition> designOf(const TFormInfo& window) {
    // A window that now has another ObjectId gets that one's definition.
    if (!window.design || window.design->ObjectId != window.ObjectId) takeDesign(window, definition(window.ObjectId));
    return window.design;
}

std::shared_ptr<const MenuRows> menusOf(const TFormInfo& window) {
    if (!window.menus) window.menus = storedMenus(window.ObjectId);
    return window.menus;
}

void takeDesign(const TFormInfo& window, std::shared_ptr<const Definition> design) {
    window.design = std::move(design);
    // Menus belong to the definition, so menusOf() has to read them again.
    window.menus.reset();
}

bool isOutdated(const TFormInfo& window) {
    // designOf() must run before menusOf() below, as it may drop menus of a former definition.
    const auto now = definition(window.ObjectId), then = designOf(window);
    return now && then && !(areSame(*now, *then) && areSame(*storedMenus(window.ObjectId), *menusOf(window)));
}

QString TFormInfo::GetTabSAV(const QString& text, QChar part) {
    const QStringList parts = text.split(QLatin1Char('^'));
    // Text without "^" answers itself, whichever part is asked for.
    if (parts.size() == 1) return text;
    // The last of two or three parts is the fourth one: "A^B" names a tab and a variant.
    const QString fourth = parts.size() > 3 ? parts[3] : parts.last();
    // "5^1^9^2" has all four parts. "A^B^C" has s "B" and v "C" but no a, which is then empty.
    switch (part.toLower().unicode()) {
        case 't':
            return parts[0];
        case 's':
            return parts.size() > 2 ? parts[1] : QString();
        case 'a':
            return parts.size() > 3 ? parts[2] : QString();
        case 'v':
            return fourth;
        default:
            return {};
    }
}

void TFormInfo::LoadingType(const QString& sType, const QString& aType, const QString& vType) {
    const int language = session().CurrentLanguageId;
    if (language <= 1 || isSet(Marker::FirstLanguageCaptions)) return;
    const auto load = [language](const char* model, const QString& code, QString& caption) {
        const QString found = DmHesab().kindCaption(QString::fromLatin1(model), code, language).trimmed();
        if (!found.isEmpty()) caption = found;
    };
    load("Stype", sType, STypeText);
    load("Atype", aType, ATypeText);
    load("Vtype", vType, VTypeText);
}

TDualList& GlobalVariables() {
    // Made at the first call and shared by all callers, who change it through the reference.
    static TDualList variables;
    return variables;
}
