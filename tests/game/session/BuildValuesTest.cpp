#include "tests/game/Fixture.h"
#include "tests/game/net/Role.h"

struct BuildValues : GameTest {};

TEST_F(BuildValues, BuildValuesAreReadByType)
{
    const Role role(R"({"IS_CLIENT":true,"BUILD_VERSION":"12","BUILD_CMD_FLAG_LIST":["FAST",3,true],"SKU":"US"})");
    EXPECT_TRUE(RididiEnvironment::IsClient());
    EXPECT_EQ(RididiEnvironment::SKU(), "US");
    EXPECT_EQ(RididiEnvironment::BuildFlags(), (std::vector<std::string>{"FAST", "3", "true"}));
    EXPECT_TRUE(RididiEnvironment::GetIncludedLanguages().empty());
    EXPECT_TRUE(RididiEnvironment::ShouldDisableAllLogging()) << "only development builds write ordinary log messages";

    EXPECT_EQ(RididiEnvironment::BuildNumber(), 0);
    EXPECT_TRUE(Logged("BriBuild: Variable with key BUILD_VERSION is of unexpected type: text. Expected type: whole number"));
}
