#pragma once

#include <string_view>

#include "system/Xml.h"

namespace karvo {

// Screens edit their layout before it is built: `template` elements hold blocks that are copied, filled in
// and appended. An empty or unknown name is told at each function.

// The first `view` below the element with that name, at any depth; templates are not entered. Null without one.
Xml findView(const Xml& element, std::string_view name);
// A copy of the first view in the template of that name; null without one.
Xml getTemplate(const Xml& layout, std::string_view name);
// A copy of the whole template; null without one.
Xml getTemplates(const Xml& layout, std::string_view name);
// Appends a copy to the view of that name, or to the layout's root for an empty name; returns the layout.
Xml addTemplate(const Xml& view, const Xml& layout, std::string_view name = {});
// Appends copies of all views in the block.
Xml addTemplates(const Xml& block, const Xml& layout, std::string_view name = {});

}  // namespace karvo
