import { PDFArray, PDFNumber, type PDFObject } from '@cantoo/pdf-lib'
import { Matrix2D } from '../../../common/graphics/matrix-2d'
import { isDictionary, nameOf } from '../annotation-values'

/** What the module does with a colour: writes it, forgets it, or writes it as a pattern that can show anything. */
export type ColorKind = 'written' | 'forgotten' | 'tiles'

/** What holds between saving the state and restoring it. */
export class PaintLevel {
  /** Where in the new content it begins. */
  readonly start: number
  /** To the page's own space. */
  readonly matrix: Matrix2D
  /** The last operator of each kind, in the order in which they came. */
  readonly operators: Map<string, string>
  /** What the names in graphics states say, such as SMask. */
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

  /** Undefined for what only covers the things below. */
  get blendMode(): string | undefined {
    return blendModeOf(this.settings.get('BM'))
  }

  /** Things painted one by one look as if they were painted together. */
  get isPlain(): boolean {
    const isOpaque = ['ca', 'CA'].every(name => {
      const opacity = this.settings.get(name)
      return !(opacity instanceof PDFNumber) || opacity.asNumber() === 1
    })
    return isOpaque && !this.hasMask && this.blendMode === undefined
  }
}

/** The first of a list counts: all readers know those that are in use. */
export function blendModeOf(value: unknown): string | undefined {
  const mode = nameOf(value instanceof PDFArray ? value.lookup(0) : value) ?? 'Normal'
  return ['Normal', 'Compatible'].includes(mode) ? undefined : mode
}
