#include "engine/platform/Installation.h"
#include "game/net/ClientPrefs.h"
#include "game/net/GubboClientManager.h"
#include "game/net/ServersideClientStateManager.h"
#include "NetTest.h"
#include <fcntl.h>
#include <filesystem>
#include <sys/wait.h>

// The phone of the test below, as a process of its own: runs the commands from its input and prints what it sees.
struct DISABLED_PhoneProcess : NetTest {
    DISABLED_PhoneProcess() : NetTest(Role::Phone) {}
};

TEST_F(DISABLED_PhoneProcess, PhoneRunsCommandsFromInput)
{
    const char *folder = std::getenv("PHONE_FOLDER"), *port = std::getenv("PHONE_PORT");
    if (!folder || !port)
        GTEST_SKIP() << "runs only as a child process of PartyOfProcesses";
    ASSERT_TRUE(Installation::Open(folder));
    const Ref<GubboClientManager> client = Instantiate(Resources::Load<SceneObject>("phone/Phone"))->InChildren<GubboClientManager>();
    manager->networkPort = std::atoi(port);
    manager->OnInitialPlayerDataReceived.Add([](const std::string& guid) { std::printf("accepted %s\n", guid.c_str()); });
    manager->OnClientDisconnected.Add([](const std::string& reason) { std::printf("ended by %s\n", reason.c_str()); });
    Run();
    manager->BeginClient("127.0.0.1");

    fcntl(STDIN_FILENO, F_SETFL, O_NONBLOCK);
    std::string label;
    for (;;) {
        Run(1, .005);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        if (const std::string now = client->ClientState()->ActionButtonText.value_or(""); std::exchange(label, now) != now)
            std::printf("label %s\n", now.c_str());
        std::fflush(stdout);
        char command = 0;
        const ssize_t count = read(STDIN_FILENO, &command, 1);
        if (count == 0)
            return;
        if (count == 1 && command == 'b')
            AppRunningInBackground::Instance()->SetInBackground();
    }
}

namespace {
// A phone in a process of its own. It ends when its input closes, or is killed.
class PhoneProcess {
public:
    PhoneProcess(const std::string& folder, int port)
    {
        int input[2], output[2];
        EXPECT_EQ(pipe2(input, O_CLOEXEC) | pipe2(output, O_CLOEXEC), 0);
        m_Id = fork();
        if (m_Id == 0) {
            dup2(input[0], STDIN_FILENO);
            dup2(output[1], STDOUT_FILENO);
            setenv("PHONE_FOLDER", folder.c_str(), 1);
            setenv("PHONE_PORT", std::to_string(port).c_str(), 1);
            execl("/proc/self/exe", "phone", "--gtest_also_run_disabled_tests", "--gtest_filter=DISABLED_PhoneProcess.*", nullptr);
            _exit(127);
        }
        close(input[0]);
        close(output[1]);
        m_Input = input[1];
        m_Output = output[0];
        fcntl(m_Output, F_SETFL, O_NONBLOCK);
    }
    PhoneProcess(const PhoneProcess&) = delete;
    ~PhoneProcess()
    {
        close(m_Input);
        close(m_Output);
        waitpid(m_Id, nullptr, 0);
    }
    void Tell(char command) { EXPECT_EQ(write(m_Input, &command, 1), 1); }
    void Kill()
    {
        kill(m_Id, SIGKILL);
        waitpid(m_Id, nullptr, 0); // until then its installation is locked
    }
    bool Said(std::string_view words)
    {
        char buffer[1000];
        for (ssize_t count; (count = read(m_Output, buffer, sizeof buffer)) > 0;)
            m_Said.append(buffer, count);
        return m_Said.find(words) != m_Said.npos;
    }
    std::string Guid()
    {
        Said("");
        const size_t at = m_Said.rfind("accepted ");
        return at == m_Said.npos ? "" : m_Said.substr(at + 9, 36);
    }

private:
    pid_t m_Id;
    int m_Input, m_Output;
    std::string m_Said;
};

struct PartyOfProcesses : NetTest {
    std::string folder = testing::TempDir() + "party" + std::to_string(getpid());
    std::vector<std::unique_ptr<PhoneProcess>> phones;

    PartyOfProcesses() : NetTest(Role::Host) { manager->SetSignInPlayersEnabled(true); }
    ~PartyOfProcesses() override
    {
        phones.clear();
        manager->ShutdownServer();
        std::filesystem::remove_all(folder);
    }
    PhoneProcess& Start(int number)
    {
        phones.push_back(std::make_unique<PhoneProcess>(folder + "/phone " + std::to_string(number), manager->networkPort));
        return *phones.back();
    }
    size_t Humans() const { return manager->GetPlayers(false, false).size(); }
};
}

TEST_F(PartyOfProcesses, PhonesJoinLeaveAndComeBack)
{
    for (int i = 1; i <= 4; ++i)
        Start(i);
    ASSERT_TRUE(Until([&] { return Humans() == 4; }, 10000));
    PhoneProcess& fifth = Start(5);
    EXPECT_TRUE(Until([&] { return fifth.Said("ended by timeout"); }, 10000));
    EXPECT_EQ(Humans(), 4u);
    manager->SetSignInPlayersEnabled(false);

    // A change is sent only to the phone that it concerns.
    const std::string first = phones[0]->Guid(), second = phones[1]->Guid();
    ASSERT_TRUE(manager->HasPlayer(first) && manager->HasPlayer(second));
    const auto setLabel = [&](const std::string& guid, const char* label) {
        networking->ClientStatesManager()->UpdateClient<GubboClientState>(guid, [=](auto& state) { state.ActionButtonText = label; });
    };
    setLabel(first, "Jump");
    EXPECT_TRUE(Until([&] { return phones[0]->Said("label Jump"); }, 3000));
    EXPECT_FALSE(phones[1]->Said("label"));

    // One phone crashes and is restarted: it gets the same player with its whole state, although its old connection still looks alive.
    const int avatar = manager->GetPlayerData(first)->AvatarId();
    phones[0]->Kill();
    PhoneProcess& again = Start(1);
    EXPECT_TRUE(Until([&] { return again.Said("label Jump"); }, 10000));
    EXPECT_EQ(again.Guid(), first);
    EXPECT_EQ(manager->GetPlayerData(first)->AvatarId(), avatar);
    EXPECT_EQ(Humans(), 4u);

    // One phone is in the background for longer than 5 s.
    phones[1]->Tell('b');
    EXPECT_TRUE(Until([&] { return manager->GetPlayerData(second)->IsControlledByAI(); }, 3000));
    EXPECT_TRUE(phones[1]->Said("ended by timeout") || Until([&] { return phones[1]->Said("ended by timeout"); }, 1000));
    EXPECT_EQ(Humans(), 3u);
}
