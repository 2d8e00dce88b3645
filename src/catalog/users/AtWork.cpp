#include "catalog/users/AtWork.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QFile>

#include <fcntl.h>

#include <memory>

namespace {

constexpr Phrase workThere{u"هم‌اکنون در این حساب‌ها کار می‌کنند: %1",
                           u"At work in these books now: %1", u"يعمل الآن في هذه الحسابات: %1"},
    nameBreak{u"، ", u", ", u"، "};

// A file that a program keeps locked, "101@voksimple", while it has those books open.
struct Sign {
    QString name = {};
    std::unique_ptr<QFile> file = {};
};

Sign& ownSign() {
    static Sign sign;
    return sign;
}

QDir folder() {
    const QDir all(dataRoot() + QStringLiteral("/at-work"));
    all.mkpath(QStringLiteral("."));
    return all;
}

// Another account of the computer may have made the file: then it can only be read, which does for the lock, too.
std::unique_ptr<QFile> fileOf(const QString& name) {
    auto file = std::make_unique<QFile>(folder().filePath(name));
    const bool isOpen = file->open(QIODevice::ReadWrite) || file->open(QIODevice::ReadOnly);
    return isOpen ? std::move(file) : nullptr;
}

void hold(const QFile& file) {
    struct flock mark = {};
    mark.l_type = F_RDLCK;
    fcntl(file.handle(), F_OFD_SETLK, &mark);
}

// Asks through the file handle that holds this program's own lock, since the system then leaves that lock out. Letting
// the lock go for the question would tell other programs that this one has ended.
bool isHeldByOthers(const QFile& file) {
    struct flock wanted = {};
    wanted.l_type = F_WRLCK;
    return fcntl(file.handle(), F_OFD_GETLK, &wanted) != 0 || wanted.l_type != F_UNLCK;
}

bool isHeldElsewhere(const QString& name) {
    const Sign& own = ownSign();
    if (own.file && own.name == name) return isHeldByOthers(*own.file);
    const std::unique_ptr<QFile> file = fileOf(name);
    return !file || isHeldByOthers(*file);
}

QString nameInBooks(int user, const QString& books) {
    return QString::number(user) + u'@' + books.trimmed().toLower();
}

}  // namespace

void signIn(int user, const QString& books) {
    ownSign() = {};
    if (books.trimmed().isEmpty()) return;
    const QString name = nameInBooks(user, books);
    ownSign() = {name, fileOf(name)};
    if (ownSign().file) hold(*ownSign().file);
}

void signOut() {
    ownSign() = {};
}

bool isAtWork(int user) {
    return isHeldElsewhere(nameInBooks(user, DmHesab().ServerDatabase));
}

// Stations of a server have data folders of their own, and see nobody else's marks.
bool hasLeft(int user) {
    return !DmLocal().server().dataFolder().isEmpty() && !isAtWork(user);
}

QString peopleInBooks(const QString& books) {
    QStringList names;
    for (const QString& sign : folder().entryList({QStringLiteral("*@*")}, QDir::Files)) {
        const int user = sign.section(u'@', 0, 0).toInt();
        if (sign != nameInBooks(user, books) || !isHeldElsewhere(sign)) continue;
        names << mainQuery().ExecSQLScaler(sql("Select U5 From Users Where U11=%n", user), "U5").trimmed();
    }
    return names.isEmpty() ? QString() : workThere.text().arg(names.join(nameBreak));
}
