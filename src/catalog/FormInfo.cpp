#include "catalog/FormInfo.h"

#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/menus/Menus.h"
#include "session/Markers.h"
#include "session/Session.h"

namespace {

struct KeptDesign {
    std::shared_ptr<const Definition> design;
    std::shared_ptr<const MenuRows> menus;
};

QHash<const TFormInfo*, KeptDesign>& keptDesigns() {
    static auto& kept = *new QHash<const TFormInfo*, KeptDesign>;  // contexts may go after all else
    return kept;
}

}  // namespace

std::shared_ptr<const Definition> designOf(const TFormInfo& window) {
    const std::shared_ptr<const Definition> kept = keptDesigns().value(&window).design;
    if (kept && kept->ObjectId == window.ObjectId) return kept;
    takeDesign(window, definition(window.ObjectId));
    return keptDesigns().value(&window).design;
}

std::shared_ptr<const MenuRows> menusOf(const TFormInfo& window) {
    std::shared_ptr<const MenuRows> menus = keptDesigns().value(&window).menus;
    if (!menus) keptDesigns()[&window].menus = menus = storedMenus(window.ObjectId);
    return menus;
}

void takeDesign(const TFormInfo& window, std::shared_ptr<const Definition> design) {
    keptDesigns()[&window] = {std::move(design), nullptr};
}

bool isOutdated(const TFormInfo& window) {
    const auto now = definition(window.ObjectId), then = designOf(window);
    return now && then && !(areSame(*now, *then) && areSame(*storedMenus(window.ObjectId), *menusOf(window)));
}

TFormInfo::TFormInfo() = default;
TFormInfo::~TFormInfo() {
    keptDesigns().remove(this);
}

QString TFormInfo::GetTabSAV(const QString& text, QChar part) {
    const QStringList parts = text.split(QLatin1Char('^'));
    if (parts.size() == 1) return text;
    // The last of two or three parts is the fourth one: "A^B" names a tab and a variant.
    const QString fourth = parts.size() > 3 ? parts[3] : parts.last();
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
    static TDualList variables;
    return variables;
}
