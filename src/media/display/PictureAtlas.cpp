/*
 * Packs pictures into shared square textures, in rows called shelves, and remembers in each
 * picture where it lies. place() returns that place while its texture lives; otherwise it looks
 * for room on the pages, adds a page where there is none, and uploads the pixels with their
 * border. When an AtlasArea dies, its span returns to the shelf and joins its free neighbours.
 * Pictures too large for sharing get a texture of their own, or are replaced by their half where
 * the GPU's limit is exceeded.
 */
#include "media/display/PictureAtlas.h"

#include <algorithm>

#include "media/gpu/Context3DResource.h"

namespace karvo {

namespace {
constexpr int kPageSize = 2048;
constexpr int kFirstSize = 1024;                           // most scenes need no more
constexpr int kLargestShared = kPageSize * kPageSize / 8;  // in pixels
constexpr int kWhite = 4;                                  // side of the white corner
constexpr int kBorder = 1;  // repeats the edge, so that smooth sampling never reaches a neighbour
}  // namespace

bool AtlasPage::take(int width, int height, int& x, int& y) {
  if (width > side) return false;
  Shelf* best = nullptr;
  size_t bestSpan = 0;
  // The lowest shelf that fits wins, and in it the leftmost span that is wide enough. For a height
  // of 20, shelves from 20 to 38 are considered.
  for (auto& shelf : shelves) {
    // A shelf much higher than the picture is kept for higher ones.
    if (shelf.height < height || shelf.height > height + height / 2 + 8) continue;
    if (best && shelf.height >= best->height) continue;
    for (size_t i = 0; i < shelf.free.size(); ++i) {
      if (shelf.free[i].width < width) continue;
      best = &shelf;
      bestSpan = i;
      break;
    }
  }
  if (!best) {
    // Heights round up to a multiple of 8, so that pictures of 21 and 24 can share a shelf. Near
    // the end of the page the exact height is tried before giving up.
    int rounded = (height + 7) / 8 * 8;
    if (bottom + rounded > side) rounded = height;
    if (bottom + rounded > side) return false;
    shelves.push_back({bottom, rounded, {{0, side}}});
    bottom += rounded;
    best = &shelves.back();
    bestSpan = 0;
  }
  Span& span = best->free[bestSpan];
  x = span.x;
  y = best->y;
  span.x += width;
  span.width -= width;
  if (span.width == 0) best->free.erase(best->free.begin() + static_cast<ptrdiff_t>(bestSpan));
  return true;
}

// Shelves do not overlap, so y alone finds the right one. Spans stay sorted and merged, which is
// why a wholly free shelf has exactly one span as wide as the page; the loop at the end relies on
// that.
void AtlasPage::give(int x, int y, int width) {
  auto shelf = std::find_if(shelves.begin(), shelves.end(), [y](const Shelf& s) { return s.y == y; });
  if (shelf == shelves.end()) return;
  auto& free = shelf->free;
  auto next = std::find_if(free.begin(), free.end(), [x](const Span& s) { return s.x > x; });
  auto span = free.insert(next, {x, width});
  // The right neighbour is merged first: erasing it leaves the iterator to the new span valid for
  // the step to the left.
  if (auto after = span + 1; after != free.end() && span->x + span->width == after->x) {
    span->width += after->width;
    free.erase(after);
  }
  if (span != free.begin()) {
    auto before = span - 1;
    if (before->x + before->width == span->x) {
      before->width += span->width;
      free.erase(span);
    }
  }
  // Empty shelves at the end make room for shelves of other heights.
  while (!shelves.empty() && shelves.back().free.size() == 1 && shelves.back().free[0].width == side) {
    bottom = shelves.back().y;
    shelves.pop_back();
  }
}

// The area holds the place of the picture itself, so the border is added again to match what
// take() handed out. A page of a single picture has no shelves to give back to.
AtlasArea::~AtlasArea() {
  if (page && page->isShared) page->give(x - kBorder, y - kBorder, width + 2 * kBorder);
}

std::shared_ptr<AtlasPage> PictureAtlas::makePage(int width, int height, bool isShared, Context3DResource& gpu) {
  auto page = std::make_shared<AtlasPage>();
  page->texture = gpu.createTexture(width, height);
  if (!page->texture) return nullptr;
  page->isShared = isShared;
  page->side = width;
  if (isShared) {
    int x = 0, y = 0;
    // On an empty page this lands at (0, 0). No AtlasArea owns it, so it is never given back and
    // the first shelf stays.
    page->take(kWhite, kWhite, x, y);
    page->texture->uploadPart(x, y, kWhite, kWhite, std::vector<uint8_t>(kWhite * kWhite * 4, 255));
    pages_.push_back(page);
  }
  return page;
}

const std::shared_ptr<AtlasPage>& PictureAtlas::anyPage(Context3DResource& gpu) {
  static const std::shared_ptr<AtlasPage> none;
  // Areas on a lost page still share its ownership until place() replaces them or they die.
  std::erase_if(pages_, [](const auto& page) { return page->texture->isLost(); });
  if (pages_.empty() && !makePage(kFirstSize, kFirstSize, true, gpu)) return none;
  return pages_.front();
}

const AtlasArea* PictureAtlas::place(const Picture& picture, Context3DResource& gpu) {
  if (picture.area_ && !picture.area_->page->texture->isLost()) return picture.area_.get();
  picture.area_.reset();
  const Image& image = picture.image();
  if (image.width <= 0 || image.height <= 0) return nullptr;
  auto area = std::make_unique<AtlasArea>();
  area->width = image.width;
  area->height = image.height;

  const bool fitsAPage = std::max(image.width, image.height) + 2 * kBorder <= kPageSize;
  // The side check comes first and keeps the product small enough for an int. 1024 by 512 is still
  // shared, 1024 by 513 is not.
  if (!fitsAPage || image.width * image.height > kLargestShared) {
    // The half may go on to its own half until one fits. The area returned then has the smaller
    // copy's width and height, and is stored in that copy.
    if (std::max(image.width, image.height) > gpu.maxTextureSize()) return place(*picture.half(), gpu);
    area->page = makePage(image.width, image.height, false, gpu);
    if (!area->page) return nullptr;
    area->page->texture->upload(image.pixels);
    picture.area_ = std::move(area);
    return picture.area_.get();
  }

  const int width = image.width + 2 * kBorder, height = image.height + 2 * kBorder;
  // Called for its effect: lost pages are gone before the search, and an empty atlas gets its
  // first, smaller page.
  anyPage(gpu);
  int x = 0, y = 0;
  for (auto& page : pages_) {
    if (!page->take(width, height, x, y)) continue;
    area->page = page;
    break;
  }
  if (!area->page) {
    auto page = makePage(kPageSize, kPageSize, true, gpu);
    if (!page || !page->take(width, height, x, y)) return nullptr;
    area->page = page;
  }
  area->x = x + kBorder;
  area->y = y + kBorder;

  std::vector<uint8_t> padded(static_cast<size_t>(width) * height * 4);
  for (int row = 0; row < height; ++row) {
    // The clamp repeats the first and last rows, and the copies below repeat the first and last
    // dots of each row, so the corners of the border are filled too.
    const uint8_t* from = image.at(0, std::clamp(row - kBorder, 0, image.height - 1));
    uint8_t* to = padded.data() + static_cast<size_t>(row) * width * 4;
    std::memcpy(to, from, 4);
    std::memcpy(to + 4, from, static_cast<size_t>(image.width) * 4);
    std::memcpy(to + static_cast<size_t>(width - 1) * 4, from + static_cast<size_t>(image.width - 1) * 4, 4);
  }
  area->page->texture->uploadPart(x, y, width, height, padded);
  picture.area_ = std::move(area);
  return picture.area_.get();
}

}  // namespace karvo
