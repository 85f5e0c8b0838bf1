#pragma once

namespace tindrel
{

// One function for each case of a variant:
//   std::visit(Overloaded{[](const Home &) { … }, [](const Profile &profile) { … }}, route);
template <typename... Functions>
struct Overloaded : Functions... {
    using Functions::operator()...;
};
template <typename... Functions>
Overloaded(Functions...) -> Overloaded<Functions...>;

} // namespace tindrel
