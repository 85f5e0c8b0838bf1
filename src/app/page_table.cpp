#include "app/page_table.h"

#include "services/pages.h"

namespace tindrel
{

void addPages(Pages &pages)
{
    pages.add("splash", "Tindrel.App", "SplashPage");
    pages.add("onboard", "Tindrel.App", "OnboardPage");
    pages.add("auth", "Tindrel.Account", "SignInPage");
    pages.add("explore/explore", "Tindrel.App", "ExplorePage");
    pages.add("explore/spheres", "Tindrel.App", "ExplorePage");
    pages.add("explore/image", "Tindrel.Cards", "DreamImageFeedView");
    pages.add("explore/video", "Tindrel.Cards", "EscapeVideoFeedView");
    pages.add("generate", "Tindrel.Studio", "TindrelImageStudioView");
    pages.add("browser", "Tindrel.Browser", "BrowserView");
    pages.add("chat/assistant", "Tindrel.Assistant", "ChatView");
    pages.add("chat/ownProgram", "Tindrel.Assistant", "LLMView");
    pages.add("chat/onDevice", "Tindrel.OnDevice", "MLXChatView");
    pages.add("asset", "Tindrel.Market", "GlobalTickerCompositeView");
    pages.add("camera", "Tindrel.Studio", "TindrelImageStudioView");
    pages.add("adventure", "Tindrel.Map", "AdventureView");
    pages.add("visualize", "Tindrel.Visualize", "CadrelleView");
    pages.add("spherePreview", "Tindrel.Sphere", "SphereSceneView");
    pages.add("personal", "Tindrel.Profile", "ProfilePage");
    pages.add("user", "Tindrel.Profile", "ProfilePage");
    pages.add("editProfile", "Tindrel.Profile", "EditProfilePage");

    pages.add("studio/video", "Tindrel.App", "VideoStudioPage");
    pages.add("studio/draw", "Tindrel.Sketch", "SketchPage");
    pages.add("studio/aiSettings", "Tindrel.Studio", "AISettingsView");
    pages.add("studio/clipInterrogator", "Tindrel.Studio", "ClipInterrogatorView");
    pages.add("studio/droste", "Tindrel.Studio", "DrosteStudioView");
    pages.add("studio/assistantSettings", "Tindrel.Assistant", "AssistantSettingsView");
    pages.add("studio/adventureStory", "Tindrel.Story", "AdventureStoryStudioView");
    pages.add("studio/settings", "Tindrel.Settings", "SettingsPage");

    pages.add("sheet/setupUsername", "Tindrel.Account", "UsernameSheet");
    pages.add("sheet/terms", "Tindrel.Account", "ComplianceSheet");
    pages.add("sheet/privacy", "Tindrel.Account", "ComplianceSheet");
    pages.add("sheet/report", "Tindrel.Moderation", "ReportSheet");
}

} // namespace tindrel
