#include "forms/document/DocumentKind.h"

#include "catalog/Definition.h"
#include "forms/FormRegistry.h"
#include "forms/document/DocumentLoading.h"
#include "forms/document/DocumentWindow.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

constexpr int invoiceType = 11;

class DocumentWindows : public Documents {
public:
    void ShowFromSanad(const DocumentToShow& document) override {
        const std::shared_ptr<const Definition> stored = definition(document.ObjectId);
        const DocumentProfile* profile = documentProfile(stored ? stored->object.ByName(u"Type").toInt() : invoiceType);
        DocumentWindow(profile ? *profile : *documentProfile(invoiceType)).ShowFromSanad(document);
    }

    GridTable* onShow() const override {
        const DocumentWindow* window = DocumentWindow::topmost();
        return window ? window->FormInfo.Grid : nullptr;
    }

    QString SaveToMaster() override {
        QString result = QStringLiteral("Busy");
        if (DocumentWindow* window = DocumentWindow::topmost())
            window->ActionForm("SaveToMaster", "FactorId,FactorNum", {}, "True", result);
        return result;
    }

    void RefreshTop() override {
        if (DocumentWindow* window = DocumentWindow::topmost()) window->refreshEditors();
    }
};

}  // namespace

void registerDocumentWindows(FormRegistry& registry) {
    const std::pair<const char*, int> classes[] = {
        {"FrmGetMaster", invoiceType}, {"FrmGetMaster1", 19}, {"FrmGetMasterRest", 25}, {"FrmGetMasterRest1", 27}};
    for (const auto& [name, type] : classes)
        registry.add(name, [profile = documentProfile(type)] { return new DocumentWindow(*profile); });

    static DocumentWindows windows;
    services().documents = &windows;
}

// The document is loaded as a copy, so that it isn't locked for the user who works on it.
std::unique_ptr<FormFrame> newestDocument(int objectId, const DocumentProfile& profile) {
    const QScopedValueRollback flags(documentFlags());
    auto window = std::make_unique<DocumentWindow>(profile);
    if (!window->prepare(objectId, {}, {})) return nullptr;
    TFormInfo& form = window->FormInfo;
    QString result;
    Call plain{*window, form, {}, {}, {}, result};
    DocumentCall call(plain);
    const QString kind = inActiveYear(kindCondition(form.SType, form.AType, form.VType)), numberField = "FactorNum";
    const QString number = call.query().ExecSQLScaler(
        sql("Select Max(%i) Newest From %i Where %c", numberField, form.BaseTable, kind), "Newest");
    if (number.isEmpty()) return nullptr;
    LoadHavaleh(call, numberField, number, kind);
    call.setHeader(numberField, number);
    return window;
}
