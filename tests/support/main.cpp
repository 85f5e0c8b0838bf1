/*
 * Runs the tests under a QCoreApplication, made after PrivateFolders has set the environment.
 */
#include "support/private_folders.h"

#include <QCoreApplication>
#include <gtest/gtest.h>

int main(int argc, char **argv)
{
    testing::InitGoogleTest(&argc, argv);
    const tindrel::tests::PrivateFolders folders;
    QCoreApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
