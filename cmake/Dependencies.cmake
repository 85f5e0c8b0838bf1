# Everything comes from Debian 12 or 13; tools/install-packages lists the packages.

find_package(Qt6 6.4 REQUIRED COMPONENTS
  Core Concurrent DBus Gui Network Qml Quick QuickControls2 Svg Test Widgets WebSockets
  ShaderTools)
find_package(QCoro6 REQUIRED COMPONENTS Core DBus) # flows that read top to bottom
find_package(Qt6Keychain REQUIRED)                    # secrets in the desktop's secret service
find_package(Boost 1.81 REQUIRED CONFIG)              # Describe: the field lists of records; Beast: the local service
find_package(ICU REQUIRED COMPONENTS i18n uc)        # lower-casing and letter classes of all scripts
find_package(OpenCV 4.6 REQUIRED COMPONENTS core imgproc) # bends, blurs and compares pictures
find_package(libheif REQUIRED)                        # HEIC, the format of the user's pictures
find_package(LibArchive REQUIRED)                     # models arrive as ZIP archives
find_package(PkgConfig REQUIRED)
pkg_check_modules(FFMPEG REQUIRED IMPORTED_TARGET libavcodec libavformat libavutil libswscale) # videos
pkg_check_modules(AVFILTER REQUIRED IMPORTED_TARGET libavfilter libavutil) # speech at another speed, not another pitch
pkg_check_modules(PULSE REQUIRED IMPORTED_TARGET libpulse)          # loudspeaker and microphone
pkg_check_modules(XKB REQUIRED IMPORTED_TARGET xkbcommon)         # dead keys
pkg_check_modules(CMARK REQUIRED IMPORTED_TARGET libcmark-gfm)    # Markdown; its tables are cmark-gfm-extensions
pkg_check_modules(SPHINX REQUIRED pocketsphinx) # dictation; no target, as it names a folder that is not there
pkg_check_modules(FFTW REQUIRED IMPORTED_TARGET fftw3f)           # spectra of sound
pkg_check_modules(GIO REQUIRED IMPORTED_TARGET gio-2.0)           # the keychain's session bus, the desktop's programs
find_package(LibXml2 REQUIRED)                        # what a page on the web says of itself
find_package(OpenMP REQUIRED)                         # the threads of src/compute
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)

set(CMAKE_AUTOMOC ON)
set(QT_QML_OUTPUT_DIRECTORY "${CMAKE_BINARY_DIR}/qml")
