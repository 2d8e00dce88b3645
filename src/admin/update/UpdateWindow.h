// The update client: lists what the service offers, or the packages that the user picks from disk, and applies these
// files. All files are fetched and checked before the first is applied, so a refused file leaves everything as it was.
#pragma once

#include "admin/update/TransferWindow.h"

struct UpdateRequest {
    QList<UpdateKind> kinds = {UpdateKind::Script, UpdateKind::Package, UpdateKind::Program};
    bool alsoOldOnes = false;
    bool onlyLists = false;
};

class TfrmXml : public TransferWindow {
public:
    explicit TfrmXml(const UpdateRequest& request);  // updates from the server; throws if it isn't set up
    TfrmXml();                                       // updates from disk

    void ShowForm();  // modal; the program may end or start again afterwards

private:
    enum class Afterwards { Stay, Exit, StartAgain };

    void addButtons();
    void list();
    void apply();
    bool confirmed() const;
    bool awaits(UpdateKind kind) const;
    bool agreesToLosses() const;  // fields, keys, entries and templates that the packages would take away
    void fetchAll();
    bool applyToCatalog();
    void swapProgram();
    void listFurtherPackages();
    void leaveProgram();

    UpdateRequest m_request;
    std::optional<UpdateService> m_service;
    Afterwards m_afterwards = Afterwards::Stay;
    bool m_applied = false;
    QStringList m_unknownNames;  // names in the new forms that lead nowhere
};
