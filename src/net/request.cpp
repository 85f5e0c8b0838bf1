#include "net/request.h"

namespace tindrel
{

Request Request::query(const QString &name, const QString &value) const
{
    Request request = *this;
    // QUrlQuery leaves a plus as it is, and many services read that as a space.
    request.parameters.addQueryItem(QUrl::toPercentEncoding(name), QUrl::toPercentEncoding(value));
    return request;
}

Request Request::header(const QByteArray &name, const QByteArray &value) const
{
    // What follows a line break would be a header of its own, or the body.
    if (name.contains('\n') || name.contains('\r') || value.contains('\n') || value.contains('\r'))
        throw Error(QString("The value for \"%1\" holds a line break.").arg(QString::fromLatin1(name)));
    Request request = *this;
    request.headers.append({name, value});
    return request;
}

Request Request::needsToken() const
{
    Request request = *this;
    request.token = Token::needed;
    return request;
}

Request Request::renewsToken() const
{
    Request request = *this;
    request.token = Token::renewed;
    return request;
}

Request Request::withoutToken() const
{
    Request request = *this;
    request.token = Token::never;
    return request;
}

Request Request::waiting(std::chrono::milliseconds patience) const
{
    Request request = *this;
    request.patience = patience;
    return request;
}

Request Request::until(std::stop_token stop) const
{
    Request request = *this;
    request.stop = std::move(stop);
    return request;
}

Request Request::repeatable() const
{
    Request request = *this;
    request.mayRepeat = true;
    return request;
}

QUrl Request::address(const QUrl &origin) const
{
    QString filled;
    qsizetype next = 0;
    for (qsizetype i = 0; i < path.size(); ++i) {
        if (path[i] != '{') {
            filled += path[i];
            continue;
        }
        const QString segment = segments.value(next++);
        // Dots alone would climb out of their place in the path.
        if (segment.isEmpty() || segment == "." || segment == "..")
            throw Error(Error::Kind::badURL);
        filled += QString::fromLatin1(QUrl::toPercentEncoding(segment));
        i = path.indexOf('}', i);
        Q_ASSERT(i > 0);
    }
    QUrl address = origin;
    address.setPath(filled, QUrl::StrictMode);
    if (!parameters.isEmpty())
        address.setQuery(parameters);
    if (!address.isValid())
        throw Error(Error::Kind::badURL);
    return address;
}

} // namespace tindrel
