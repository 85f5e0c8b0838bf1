/*
 * Wraps a text as an application name, with constants for the known ones. Any other text is
 * possible too, since rawValue is open.
 */
#pragma once

#include "records/open_text.h"

namespace tindrel
{

// The name of one of the maker's applications.
struct AppName {
    QString rawValue;

    bool operator==(const AppName &) const = default;
    // Orders by the raw text, case included, which lets names serve as keys of a sorted map.
    friend bool operator<(const AppName &a, const AppName &b) { return a.rawValue < b.rawValue; }

    // Only declared here, because the type is still incomplete inside its own body; the inline
    // definitions below let many sources share one object.
    static const AppName orbisk;
    static const AppName all;
    static const AppName brannow;
    static const AppName pelloria;
    static const AppName haldrick;
    static const AppName corvaline;
    static const AppName tindrel; // this application
    static const AppName marlune;
    static const AppName tessaline;
};

inline const AppName AppName::orbisk{"orbisk"};
inline const AppName AppName::all{"all"};
inline const AppName AppName::brannow{"brannow"};
inline const AppName AppName::pelloria{"pelloria"};
inline const AppName AppName::haldrick{"haldrick"};
inline const AppName AppName::corvaline{"corvaline"};
inline const AppName AppName::tindrel{"tindrel"};
inline const AppName AppName::marlune{"marlune"};
inline const AppName AppName::tessaline{"tessaline"};

} // namespace tindrel
