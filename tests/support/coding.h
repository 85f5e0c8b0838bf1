#pragma once

#include "core/record.h"

namespace tindrel::tests
{

// What reading this text complains about; "none" when it reads.
template <typename T>
QString errorOf(const QByteArray &text)
{
    try {
        fromJson<T>(text);
    } catch (const CodingError &error) {
        return error.message();
    }
    return "none";
}

} // namespace tindrel::tests
