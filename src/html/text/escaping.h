#pragma once

#include <string>
#include <string_view>

// Texts of documents and users, made safe for the place in a page where they go.

// For text between tags and between quotation marks.
std::u16string EscapeHTMLText(std::u16string_view text);

// For markup that a user typed: ampersands that begin no reference would make it unreadable for XML parsers.
std::u16string EscapeLoneAmpersands(std::u16string_view markup);

// For an address that a user typed, as the value of an attribute. References such as "&amp;" may be in it already.
std::u16string EscapeTypedURL(std::u16string_view url);

// For the script of an event handler, as the value of its attribute. Apostrophes stay, so that long lines aren't folded
// inside the script's strings.
std::u16string EscapeHandler(std::u16string_view script);

// For the inside of a script string between apostrophes.
std::u16string EscapeApostrophes(std::u16string_view text);

// The same within a script element, which "</script>" would end, and which stands in a comment.
std::u16string EscapeScriptString(std::u16string_view text);

// For the inside of a comment, which two hyphens would end.
std::u16string EscapeComment(std::u16string_view text);

// The address of a file from its path relative to the page. Letters beyond Latin-1 stay readable unless
// `escape_double_byte` is set.
std::u16string EscapeURL(std::u16string_view path, bool escape_double_byte);

// A whole address: scheme, host and port stay. Behind them it is a path as above; with `as_utf8` the marks of queries
// and fragments, and what is escaped already, stay too.
std::u16string EscapeWholeURL(std::u16string_view url, bool as_utf8);

// Letters beyond ASCII are escaped, and all else stays.
std::u16string EscapeLettersInURL(std::u16string_view url);

// For an address that stands between blanks on a line: blanks and control characters are escaped.
std::u16string EscapeBlanksInURL(std::u16string_view url);

// A name for scripts and style sheets: each unit but ASCII letters and digits becomes "_", and a digit doesn't begin
// it.
std::u16string MakeScriptIdentifier(std::u16string_view text);
