#pragma once

#include "core/record.h"

namespace tindrel
{

// Questions to a Prometheus server for a range of time, and its answers.
namespace Prometheus
{

struct RangeQuery {
    QString query;
    QDateTime start;
    QDateTime end;
    QString step;

    bool operator==(const RangeQuery &) const = default;
};
BOOST_DESCRIBE_STRUCT(RangeQuery, (), (query, start, end, step))

// Half of a sample: its time, always in seconds since 1970, or its number as a text.
struct Value {
    std::variant<QDateTime, QString> value;

    bool operator==(const Value &) const = default;
};

// One series.
struct Result {
    QMap<QString, QString> metric; // its labels
    QList<QList<Value>> values;

    bool operator==(const Result &) const = default;
};
BOOST_DESCRIBE_STRUCT(Result, (), (metric, values))

struct DataClass {
    QString resultType;
    QList<Result> result;

    bool operator==(const DataClass &) const = default;
};
BOOST_DESCRIBE_STRUCT(DataClass, (), (resultType, result))

// A point of a graph.
struct GraphData {
    double value = 0;
    QDateTime time;

    bool operator==(const GraphData &) const = default;
};
BOOST_DESCRIBE_STRUCT(GraphData, (), (value, time))

struct RangeQueryResult {
    QString status;
    DataClass data;

    bool operator==(const RangeQueryResult &) const = default;

    QList<GraphData> graphData() const; // of all series, one after the other
};
BOOST_DESCRIBE_STRUCT(RangeQueryResult, (), (status, data))

} // namespace Prometheus

template <>
struct Codec<Prometheus::Value> {
    static Prometheus::Value read(const QJsonValue &json, DateForm);
    static QJsonValue write(const Prometheus::Value &value, DateForm);
};

} // namespace tindrel
