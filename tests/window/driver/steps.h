// The driver's steps as text: one a line, or parted by ";". Words with blanks stand in double quotes, and "#" starts a
// comment. A control is an item's ID or a name; a name that is a number stands in quotes.
#pragma once

#include <iosfwd>
#include <string>
#include <string_view>

class Driver;

// What the steps read goes to `out`. A step that is unknown or fails throws a StepFailure that quotes it.
void RunSteps(Driver& driver, std::string_view text, std::ostream& out);

// Every step with what it takes, a line each.
std::string DescribeSteps();

// The text as one word of a step.
std::string QuoteWord(const std::string& text);
