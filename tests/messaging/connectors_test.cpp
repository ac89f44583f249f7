#include "messaging/connectors/connector_report.h"
#include "messaging/connectors/installed_products.h"
#include "messaging/connectors/launch_folder.h"
#include "messaging/specifier.h"
#include "platform/text/xml_reader.h"
#include "tests/messaging/messaging_fixture.h"

namespace Tanager {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Connectors : public MessagingTest {
 protected:
  void Install(const Texts& specifiers, const Texts& groups = {}) {
    char file = 'a';
    for (const std::string& text : specifiers) Put(products_ / std::string(2, file++), "Path=/p\nSpecifier=" + text);
    std::string lines;
    for (size_t n = 0; n < groups.size(); ++n) lines += MakeGroupKey(n) + '=' + kGroupsRoot + groups[n] + '\n';
    Put(products_ / "groups", lines);
    SetConnector(CreateConnector("default", kOwn));
  }

  void Link(const Path& shortcut, const std::string& program) {
    Put(root_ / program);
    create_directories((launch_ / shortcut).parent_path());
    create_symlink(root_ / program, launch_ / shortcut);
  }

  const Path launch_ = root_ / "user/Orvane/Launch";
};

TEST_F(Connectors, TheProductStoreIsRead) {
  Put(products_ / "a-1",
      "ProductCode=A-2\nSpecifier=a-3\nPath=/a=b\nPath=/c\nAllowMultipleInstances=TRUE\n"
      "MessageDigest=no\nOMVDictionary=d\nHublineVersion=1.5x\nUnknown=1\n");
  Put(products_ / "b-1", "Path=/b\nbroken\n");
  Put(products_ / "b-1.tmp", "Path=/b/cu");  // its writer was killed
  Put(products_ / "c-1", "ExecutableBasename=c\n");
  Put(products_ / "d-1", "ExecutableBasename=d\n");
  Put(products_ / "Payloads/1", "HublineCode=/orvane/hubline/C-1\nLocation=/apps/c/cfg/app.xml\n");
  Put(root_ / "system/Orvane/Products/c-1", "Path=/hidden\n");
  Put(root_ / "system/Orvane/Products/e-1", "Path=/opt/Tool.bin\n");
  NBXConnector connector(kOwn);
  EXPECT_THAT(connector.GetApplicationSpecifiers(), ElementsAre("a-2", "c-1", "e-1"));
  EXPECT_EQ(
      connector.FindApplication("a_4-2"),
      (HLConnectorAppInfo{
          .specifier = "a-2", .path = "/a=b", .hubline_version = 1.5, .message_digest = false, .omv_dictionary = "d"}));
  EXPECT_EQ(connector.GetApplicationPath("c-1#thread"), "/apps/c/c");
  EXPECT_EQ(connector.GetDisplayName("e", "1", ""), "Tool");
  EXPECT_EQ(connector.GetOMVDictionary("e-1") + '|' + connector.GetOMVDictionary("x"), "none|");

  EXPECT_FALSE(NBXConnector(kOwn, false).IsAvailable());
  EXPECT_THAT(NBXConnector(kOwn, true, 0).GetApplicationSpecifiers(), IsEmpty());
  EXPECT_EQ(NBXConnector(kOwn, true, 0).GetConnectorName(), "NBX-master-installer");
  EXPECT_FALSE(CreateConnector("other", kOwn));
}

TEST_F(Connectors, SpecifiersAreCompleted) {
  EXPECT_EQ(Specifier::Completed("A").GetText(), "a");  // no connector yet
  Install(
      {"a-9.0-en_us", "a-10.0-de_de", "b-10.0-de_de", "b-9.0-en_us", "c-99.0", "c-2", "d-1", "d-2", "e-1.1", "e-1.10"});
  const InterAppStream running("d-1");
  const std::pair<std::string, std::string> cases[] = {{"a", "a-9.0-en_us"},
                                                       {"b", "b-10.0-de_de"},
                                                       {"c", "c-2"},
                                                       {"c-99", "c-99.0"},
                                                       {"a_2-10#e", "a_2-10.0-de_de#e"},
                                                       {"a-10-fr", "a-10-fr"},
                                                       {"d", "d-1"},
                                                       {"x", "x"},
                                                       {"e-1.10", "e-1.10"},
                                                       {"e-1.1", "e-1.1"},
                                                       {"e-1.100", "e-1.1"}};
  for (const auto& [text, completed] : cases) EXPECT_EQ(Specifier::Completed(text).GetText(), completed);

  Specifier german("a-10.0#e");
  EXPECT_FALSE(german.SetLocale(""));
  EXPECT_TRUE(german.SetLocale("de_DE"));
  EXPECT_EQ(german.GetText(), "a-10.0-de_de#e");
}

TEST_F(Connectors, ProgramsOfAGroupFindEachOther) {
  Install({"larkwood-12.0", "larkwood-13.0"}, {"QV/2/vandel-9.0", "qv/2/larkwood-12.0", "qv/2/tool-1.0", "broken/x",
                                               "qv/3/larkwood-13.0", "qv/3/tool-1.0", "qv/3/vandel-10.0"});
  const auto connector = GetConnector();
  EXPECT_EQ(connector->GetGroupOf("tool").Join(), "qv/3/tool-1.0");
  EXPECT_EQ(connector->ResolveTargetInGroup("vandel-10.0", "larkwood", "qv"), "larkwood-13.0");
  EXPECT_EQ(connector->ResolveTargetInGroup("vandel-9.5", "larkwood", "qv"), "larkwood-12.0");
  EXPECT_EQ(connector->ResolveTargetInGroup("vandel-8.0", "larkwood", "qv"), "larkwood-13.0");
  EXPECT_EQ(connector->GetGroupMember("larkwood", "qv", "2"), "larkwood-12.0");
  EXPECT_EQ(connector->GetGroupMember("vandel", "qv", "2"), "");
  ASSERT_TRUE(Initialize("vandel-9.0", Setup::kSynchronous));
  EXPECT_EQ(Specifier::Completed("larkwood#e").GetText(), "larkwood-12.0#e");
}

TEST_F(Connectors, OnlyUnregisteringEverythingReachesTheStore) {
  Put(products_ / "C-1", "Path=/c");  // its domain names it, capitals and all
  Put(root_ / "system/Orvane/Products/C-1", "Path=/c");
  Install({"a-1"}, {"qv/3/a-1"});
  const auto connector = GetConnector();
  EXPECT_FALSE(RegisterApplication("a-1", "/p"));
  EXPECT_TRUE(RegisterApplication("a-1", "/opt/New.bin"));
  EXPECT_TRUE(RegisterApplication("B-1", "/b") && UnregisterApplication("B-1"));
  EXPECT_TRUE(connector->AddGroupMember({"QV", "2", "a_2-0.5-en_us"}));
  EXPECT_EQ(connector->FindApplication("a-1")->display_name, "New");
  EXPECT_THAT(connector->GetLists()->groups, ElementsAre("qv/2/a-0.5", "qv/3/a-1"));

  connector->InvalidateCache();
  EXPECT_EQ(connector->GetApplicationPath("a-1"), "/p");
  EXPECT_TRUE(connector->UnregisterAll());
  EXPECT_THAT(ListFolder(products_), IsEmpty());
  EXPECT_EQ(connector->GetApplicationCount(), 0u);
  EXPECT_TRUE(connector->AddGroupMember({"qv", "3", "a-1"}) && connector->UnregisterAll());  // it was never stored
}

TEST_F(Connectors, AnInstallerStoresWhatIsReadBack) {
  struct Installer : NBXConnector {
    Installer() : NBXConnector(kOwn) { are_writes_enabled_ = true; }
  } installer;
  Put(products_ / "groups", "Group001=/orvane/hubline/groups/qv/3/b-1\n");
  const HLConnectorAppInfo record{
      .specifier = "a-1", .path = "/a", .display_name = "A", .allow_multiple_instances = true, .supports_cvtk = false};
  EXPECT_TRUE(installer.RegisterApplicationInfo(record));
  EXPECT_TRUE(installer.AddGroupMember({"qv", "3", "a-1"}));
  EXPECT_FALSE(installer.RegisterApplication("../out", "/a"));
  EXPECT_FALSE(installer.RegisterApplication("c-1", "/c\nIsShellTool=true"));
  NBXConnector reader(kOwn);
  EXPECT_THAT(reader.GetLists()->records, ElementsAre(record));
  EXPECT_THAT(reader.GetLists()->groups, ElementsAre("qv/3/b-1", "qv/3/a-1"));
}

TEST_F(Connectors, AShellToolRunsThroughItsWrapperAndADevelopersBuildInPlaceOfAProgram) {
  const Path tool = root_ / "it's here/run.bin";
  PutScript(tool);
  NBXConnector connector(kOwn);
  ASSERT_TRUE(connector.RegisterApplication("tool-1", tool.native(), "", true));
  EXPECT_EQ(connector.GetApplicationPath("tool-1"), root_ / "it's here/run.sh");
  const Path other = root_ / "other", own = root_ / "other.sh";
  Put(own, "somebody's own");
  ASSERT_TRUE(connector.RegisterApplication("tool-2", other.native(), "", true));
  EXPECT_EQ(connector.GetApplicationPath("tool-2"), other);
  EXPECT_EQ(ReadTextFile(own), "somebody's own");
  create_symlink(root_ / "build/run", tool.parent_path() / "DeveloperApp.lnk");  // broken so far
  ASSERT_TRUE(connector.LaunchApplication("tool-1", "a \"b c\""));
  EXPECT_THAT(AwaitOutputOf(tool), testing::StartsWith("[a][b c]\n"));

  PutScript(root_ / "build/run");
  ASSERT_TRUE(connector.LaunchApplication("tool-1", "d"));
  EXPECT_THAT(AwaitOutputOf(root_ / "build/run"), testing::StartsWith("[d]\n"));
}

TEST_F(Connectors, TheConfigurationRecordIsXML) {
  NBXConnector connector(kOwn);
  connector.RegisterApplicationInfo({.specifier = "a-1", .path = "/a", .display_name = "<&", .message_digest = false});
  const auto xml = platform::ReadXml(BuildConfigurationXML(connector, "a-1"));
  ASSERT_TRUE(xml);
  Texts lines;
  for (const auto& data : xml->children.at(1).children) lines.push_back(data.attributes.at(0).value + '=' + data.text);
  EXPECT_THAT(lines, ElementsAre("Specifier=a-1", "DisplayName=<&", "HublineVersion=2", "MessageDigest=false"));
  EXPECT_THAT(BuildConfigurationXML(connector, "groups"),
              HasSubstr("\t\t<Data key=\"Group010\">/orvane/hubline/groups/qv/3/husk-2.0</Data>\n\t</Other>\n"));
  EXPECT_EQ(BuildConfigurationXML(connector, "b-1"), "");
}

TEST_F(Connectors, TheLaunchFolderIsSearched) {
  Link("vandel/9.0/Old.lnk", "old");
  Link("vandel/10.0/en_US/Vandel.lnk", "vandel.bin");
  Link("vandel/10.0/en_US/Larkwood override.lnk", "special");
  Link("vandel/10.0/en_US/Quay override.lnk", "folder/");
  Link("vandel/info/Beta.lnk", "beta");
  Link("larkwood/Top.LNK", "top");
  Link("larkwood/13.0/Deep.lnk", "deep");
  Link("quay/Quay.lnk", "quay");
  Link("gone/Gone.lnk", "gone");
  Link("Stray.lnk", "stray");
  Put(launch_ / "vandel/10.0/Vandel10.wcl");
  remove(root_ / "gone");
  create_symlink(launch_, launch_ / "loop");

  const LaunchFolderResolver::Program editor{"vandel", "10.0", "en_us"};
  const struct {
    LaunchFolderResolver::Program wanted, owner;
    std::string found;
  } cases[] = {
      {{"vandel"}, {}, "vandel.bin Vandel10 Vandel"},
      {{"VANDEL", "9.0"}, {}, "old VANDEL Old"},
      {{"vandel", "10.0", "de_de"}, {}, ""},
      {{"larkwood", "13.0"}, {"quay"}, "top larkwood Top"},
      {{"larkwood"}, editor, "special larkwood "},
      {{"quay"}, editor, ""},
      {{"gone"}, {}, ""},
      {{".."}, {}, ""},
  };
  LaunchFolderResolver resolver(launch_);
  for (const auto& row : cases) {
    const auto target = resolver.ResolveLaunchTarget(row.wanted, row.owner);
    EXPECT_EQ(target ? target->path.filename().native() + ' ' + target->window_class + ' ' + target->display_name : "",
              row.found);
  }
  EXPECT_EQ(LocaleOfLanguage("en_gb") + LocaleOfLanguage("de") + LocaleOfLanguage("pl_pl"), "en_IEde_DE");

  const auto connector = CreateConnector("NBX+WUVO", kOwn);
  EXPECT_THAT(connector->GetApplicationSpecifiers(),
              ElementsAre("larkwood-13.0", "larkwood", "quay", "vandel-10.0-en_us", "vandel-9.0"));
  EXPECT_EQ(connector->GetExecutableExtension("vandel-10.0-en_us"), "bin");
  EXPECT_FALSE(connector->UsesMessageDigest("vandel-9.0"));
  EXPECT_TRUE(CreateConnector("WUVO", "vandel-9.0")->UsesMessageDigest("vandel-9.0"));
}

TEST_F(Connectors, RegisteringInTheLaunchFolderLeavesNothingBehind) {
  Put(root_ / "tool.bin");
  const std::string tool = root_ / "tool.bin";
  const auto connector = CreateConnector("WUVO", kOwn);
  EXPECT_TRUE(connector->RegisterApplication("tool", tool));
  EXPECT_EQ(read_symlink(launch_ / "tool/1.0/tool.LNK"), tool);
  EXPECT_TRUE(connector->AddGroupMember({"QV", "3", "tool-1.0"}));
  EXPECT_THAT(connector->GetLists()->groups, ElementsAre("qv/3/tool-1.0"));
  EXPECT_EQ(connector->GetApplicationPath("tool-1.0"), tool);

  EXPECT_FALSE(connector->UnregisterApplication("tool_2-1.0"));  // it is the program that is listed
  const std::string newer = root_ / "newer/tool.bin";
  EXPECT_TRUE(connector->RegisterApplication("tool_2-1.0", newer));
  EXPECT_TRUE(connector->AddGroupMember({"qv", "", "tool-1.0"}));
  EXPECT_TRUE(connector->AddGroupMember({"qv", "2", "tool-1.0"}) &&
              connector->RemoveGroupMember({"qv", "2", "tool-1.0"}));
  EXPECT_EQ(connector->GetApplicationPath("tool_2-1.0"), newer);
  EXPECT_TRUE(connector->UnregisterApplication("tool_2-1.0"));
  EXPECT_EQ(connector->GetApplicationPath("tool-1.0"), tool);
  EXPECT_EQ(read_symlink(launch_ / "tool/1.0/tool.LNK"), tool);

  EXPECT_FALSE(connector->RegisterApplication("..", tool));
  EXPECT_FALSE(connector->RegisterApplication("other", tool, "../../../x"));
  EXPECT_FALSE(connector->AddGroupMember({"qv", "../..", "x"}));
  EXPECT_FALSE(connector->RemoveGroupMember({"..", "../../..", "tool.bin"}));

  EXPECT_TRUE(connector->UnregisterAll());
  EXPECT_THAT(ListFolder(launch_), IsEmpty());
  EXPECT_TRUE(FileExists(tool));
}

}  // namespace
}  // namespace Tanager
