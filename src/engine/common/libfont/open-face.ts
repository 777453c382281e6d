import type { FontFaceManager } from './glyphs/font-face-manager'
import type { FontFamilyInfo } from './font-family-info'
import { loadLateFile } from './font-loader'
import { mapFontName, type FontMapping } from './selection/font-selector'
import type { FontStyle } from './font-types'
import type { LoadedFontFace, TextTransform } from './glyphs/loaded-font-face'
import type { StyledFace } from './styled-face'

interface FaceRequest {
  /** Font size in points. */
  readonly size: number
  readonly style: FontStyle
  readonly dpiX: number
  readonly dpiY: number
  readonly transform?: TextTransform
}

/**
 * Returns the face for a style. If its file isn't loaded yet, the file is loaded and the view is then refreshed.
 * Returns undefined in this case, unless the host reads files synchronously.
 */
export function openStyle(family: FontFamilyInfo, style: FontStyle): StyledFace | undefined {
  const face = family.findLoadedStyle(style)
  if (face) return face
  const file = family.getFileForStyle(style)?.file
  if (file) loadLateFile(file)
  // A host that reads files synchronously has loaded it by now.
  return family.findLoadedStyle(style)
}

/** Makes a face of a family the current one of the renderer, at the given size. */
function openFace(family: FontFamilyInfo, manager: FontFaceManager, request: FaceRequest): LoadedFontFace | undefined {
  const face = manager.useFace(openStyle(family, request.style))
  face?.setSize(request.size, request.dpiX, request.dpiY)
  manager.setTextTransform(request.transform)
  return face
}

/**
 * Opens the font that is used for the name in a document, and makes it the renderer's current one. If the returned
 * mapping has a remapping, every character must be converted with `remapSymbolChar` before it is drawn.
 */
export function openFontByName(name: string, manager: FontFaceManager, request: FaceRequest): FontMapping | undefined {
  const mapping = mapFontName(name, request.style)
  if (mapping) openFace(mapping.family, manager, request)
  else manager.useFace(undefined)
  return mapping
}
