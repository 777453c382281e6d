import { bool, enumeration, nested } from '../../common/base/records/records'
import type { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { areCellColorsEqual, cellColor, cellColorFromInterface } from './cell-colors'
import { styleRecord } from './style-record'

export const BorderStyle = {
  dashDot: 0,
  dashDotDot: 1,
  dashed: 2,
  dotted: 3,
  double: 4,
  hair: 5,
  medium: 6,
  mediumDashDot: 7,
  mediumDashDotDot: 8,
  mediumDashed: 9,
  none: 10,
  slantDashDot: 11,
  thick: 12,
  thin: 13,
} as const
export type BorderStyle = (typeof BorderStyle)[keyof typeof BorderStyle]

export class BorderSide extends styleRecord({ style: enumeration(BorderStyle), color: cellColor }) {
  hasLine(): boolean {
    const { style = BorderStyle.none } = this
    return style !== BorderStyle.none
  }
}

type Side = Readonly<BorderSide> | undefined

const emptySide = new BorderSide().share()

/** Whether two sides look the same. A side without a line equals a missing one. */
function areSidesEqual(a: Side, b: Side, compareColors: boolean): boolean {
  if (!a?.hasLine() || !b?.hasLine()) return !a?.hasLine() && !b?.hasLine()
  return a.style === b.style && (!compareColors || areCellColorsEqual(a.color, b.color))
}

const outerSides = ['start', 'top', 'end', 'bottom'] as const
const innerSides = ['horizontal', 'vertical'] as const
const allSides = [...outerSides, ...innerSides, 'diagonal'] as const
export type SideName = (typeof allSides)[number]

/** Border of a cell. In a right-to-left sheet, `start` is the right side. */
export class CellBorder extends styleRecord({
  start: nested(BorderSide),
  top: nested(BorderSide),
  end: nested(BorderSide),
  bottom: nested(BorderSide),
  /** Line style of both diagonals. `diagonalDown` and `diagonalUp` say which of them exist. */
  diagonal: nested(BorderSide),
  /** Line between the rows of a range. Only used in differential formats. */
  horizontal: nested(BorderSide),
  /** Line between the columns of a range. Only used in differential formats. */
  vertical: nested(BorderSide),
  diagonalDown: bool,
  diagonalUp: bool,
}) {
  /** Returns this border with the additional lines of `lower`. With `diagonalOnly`, only diagonals are added. */
  override over(lower: Readonly<CellBorder>, { diagonalOnly = false } = {}): this {
    return this.copy().addFrom(lower, diagonalOnly ? ['diagonal'] : allSides)
  }

  /** Adds those lines of `other` that this border doesn't have. */
  addFrom(other: Readonly<CellBorder>, sides: readonly SideName[] = allSides): this {
    for (const name of sides) {
      const side = other[name]
      if (side !== undefined && !this[name]?.hasLine()) this[name] = side
    }
    this.diagonalDown = this.diagonalDown || other.diagonalDown
    this.diagonalUp = this.diagonalUp || other.diagonalUp
    return this
  }

  /** Removes lines in which the two borders differ. Different lines between cells become undefined. */
  override intersect(other: this, { compareColors = false } = {}): this {
    const differs = (name: SideName): boolean => !areSidesEqual(this[name], other[name], compareColors)
    for (const name of outerSides) if (differs(name)) this[name] = emptySide
    for (const name of innerSides) if (differs(name)) this[name] = undefined
    if (differs('diagonal')) {
      this.diagonal = emptySide
      this.diagonalDown = false
      this.diagonalUp = false
    }
    if (this.diagonalDown !== other.diagonalDown) this.diagonalDown = false
    if (this.diagonalUp !== other.diagonalUp) this.diagonalUp = false
    return this
  }
}

/** Line that the user has chosen. False removes the line, and undefined leaves it unset. */
type InterfaceSide = { readonly style?: BorderStyle; readonly color?: zyl_CColor } | false | undefined

/**
 * Creates a border from a list of lines in this order: diagonal down, diagonal up, left, between columns, right, top,
 * between rows, bottom. Returns undefined if the list is empty.
 */
export function borderFromSides(sides: readonly InterfaceSide[]): CellBorder | undefined {
  if (sides.length === 0) return undefined
  const [down, up, start, vertical, end, top, horizontal, bottom] = sides
  return new CellBorder({
    start: sideFrom(start),
    top: sideFrom(top),
    end: sideFrom(end),
    bottom: sideFrom(bottom),
    diagonal: sideFrom(down || up),
    horizontal: sideFrom(horizontal),
    vertical: sideFrom(vertical),
    diagonalDown: Boolean(down),
    diagonalUp: Boolean(up),
  })
}

function sideFrom(side: InterfaceSide): Readonly<BorderSide> {
  if (side === undefined) return emptySide
  if (side === false) return new BorderSide({ style: BorderStyle.none })
  return new BorderSide({ style: side.style, color: side.color && cellColorFromInterface(side.color) })
}
