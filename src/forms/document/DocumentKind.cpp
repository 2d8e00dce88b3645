#include "forms/document/DocumentKind.h"

#include "catalog/Definition.h"
#include "forms/FormRegistry.h"
#include "forms/document/DocumentWindow.h"
#include "session/Services.h"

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
