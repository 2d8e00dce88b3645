// Window for makers of updates: sends packages, scripts and program files to the service, each with its signature.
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
