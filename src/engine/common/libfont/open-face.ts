import type { FontFaceManager } from './glyphs/font-face-manager'
import type { FontFamilyInfo } from './font-family-info'
import { loadLateFile } from './font-loader'
import { mapFontName, type FontMapping } from './selection/font-selector'
import type { FontStyle } from './font-types'
import type { LoadedFontFace, TextTransform } from './glyphs/loaded-font-face'
import type { StyledFace } from './styled-face'

interface FaceRequest {
  /** In points. */
  readonly size: number
  readonly style: FontStyle
  readonly dpiX: number
  readonly dpiY: number
  readonly transform?: TextTransform
}

/** Undefined while the file is not there; then it is fetched, and the view refreshed once it came. */
export function openStyle(family: FontFamilyInfo, style: FontStyle): StyledFace | undefined {
  const face = family.findLoadedStyle(style)
  if (face) return face
  const file = family.getFileForStyle(style)?.file
  if (file) loadLateFile(file)
  // A host that reads files at once has it by now.
  return family.findLoadedStyle(style)
}

/** Makes a family's face the renderer's current one, at a size. */
function openFace(family: FontFamilyInfo, manager: FontFaceManager, request: FaceRequest): LoadedFontFace | undefined {
  const face = manager.useFace(openStyle(family, request.style))
  face?.setSize(request.size, request.dpiX, request.dpiY)
  manager.setTextTransform(request.transform)
  return face
}

/**
 * The same by the name that a document uses. Answers what serves the name: with a remapping, every character goes
 * through `remapSymbolChar` before it is drawn.
 */
export function openFontByName(name: string, manager: FontFaceManager, request: FaceRequest): FontMapping | undefined {
  const mapping = mapFontName(name, request.style)
  if (mapping) openFace(mapping.family, manager, request)
  else manager.useFace(undefined)
  return mapping
}
