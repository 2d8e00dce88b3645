// The catalogs of a data folder. Their names and files stand in a table of the catalog "master", since all programs
// that use the folder share that list. Which of them SQLite has open is known to each program alone.
#pragma once

#include "sqlserver/engine/Engine.h"

#include <QDir>
#include <QElapsedTimer>

namespace sqlserver {

struct Catalog {
    qint64 id = 0;  // a catalog that is dropped and created again gets a new id
    QString name;
    QString file;  // below the data folder relative to it, so that the folder can move
    bool online = true;
};

class Catalogs {
public:
    Catalogs(Engine& engine, const QString& dataFolder, const Settings& settings);

    void open();  // reads the list; a new data folder gets one from the files that lie in it
    QString schemaOf(const QString& name);
    void makeRoom();  // before a transaction begins

    QStringList names();
    const Catalog* find(const QString& name);

    void create(const QString& name);
    void drop(const QString& name);
    void add(const QString& name, const QString& file);
    void forget(const QString& name);
    void setOnline(const QString& name, bool online);
    void rename(const QString& name, const QString& newName);
    void backup(const QString& name, const QString& file);
    void restore(const QString& name, const QString& file, const QHash<QString, QString>& moves);
    void shrink(const QString& name);

private:
    struct Attached {
        qint64 id;
        QString name;
        quint64 lastUse;
    };

    const Catalog& require(const QString& name);
    void refuseInTransaction(const char* action) const;
    void refresh(bool now);
    void insert(const QString& name, const QString& path);
    void attach(const Catalog& catalog);
    void keepLatest(int count);  // attached
    void release(const QString& name);
    void copyInto(const QString& source, const QString& target);
    void refuseOverwriting(const QString& path) const;
    bool isCatalogFile(const QString& path) const;
    QString absolute(const QString& file) const;  // of the list
    QString located(const QString& file) const;   // of a statement
    QString standardPath(const QString& name) const;

    Engine& m_engine;
    QDir m_folder;
    Settings m_settings;
    QHash<QString, Catalog> m_catalogs;   // by folded name
    QHash<QString, Attached> m_attached;  // the same
    QElapsedTimer m_sinceRefresh;
    quint64 m_uses = 0;
};

}  // namespace sqlserver
