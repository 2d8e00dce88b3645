// The books of a small shop in a folder of their own, with a sale invoice and a list of cash movements to post.
#pragma once

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "posting/VoucherPosting.h"
#include "support/FakeServices.h"
#include "support/QtPrinters.h"
#include "support/StarterData.h"

#include <gtest/gtest.h>

class Books {
public:
    explicit Books(int voucherLines = 0);   // new ones, on request with a year of business in them
    explicit Books(const QString& folder);  // those of another program
    ~Books();

    QString folder() const { return m_data->folder(); }
    int run(const QString& statement) { return companyQuery().RunSQL(statement); }
    QString ask(const QString& statement);  // first row's cells, joined by "|"
    QStringList all(const QString& statement);
    void setOption(const QString& name, const QString& value);

    // What must be true of every book at any time; answers what isn't.
    QStringList faults();

    FakeServices services;

private:
    QStringList stockFaults();
    void open(sqlserver::Server& server);

    std::unique_ptr<StarterData> m_data;
    std::unique_ptr<sqlserver::Server> m_server;  // of another program's books
    std::unique_ptr<TDmLocal> m_local;
    std::unique_ptr<TDmHesab> m_books;
};

// An open document: header fields and rows, as a window holds them.
struct Document {
    TFormInfo form;
    GridTable rows{TableKind::RecordGrid};

    Document(int objectId, int sType, int aType, const QStringList& headerFields, const QStringList& rowFields);
    void set(const QString& field, const QString& value);
    QString get(const QString& field) { return form.MasterColumn.GetByField(field, 1); }
    void addRow(const QStringList& values);
    QString post(PostingRequest request, const QString& date = {});  // the answer
    QString repost(const PostingRequest& request) { return EditToSanad(form, request).answer; }
};

const int saleInvoice = 5101, cashList = 6001, transferList = 6002;

struct SaleDocument : Document {
    SaleDocument(int number, const QString& date, double amount);
    QString save();  // posts it as the document window does
};
