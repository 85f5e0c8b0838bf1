/*
 * Reads one request from the command line, has a pipeline make the picture and saves it. Cheap
 * checks come first: the options are parsed and the output file is opened before the model is
 * loaded, and the size is checked before the model is fitted into memory. Errors travel as
 * exceptions up to main, which prints them and returns 1; wrong usage ends with 2.
 */
#include "compute/parse_number.h"
#include "compute/pipeline/load_pipeline.h"
#include "compute/sample_timer.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QFileInfo>
#include <QImageWriter>
#include <QSaveFile>
#include <clocale>
#include <cstdio>
#include <stdexcept>

using namespace tindrel::compute;

namespace
{

QStringList schedulerNames()
{
    QStringList names;
    for (const Schedulers kind : allSchedulers())
        names << QString::fromStdString(std::string(rawValue(kind)));
    return names;
}

// Splits at the first x: "512x768" gives 512 and 768. Without an x, or when either side can't be
// parsed, there is no size.
std::optional<Size> parseSize(const std::string &text)
{
    const size_t middle = text.find('x');
    if (middle == std::string::npos)
        return std::nullopt;
    const auto width = parseNumber<int>(text.substr(0, middle));
    const auto height = parseNumber<int>(text.substr(middle + 1));
    return width && height ? std::optional(Size{*width, *height}) : std::nullopt;
}

SampleInput readRequest(const QCommandLineParser &options)
{
    // Each parser returns an optional; an empty one becomes an error that names the option and the
    // text it was given.
    const auto read = [&](const char *name, const auto &parse) {
        const std::string text = options.value(name).toStdString();
        const auto value = parse(text);
        if (!value)
            throw std::invalid_argument("--" + std::string(name) + " can't be \"" + text + "\"");
        return *value;
    };
    SampleInput input{.prompt = options.value("prompt").toStdString(),
                      .seed = read("seed", parseNumber<uint32_t>),
                      .stepCount = read("steps", parseNumber<int>),
                      .guidanceScale = read("guidance", parseNumber<float>),
                      .scheduler = read("scheduler", schedulerNamed)};
    // This option has no default text. Left out, it must not reach the parser, which would refuse
    // the empty text.
    if (options.isSet("size"))
        input.size = read("size", parseSize);
    return input;
}

std::string sizesOf(const StableDiffusionPipeline &pipeline)
{
    const auto text = [](Size size) {
        return std::to_string(size.width) + "x" + std::to_string(size.height);
    };
    const Size smallest = pipeline.minimumSize();
    const Size largest = pipeline.maximumSize();
    return smallest == largest ? text(largest) : text(smallest) + " to " + text(largest);
}

void checkSize(const StableDiffusionPipeline &pipeline, const SampleInput &input)
{
    // Only the exception matters here; whatever the call returns is ignored. The new message adds
    // the sizes that would work.
    try {
        pipeline.prepareInput(input);
    } catch (const StableDiffusionError &error) {
        throw std::invalid_argument(std::string(error.what()) + ": this model draws " + sizesOf(pipeline));
    }
}

// The file that the picture goes to. An older one stays as it is until the picture is whole.
class Output
{
public:
    explicit Output(const QString &name)
        : m_file(name)
        , m_writer(&m_file, QFileInfo(name).suffix().toLatin1())
    {
        // A QSaveFile writes to a temporary file beside the target, so this already shows whether
        // the folder can be written to.
        if (!m_file.open(QIODevice::WriteOnly))
            fail(m_file.errorString());
        // The format comes from the name's suffix: one that Qt can't write, such as .txt, fails
        // here and not after the work.
        if (!m_writer.canWrite())
            fail(m_writer.errorString());
    }

    void write(const Image &image)
    {
        const auto [width, height] = image.size;
        // The QImage borrows the pixels without copying them, so the image must outlive it. Each
        // row is 4 * width bytes, without padding.
        if (!m_writer.write(QImage(image.pixels.data(), width, height, QImage::Format_RGBA8888)))
            fail(m_writer.errorString());
        // Only now does the new file take the target's name. Without a commit the temporary file
        // is discarded.
        if (!m_file.commit())
            fail(m_file.errorString());
    }

private:
    [[noreturn]] void fail(const QString &reason) const
    {
        throw std::runtime_error("Can't write " + m_file.fileName().toStdString() + ": " +
                                 reason.toStdString());
    }

    // Declared before the writer, which keeps a pointer to it and so has to be built later and
    // destroyed earlier.
    QSaveFile m_file;
    QImageWriter m_writer;
};

void generate(const QCommandLineParser &options)
{
    const SampleInput input = readRequest(options);
    Output output(options.value("output")); // before the work: a picture that can't be kept is lost
    const auto pipeline = loadPipeline(options.value("model").toStdString());
    checkSize(*pipeline, input);
    pipeline->fitIntoMemory();
    SampleTimer steps;
    const std::optional<Image> image = pipeline->generate(input, [&](const DiffusionProgress &progress) {
        steps.stop();
        steps.start();
        // Steps count from 0 and the total is one higher than stepCount: when that is 20, the
        // first line reads "Step 1 of 21". The carriage return writes each over the last.
        std::fprintf(stderr, "\rStep %d of %d", progress.step + 1, progress.stepCount + 1);
        return true;
    });
    if (steps.count() > 0)
        std::fprintf(stderr, ", %.2f s each", steps.median());
    std::fputs("\n", stderr);
    if (!image)
        throw std::runtime_error("The safety checker refused the picture");
    output.write(*image);
}

} // namespace

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // Qt took the desktop's, which may write 0,5 into a model's description
    QCommandLineParser options;
    options.setApplicationDescription("Turns a prompt into a picture, without the application.");
    options.addHelpOption();
    options.addOptions({
        {"model", "The model's folder, with \"Unet.mlmodelc\" in it.", "folder"},
        {"prompt", "What the picture shows.", "text"},
        {"seed", "The same number gives the same picture.", "number", "0"},
        {"steps", "More steps make finer pictures.", "number", "20"},
        {"scheduler", "One of " + schedulerNames().join(", ") + ".", "name", "dpmSolverMultistep"},
        {"guidance", "How closely to follow the prompt.", "number", "7.5"},
        {"size", "In pixels, such as 512x768. Left out: the model's own.", "size"},
        {{"o", "output"}, "Where the picture goes.", "file", "picture.png"},
    });
    // Ends the program by itself on --help or an unknown option.
    options.process(application);
    // A word left over is mostly a prompt without quotation marks.
    if (!options.isSet("model") || !options.isSet("prompt") || !options.positionalArguments().isEmpty())
        options.showHelp(2);
    try {
        generate(options);
    } catch (const std::exception &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
