/*
 * Reads the answer to a range query and flattens it into points of a graph. The codec makes a JSON
 * number a time and a JSON string a text; graphData later tells the halves of a sample apart by
 * that type, not by their position.
 */
#include "records/metrics_query.h"

#include "core/numbers.h"

#include <algorithm>

namespace tindrel
{

Prometheus::Value Codec<Prometheus::Value>::read(const QJsonValue &json, DateForm)
{
    constexpr double latest = 1e12; // seconds, and far beyond any sample
    if (json.isString())
        return {json.toString()};
    if (!json.isDouble())
        throw CodingError("Wrong type for Value");
    // Clamped before rounding, so that the product, at most 1e15, fits the integer of
    // milliseconds: 1.5 becomes 1500.
    const double seconds = std::clamp(json.toDouble(), -latest, latest);
    return {QDateTime::fromMSecsSinceEpoch(std::llround(seconds * 1000), Qt::UTC)};
}

QJsonValue Codec<Prometheus::Value>::write(const Prometheus::Value &value, DateForm)
{
    if (const auto *text = std::get_if<QString>(&value.value))
        return *text;
    return double(std::get<QDateTime>(value.value).toMSecsSinceEpoch()) / 1000;
}

QList<Prometheus::GraphData> Prometheus::RangeQueryResult::graphData() const
{
    QList<GraphData> points;
    for (const Result &series : data.result) {
        for (const QList<Value> &sample : series.values) {
            std::optional<QDateTime> time;
            std::optional<double> number;
            for (const Value &part : sample) {
                if (const auto *text = std::get_if<QString>(&part.value))
                    number = numberFromText(text->toStdString()).value_or(0);
                else
                    time = std::get<QDateTime>(part.value);
            }
            // A sample that lacks either half gives no point.
            if (time && number)
                points.append({*number, *time});
        }
    }
    return points;
}

} // namespace tindrel
