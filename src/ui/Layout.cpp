/*
 * Finds views and templates in a layout tree by a depth-first search and appends copies of them.
 * What is taken from a template and what is appended are both clones, so one template can be
 * filled in many times and stays as it was.
 */
#include "ui/Layout.h"

namespace karvo {

namespace {

Xml findTemplate(const Xml& element, std::string_view name) {
  for (auto& child : element->children) {
    if (child->name == "template" && child->get("name") == name) return child;
    if (auto found = findTemplate(child, name)) return found;
  }
  return nullptr;
}

}  // namespace

Xml findView(const Xml& element, std::string_view name) {
  for (auto& child : element->children) {
    if (child->name != "view") continue;
    if (child->get("name") == name) return child;
    // Only views are searched further, so a view inside any other element is not found.
    if (auto found = findView(child, name)) return found;
  }
  return nullptr;
}

Xml getTemplates(const Xml& layout, std::string_view name) {
  auto found = findTemplate(layout, name);
  return found ? found->clone() : nullptr;
}

Xml getTemplate(const Xml& layout, std::string_view name) {
  auto found = findTemplate(layout, name);
  auto view = found ? found->child("view") : nullptr;
  return view ? view->clone() : nullptr;
}

Xml addTemplate(const Xml& view, const Xml& layout, std::string_view name) {
  auto into = name.empty() ? layout : findView(layout, name);
  // A null view or an unknown name leaves the layout unchanged.
  if (view && into) into->children.push_back(view->clone());
  return layout;
}

Xml addTemplates(const Xml& block, const Xml& layout, std::string_view name) {
  if (!block) return layout;
  for (auto& view : block->all("view")) addTemplate(view, layout, name);
  return layout;
}

}  // namespace karvo
