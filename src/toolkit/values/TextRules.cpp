#include "toolkit/values/TextRules.h"

#include "toolkit/values/Texts.h"

QTime CleanTextToTime(const QString& text) {
    if (text.size() > 5 || !text.contains(u':')) return QTime(0, 0);
    const QStringList parts = SplitText(text, u":");
    const int hour = parts[0].toInt(), minute = parts[1].toInt();
    if (hour < 0 || minute < 0) return QTime(0, 0);
    return hour > 23 ? QTime(23, 59) : QTime(hour, std::min(minute, 59));
}

QString MinutesToTimeText(double minutes) {
    const qint64 whole = qint64(std::nearbyint(minutes));  // half to even
    if (whole < 0) return u'-' + MinutesToTimeText(-minutes);
    QString hours = QString::number(whole / 60).rightJustified(3, u'0').right(3);
    if (hours.startsWith(u'0')) hours.remove(0, 1);
    return hours + u':' + QString::number(whole % 60).rightJustified(2, u'0');
}

QString SpacesToZeros(QString text) {
    return text.replace(u' ', u'0');
}

QString PadRightText(const QString& text, int count) {
    return count <= 0 ? QString() : text.left(count).leftJustified(count);
}

QString PadLeftText(const QString& text, int count) {
    return count <= 0 ? QString() : text.right(count).rightJustified(count);
}

QString RemoveLineBreaks(QString text) {
    return text.removeIf([](QChar letter) { return letter == u'\r' || letter == u'\n'; });
}
