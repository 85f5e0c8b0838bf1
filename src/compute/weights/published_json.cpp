/*
 * Parses a whole file as JSON and hands out its object, turning bad syntax and other kinds of
 * values into one ModelError.
 */
#include "compute/weights/published_json.h"

#include "compute/read_text.h"

namespace json = boost::json;

namespace tindrel::compute
{

json::object readObject(const std::filesystem::path &file)
{
    json::error_code error;
    json::value value = json::parse(readText(file), error);
    if (error || !value.is_object())
        throw ModelError(file.string() + ": is no description of a model. Download the model again.");
    return std::move(value.get_object());
}

} // namespace tindrel::compute
