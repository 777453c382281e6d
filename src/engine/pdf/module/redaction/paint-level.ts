import { PDFArray, PDFNumber, type PDFObject } from '@cantoo/pdf-lib'
import { Matrix2D } from '../../../common/graphics/matrix-2d'
import { isDictionary, asName } from '../annotation-values'

/**
 * How the WebAssembly module treats a colour: it writes it, loses it, or writes it as a pattern of tiles that can show
 * anything.
 */
export type ColorKind = 'written' | 'forgotten' | 'tiles'

/** Graphics state between a "save" operator and the matching "restore". */
export class PaintLevel {
  /** Index of the first statement of this level in the new content. */
  readonly start: number
  /** Transforms the current coordinates to those of the page. */
  readonly matrix: Matrix2D
  /** Last statement of each operator that sets the state, in the order in which they occurred. */
  readonly operators: Map<string, string>
  /** Values from graphics state dictionaries, by key, such as "SMask". */
  readonly settings: Map<string, PDFObject>
  fill: ColorKind
  stroke: ColorKind
  textMode: number
  isClippedByText = false

  constructor(start: number, around?: PaintLevel) {
    this.start = start
    this.matrix = around?.matrix.copy() ?? new Matrix2D()
    this.operators = new Map(around?.operators ?? [['Tr', '0 Tr']])
    this.settings = new Map(around?.settings)
    this.fill = around?.fill ?? 'written'
    this.stroke = around?.stroke ?? 'written'
    this.textMode = around?.textMode ?? 0
  }

  get hasMask(): boolean {
    return isDictionary(this.settings.get('SMask'))
  }

  /** Blend mode, or undefined if objects simply cover those below. */
  get blendMode(): string | undefined {
    return blendModeOf(this.settings.get('BM'))
  }

  /** Whether objects look the same when they are painted separately instead of as a group. */
  get isPlain(): boolean {
    const isOpaque = ['ca', 'CA'].every(name => {
      const opacity = this.settings.get(name)
      return !(opacity instanceof PDFNumber) || opacity.asNumber() === 1
    })
    return isOpaque && !this.hasMask && this.blendMode === undefined
  }
}

/**
 * Returns the name of a blend mode, or undefined for the normal one. In a list only the first counts, because all
 * programs support the modes in use.
 */
export function blendModeOf(value: unknown): string | undefined {
  const mode = asName(value instanceof PDFArray ? value.lookup(0) : value) ?? 'Normal'
  return ['Normal', 'Compatible'].includes(mode) ? undefined : mode
}
