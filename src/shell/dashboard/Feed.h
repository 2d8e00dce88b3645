// The headlines of one RSS address. They are fetched once a working day, in the background, and kept in the company's
// table Rss, so that the last ones still show without a connection. An item that comes again with another text, as the
// rate of a currency does, takes the place of the old one. Whatever a feed says is plain text.
#pragma once

#include <QWidget>

class QLabel;
class QListWidget;
class QNetworkReply;

class Feed : public QWidget {
public:
    Feed(const QString& title, const QString& address, int shown, QWidget* parent = nullptr);
    void stepEvery(int milliseconds);  // round and round, unless the user is in the list

private:
    void download(const QString& address);
    void store(QNetworkReply& answer);
    void showStored();

    int m_source = 0;  // row of the feed in Rss
    const int m_shown;
    QListWidget* m_titles;
    QLabel* m_detail;
    QLabel* m_notice;
};
