/*
 * Sets the defaults for the files that a scene file names: paths stay as they are, and a loader
 * already in the library is used before a new one is made.
 */
#include "engine/resource/ParserOptions.h"

#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/SceneLoader.h"
#include "engine/resource/TextureLoader.h"

namespace karvo {

ParserOptions::ParserOptions()
    : dependencyPathFunction([](const std::string& path, bool, const ParserOptions&) { return path; }),
      dependencyLoaderFunction([](const std::string& path, bool isTexture,
                                  const std::shared_ptr<ParserOptions>& options) -> std::shared_ptr<ILoader> {
        // Asks the options passed in, so a copy with its own path function is followed.
        auto mapped = options->dependencyPathFunction(path, isTexture, *options);
        auto& library = *ResourceLibrary::instance();
        if (auto known = library.getItem(mapped)) return known;
        if (isTexture) return library.addItem(mapped, std::make_shared<TextureLoader>(options->mipmapTextures));
        return library.addItem(mapped, std::make_shared<SceneLoader>(options));
      }) {}

}  // namespace karvo
