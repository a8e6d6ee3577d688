/*
 * Keeps track of the files a view loads and of the pictures it offers to the views below it. Each
 * loadResources() call opens a load that holds one hook per unfinished loader; when the last hook
 * goes, the load is removed and its callback runs, or onloadResourcesCompleted() if it has none.
 * Several loads may be open at once and end independently. The store is made when something is
 * first put in, so the readers accept a view without one.
 */
#include "ui/UIViewFiles.h"

#include <fmt/format.h>

#include "base/Log.h"
#include "base/ZQUtility.h"
#include "ui/MissingPicture.h"

namespace karvo {

using ZQUtility::ReleaseAssert;

UIView::Files& UIView::files() {
  if (!files_) files_ = std::make_unique<Files>();
  return *files_;
}

bool UIView::isLoadResourcesCompleted() const { return !files_ || files_->loads.empty(); }

void UIView::loadResources(const std::vector<UIViewResource>& resources, std::function<void()> callback) {
  // The functions below keep this iterator. It must come from a list, where adding or erasing
  // other loads leaves it valid.
  auto load = files().loads.insert(files().loads.end(), Files::Load{std::move(callback), {}});
  auto finish = [this, load] {
    if (!load->hooks.empty()) return;
    // The callback is taken out and the load erased before the call, so that the callback no
    // longer sees this load as pending and nothing here touches the view afterwards.
    auto call = std::move(load->callback);
    files_->loads.erase(load);
    // Both may dispose this view.
    if (call) {
      call();
    } else {
      onloadResourcesCompleted();
    }
  };
  for (auto& resource : resources) {
    auto loader = ByteArrayLoader::load(resource.url, resource.replace_url, resource.callback, resource.bIcon);
    setLoader(resource.key, loader);
    // Finished loaders need no hook, and one that several resources share is hooked once per load.
    if (!loader || loader->isComplete() || load->hooks.count(loader.get())) continue;
    // Copies: both functions go with their hooks.
    auto completed = [load, finish](ILoader& which) {
      auto done = finish;
      load->hooks.erase(&which);
      done();
    };
    // A missing picture shows as such, and the view opens all the same; without any other file it cannot.
    bool isPicture = resource.bIcon || dynamic_cast<BitmapDataLoader*>(loader.get());
    // The address is copied because the caller's list may be gone when the failure arrives.
    auto failed = [completed, isPicture, url = resource.url](ILoader& which, uint32_t task, const std::string& text) {
      if (!isPicture) {
        ReleaseAssert(false, fmt::format("[loaderErrorHandler] taskID:{}, fileURI:{}", task, text));
      }
      logWarning("The picture {} is missing", url);
      auto done = completed;
      done(which);
    };
    load->hooks.emplace(loader.get(), std::pair(loader->complete.add(completed), loader->error.add(failed)));
  }
  // With nothing left to wait for, the callback runs before this function returns. With three
  // files of which one is ready, this call does nothing and the second hook to go ends the load.
  finish();
}

void UIView::loaderReset(std::string_view key) {
  auto unwanted = loader(key);
  if (!unwanted) return;
  // A load that waited for this loader alone is removed without any call. One that still waits for
  // others loses its callback and so ends with onloadResourcesCompleted(). The loader itself stays
  // under its key.
  files_->loads.remove_if([&](auto& load) {
    if (load.hooks.erase(unwanted.get()) == 0) return false;
    load.callback = nullptr;
    return load.hooks.empty();
  });
}

std::function<void()> UIView::onloadResourcesCompletedCallback() const {
  return isLoadResourcesCompleted() ? nullptr : files_->loads.back().callback;
}

void UIView::setOnloadResourcesCompletedCallback(std::function<void()> callback) {
  // Applies to the newest load, which reads its callback when it ends; with no load open the new
  // callback is dropped.
  if (!isLoadResourcesCompleted()) files_->loads.back().callback = std::move(callback);
}

void UIView::setLoader(std::string_view key, std::shared_ptr<ByteArrayLoader> loader) {
  // A key that is used again gets the new loader in place of the old one.
  files().loaders.insert_or_assign(std::string(key), std::move(loader));
}

std::shared_ptr<ByteArrayLoader> UIView::loader(std::string_view key) const {
  if (!files_) return nullptr;
  auto found = files_->loaders.find(key);
  return found == files_->loaders.end() ? nullptr : found->second;
}

// Whether the loader has finished is not checked, so call this after the load has ended. An
// unknown key is a mistake in the calling code.
const Bytes& UIView::getResource(std::string_view key) const {
  auto found = loader(key);
  if (!found) ReleaseAssert(false, fmt::format("[UIView][getResource] {} did not load {}", name_, key));
  return found->byteArray();
}

Value UIView::getJSONResource(std::string_view key) const { return ByteArrayLoader::getJSON(getResource(key)); }

Xml UIView::getXMLResource(std::string_view key) const { return ByteArrayLoader::getXML(getResource(key)); }

PicturePtr UIView::getBitmapDataResource(std::string_view key) const {
  // The cast gives null for an unknown key and for a file loaded as something other than a
  // picture, so both end in the assertion. A picture that could not be loaded gets the substitute.
  auto found = std::dynamic_pointer_cast<BitmapDataLoader>(loader(key));
  if (!found) ReleaseAssert(false, fmt::format("[UIView][getBitmapDataResource] {} did not load {}", name_, key));
  return found->picture() ? found->picture() : missingPicture();
}

void UIView::addResource(std::string_view fileName, PicturePtr picture) {
  files().pictures.insert_or_assign(std::string(fileName), std::move(picture));
}

void UIView::removeResource(std::string_view fileName) {
  if (!files_) return;
  auto found = files_->pictures.find(fileName);
  if (found != files_->pictures.end()) files_->pictures.erase(found);
}

bool UIView::hasResource(std::string_view fileName) const {
  return files_ && files_->pictures.find(fileName) != files_->pictures.end();
}

PicturePtr UIView::getResourceOwner(std::string_view fileName) const {
  // The search starts at this view and climbs, so the nearest owner wins: a dialog's own picture
  // hides one of the same name in its parent.
  for (auto* view = this; view; view = view->parent_) {
    if (!view->files_) continue;
    auto found = view->files_->pictures.find(fileName);
    if (found != view->files_->pictures.end()) return found->second;
  }
  return nullptr;
}

}  // namespace karvo
