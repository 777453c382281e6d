import type { FontFileEntry } from './font-file-entry'
import { FontStyle } from './font-types'
import { StyledFace, type SyntheticStyle } from './styled-face'

/** Font file of a face, and the index of the face in it. */
export interface FaceLocation {
  readonly file: FontFileEntry
  readonly faceIndex: number
}

interface StyleFile extends FaceLocation {
  /** Styles that have to be simulated, because the face doesn't have them. */
  readonly synthetic: SyntheticStyle
}

const { Regular, Bold, Italic, BoldItalic } = FontStyle

/** For each requested style, the styles whose files can replace it, best first. */
const serving: Readonly<Record<FontStyle, readonly FontStyle[]>> = {
  [Regular]: [Regular, Italic, Bold, BoldItalic],
  [Bold]: [Bold, Regular, BoldItalic, Italic],
  [Italic]: [Italic, Regular, BoldItalic, Bold],
  [BoldItalic]: [BoldItalic, Bold, Italic, Regular],
}

const isBold = (style: FontStyle) => (style & Bold) !== 0
const isItalic = (style: FontStyle) => (style & Italic) !== 0

/** Font family with a file and face for each style that it has. */
export class FontFamilyInfo {
  readonly name: string
  private readonly faces: Readonly<Partial<Record<FontStyle, FaceLocation>>>
  private readonly opened = new Map<FontStyle, StyledFace>()

  constructor(name: string, faces: Partial<Record<FontStyle, FaceLocation>>) {
    this.name = name
    this.faces = faces
  }

  /** Returns the style whose file is used for the requested one, or regular if the family has no files. */
  resolveStyle(style: FontStyle): FontStyle {
    return serving[style].find(candidate => this.faces[candidate]) ?? Regular
  }

  /** Returns the file and face for a style, or undefined if the family has no files. */
  getFileForStyle(style: FontStyle): StyleFile | undefined {
    const resolved = this.resolveStyle(style)
    const face = this.faces[resolved]
    if (!face) return undefined
    const synthetic = {
      bold: isBold(style) && !isBold(resolved),
      italic: isItalic(style) && !isItalic(resolved),
    }
    return { ...face, synthetic }
  }

  /** Returns the face for a style, or undefined if its file isn't loaded or has no such face. */
  findLoadedStyle(style: FontStyle): StyledFace | undefined {
    const opened = this.opened.get(style)
    if (opened) return opened
    const location = this.getFileForStyle(style)
    const module = location?.file.stream?.face(location.faceIndex)
    if (!location || !module) return undefined
    const face = new StyledFace(this.name, style, module, location.synthetic)
    this.opened.set(style, face)
    return face
  }
}
