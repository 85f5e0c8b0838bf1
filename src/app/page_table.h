#pragma once

namespace tindrel
{

class Pages;

// Every page, studio page and form of the application, a line each.
void addPages(Pages &pages);

} // namespace tindrel
