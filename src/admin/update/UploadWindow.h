// Window for makers of updates: sends packages, scripts and program files to the service, each with the signature file
// that lies beside it.
#pragma once

#include "admin/update/TransferWindow.h"

class QLineEdit;

class UploadWindow : public TransferWindow {
public:
    UploadWindow();  // throws if updates aren't set up

private:
    void send();

    UpdateService m_service;
    QLineEdit* m_program;
    QLineEdit* m_installation;
};
