/*
 * Runs the documented example twice, without and with an endpoint for the meter, and checks that
 * the page shows the example's text.
 */
#include "tests/messaging/example.h"

#include "tests/documentation.h"
#include "tests/messaging/messaging_fixture.h"

namespace Tanager {
namespace {

using MessagingExample = MessagingTest;

TEST_F(MessagingExample, AsksTheMeter) {
  Start();
  // Nobody answers as meter-1.0 yet and the private folders name no such product, so the text
  // stays empty.
  EXPECT_EQ(AskMeter("hello"), "");
  const StEndpoint meter("meter-1.0", std::make_shared<Meter>());
  EXPECT_EQ(AskMeter("hello"), "5");
}

TEST_F(MessagingExample, StandsInTheDocumentation) { EXPECT_TRUE(LibraryPageShows("tests/messaging/example.h")); }

}  // namespace
}  // namespace Tanager
