/*
 * Runs the content update from the command to the player's answer. A command fetches a document
 * about the release, whose values go into the shared settings before a routine compares versions
 * and looks for new catalogues. If files are missing, that routine ends with a question, and the
 * answer starts a second one that downloads them and then updates the catalogues. Both routines
 * are kept in m_check, so a new command can stop whichever is running. Listeners follow through
 * published events; a failed document ends as Latest, while a failed download leads back to the
 * question.
 */
#include "app/start/VersionManager.h"

#include "app/start/ObservableWWWX.h"
#include "app/start/SDKManager.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/GameSettings.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/Utils.h"
#include "platform/content/Content.h"
#include "ui/core/Screens.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {
namespace {

constexpr const char* DEFAULT_VERSION = "0.1.1.0";  // until "Config.json" names it
constexpr float DOCUMENT_PATIENCE = 10;             // seconds for the document

// Those that have been read since the start are the old ones.
void LoadNewTexts() {
    LanguageManager::Instance()->SetLanguage(LanguageManager::GetLanguage());
}

// An exception_ptr shows its content only when thrown again. It must hold something derived from
// std::exception.
std::string ReasonOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        return e.what();
    }
}

}  // namespace

void VersionManager::Setup() {
    SystemServiceComponent::Setup();
    // Set before any command is heard, because the check sends this version to the publisher and
    // compares it with the last one.
    GameSettings::Instance()->UpdateVer = DEFAULT_VERSION;
    m_logger.LogFormat("VersionManager: {0}", DEFAULT_VERSION);
}

void VersionManager::KernelLoaded() {
    SystemServiceComponent::KernelLoaded();
    OnEvent<VersionCheckCommand>()
        .Subscribe([this](const auto&) { CheckApplicationInfo(); })
        .EndWith(Disposer());
}

void VersionManager::CheckApplicationInfo() {
    // A new command replaces the check under way. The request has to end as well as the routine,
    // since its answer would start another routine beside the new one.
    m_request.End();
    if (m_check) m_check->Stop();
    const GameSettings& settings = *GameSettings::Instance();
    const std::string address = settings.ReviewURL + "?version=" + settings.UpdateVer;
    m_logger.Log("VersionManager::CheckApplicationInfo>0.url:" + address);
    m_request = ObservableWWWX::Get<ApplicationInfo>(address)
                    .Timeout(DOCUMENT_PATIENCE)
                    .Subscribe([this](const ApplicationInfo& info) { Apply(info); },
                               [this, address](const std::exception_ptr& error) {
                                   // The game goes on with what it has.
                                   m_logger.WarningFormat("{0}: {1}", address, ReasonOf(error));
                                   // A timeout comes here too. Reporting Latest keeps those who
                                   // wait for the check from being held up by a missing document.
                                   OnUpdateDone(VersionState::Latest);
                               });
}

// Stores the whole document before the routine starts, as CheckVersion takes its address and
// version from the same settings.
void VersionManager::Apply(const ApplicationInfo& info) {
    m_logger.LogFormat("VersionManager::CheckApplicationInfo>1.resp:{0}, {1}", info.status, info.log);
    GameSettings& settings = *GameSettings::Instance();
    settings.SetEnableLog(info.log);
    settings.CommentURL = info.commentURL;
    settings.DefaultCDN = info.cdn;
    settings.GameStatus = info.status;
    settings.GameMessage = info.message;
    settings.EnableUpdate = info.enableUpdate;
    settings.EnableUpdateTips = info.enableUpdateTips;
    settings.OrderRate = info.OrderRate;
    settings.OrderAmount = info.OrderAmount;
    settings.GameInReview = info.inReview;
    for (const ApplicationInfo::Server& server : info.servers) {
        ConfigManager::Instance().AddServer(server);
        m_logger.LogFormat("VersionManager::CheckApplicationInfo>2.server:{0}, name:{1}", server.realmId,
                           server.realmName);
    }
    SDKManager::ReportLine("ast_getServerOver");
    // All three get the same address; CheckVersion uses the first.
    settings.UpdateURL_r0 = settings.UpdateURL_r1 = settings.UpdateURL_r2 = info.UpdateAddress();
    // A document without this address leaves the known one in place.
    if (!info.appURL.empty()) settings.AppStoreURL = info.appURL;
    m_check = Start(CheckVersion(info.lastVersion));
}

// Takes the version by value: the routine lives on after the document it came from is gone, and a
// reference would dangle at the first wait.
Routine VersionManager::CheckVersion(std::string lastVersion) {
    const GameSettings& settings = *GameSettings::Instance();
    // Ends before any content is touched, since new content is of no use to an application that
    // has to be replaced.
    if (NeedsNewApplication(settings.UpdateVer, lastVersion)) {
        OnUpdateDone(VersionState::MajorConversion);
        co_return;
    }

    m_logger.Log("VersionManager::CheckVersion > Initialize address");
    OnUpdateDone(VersionState::UpdateInitialize);
    // The address has to be known before the content system starts up.
    Content::SetUpdateAddress(settings.UpdateURL_r0);
    const ContentOperation initialised = Content::Initialise();
    co_await initialised;
    if (!initialised.Succeeded()) {
        m_logger.Error(initialised.Error());
        OnUpdateDone(VersionState::Error);
        co_return;
    }

    m_logger.Log("VersionManager::CheckVersion > Check for catalog updates");
    OnUpdateDone(VersionState::DownloadList);
    const ContentOperation updates = Content::CheckForUpdates();
    co_await updates;
    // A failure here is only logged. The list of catalogues decides: if it is empty, the game goes
    // on with the content it has.
    if (!updates.Succeeded()) m_logger.Warning(updates.Error());
    if (updates.Catalogues().empty()) {
        OnUpdateDone(VersionState::Latest);
        co_return;
    }

    m_logger.Log("VersionManager::CheckVersion > Get download size begin");
    OnUpdateDone(VersionState::CheckSize);
    m_keys = Content::Keys();
    const ContentOperation size = Content::DownloadSize(m_keys);
    co_await size;
    m_logger.Log("VersionManager::CheckVersion > Get download size end");
    // The routine ends with the question. Nothing waits for the answer here; AskForDownload starts
    // the next routine from its own handler.
    if (size.Succeeded() && size.Size() > 0) {
        OnVersionLow(size.Size());
        co_return;
    }
    // Files were withdrawn, or all of them had arrived when the game was closed.
    if (size.Succeeded()) {
        // Nothing has to be fetched, so the catalogues can change without asking the player.
        const ContentOperation updated = Content::UpdateCatalogues(updates.Catalogues());
        co_await updated;
        if (updated.Succeeded()) LoadNewTexts();
    }
    // Also reached when the size couldn't be found out or the catalogues couldn't be updated: the
    // check still ends, with the old content.
    OnUpdateDone(VersionState::Latest);
}

void VersionManager::OnVersionLow(int64_t size) {
    AskForDownload(LanguageManager::GetText("TEXT_VERSION_DOWNLOAD_CONFIRM", Utils::Int2kString(size)), "");
}

void VersionManager::AskForDownload(const std::string& question, const std::string& buttonKey) {
    const auto ask = [&](UIPopupConfirmViewModel& popup) {
        popup.Title = LanguageManager::GetText("TEXT_VERSION_CHECK_TITLE");
        popup.Content = question;
        popup.ConfirmTextKey = buttonKey;
    };
    // Any answer but OK quits the game, so a player can't turn down the download and play on. The
    // routine that asked is already at its end, which leaves m_check free for the download.
    const auto answer = [this](DialogResult result) {
        if (result == DialogResult::OK) {
            m_check = Start(DownloadDependencies());
            SDKManager::ReportStep("31_update_start");
        } else {
            SDKManager::ReportStep("32_update_quit");
            GameKernel::Quit();
        }
    };
    AskPopup<UIPopupConfirmViewModel>(ask, answer).EndWith(Disposer());
}

Routine VersionManager::DownloadDependencies() {
    m_keys = Content::Keys();  // the publisher may have gone on since the last try
    // Asked for again on each try, so that the total covers just what this try has to fetch.
    const ContentOperation missing = Content::DownloadSize(m_keys);  // less after a failure
    co_await missing;
    const ContentOperation download = Content::Download(m_keys);
    VersionUpdateEvent event{.State = VersionState::Updating, .TotalLength = missing.Size()};
    // Looks at the download once per frame instead of waiting for it, so that each frame can
    // publish its progress.
    while (!download.IsDone()) {
        event.Progress = download.Progress();
        // Worked out from the share: 0.25 of 8000000 bytes gives 2000000. The product is taken in
        // double because float can't hold every whole number above 16777216.
        event.DownloadedSize = static_cast<int64_t>(static_cast<double>(event.Progress) *
                                                    static_cast<double>(event.TotalLength));
        Publish(event);
        co_await NextFrame();
    }
    if (!download.Succeeded()) {
        OnDownloadFailed(download.Error());
        co_return;
    }

    // The catalogues change only now, with the files in place. Before this point a failure leaves
    // the old ones in use.
    const ContentOperation updates = Content::CheckForUpdates();
    co_await updates;
    if (updates.Catalogues().empty()) {
        m_logger.Warning("No new catalogue after the download. " + updates.Error());
        OnUpdateDone(VersionState::Latest);
        co_return;
    }
    const ContentOperation updated = Content::UpdateCatalogues(updates.Catalogues());
    co_await updated;
    if (updated.Succeeded()) {
        LoadNewTexts();
        OnUpdateDone(VersionState::Complete);
    } else {
        // Files that have arrived don't help without their catalogue, so the player is asked to
        // try again here too.
        OnDownloadFailed(updated.Error());
    }
}

// The old content stays in force; what has arrived of the new one needn't be fetched again.
void VersionManager::OnDownloadFailed(const std::string& reason) {
    m_logger.Warning("The download has failed: " + reason);
    // Compares the text itself, so the reason must get here unchanged from the operation for a
    // full storage to be told from other failures.
    const bool isFull = reason == platform::ContentOperation::NOT_STORED;
    AskForDownload(
        LanguageManager::GetText(isFull ? "TEXT_VERSION_DOWNLOAD_NO_ROOM" : "TEXT_VERSION_DOWNLOAD_FAILED"),
        "BUTTON_TRY_AGAIN");
}

// Carries the steps on the way, such as DownloadList and CheckSize, as well as the ends. Listeners
// have to look at the state to know whether the check is over.
void VersionManager::OnUpdateDone(VersionState state) {
    Publish(VersionCheckEvent{.Status = state, .UpdateVersion = Utils::Int2Ver(0)});
}

}  // namespace VelmorGames
