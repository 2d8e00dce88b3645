/*
 * Builds a strip of buttons that suits the start form in use. showFor() throws the old buttons
 * away and goes through eight fixed places; formOf() finds the form for each, and add() makes a
 * button unless the form is missing or closed to the user. Start forms with a tool box take their
 * forms from the session, the others from the table of editions by their name. A form travels as a
 * list of texts: its name, then up to two options for ShowObject().
 */
#include "shell/desk/HotButtons.h"

#include "catalog/menus/Menus.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/company/MenuForm.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LineLayout.h"

#include <QToolButton>

namespace {

constexpr int buttons = 8;
using Forms = std::array<const char*, buttons>;  // null: the usual one

// The form is a pointer to a field of Session, so its name is read when the strip is filled and
// not when the table is built.
struct Button {
    const char* icon;
    Phrase caption;
    QString Session::* form;
};
// The place in this table is the place in each Forms array as well, so a change of order must be
// made in all of them.
constexpr Button everyday[buttons] = {
    {"cart", {u"فاکتور خريد", u"Purchase", u"فاتورة شراء"}, &Session::FKharid},
    {"receipt", {u"فاکتور فروش", u"Sale", u"فاتورة بيع"}, &Session::FFrosh},
    {"box-arrow-in-down", {u"دريافت نقد", u"Cash received", u"قبض نقدي"}, &Session::FND},
    {"box-arrow-up", {u"پرداخت نقد", u"Cash paid", u"دفع نقدي"}, &Session::FNP},
    {"envelope-paper", {u"دريافت چک", u"Cheque received", u"استلام شيك"}, &Session::FCD},
    {"send", {u"صدور چک", u"Cheque issued", u"إصدار شيك"}, &Session::FCP},
    {"diagram-3", {u"ليست سرفصلها", u"Accounts", u"الحسابات"}, &Session::FHesab},
    {"box-seam", {u"ليست کالاها", u"Goods", u"الأصناف"}, &Session::FKala},
};

// Start forms of older editions don't name their forms.
constexpr Forms usualForms = {
    "FactorK_Simple", "FactorF_Simple", "DNaghdiSimple",           "PNaghdiSimple",
    "FrmDc001Simple", "S_CheqSimple",   "SubjectViewSimpleMondeh", "MaterialSimpleMojodi10,[KalaCod],True"};

constexpr Forms servicesEdition(const char* purchase, const char* sale) {
    return {purchase,
            sale,
            "DNaghdiSimpleYazd",
            "pnaghdisimpleYazd",
            "frmdc001simpleYazd",
            "s_cheqsimpleYazd",
            nullptr,
            "MaterialSimpleMojodiYazd,,True"};
}

// The keys are in lower case because names are lowered before the search. Places left out are null
// and fall back to usualForms: "selectsalever6cm" changes the sale alone. An empty row still
// counts, since showFor() shows the strip for names that are found here.
const QHash<QString, Forms> editions = {
    {"selectsalever1", {}},
    {"selectsalever6cm", {nullptr, "FactorF_Simple60"}},
    {"selectsaleverbarcod", {nullptr, "FactorF_SimpleBarCod"}},
    {"selectsalever2",
     {"FactorK_SimpleVer2", "FactorF_SimpleVer2", {}, {}, {}, {}, {}, "MaterialSimpleMojodiVer2,[KalaCod],True"}},
    {"selectnamd",
     {"FactorK_2Vahed", "FactorF_2V", "DNaghdiSimpleYazdR", "pnaghdisimpleYazdR", "frmdc001simpleYazdR",
      "s_cheqsimpleYazdR"}},
    {"selectsaledastebandiyazd", servicesEdition("factork_simpleYazd", "FactorF_SimpleYazd")},
    {"selectkhadamati5", servicesEdition("factork_simpleYazd", "FactorF_Khadamati5")},
    {"selectkhadamati6", servicesEdition("factork_simpleYazdKh5", "FactorF_Khadamati5")},
    {"selectkhadamati6a", servicesEdition("factork_simpleYazdKh5", "FactorF_Khadamati5ghest")},
};

QStringList formOf(const StartFormSettings& settings, int button) {
    if (!settings.hasToolBox) {
        // An unknown name gives an array of nulls, and so the usual forms. In
        // "MaterialSimpleMojodiYazd,,True" the split keeps the empty middle part, so that "True"
        // stays the second option.
        const char* own = editions.value(settings.Name.toLower())[size_t(button)];
        return QString(own ? own : usualForms[size_t(button)]).split(u',');
    }
    const auto form = everyday[button].form;
    return QStringList{session().*form} + (form == &Session::FKala    ? settings.GoodsOptions
                                           : form == &Session::FHesab ? settings.AccountsOptions
                                                                      : QStringList());
}

}  // namespace

HotButtons::HotButtons(QWidget* parent) : QWidget(parent) {
    auto* row = new LineLayout(Qt::AlignCenter);
    setLayout(row);
    row->setContentsMargins(12, 2, 12, 4);
    row->setSizeConstraint(QLayout::SetNoConstraint);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Minimum);
    hide();
}

void HotButtons::showFor(const StartFormSettings& settings) {
    qDeleteAll(findChildren<QToolButton*>());
    setVisible(settings.hasToolBox || editions.contains(settings.Name.toLower()));
    for (int button = 0; button < buttons; ++button)
        add(everyday[button].icon, everyday[button].caption, formOf(settings, button));
    // At most the first name is passed on, since add() would take a second one for an option.
    add("calendar-check", Phrase{u"اسناد دريافتني", u"Cheques receivable", u"أوراق القبض"},
        settings.Daily.names.mid(0, 1));
    add("calendar-event", Phrase{u"اسناد پرداختني", u"Cheques payable", u"أوراق الدفع"},
        settings.DailyPay.names.mid(0, 1));
}

void HotButtons::add(const QString& iconName, const QString& caption, const QStringList& form) {
    if (form.value(0).isEmpty() || !isOpenToUser(form[0])) return;
    auto* button = new QToolButton(this);
    button->setIcon(icon(iconName));
    button->setText(caption);
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus);  // the menus have the same forms, with their keys
    // Queued, so that the button has finished with its click should the opening of the form end in
    // showFor(), which deletes it.
    connect(
        button, &QToolButton::clicked, this,
        [this, form] {
            beforeOpening();
            ShowObject(form[0], form.value(1), form.value(2));
        },
        Qt::QueuedConnection);
    layout()->addWidget(button);
}
