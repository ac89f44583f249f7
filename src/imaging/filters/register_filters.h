#pragma once

// The built-in filters, and the two suites of their procedures. May be called again.
void RegisterFilters();
