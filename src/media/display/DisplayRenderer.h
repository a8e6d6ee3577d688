#pragma once

#include <memory>
#include <vector>

#include "media/display/Clipping.h"
#include "media/display/PictureAtlas.h"
#include "media/display/PieceQuad.h"
#include "media/gpu/Context3DResource.h"

namespace karvo {

// Draws the 2D display list with one program. All quads stay on the GPU; a node that only moved has its own
// rewritten, and the list is built anew when its shape changed. Draws one tree only: it keeps notes in the nodes.
class DisplayRenderer {
 public:
  // Above what the back buffer shows.
  void draw(DisplayNode& root, Context3DResource& gpu);

  int drawCalls() const { return static_cast<int>(draws_.size()); }

 private:
  struct Vertex {
    float x, y, u, v;
    std::array<uint8_t, 4> color;
  };
  struct Look {
    AtlasPage* page;  // the draws keep it
    PieceQuad::Dots dots = PieceQuad::Dots::ANY;
  };
  // Neighbours that share page and clip, and agree about their dots.
  struct Draw {
    std::shared_ptr<AtlasPage> page;
    PieceQuad::Dots dots;
    uint32_t clip;
    uint32_t first;
    uint32_t count;
  };
  struct Clip {
    Clipping clipping;
    std::shared_ptr<GpuTexture> texture;
  };

  void start(Context3DResource& gpu);
  void build(DisplayNode& node, const Matrix2D& world, double alpha, uint32_t clip);
  void refresh(DisplayNode& node, const Matrix2D& world, double alpha, uint32_t clip, bool isForced);
  void write(DisplayNode& node, const Matrix2D& world, double alpha, uint32_t clip, bool isNew);
  // Returns the page whose picture or white corner the quad shows.
  std::shared_ptr<AtlasPage> writeQuad(const DisplayPiece* piece, const Matrix2D& world, double alpha, Vertex* to,
                                       const std::shared_ptr<AtlasPage>& usual, PieceQuad::Dots& dots);
  void settle(DisplayNode& node);
  void upload();
  void submit();

  Context3DResource* gpu_ = nullptr;
  std::shared_ptr<GpuProgram> programs_[2][2];  // [with a mask][with square dots]
  std::shared_ptr<GpuIndexBuffer> indices_;
  std::shared_ptr<GpuVertexBuffer> buffer_;
  PictureAtlas atlas_;
  std::vector<Vertex> vertices_;
  std::vector<Look> looks_;  // by quad, as it was when the list was built
  std::vector<Draw> draws_;
  std::vector<Clip> clips_;
  std::vector<DisplayPiece> pieces_;
  size_t changedFirst_ = 0, changedEnd_ = 0;  // quads not uploaded yet
  int width_ = 0, height_ = 0;
  bool mustBuild_ = true;
};

}  // namespace karvo
