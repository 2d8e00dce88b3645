// The update client: lists what the service offers, or the packages that the user picks from disk, and applies these
// files. Those of the service are all fetched and checked before the first is applied, so a wrong signature changes
// nothing.
#pragma once

#include "admin/update/TransferWindow.h"

struct UpdateRequest {
    QList<UpdateKind> kinds = {UpdateKind::Script, UpdateKind::Package, UpdateKind::Program};
    bool alsoOldOnes = false;
    bool onlyLists = false;
};

class TfrmXml : public TransferWindow {
public:
    explicit TfrmXml(const UpdateRequest& request);  // updates from the web service; throws if they aren't set up
    TfrmXml();                                       // updates from disk

    void ShowForm();  // modal; the program may end or start again afterwards

private:
    enum class Afterwards { Stay, Exit, StartAgain };

    void addButtons();
    void list();
    void apply();
    bool confirmed() const;
    bool awaits(UpdateKind kind) const;
    bool settleWhatStays();  // false: then nothing is left to apply
    void fetchAll();
    bool applyToCatalog();
    void swapProgram();
    void listFurtherPackages();
    void leaveProgram();

    UpdateRequest m_request;
    std::optional<UpdateService> m_service;
    Afterwards m_afterwards = Afterwards::Stay;
    bool m_applied = false;
    QStringList m_findings;  // what the user should check in the new forms
};
