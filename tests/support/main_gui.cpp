/*
 * Runs tests that need windows. Folders, display and message bus come before QApplication, because
 * it reads their environment variables as it starts.
 */
#include "support/private_display.h"
#include "support/private_folders.h"
#include "support/secret_service.h"

#include <QApplication>
#include <gtest/gtest.h>

int main(int argc, char **argv)
{
    testing::InitGoogleTest(&argc, argv);
    // Listing the tests needs no display, so none is started.
    if (testing::GTEST_FLAG(list_tests))
        return RUN_ALL_TESTS();

    const tindrel::tests::PrivateFolders folders;
    const tindrel::tests::PrivateDisplay display;
    qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    qputenv("LIBGL_ALWAYS_SOFTWARE", "1");
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    tindrel::tests::usePrivateBus(); // Qt 6.8 looks for it at once
    QApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
