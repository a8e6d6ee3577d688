#pragma once

#include <memory>
#include <vector>

#include "media/display/Picture.h"

namespace karvo {

class Context3DResource;
class GpuTexture;

// A large texture that many pictures share, so that their nodes are drawn together. Every page has a white
// corner, from which plain colours are drawn.
struct AtlasPage : std::enable_shared_from_this<AtlasPage> {
  struct Span {
    int x, width;
  };
  struct Shelf {
    int y, height;
    std::vector<Span> free;  // from left to right
  };

  std::shared_ptr<GpuTexture> texture;
  int side = 0;
  std::vector<Shelf> shelves;
  int bottom = 0;
  bool isShared = true;

  bool take(int width, int height, int& x, int& y);
  void give(int x, int y, int width);
};

// Where a picture lies on the GPU; gives the place back when it dies.
struct AtlasArea {
  std::shared_ptr<AtlasPage> page;
  int x = 0, y = 0;  // of the picture itself
  int width = 0, height = 0;

  ~AtlasArea();
};

class PictureAtlas {
 public:
  // Brings the picture to the GPU where it is not there yet. Null where that fails.
  const AtlasArea* place(const Picture& picture, Context3DResource& gpu);
  // Some page for plain colours.
  const std::shared_ptr<AtlasPage>& anyPage(Context3DResource& gpu);

 private:
  std::shared_ptr<AtlasPage> makePage(int width, int height, bool isShared, Context3DResource& gpu);

  std::vector<std::shared_ptr<AtlasPage>> pages_;
};

}  // namespace karvo
