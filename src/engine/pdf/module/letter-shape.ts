import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import type { ModuleHeap } from './module-heap'

/** What all letters of a text object have in common. */
export interface LetterShape {
  /** The WebAssembly module's number of the text object, or 0 for blanks that only the module adds. */
  readonly object: number
  /** Direction in which the line runs: the clockwise rotation of the baseline, in radians. */
  readonly angle: number
  /**
   * How far the top of a letter is shifted along its baseline, as a share of the letter's height. It is above zero for
   * artificial italics.
   */
  readonly lean: number
  /** Usual height of a line in this font, in points. */
  readonly lineHeight: number
}

/** Usual height of a line, as a share of the font size. */
const usualHeight = 1.15
/**
 * Largest height of a letter above its baseline, as a share of the line height. The boxes of some fonts are five times as
 * high as their text, because they contain a few very tall signs.
 */
export const highestLetter = 0.87
/** Largest depth of a letter below its baseline, as a share of the line height. */
export const deepestLetter = 0.3

/** Largest height of usual letters above the baseline, as a share of the font size. */
const highestAscent = 2

const identity = [1, 0, 0, 1] as const

/** Size of the memory that `LetterShapes` needs, in bytes. */
export const shapeSize = 24

/** Reads the shapes of letters from the WebAssembly module. Asks only once for each text object. */
export class LetterShapes {
  private readonly module: WrappedPdfiumModule['pdfium']['wasmExports']
  private readonly heap: ModuleHeap
  private readonly text: number
  private readonly at: number
  private numbers: Float32Array
  /** Values that `letterSizeOf` has returned, by the module's numbers of the fonts. */
  private readonly letterSizes = new Map<number, number>()
  private shape: LetterShape = { object: 0, angle: 0, lean: 0, lineHeight: 0 }

  /** `text` is the module's handle for the text of a page, and `at` the address of `shapeSize` bytes. */
  constructor({ pdfium }: WrappedPdfiumModule, heap: ModuleHeap, text: number, at: number) {
    this.module = pdfium.wasmExports
    this.heap = heap
    this.text = text
    this.at = at
    this.numbers = heap.floats(at, 6)
  }

  shapeAt(index: number): LetterShape {
    const { module, text } = this
    const object = module.FPDFText_GetTextObject(text, index)
    if (object === 0 || object !== this.shape.object) this.shape = this.read(index, object)
    return this.shape
  }

  private read(index: number, object: number): LetterShape {
    const { module, text, at } = this
    const size = module.FPDFText_GetFontSize(text, index) * this.letterSizeOf(object)
    const matrix = module.FPDFText_GetMatrix(text, index, at) ? this.floats() : identity
    const [a, b, c, d] = [matrix[0]!, matrix[1]!, matrix[2]!, matrix[3]!]
    const area = a * d - b * c
    return {
      object,
      // A font size below zero turns the letter by another half turn.
      angle: Math.atan2(-b, a) + (size < 0 ? Math.PI : 0),
      lean: (a * c + b * d) / (area || 1),
      lineHeight: (Math.abs(size * area) / (Math.hypot(a, b) || 1)) * usualHeight,
    }
  }

  /**
   * Returns the size of a font's letters, as a share of the font size. This is 1, except for fonts whose letters are drawn
   * in pixels, at a font size of one pixel.
   */
  private letterSizeOf(object: number): number {
    const { module, letterSizes, at } = this
    const font = object === 0 ? 0 : module.FPDFTextObj_GetFont(object)
    if (font === 0) return 1
    const known = letterSizes.get(font)
    if (known !== undefined) return known
    const ascent = module.FPDFFont_GetAscent(font, 1, at) ? this.floats()[0]! : 1
    const size = ascent > highestAscent ? ascent : 1
    letterSizes.set(font, size)
    return size
  }

  /** The view is empty if the module has allocated more memory, which moves it. */
  private floats(): Float32Array {
    if (this.numbers.length === 0) this.numbers = this.heap.floats(this.at, 6)
    return this.numbers
  }
}

/**
 * Returns the height of a slanted letter. Its upright box has the sides `boxWidth` and `boxHeight` and is larger than the
 * letter. `width` is the width of the letter along its baseline, and `sine` is that of its clockwise rotation.
 */
export function letterHeight(
  [boxWidth, boxHeight]: readonly [number, number],
  width: number,
  [cosine, sine]: readonly [number, number],
  lean: number,
): number {
  // Extents of the side of a letter, as shares of its height.
  const [across, upright] = [Math.abs(sine + lean * cosine), Math.abs(cosine - lean * sine)]
  return across > upright
    ? (boxWidth - width * Math.abs(cosine)) / across
    : (boxHeight - width * Math.abs(sine)) / upright
}
