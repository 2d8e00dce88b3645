// Whatever a customer's payments name, and whichever of his cheques come back: his open invoices are what he owes.
#include "posting/settling/OpenInvoices.h"

#include "support/OpenCompany.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Writes random invoices, payments and cheques for sixty customers and checks that the open
// invoices found for each add up to his debt. Year.fill books a customer's papers and keeps its
// own sum of what he owes, without regard to which invoice a payment names. The test stores
// everything in one transaction, lets saleInvoices share the payments out, and compares the two
// sums. The generator's draws are one sequence over all customers, so one more draw changes all
// the papers after it.
constexpr int customers = 60, papers = 9;

class Year {
public:
    // Answers what he owes in the end, with the cheques that came back and weren't charged to him.
    double fill(const QString& customer) {
        int invoices = 0;
        double owed = 0;
        for (int paper = 0; paper < papers; ++paper) {
            const int amount = 100 * upTo(30);
            const QString number = QString::number(m_next++);
            // A third of the papers belong to group 1 or 2. The groups are drawn apart from the
            // invoice numbers, so a payment's group and the invoice it names may disagree.
            const QString group = upTo(3) == 1 ? QString::number(upTo(2)) : QString();
            // The own number is m_next - 1, so this names one of the papers just before it, which
            // may be a payment instead of an invoice. As there are no more invoices than earlier
            // papers, it stays among this customer's: with 2 invoices, paper 15 names 14 or 13.
            const QString invoice =
                invoices > 0 && upTo(2) == 1 ? QString::number(m_next - 1 - upTo(invoices)) : QString();
            if (upTo(2) == 1) {
                line(customer, 1, 9, amount, {.number = number, .group = group});
                ++invoices;
                owed += amount;
                continue;
            }
            if (upTo(2) == 1) {
                line(customer, 2, 1, -amount, {.number = number, .invoice = invoice, .group = group});
                owed -= amount;
                continue;
            }
            // Cheque numbers 1 to 3 repeat within a customer, but the due dates differ, from
            // 1405/01/01 for the first paper to 1405/09/01 for the ninth. The pattern has room for
            // one digit, so more than nine papers would spoil the dates.
            const Marks cheque{number, invoice, group, QString::number(upTo(3)),
                               QStringLiteral("1405/0%1/01").arg(paper + 1)};
            line(customer, 3, 1, -amount, cheque);
            line("104001", 3, 1, amount, cheque, customer);
            owed -= amount;
            if (upTo(2) == 1) continue;
            // The cheque came back, so he owes the amount again in both cases below. Under 104002
            // his own account shows nothing of it and he appears just as the drawer. Neither line
            // repeats the invoice or the group that the cheque had named.
            owed += amount;
            if (upTo(2) == 1)
                line("104002", 3, 8, amount, {.number = number, .cheque = cheque.cheque, .due = cheque.due}, customer);
            else
                line(customer, 3, 7, amount, {.number = number, .cheque = cheque.cheque, .due = cheque.due}, customer);
        }
        return owed;
    }

private:
    struct Marks {
        QString number = {}, invoice = {}, group = {}, cheque = {}, due = {};
    };

    int upTo(int highest) { return std::uniform_int_distribution(1, highest)(m_random); }

    // The sign of debit picks the column: 700 goes to Bedehkar, -700 goes to Bestankar as 700, and
    // the other column gets 0.
    void line(const QString& account, int family, int kind, int debit, const Marks& marks, const QString& drawer = {}) {
        companyQuery().RunSQL(sql(
            "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,SType,AType,MadrakNo,Bedehkar,Bestankar,"
            "Tick,Tick3,F8,F10,F4) Values (1405,1,'1405/01/01',%s,%n,%n,%n,%n,%n,%s,%s,%s,%s,%s)",
            account, family, kind, marks.number, std::max(debit, 0), std::max(-debit, 0), marks.invoice, marks.group,
            marks.cheque, marks.due, drawer));
    }

    // The fixed seed repeats the same papers in each run with the same standard library; the
    // distribution may give other numbers with another one.
    std::mt19937 m_random{7};
    // Runs on from customer to customer, so no two papers share a number.
    int m_next = 1;
};

TEST(OpenInvoices, AreWhatACustomerOwes) {
    OpenCompany company;
    Year year;
    std::map<QString, double> owed;
    {
        sqlserver::Transaction transaction(company.books.connection());
        for (int customer = 0; customer < customers; ++customer) {
            const QString code = QString::number(103100 + customer);
            owed[code] = year.fill(code);
        }
        transaction.commit();
    }
    const InvoicesByCustomer accounts = saleInvoices(company.books.connection(), "1405");
    ASSERT_EQ(accounts.size(), customers);
    for (const auto& [code, account] : accounts) {
        Amount open;
        for (const SaleInvoice& invoice : account.invoices) {
            EXPECT_GE(invoice.open, Amount());
            EXPECT_LE(invoice.open, invoice.total);
            open += invoice.open;
        }
        // Whoever paid more than he was billed has no open invoice: 500 billed and 800 paid make
        // -300 here and 0 there. What is too much for one invoice must therefore reduce the
        // others. Amounts are whole hundreds, so the doubles compare exactly.
        EXPECT_EQ(open.toDouble(), std::max(owed[code], 0.0)) << code.toStdString();
    }
}

}  // namespace
