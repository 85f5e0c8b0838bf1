#pragma once

#include "core/error.h"

#include <QStringList>

namespace tindrel
{

// An error that also knows why, and what helps. Its message says all of it, wherever it is shown:
//
//   throw DescribedError({"The picture was not saved.", "The disk is full.", "Make room, then try again."});
class DescribedError : public Error
{
public:
    struct Description {
        QString errorDescription;
        QString failureReason = {};
        QString recoverySuggestion = {};
        QString helpAnchor = {}; // the page of a manual
    };

    explicit DescribedError(Description description)
        : Error(joined(description))
        , m_description(std::move(description))
    {
    }

    const Description &description() const { return m_description; }

private:
    static QString joined(const Description &description)
    {
        QStringList sentences{description.errorDescription, description.failureReason,
                              description.recoverySuggestion};
        sentences.removeAll(QString());
        return sentences.join(' ');
    }

    Description m_description;
};

} // namespace tindrel
