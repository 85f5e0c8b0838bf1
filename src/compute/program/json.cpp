// The JSON reader is used as a header; its code is compiled here, once.
#include <boost/json/src.hpp>
