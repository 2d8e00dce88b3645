/*
 * Shows what is stored first and asks the network afterwards. The constructor finds or adds the
 * feed's own row in Rss, lists the items below it, and starts a download if none of them bears the
 * working date. store then parses the answer, updates or inserts rows and has showStored list them
 * anew, so the list is filled from the table and not straight from the answer. Rss holds both
 * levels: a feed has IDp 0 and its address, an item has the ID of its feed as IDp.
 */
#include "shell/dashboard/Feed.h"

#include "catalog/OwnQueries.h"
#include "comm/web/ElementText.h"
#include "comm/web/Http.h"
#include "dialogs/DialogFrame.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QLabel>
#include <QListWidget>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>
#include <QVBoxLayout>
#include <QXmlStreamReader>

namespace {

constexpr int newItemsADay = 4, longestText = 2000, longestFeed = 2 << 20, patienceMs = 20'000;
constexpr Phrase unreadable{u"جهت نمايش اخبار روز اتصال اينترنت بررسي گردد",
                            u"Today's items couldn't be fetched; please check the connection",
                            u"تعذر جلب أخبار اليوم، يرجى فحص الاتصال"};

using Item = QHash<QString, QString>;

// Collects the children of each item element under their names. The qualified name keeps a prefix,
// so a media:title doesn't overwrite the title; of two children with the same name the last one
// counts. Errors are looked at after the loop, so a document that breaks off throws and gives none
// of the items read before the break.
QList<Item> itemsOf(const QByteArray& document) {
    QList<Item> items;
    QXmlStreamReader xml(document);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"item") continue;
        Item& item = items.emplace_back();
        while (xml.readNextStartElement()) {
            const QString name = xml.qualifiedName().toString();
            item[name] = elementText(xml).trimmed().left(longestText);
        }
    }
    if (xml.hasError()) throw DeviceError(unreadable);
    return items;
}

}  // namespace

Feed::Feed(const QString& title, const QString& address, int shown, QWidget* parent)
    : QWidget(parent),
      m_shown(shown),
      m_titles(new QListWidget),
      m_detail(new QLabel),
      m_notice(fieldLabel(unreadable)) {
    auto* all = new QVBoxLayout(this);
    for (QWidget* part : std::initializer_list<QWidget*>{fieldLabel(title), m_titles, m_detail, m_notice})
        all->addWidget(part);
    QSizePolicy keepsItsLine = m_notice->sizePolicy();
    // The hidden notice keeps its height, so the lines above don't jump when it appears; with its
    // width ignored, the long sentence can't widen the page.
    keepsItsLine.setRetainSizeWhenHidden(true);
    keepsItsLine.setHorizontalPolicy(QSizePolicy::Ignored);
    m_notice->setSizePolicy(keepsItsLine);
    m_notice->hide();
    m_detail->setTextFormat(Qt::PlainText);
    m_detail->setWordWrap(true);
    m_detail->setFixedHeight(5 * m_detail->fontMetrics().lineSpacing());
    m_detail->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    m_detail->setAlignment(Qt::AlignTop | Qt::AlignLeading);
    m_detail->setTextInteractionFlags(Qt::TextSelectableByMouse);
    // Connected before showStored runs, because the first selection made there already has to fill
    // the detail.
    connect(m_titles, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem* item) {
        m_detail->setText(item ? item->data(Qt::UserRole).toString() : QString());
    });
    try {
        const QString source = sql("Select ID From Rss Where IDp=0 And Rss_url=%u", address);
        if (companyQuery().ExecSQL(source) == 0)
            companyQuery().RunSQL(sql("Insert Into Rss (IDp,Rss_url) Values (0,%u)", address));
        // Read again after a possible insert, which doesn't name the ID of the new row.
        m_source = companyQuery().ExecSQLScaler(source, "ID").toInt();
        showStored();
        // pubDate is the working day on which an item was stored or last changed, not the feed's
        // own date. One item of today is enough to do without a download.
        if (companyQuery().ExecSQL(
                sql("Select Top 1 ID From Rss Where IDp=%n And pubDate=%s", m_source, session().WorkingDate)) == 0)
            download(address);
    } catch (const std::exception&) {
        m_notice->show();  // nothing about news is worth a message box
    }
}

void Feed::stepEvery(int milliseconds) {
    auto* clock = new QTimer(this);
    connect(clock, &QTimer::timeout, this, [this] {
        // The modulo leads from the last row back to the first: of ten rows, 9 is followed by (9 +
        // 1) % 10 = 0. The count is tested first, since an empty list would mean a division by
        // zero. The mouse anywhere over the feed, the detail included, holds the step back.
        if (isVisible() && m_titles->count() > 0 && !m_titles->hasFocus() && !underMouse())
            m_titles->setCurrentRow((m_titles->currentRow() + 1) % m_titles->count());
    });
    clock->start(milliseconds);
}

void Feed::download(const QString& address) {
    QNetworkRequest request(serviceAddress(address));
    request.setTransferTimeout(patienceMs);
    QNetworkReply* answer = (new QNetworkAccessManager(this))->get(request);
    connect(answer, &QNetworkReply::readyRead, this, [answer] {
        // Nothing is read before the end, so the waiting bytes are all that has come so far.
        // Beyond 2 << 20 = 2,097,152 bytes the request is aborted, and finished then finds an
        // error and stores nothing.
        if (answer->bytesAvailable() > longestFeed) answer->abort();
    });
    connect(answer, &QNetworkReply::finished, this, [this, answer] {
        try {
            if (answer->error() == QNetworkReply::NoError) store(*answer);
        } catch (const std::exception&) {
            m_notice->show();
        }
    });
}

void Feed::store(QNetworkReply& answer) {
    int stored = 0;
    QSet<QString> titles;  // of items with the same title, the first counts
    // The whole answer is parsed before the first row is written, so a broken document leaves the
    // table as it was.
    for (const Item& item : itemsOf(answer.readAll())) {
        if (item["title"].isEmpty() || titles.contains(item["title"])) continue;
        titles << item["title"];
        const QString known = sql("IDp=%n And title=%u", m_source, item["title"]);  // two feeds may have one currency
        if (companyQuery().ExecSQL(sql("Select Top 1 ID From Rss Where %c", known)) > 0) {
            // The last condition passes over an item with the same description: it keeps its old
            // pubDate and doesn't move up in the list.
            companyQuery().RunSQL(sql("Update Rss Set link=%u,description=%u,pubDate=%s Where %c And description<>%u",
                                      item["link"], item["description"], session().WorkingDate, known,
                                      item["description"]));
        } else if (stored < newItemsADay) {
            // Only inserts count. Of ten unknown titles the first four are stored, but a known one
            // further down is still updated.
            ++stored;
            companyQuery().RunSQL(sql("Insert Into Rss (IDp,title,link,description,pubDate) Values (%n,%u,%u,%u,%s)",
                                      m_source, item["title"], item["link"], item["description"],
                                      session().WorkingDate));
        }
    }
    showStored();
}

void Feed::showStored() {
    TZyQuery items = companyRecords(
        sql("Select Top %n title,link,description From Rss Where IDp=%n Order By pubDate Desc,ID", m_shown, m_source));
    for (m_titles->clear(); !items.atEnd(); items.next())
        (new QListWidgetItem(items.text(u"title"), m_titles))
            ->setData(Qt::UserRole, QString(items.text(u"link") + u'\n' + items.text(u"description")));
    m_titles->setCurrentRow(0);
}
