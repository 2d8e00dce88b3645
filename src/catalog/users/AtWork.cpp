#include "catalog/users/AtWork.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QFile>

#include <sys/file.h>

#include <cerrno>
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

std::unique_ptr<QFile> fileOf(const QString& name) {
    auto file = std::make_unique<QFile>(folder().filePath(name));
    return file->open(QIODevice::ReadWrite) ? std::move(file) : nullptr;
}

bool lock(const QFile& file, int how) {
    int answer = 0;
    do {
        answer = flock(file.handle(), how);
    } while (answer != 0 && errno == EINTR);
    return answer == 0;
}

bool isHeldElsewhere(const QString& name) {
    const Sign& own = ownSign();
    const bool isOwn = own.file && own.name == name;
    if (isOwn) lock(*own.file, LOCK_UN);
    const std::unique_ptr<QFile> file = fileOf(name);
    const bool isFree = file && lock(*file, LOCK_EX | LOCK_NB);
    if (isFree) lock(*file, LOCK_UN);
    if (isOwn) lock(*own.file, LOCK_SH);
    return !isFree;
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
    if (ownSign().file) lock(*ownSign().file, LOCK_SH);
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
