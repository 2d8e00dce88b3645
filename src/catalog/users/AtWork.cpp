#include "catalog/users/AtWork.h"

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
                           u"At work in these books now: %1", u"يعمل الآن في هذه الحسابات: %1"};

// A file that a program keeps locked: "101", and "101@VOKSimple" while those books are open.
struct Sign {
    QString name = {};
    std::unique_ptr<QFile> file = {};
};

Sign& ownSign() {
    static Sign sign;
    return sign;
}
Sign& signInBooks() {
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

void put(Sign& sign, const QString& name) {
    sign = {};
    if (name.isEmpty()) return;
    sign = {name, fileOf(name)};
    if (sign.file) lock(*sign.file, LOCK_SH);
}

bool isHeldElsewhere(const Sign& own, const QString& name) {
    const bool isOwn = own.file && own.name == name;
    if (isOwn) lock(*own.file, LOCK_UN);
    const std::unique_ptr<QFile> file = fileOf(name);
    const bool isFree = file && lock(*file, LOCK_EX | LOCK_NB);
    if (isFree) lock(*file, LOCK_UN);
    if (isOwn) lock(*own.file, LOCK_SH);
    return !isFree;
}

QString nameInBooks(int user, const QString& books) {
    return books.isEmpty() ? QString() : QString::number(user) + u'@' + books.trimmed().toLower();
}

}  // namespace

void signIn(int user, const QString& books) {
    put(ownSign(), QString::number(user));
    put(signInBooks(), nameInBooks(user, books));
}

void signOut() {
    ownSign() = {};
    signInBooks() = {};
}

bool isAtWork(int user) {
    return isHeldElsewhere(ownSign(), QString::number(user));
}

QString peopleInBooks(const QString& books) {
    QStringList names;
    for (const QString& sign : folder().entryList({QStringLiteral("*@*")}, QDir::Files)) {
        const int user = sign.section(u'@', 0, 0).toInt();
        if (sign != nameInBooks(user, books) || !isHeldElsewhere(signInBooks(), sign)) continue;
        names << mainQuery().ExecSQLScaler(sql("Select U5 From Users Where U11=%n", user), "U5").trimmed();
    }
    return names.isEmpty() ? QString() : workThere.text().arg(names.join(QStringLiteral("، ")));
}
