/*
 * Finds outlines and depth in a picture with whichever suitable model is installed. The picture is
 * brought to the model's size, the model answers with a tensor, and its numbers become shades of
 * gray. Outlines fall back on a plain computation when there is no model, whereas depth then fails
 * with an error.
 */
#include "services/diffusion/vision_models.h"

#include "core/error.h"
#include "core/paths.h"
#include "services/diffusion/pictures.h"
#include "services/heavy_models.h"
#include "store/images/lines.h"
#include "store/images/shape.h"

#include <QDir>
#include <cmath>
#include <span>

namespace tindrel::vision
{

namespace
{

// What a picture goes into, at which size, and where the answer comes out.
struct VisionModel {
    const char *name;
    const char *input;
    QSize size;
    // Without a name the first output is taken.
    const char *output; // none for the only one
};

// Of each kind the first is used that is installed.
const VisionModel edgeModels[] = {{"HED_fuse", "data", {500, 500}, "upscore-fuse"},
                                  {"EdgeDetectorModel", "data", {500, 500}, "upscore-fuse"}};
const VisionModel depthModels[] = {{"MiDaS", "input_image", {256, 256}, "1319"},
                                   {"DPTSwinV2Tiny", "pixel_values", {256, 256}, nullptr}};

const VisionModel *installed(std::span<const VisionModel> kind)
{
    // The order of the list is the order of preference, and a model counts as installed when its
    // folder exists.
    const auto found = std::ranges::find_if(kind, isInstalled, &VisionModel::name);
    return found == kind.end() ? nullptr : &*found;
}

compute::Tensor look(const VisionModel &model, const QImage &image, LoadedModels &models)
{
    const compute::Image picture = toModel(images::resized(image, model.size));
    compute::NamedTensors outputs =
        models.get<compute::Model>(modelFolder(model.name).toStdString())
            ->predict({{model.input, compute::toTensor(picture, compute::Planes::rgb, 0, 255)}});
    const auto found = model.output ? outputs.find(model.output) : outputs.begin();
    // The last two dimensions are read as height and width later, so a tensor with fewer can't
    // become a picture.
    if (found == outputs.end() || found->second.shape.size() < 2)
        throw Error(QString("The installed model %1 is of an unknown kind.").arg(model.name));
    return std::move(found->second);
}

} // namespace

// Each value as a gray between 0 for black and 1 for white.
template <typename Gray>
static QImage picture(const compute::Tensor &values, Gray gray)
{
    // Dimensions before the last two are passed over: 1 x 1 x 500 x 500 gives a picture of 500 x
    // 500, made of the first plane.
    const auto height = int(values.shape.end()[-2]);
    const auto width = int(values.shape.back());
    QImage result(width, height, QImage::Format_Grayscale8);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const double value = gray(values.values[size_t(y) * size_t(width) + size_t(x)]);
            // Clamped first, since a value beyond the range would not fit into a byte. The
            // fraction is cut off: 0.5 becomes 127.
            result.scanLine(y)[x] = uchar(255 * std::clamp(value, 0.0, 1.0));
        }
    }
    return result;
}

QString modelFolder(const QString &name)
{
    return paths::library() + '/' + name + ".mlmodelc";
}

bool isInstalled(const QString &name)
{
    return QDir(modelFolder(name)).exists();
}

QImage edges(const QImage &image, QSize size, LoadedModels &models)
{
    const VisionModel *model = installed(edgeModels);
    if (!model)
        return images::resized(images::edges(image), size);
    const compute::Tensor outlines = look(*model, image, models);
    // The model's raw numbers have no bounds; the logistic function brings them between 0 and 1. A
    // raw 0 becomes 0.5, and large positive values approach white.
    return images::resized(picture(outlines, [](float value) { return 1 / (1 + std::exp(-double(value))); }),
                           size);
}

QImage depth(const QImage &image, LoadedModels &models)
{
    const VisionModel *model = installed(depthModels);
    if (!model)
        throw Error("The depth model is not installed.");
    // Keeps the size of the model's answer, unlike edges(), which scales to the size asked for.
    return grayImage(look(*model, image, models));
}

QImage grayImage(const compute::Tensor &values)
{
    // The limits start reversed, so the first finite value replaces both.
    float smallest = std::numeric_limits<float>::max();
    float largest = std::numeric_limits<float>::lowest();
    for (const float value : values.values) {
        if (!std::isfinite(value))
            continue;
        smallest = std::min(smallest, value);
        largest = std::max(largest, value);
    }
    return picture(values, [=](float value) {
        // Values that aren't finite turn black, and were left out above because a single one would
        // spoil the range for the others.
        if (!std::isfinite(value))
            return 0.0;
        // Stretches the range to all shades: 2, 4 and 6 become 0, 0.5 and 1. Where all finite
        // values are equal, they turn white, which also avoids dividing by zero.
        return largest > smallest ? double(value - smallest) / (largest - smallest) : 1.0;
    });
}

} // namespace tindrel::vision
