// A company's start form (Type 1). It has no window: opening it loads rights and hot-button forms, looks after the
// books, opens the daily forms, and fills the main window's menus from the definition.
#pragma once

#include "forms/FormWindow.h"
#include "shell/phone/Telephone.h"

class MainWindow;
class TZyQuery;

// Forms that open with the company: a name, or several with "-" between them. Several open even if the user has
// switched daily forms off.
struct DailyForms {
    QStringList names;
    bool isList = false;
};

// What the definition's row says, as far as the main window and the daily forms need it.
struct StartFormSettings {
    QString Name, Matn, Service, CurrencyForm, DateSuffix, Background;
    DailyForms Daily, DailyPay;
    QStringList GoodsOptions, AccountsOptions;  // with which the hot buttons open FKala and FHesab
    bool hasToolBox = false, showsCallers = false;
    int BackgroundKind = 0;
    int LockSanad = 0;
    bool receivesSms = false;
    bool asksForInvoiceCheck = false, serialQueue = false, showsPeriod = false, showsUsers = false, leftToRight = false;
};
StartFormSettings readStartForm(int objectId);  // also sets the session's values

class MenuForm : public FormWindow {
public:
    explicit MenuForm(MainWindow& window);

    QString showForm(int objectId, const QString& option1, const QString& option2) override;
    const StartFormSettings& settings() const { return m_settings; }  // of the start form opened last

private:
    void dressWindow(int objectId);

    MainWindow& m_window;
    StartFormSettings m_settings;
    Telephone m_telephone;
};

void openUnasked(const QString& form);  // without a word where the user may not view it
void repairBooks();                     // nulls that statements would never match
void lockOldVouchers(int days);         // by age in days, 0: as the options say
void releaseStaleLocks();               // network: what this user, or everybody gone, left behind
void loadCurrencies(const QString& currencyForm);
void beginDay();  // in a program that was open overnight, what a start does once a day
void openDailyForms(const StartFormSettings& settings);  // once a day
