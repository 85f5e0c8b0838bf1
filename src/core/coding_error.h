#pragma once

#include "core/error.h"

namespace tindrel
{

// What is wrong with a JSON text, and where: "items[3].meta.width: is missing".
class CodingError : public Error
{
public:
    static constexpr auto oneKeyExpected = "Invalid number of keys found, expected one.";

    explicit CodingError(const QString &reason) : Error(reason), m_reason(reason) {}

    const QString &path() const { return m_path; }
    const QString &reason() const { return m_reason; }

    void prepend(const QString &key);
    void prepend(qsizetype index);

private:
    void setPath(const QString &path);

    QString m_path;
    QString m_reason;
};

} // namespace tindrel
