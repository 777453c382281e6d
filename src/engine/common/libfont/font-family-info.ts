import type { FontFileEntry } from './font-file-entry'
import { FontStyle } from './font-types'
import { StyledFace, type SyntheticStyle } from './styled-face'

/** Where the face of one style stands. */
export interface FaceLocation {
  readonly file: FontFileEntry
  readonly faceIndex: number
}

interface StyleFile extends FaceLocation {
  /** What has to be drawn into the face to give it the requested style. */
  readonly synthetic: SyntheticStyle
}

const { Regular, Bold, Italic, BoldItalic } = FontStyle

/** Which style's file serves a request, best first. */
const serving: Readonly<Record<FontStyle, readonly FontStyle[]>> = {
  [Regular]: [Regular, Italic, Bold, BoldItalic],
  [Bold]: [Bold, Regular, BoldItalic, Italic],
  [Italic]: [Italic, Regular, BoldItalic, Bold],
  [BoldItalic]: [BoldItalic, Bold, Italic, Regular],
}

const isBold = (style: FontStyle) => (style & Bold) !== 0
const isItalic = (style: FontStyle) => (style & Italic) !== 0

/** A font family with one file and face for each style that it has. */
export class FontFamilyInfo {
  readonly name: string
  private readonly faces: Readonly<Partial<Record<FontStyle, FaceLocation>>>
  private readonly opened = new Map<FontStyle, StyledFace>()

  constructor(name: string, faces: Partial<Record<FontStyle, FaceLocation>>) {
    this.name = name
    this.faces = faces
  }

  /** The style whose file serves the requested one; regular when the family has no file at all. */
  resolveStyle(style: FontStyle): FontStyle {
    return serving[style].find(candidate => this.faces[candidate]) ?? Regular
  }

  /** Undefined for a family without any file. */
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

  /** Undefined while the style's file is not there, or when it has no such face. */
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
