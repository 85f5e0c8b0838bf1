#include "services/diffusion/generation_settings.h"
#include "support/interface.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(SettingField, ShowsPlainDigitsAndTheValueInForce)
{
    GenerationParameter parameters;
    parameters.seed = 500000;
    generation::parameters.set(parameters);
    tests::QmlView view("import Tindrel.Studio\nSettingField { width: 200; key: 'generation_parameters4'; "
                        "field: 'seed'; most: 4294967295; Accessible.name: 'Seed' }");
    EXPECT_EQ(view.value("text"), "500000");

    const auto type = [&](const QString &text) {
        view.click("Seed");
        QTest::keyClick(&view, Qt::Key_A, Qt::ControlModifier);
        tests::type(view, text);
        QTest::keyClick(&view, Qt::Key_Return);
    };
    for (const qint64 seed : {4294967295, 0L, 123456789L}) {
        type(QString::number(seed));
        EXPECT_EQ(generation::parameters.value().seed, seed);
        EXPECT_EQ(view.value("text"), QString::number(seed));
    }
    type("9999999999");
    EXPECT_EQ(generation::parameters.value().seed, 123456789);
    EXPECT_EQ(view.value("text"), "123456789");
}

} // namespace tindrel
