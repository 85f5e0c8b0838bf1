#include "services/record_list.h"

#include "services/value_loader.h"

#include <QAbstractItemModelTester>
#include <QQmlComponent>
#include <QQmlContext>
#include <QQmlEngine>
#include <QSignalSpy>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct Picture {
    QString imageURL;
    bool operator==(const Picture &) const = default;
};
BOOST_DESCRIBE_STRUCT(Picture, (), (imageURL))

struct Post {
    enum class Mood { calm, loud };

    std::optional<QUuid> id;
    QString title;
    std::optional<QString> subtitle;
    std::optional<double> price;
    std::optional<QString> pageURL;
    TolerantList<Picture> pictures;
    OrNull<QDateTime> date;
    Mood mood = Mood::calm;
    bool operator==(const Post &) const = default;
};
BOOST_DESCRIBE_ENUM(Post::Mood, calm, loud)
BOOST_DESCRIBE_STRUCT(Post, (), (id, title, subtitle, price, pageURL, pictures, date, mood))

Post postNamed(const QString &title)
{
    Post post;
    post.id = QUuid::createUuidV5(QUuid(), title);
    post.title = title;
    return post;
}

// What `expression` is with `value` as `post`, in JSON.
QString evaluated(const QString &expression, QObject *posts)
{
    QQmlEngine engine;
    engine.rootContext()->setContextProperty("posts", posts);
    QQmlComponent component(&engine);
    component.setData(QString(R"(import QtQml
        Instantiator {
            property string result
            model: posts
            delegate: QtObject {
                required property var model
                readonly property var post: model
            }
            onObjectAdded: (index, row) => { const post = row.post; result = JSON.stringify(%1); }
        })")
                          .arg(expression)
                          .toUtf8(),
                      QUrl("qrc:/test.qml"));
    const std::unique_ptr<QObject> view(component.create());
    return view ? view->property("result").toString() : component.errorString();
}

} // namespace

TEST(RecordList, AViewReadsFieldsAndTheListsInsideThem)
{
    Post post = postNamed("Dawn");
    post.pageURL = "file:///etc/passwd";
    post.pictures = {{"https://example.com/a.png"}, {"file:///home/me/private.png"}};
    RecordList<Post> posts({{"length", [](const Post &post) { return post.title.size(); }}});
    posts.reset({post});

    for (const auto &[expression, value] : std::initializer_list<std::pair<const char *, const char *>>{
             {"[post.title, post.length, post.mood]", R"(["Dawn",4,"calm"])"},
             {"[post.subtitle, typeof post.price, typeof post.date]", R"(["","undefined","undefined"])"},
             {"String(post.pageURL)", R"("")"},
             {"post.pictures.map(picture => String(picture.imageURL))",
              R"(["https://example.com/a.png",""])"},
         })
        EXPECT_EQ(evaluated(expression, &posts), value) << expression;
}

TEST(RecordList, ASingleRecordReadsInTheSameWay)
{
    ValueLoader<Post> loader([]() -> QCoro::Task<Post> {
        Post post = postNamed("Dawn");
        post.pictures = {{"file:///home/me/private.png"}};
        co_return post;
    });
    EXPECT_FALSE(loader.record().isValid());
    loader.load();
    const QVariantMap record = loader.record().toMap();
    EXPECT_EQ(record["title"], "Dawn");
    EXPECT_EQ(record["pictures"].toList().first().toMap()["imageURL"], QUrl());
}

TEST(RecordList, ARecordThatChangesKeepsItsRow)
{
    RecordList<Post> posts;
    const QAbstractItemModelTester tester(&posts);
    const auto titles = [&] {
        QStringList titles;
        for (int row = 0; row < posts.count(); ++row)
            titles.append(posts.value(row, "title").toString());
        return titles;
    };
    const Post a = postNamed("a"), b = postNamed("b"), c = postNamed("c"), d = postNamed("d");
    posts.show({a, b, c});

    const QPersistentModelIndex rowOfB = posts.index(1);
    QSignalSpy resets(&posts, &QAbstractItemModel::modelReset);
    QSignalSpy changes(&posts, &QAbstractItemModel::dataChanged);
    Post changed = b;
    changed.title = "B";
    posts.show({a, changed, c});
    EXPECT_EQ(changes.count(), 1);
    EXPECT_EQ(titles(), (QStringList{"a", "B", "c"}));

    posts.show({d, c, changed, d});
    EXPECT_EQ(titles(), (QStringList{"d", "c", "B", "d"}));
    EXPECT_EQ(rowOfB.row(), 2);
    posts.show({b});
    EXPECT_EQ(rowOfB.row(), 0);
    EXPECT_TRUE(resets.isEmpty());
}

} // namespace tindrel
