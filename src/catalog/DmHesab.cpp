/*
 * Opens and closes the database of a company, and reads its captions and settings. OpenDataBase()
 * connects first and then fills the session from the company's options; nearly all else goes
 * through connection(), which throws while nothing is open. The captions of document kinds are
 * read once and kept until the company or the catalog changes. CatalogSwitch borrows the same
 * connection for another catalog for as long as it lives.
 */
#include "catalog/DmHesab.h"

#include "catalog/DmLocal.h"
#include "catalog/Languages.h"
#include "catalog/Options.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

// Not owned. The destructor clears it only if it still points to that object, so a module
// installed later stays.
TDmHesab* booksModule = nullptr;

constexpr Phrase noCompany{u"هیچ شرکتی باز نیست", u"No company is open", u"لا توجد شركة مفتوحة"};

}  // namespace

TDmHesab& DmHesab() {
    Q_ASSERT(booksModule);
    return *booksModule;
}
void installDmHesab(TDmHesab* module) {
    booksModule = module;
}

TDmHesab::TDmHesab(sqlserver::Server& server) : m_server(server) {}

TDmHesab::~TDmHesab() {
    if (booksModule == this) booksModule = nullptr;
}

sqlserver::Connection& TDmHesab::connection() {
    if (!m_company) throw sqlserver::Error(sqlserver::ErrorKind::Name, noCompany);
    return *m_company;
}

void TDmHesab::OpenDataBase(const QString& address) {
    // Closing first means that a failed connect leaves no company open, rather than the former
    // one.
    CloseDataBase();
    m_company = m_server.connect(address);
    ServerDatabase = address;
    QryTajdid.setConnection(m_company.get());
    if (isSet(Marker::LocalServer)) m_local = m_server.connect(address + QStringLiteral("Local"));

    Session& values = session();
    // OBJECT_ID answers NULL for a table that doesn't exist, which reads as empty text.
    values.CompanyHasAllTables =
        !TZyQuery(&connection()).ExecSQLScaler("SELECT OBJECT_ID('AllDocuments') as id", "id").isEmpty();
    // Must come before the options are asked for below.
    SetOptions();
    loadMonthNames();
    values.RibbonMenuStyle = optionIs(u"MenuStyle", u"yes");
    values.AddCallIDOn = optionIs(u"AddCallID", u"yes");
    values.SellFormMode = DmLocal().GetOption("SellForm").toLower();
    if (values.CalendarKind.isEmpty()) values.CalendarKind = QStringLiteral("1");
    remindOfBackup();
}

void TDmHesab::CloseDataBase() {
    // The query must let go of the connection before the connection is destroyed.
    QryTajdid.setConnection(nullptr);
    m_company.reset();
    m_local.reset();
    m_kindCaptions.clear();
}

void TDmHesab::switchCatalog(const QString& catalog) {
    connection().use(catalog);
    // The captions came from the Dictionary of the catalog that is being left.
    m_kindCaptions.clear();
}

void TDmHesab::openNewDataBase(const QString& catalog) {
    m_newDatabase = m_server.connect(catalog);
}

QString TDmHesab::DicValue(const QString& name) {
    return TZyQuery(&connection())
        .ExecSQLScaler(sql("Select DicValue from Dictionary Where DicName=%s", name), "DicValue");
}

QString TDmHesab::kindCaption(const QString& model, const QString& code, int language) {
    if (m_kindCaptions.isEmpty()) {
        TZyQuery query(&connection());
        query.ExecSQL("Select * From Dictionary Where DicModel in ('Stype','Atype','Vtype') Order By DicCode Desc");
        for (; !query.atEnd(); query.next()) {  // downwards, so that the first of equal codes stays
            m_kindCaptions[(query.text(u"DicModel") + u'=' + query.text(u"DicValue")).toLower()].FillDataBase(query);
        }
        m_kindCaptions.insert(QString(), {});  // marks the captions as read, even if the books have none
    }
    // Keys look like "stype=1", in small letters. Each has a "=", so the empty key that marks the
    // captions as read is never found here.
    const TDualList row = m_kindCaptions.value((model + u'=' + code.trimmed()).toLower());
    return row.ByName(language > 1 ? QStringLiteral("DicCaption%1").arg(language) : QStringLiteral("DicCaption"));
}

CatalogSwitch::CatalogSwitch(TDmHesab& books, const QString& catalog)
    : m_books(books), m_before(books.connection().catalog()) {
    books.switchCatalog(catalog);
}
CatalogSwitch::~CatalogSwitch() {
    // The company must still be open at this point: connection() throws on a closed one, and an
    // exception out of a destructor ends the program.
    m_books.switchCatalog(m_before);
}
