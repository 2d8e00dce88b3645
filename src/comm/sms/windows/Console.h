// The window of the program's SMS device: connects it, sends to ticked rows, a list or a range of numbers, shows what
// the device has stored and tells of itself, and places calls. The device stays connected when the window closes.
#pragma once

#include "comm/sms/SmsRun.h"
#include "comm/sms/windows/SmsFrame.h"

class QTreeWidget;

struct ConsoleRequest {
    GridTable* grid = nullptr;     // grid whose ticked rows can be the recipients
    QString SmsNumberList = {};    // numbers with ";" between them
    QString SmsRowList = {};       // the grid's row of each of those numbers
    QString SmsMessageField = {};  // the column with each row's own text; "NameSend" puts the name before the text
    bool onlySends = false;        // without the device's inbox, calls and options: banks send their codes there
};

class TFrmSMS : public SmsFrame {
public:
    explicit TFrmSMS(ConsoleRequest request = {});

    void done(int result) override;

private:
    enum Kind { TickedRows, NumberList, NumberRange };

    // Console.cpp
    void addSendPage(QFormLayout& page);
    void addOptionsPage(QFormLayout& page);
    void showKind();
    void showConnection();
    void recount();
    Kind kind() const;
    QList<SmsRecipient> rowRecipients() const;
    QList<SmsRecipient> listRecipients() const;
    QList<SmsRecipient> rangeRecipients() const;
    void keepUnsent(const QList<SmsRecipient>& recipients);
    void send();

    // ConsoleDevice.cpp
    void addMessagesPage(QFormLayout& page);
    void addDevicePage(QFormLayout& page);
    void addCallsPage(QFormLayout& page);
    QPushButton* commandButton(const char* name, const QString& caption, std::function<void()> command);
    void connectDevice();
    void readFolders();
    void readInfo();
    void readMessages();

    ConsoleRequest m_request;
    QFormLayout* m_sendPage;
    QLabel *m_state, *m_count;
    QPushButton *m_connect, *m_disconnect, *m_send;
    QComboBox *m_kind, *m_folder;
    QPlainTextEdit *m_numbers, *m_text;
    QLineEdit *m_from, *m_to, *m_url;
    QCheckBox *m_wapPush, *m_report = nullptr;
    QTreeWidget* m_messages;
    QList<QLineEdit*> m_info;
};
