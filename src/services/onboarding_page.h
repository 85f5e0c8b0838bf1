#pragma once

#include <QObject>
#include <QUrl>
#include <QtQml/qqmlregistration.h>
#include <memory>
#include <optional>

namespace tindrel
{

struct NextRoute; // see route.h

// A page of an introduction. It names the route that follows, which may be the next page:
//
//   const OnboardingPage welcome{.headline = "Welcome", .nextRoute = thenOpen(routes::Auth{})};
//   router.open(routes::Onboarding{welcome});
struct OnboardingPage {
    Q_GADGET
    QML_VALUE_TYPE(onboardingPage)
    Q_PROPERTY(QString headline READ headlineText)
    Q_PROPERTY(QString body READ bodyText)
    Q_PROPERTY(QUrl image MEMBER image)
    Q_PROPERTY(QUrl videoURL MEMBER videoURL)
    Q_PROPERTY(int fontDesign MEMBER fontDesign)

public:
    int page = 0; // its place in the introduction
    std::optional<QString> headline = {};
    std::optional<QString> body = {};
    QUrl image = {};
    QUrl videoURL = {}; // shown in the picture's place
    std::shared_ptr<const NextRoute> nextRoute = {};
    int fontDesign = 0; // of the headline, a Type.Design

    QString headlineText() const { return headline.value_or(QString()); }
    QString bodyText() const { return body.value_or(QString()); }

    bool operator==(const OnboardingPage &other) const
    {
        return page == other.page && headline == other.headline && body == other.body &&
               videoURL == other.videoURL;
    }
};

} // namespace tindrel
