// A feed page of 1 MB: reading it into records, against what the JSON parser alone costs.

#include "core/record.h"

#include <QJsonDocument>
#include <benchmark/benchmark.h>

using namespace tindrel;

namespace
{

struct Person {
    QUuid id;
    std::optional<QString> username;
    std::optional<QString> profilePictureURL;
    bool operator==(const Person &) const = default;
};
BOOST_DESCRIBE_STRUCT(Person, (), (id, username, profilePictureURL))

struct Picture {
    QUuid id;
    QString prompt;
    std::optional<QString> negativePrompt;
    qint64 seed = 0;
    int steps = 0;
    double guidance = 0;
    QDateTime created;
    QString mediaURL;
    std::optional<QString> model;
    bool hidePrompt = false;
    qint64 appreciations = 0;
    Person user;
    bool operator==(const Picture &) const = default;
};
BOOST_DESCRIBE_STRUCT(Picture, (),
                      (id, prompt, negativePrompt, seed, steps, guidance, created, mediaURL, model,
                       hidePrompt, appreciations, user))

QByteArray feedPage()
{
    Picture picture{.id = QUuid::createUuid(),
                    .prompt = "a lighthouse over a calm sea, evening light, long exposure",
                    .negativePrompt = "people",
                    .seed = 123456,
                    .steps = 20,
                    .guidance = 7.5,
                    .created = QDateTime(QDate(2024, 3, 1), QTime(12, 0), Qt::UTC),
                    .mediaURL = "https://cdn.example.com/pictures/lighthouse.heic",
                    .model = "strovian_3_0_Neural",
                    .user = {QUuid::createUuid(), "ada", "https://cdn.example.com/people/ada.jpg"}};
    QList<Picture> pictures;
    while (pictures.size() < 1900)
        pictures.append(picture);
    return toJson(pictures);
}

void parse(benchmark::State &state)
{
    const QByteArray text = feedPage();
    for (auto _ : state)
        benchmark::DoNotOptimize(QJsonDocument::fromJson(text));
    state.SetBytesProcessed(int64_t(state.iterations()) * text.size());
}
BENCHMARK(parse);

void parseIntoRecords(benchmark::State &state)
{
    const QByteArray text = feedPage();
    for (auto _ : state)
        benchmark::DoNotOptimize(fromJson<QList<Picture>>(text));
    state.SetBytesProcessed(int64_t(state.iterations()) * text.size());
}
BENCHMARK(parseIntoRecords);

} // namespace

BENCHMARK_MAIN();
