#include "service/paths.h"

#include "records/feed.h"
#include "records/paginated_response.h"
#include "records/search_result.h"
#include "service/accounts.h"
#include "service/game.h"
#include "service/profiles.h"
#include "service/published.h"
#include "service/sample_pictures.h"

#include <QBuffer>
#include <QFile>
#include <algorithm>

// What people have published: pictures and videos, in lists that come page by page.
namespace tindrel::service
{
namespace
{

constexpr int sampleImages = firstFilm;
constexpr int ownVideos = 4; // of the sample account
constexpr int ownImages = 8;
constexpr int sampleVideos = filmCount - ownVideos;
constexpr int portraits = 1000; // pictures from this number on show people's choice for themselves

QString samplePath(int number, const QString &ending = "jpg")
{
    return QString("/content/samples/%1.%2").arg(number).arg(ending);
}

// A kind of publication: its collection, and how it goes to the reader.
struct Images {
    using Record = GeneratedImage;
    using Published = UserGeneratedImage;
    static constexpr auto collection = "images";

    static Published published(const Service &service, const QString &account, Record image)
    {
        complete(service, image.remoteImageURL);
        return {authorOf(service, account), image};
    }
};

struct Videos {
    using Record = GeneratedVideo::Micro;
    using Published = GeneratedVideo::Global;
    static constexpr auto collection = "videos";

    static Published published(const Service &service, const QString &account, Record video)
    {
        complete(service, video.thumbnailURL);
        complete(service, video.initThumbnailURL);
        complete(service, video.hlsURL);
        return {authorOf(service, account), video};
    }
};

template <typename Kind>
QJsonObject entryOf(const QString &account, const typename Kind::Record &record)
{
    return {{"account", account}, {"record", encode(record)}};
}

// Newest first. Whoever has blocked somebody no longer gets what they publish.
template <typename Kind, typename Wanted>
QList<typename Kind::Published> list(const Service &service, const QString &reader, Wanted isWanted)
{
    QList<typename Kind::Published> found;
    for (const QJsonValue &entry : service.state().collection(Kind::collection)) {
        const QString account = entry["account"].toString();
        if (isBlocked(relationshipOf(service.state(), reader, account)))
            continue;
        const auto record = decode<typename Kind::Record>(entry["record"]);
        if (isWanted(account, record))
            found.append(Kind::published(service, account, record));
    }
    std::ranges::sort(found, std::greater(), [](const auto &item) -> QDateTime {
        if constexpr (std::same_as<Kind, Images>)
            return item.generatedImage.createdDate;
        else
            return item.generatedVideo.createdDate;
    });
    return found;
}

template <typename T>
Response pageOf(const Request &request, const QList<T> &all)
{
    const auto number = [&](const QString &name, int usual) {
        return request.query.hasQueryItem(name) ? numberFrom(request.query.queryItemValue(name)) : usual;
    };
    const qint64 page = number("page", 0);
    const qint64 per = std::clamp(number("per", 10), 1, 100);
    return Response::json(PaginatedResponse<T>{all.mid(page * per, per), {page, per, all.size()}});
}

template <typename Kind>
Response publish(Service &service, const Request &request)
{
    auto record = request.read<typename Kind::Record>();
    record.remoteID = QUuid::createUuid();
    service.state().put(Kind::collection, idText(*record.remoteID), entryOf<Kind>(request.account, record));
    const auto published = Kind::published(service, request.account, record);
    if constexpr (std::same_as<Kind, Images>) {
        if (Game *game = Game::of(service))
            game->welcome(published);
    }
    return Response::json(published);
}

template <typename Kind>
Response withdraw(State &state, const Request &request)
{
    const QString id = request.arguments.first();
    const auto entry = state.find(Kind::collection, id);
    if (!entry)
        return Response::refuse(404, "Not Found");
    if (entry->value("account") != request.account)
        return Response::refuse(403, "Only its author may remove it");
    state.remove(Kind::collection, id);
    return {};
}

template <typename Kind>
void addKind(Service &service, const QString &feed, const QString &ofUser)
{
    const auto everything = [](const QString &, const auto &) { return true; };
    service.on(
        "GET", feed,
        [&service, everything](const Request &request) {
            return pageOf(request, list<Kind>(service, request.account, everything));
        },
        Access::everyone);
    service.on(
        "GET", ofUser + "/*",
        [&service](const Request &request) {
            return pageOf(request,
                          list<Kind>(service, request.account, [&](const QString &account, const auto &) {
                              return account == request.arguments.first();
                          }));
        },
        Access::everyone);
    service.on("POST", feed, [&service](const Request &request) { return publish<Kind>(service, request); });
    service.on("DELETE", feed + "/*",
               [&service](const Request &request) { return withdraw<Kind>(service.state(), request); });
}

Response profile(const Service &service, const QString &account, const QString &reader)
{
    if (!service.state().find("accounts", account))
        return Response::refuse(404, "Not Found");
    User::Global user = profileOf(service, account);
    user.relationship = relationshipOf(service.state(), reader, account);
    return Response::json(user);
}

// People by their names, and the text as a web search.
Response search(const Service &service, const QString &text)
{
    QList<SearchResult> results;
    const QJsonObject accounts = service.state().collection("accounts");
    for (const QString &account : accounts.keys()) {
        const User::Micro user = authorOf(service, account);
        const QString names = user.username.value_or(QString()) + ' ' + user.name.value_or(QString());
        if (names.contains(text, Qt::CaseInsensitive))
            results.append({UserFound{user}});
    }
    results.append({WebCompletion{text}});
    return Response::json(results);
}

Response sampleFilmFile(const Request &request, int number)
{
    QFile film(QString(SAMPLE_FILMS "/%1.mp4").arg(number));
    if (!film.open(QFile::ReadOnly))
        return Response::refuse(404, "Not Found");
    return Response::file(request, film.readAll(), "video/mp4");
}

Response sampleFile(const Request &request)
{
    const QString name = request.arguments.first();
    const int number = numberFrom(name.section('.', 0, 0));
    if (name.endsWith(".mp4"))
        return sampleFilmFile(request, number);
    QByteArray jpeg;
    QBuffer buffer(&jpeg);
    samplePicture(number, sampleSize(number, 768)).save(&buffer, "jpeg", 88);
    return Response::file(request, jpeg, "image/jpeg");
}

GeneratedImage sampleImage(int number)
{
    GeneratedImage image;
    image.remoteID = QUuid::createUuid();
    image.prompt = samplePrompt(number);
    image.stepCount = 25;
    image.seed = number;
    image.createdDate = QDateTime::currentDateTimeUtc().addSecs(-3600LL * number);
    image.remoteImageURL = samplePath(number);
    image.model = AIModel::strovian_3_0_Max;
    return image;
}

GeneratedVideo::Micro sampleVideo(int number)
{
    GeneratedVideo::Micro video;
    video.remoteID = QUuid::createUuid();
    video.prompts = QList{PromptSet{samplePrompt(number), {}}};
    video.createdDate.value = QDateTime::currentDateTimeUtc().addSecs(-7200LL * number);
    video.thumbnailURL = samplePath(number);
    video.initThumbnailURL = video.thumbnailURL;
    video.hlsURL = samplePath(number, "mp4");
    video.durationSeconds = 4;
    video.published = true;
    video.is360 = isSphere(number);
    video.pinned = isSphere(number) && number % 2 == 0;
    return video;
}

QStringList addPeople(State &state)
{
    struct Person {
        const char *username;
        const char *name;
        const char *site = "";
    };
    static constexpr Person people[] = {
        {"mirel", "Mirel Kasto", "/website/harbour"},   {"junipers", "Juniper Sands"},
        {"tobrin", "Tobrin Vale", "/website/light"},    {"oona", "Oona Lindqvar"},
        {"pasco", "Pasco Amberley", "/website/colour"}, {"yuna.k", "Yuna Kestrin"},
    };
    QJsonObject accounts; // without a password: nobody signs in as one of them
    for (int i = 0; i < int(std::size(people)); ++i) {
        const QString id = idText(QUuid::createUuid());
        accounts.insert(id, QJsonObject{{"id", id},
                                        {"username", people[i].username},
                                        {"name", people[i].name},
                                        {"websiteURL", people[i].site},
                                        {"profilePicURL", samplePath(portraits + i)}});
    }
    state.putAll("accounts", accounts);
    return accounts.keys();
}

template <typename Kind, typename Make>
void addSamples(State &state, const QStringList &authors, int first, int count, Make make)
{
    QJsonObject entries;
    for (int number = first; number < first + count; ++number) {
        const auto record = make(number);
        entries.insert(idText(*record.remoteID), entryOf<Kind>(authors[number % authors.size()], record));
    }
    state.putAll(Kind::collection, entries);
}

} // namespace

QList<UserGeneratedImage> publishedImages(const Service &service)
{
    return list<Images>(service, {}, [](const QString &, const auto &) { return true; });
}

void addContentPaths(Service &service)
{
    if (service.state().collection(Images::collection).isEmpty()) {
        const QStringList people = addPeople(service.state());
        addSamples<Images>(service.state(), people, 0, sampleImages, sampleImage);
        addSamples<Videos>(service.state(), people, sampleImages, sampleVideos, sampleVideo);
        const QString sampleAccount = service.state().idWhere("accounts", "email", sampleEmail);
        constexpr int next = sampleImages + sampleVideos;
        if (!sampleAccount.isEmpty()) {
            addSamples<Videos>(service.state(), {sampleAccount}, next, ownVideos, sampleVideo);
            addSamples<Images>(service.state(), {sampleAccount}, next + ownVideos, ownImages, sampleImage);
        }
    }
    addKind<Images>(service, "/v1/dream/images", "/v1/aiart/user");
    addKind<Videos>(service, "/v1/escape/videos", "/v1/aivideo/user");

    service.on(
        "GET", "/v1/spheres/user/*",
        [&](const Request &request) {
            return pageOf(request, list<Videos>(service, request.account,
                                                [&](const QString &account, const auto &video) {
                                                    return account == request.arguments.first() &&
                                                           video.is360 == true;
                                                }));
        },
        Access::everyone);
    service.on(
        "GET", "/v1/escape/360/pinned",
        [&](const Request &request) {
            return Response::json(
                list<Videos>(service, request.account, [](const QString &, const auto &video) {
                    return video.is360 == true && video.pinned == true;
                }));
        },
        Access::everyone);
    service.on(
        "GET", "/v1/user",
        [&](const Request &request) {
            return profile(service, request.query.queryItemValue("id"), request.account);
        },
        Access::everyone);
    service.on(
        "GET", "/search/*",
        [&](const Request &request) { return search(service, request.arguments.first()); }, Access::everyone);
    service.on("GET", "/content/samples/*", sampleFile, Access::everyone);
}

} // namespace tindrel::service
