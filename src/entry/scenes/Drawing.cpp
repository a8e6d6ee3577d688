/*
 * Draws three test sheets for the display list: shapes, masks and texts. Each scene builds its
 * sheet once in start(). After that the shapes only turn a spinner and the masks redraw a clock
 * hand, while the texts stand still. The shapes and texts share one palette, and each scene keeps
 * just those objects that it touches again later.
 */
#include "entry/Scenes.h"
#include "entry/scenes/Sheet.h"
#include "media/display/DisplayBitmap.h"
#include "media/text/DisplayText.h"

namespace karvo {

namespace {

constexpr uint32_t kAmber = 0xFFC000, kKhaki = 0x6B6748, kEdge = 0xD0CABD, kDanger = 0xD10700, kText = 0xEAE8D6,
                   kQuiet = 0x87867D, kOutline = 0x27250E;

class ShapesScene : public DemoScene {
 public:
  void start(const std::string&) override {
    auto shape = std::make_shared<DisplayShape>();
    // Fill and line hold for all that is drawn after them until they are changed, so the order of
    // these calls decides how each figure looks.
    shape->setFill(kKhaki);
    shape->rectangle(40, 60, 200, 120);
    shape->setLine(3, kEdge);
    shape->rectangle(280, 60, 200, 120, {0, 30, 0, 60});
    shape->roundRectangle(520, 60, 200, 120, 60, 40);
    shape->setNoLine();
    shape->setFill(kAmber);
    shape->circle(820, 120, 60);
    shape->ellipse(920, 70, 200, 100);
    shape->setFill(kDanger, 0.5);
    shape->circle(880, 140, 50);
    shape->setFill(0xA3D119);
    std::vector<Point2D> star;
    for (int i = 0; i < 10; ++i) {
      // Ten steps of 36 degrees, clockwise from the top, with 80 for the tips and 32 for the
      // notches. Step 0 is the tip at (140, 250), step 5 the notch at (140, 362).
      const double angle = i * 0.6283185, radius = i % 2 ? 32 : 80;
      star.push_back({140 + radius * std::sin(angle), 330 - radius * std::cos(angle)});
    }
    shape->polygon(star);
    // Otherwise the open lines below would keep the green fill.
    shape->setNoFill();
    for (int i = 0; i < 6; ++i) {
      // The widths run from 0 to 5, so the first line shows what a width of 0 gives.
      shape->setLine(i, kText);
      shape->moveTo(280 + i * 40, 260);
      shape->lineTo(320 + i * 40, 400);
    }
    sheet_.add(shape);

    // The same figures turned, mirrored and stretched stay as smooth.
    for (int i = 0; i < 4; ++i) {
      auto copy = std::make_shared<DisplayShape>();
      copy->setFill(kKhaki, 0.8);
      copy->setLine(2, kAmber);
      // Drawn around its own origin, so that turning and scaling happen about the middle.
      copy->roundRectangle(-60, -30, 120, 60, 30, 30);
      copy->setPosition(660 + i * 150, 330);
      copy->setRotation(i * 25);
      // The last copy is 1.3 wide, and -2 turns it upside down at twice the height.
      copy->setScale(1 + i * 0.1, i == 3 ? -2 : 1);
      sheet_.add(copy);
    }
    sheet_.label("Rectangles, corners, circles, polygons and lines", 40, 24);
    spinner_ = std::make_shared<DisplayShape>();
    spinner_->setLine(8, kAmber);
    // Centred on 0, 0 for the same reason: it spins in place and does not circle around a corner.
    spinner_->circle(0, 0, 70);
    spinner_->moveTo(0, 0);
    spinner_->lineTo(0, -60);
    spinner_->setPosition(140, 560);
    sheet_.add(spinner_);
  }
  void update(double seconds) override { spinner_->setRotation(spinner_->rotation() + seconds * 90); }

 private:
  Sheet sheet_;
  std::shared_ptr<DisplayShape> spinner_;
};

class MasksScene : public DemoScene {
 public:
  void start(const std::string&) override {
    Image image(320, 200);
    for (int y = 0; y < image.height; ++y) {
      for (int x = 0; x < image.width; ++x) {
        uint8_t* pixel = image.at(x, y);
        // Slanting stripes, 20 pixels wide along a row: x + y of 25 lies in a stripe, 45 does not.
        const bool isStripe = (x + y) / 20 % 2;
        // All values stay within a byte: y ends at 199, so red falls to 56 at the lowest, and x /
        // 3 ends at 106.
        pixel[0] = static_cast<uint8_t>(isStripe ? 255 - y : 107);
        pixel[1] = static_cast<uint8_t>(isStripe ? 192 - y / 2 : 103);
        pixel[2] = static_cast<uint8_t>(isStripe ? x / 3 : 72);
        pixel[3] = 255;
      }
    }
    // Must exist before the first call of masked(), as all the groups show this one picture.
    picture_ = std::make_shared<Picture>(std::move(image));
    sheet_.label("Masks: rectangle, circle, round corners, clock hand, one in another", 40, 24);
    masked(40, 70)->rectangle(20, 20, 200, 100);
    masked(400, 70)->circle(160, 100, 90);
    masked(760, 70)->roundRectangle(10, 10, 300, 180, 80, 80);
    hand_ = masked(40, 340);
    auto outer = std::make_shared<DisplayGroup>();
    auto window = std::make_shared<DisplayShape>();
    window->setFill(0);
    window->ellipse(420, 360, 280, 130);
    outer->add(window);
    // The window is a child of the group that it masks. The circle inside masks its picture once
    // more, so only what lies in both shapes remains.
    outer->setMask(window);
    sheet_.add(outer);
    masked(400, 340, outer.get())->circle(210, 90, 100);
    // Gives the hand its first shape, and so has to come after hand_ is set.
    update(0);
  }
  void update(double seconds) override {
    // A full turn takes four seconds, then the part starts again from 0.
    part_ = std::fmod(part_ + seconds / 4, 1);
    std::vector<Point2D> points{{160, 100}};
    for (int i = 0; i <= 40; ++i) {
      // A fan from the centre along 41 points of the arc, whatever its size. At a quarter the last
      // point is (259, 100), straight to the right. The part is multiplied first, so nothing is
      // lost to whole numbers.
      const double angle = part_ * i / 40 * 6.2831853;
      points.push_back({160 + 99 * std::sin(angle), 100 - 99 * std::cos(angle)});
    }
    hand_->clear();
    hand_->polygon(std::move(points));
  }

 private:
  // Returns the mask still empty; the caller draws into it, in the coordinates of the 320 by 200
  // picture. Without a group to go into, the result lands on the sheet.
  std::shared_ptr<DisplayShape> masked(double x, double y, DisplayGroup* into = nullptr) {
    auto group = std::make_shared<DisplayGroup>();
    group->setPosition(x, y);
    group->add(std::make_shared<DisplayBitmap>(picture_));
    auto mask = std::make_shared<DisplayShape>();
    mask->setFill(0xFFFFFF);
    group->add(mask);
    group->setMask(mask);
    into ? into->add(group) : sheet_.add(group);
    return mask;
  }

  Sheet sheet_;
  PicturePtr picture_;
  std::shared_ptr<DisplayShape> hand_;
  double part_ = 0.7;
};

class TextsScene : public DemoScene {
 public:
  void start(const std::string&) override {
    struct Row {
      const char* code;
      // Chosen for the script of the row: Cyrillic, Korean, Japanese and Chinese each name a font
      // of their own.
      const char* font;
      const char* text;
    };
    static constexpr Row rows[] = {
        {"en", "AlternateGothic2 BT CFF", "Repair the tank and roll out, 12:05!"},
        {"de", "AlternateGothic2 BT CFF", "Größer, schneller, schwerer: Überzahl!"},
        {"fr", "AlternateGothic2 BT CFF", "Prêt à l’assaut ? Ça va chauffer !"},
        {"es", "AlternateGothic2 BT CFF", "¡Mañana atacará el enemigo!"},
        {"it", "AlternateGothic2 BT CFF", "È già caduta la città? Più fuoco!"},
        {"pt-br", "AlternateGothic2 BT CFF", "Atenção: munição à direita!"},
        {"tr", "AlternateGothic2 BT CFF", "Işıklar söndü, şimdi güç bizde!"},
        {"ru", "ALTERNAN CFF", "Броня крепка: ещё один рывок!"},
        {"ko", "Apple SD Gothic Neo", "전차를 강화하고 출격하세요!"},
        {"ja", "Hiragino Kaku Gothic ProN", "「準備完了」戦車、出撃せよ！"},
        {"zh-cn", "Heiti SC", "强化坦克，全军出击！"},
        {"zh-tw", "Heiti SC", "強化戰車，全軍出擊！"},
    };
    double y = 12;
    // Twelve rows of 58 and the margin of 12 end at 708.
    constexpr double kRow = 58;
    for (auto& row : rows) {
      text(row.code, {"", 18, kQuiet}, 24, y + 20, 1);
      text(row.text, {row.font, 22, kText}, 90, y + 18, 1);
      // Same size of 22 but scaled by two, to compare enlarged letters with the plain ones beside
      // them. Only these get the outline.
      auto large = text(row.text, {row.font, 22, kText}, 500, y, 2);
      large->setFilters({GlowFilter{kOutline, 1, 4, 4, 16}});
      y += kRow;
    }
  }

 private:
  std::shared_ptr<DisplayText> text(const char* words, const TextFormat& format, double x, double y, double scale) {
    auto label = std::make_shared<DisplayText>(TextContent(words, format));
    label->setPosition(x, y);
    label->setScale(scale, scale);
    sheet_.add(label);
    return label;
  }

  Sheet sheet_;
};

}  // namespace

std::unique_ptr<DemoScene> shapesScene() { return std::make_unique<ShapesScene>(); }
std::unique_ptr<DemoScene> masksScene() { return std::make_unique<MasksScene>(); }
std::unique_ptr<DemoScene> textsScene() { return std::make_unique<TextsScene>(); }

}  // namespace karvo
