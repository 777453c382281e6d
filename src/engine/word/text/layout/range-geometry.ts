import { resolveBidi, visualOrder } from '../../../common/libfont/bidi-queue'
import { RunElementKind } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { joinsCharacterBefore } from '../run/character-classes'
import type { CRunElement } from '../run/run-element'
import { isStretched } from './align-line'
import type { CParagraphRange, ParagraphMarker } from './layout-records'
import { LinePiece } from './self-laid-item'
import { runsFromRight } from './text-measuring'

/** Stand for elements where directions are resolved. */
const Sign = { Object: 0xfffc, LineEnd: 0x2028, ParagraphEnd: 0x2029, Nothing: 0x200b, Letter: 0x78 } as const

/**
 * Where the elements of a range stand on the page. They are numbered in reading order; all lengths are in mm. There is one
 * object for all ranges, which holds until the next call of `placeElements`.
 */
export class RangeGeometry {
  count = 0
  readonly elements: CRunElement[] = []
  /** The run of each element by its index in `LayoutText`, and its position there. */
  readonly runs: number[] = []
  readonly positions: number[] = []
  /** Left ends. */
  readonly x: number[] = []
  readonly widths: number[] = []
  /** How deep the directions are nested; text with an odd one runs from right to left. */
  readonly levels: number[] = []
  /** Of the paragraph: 1 from right to left. */
  baseLevel = 0
  /** Both ends of the text, without what hangs beyond it. */
  left = 0
  right = 0

  /** For `joinsCharacterBefore`. */
  private joined = 0
  private readonly codeBefore = (distance: number): number | undefined =>
    this.joined >= distance ? this.elements[this.joined - distance]?.codePoint : undefined

  /** The cursor can't stand before that element: it forms one sign with the one before. */
  joinsBefore(index: number): boolean {
    const codePoint = index > 0 && index < this.count ? this.elements[index]!.codePoint : undefined
    if (codePoint === undefined || codePoint < 0x300) return false
    this.joined = index
    return joinsCharacterBefore(codePoint, this.codeBefore)
  }

  runsFromRight(index: number): boolean {
    return this.levels[index]! % 2 === 1
  }

  /** Where the cursor stands before all elements; where it stands behind them, the other end. */
  edge(side: 'start' | 'end'): number {
    return (side === 'start') === (this.baseLevel === 0) ? this.left : this.right
  }

  /** The end where the cursor stands before the element. */
  startOf(index: number): number {
    return this.runsFromRight(index) ? this.x[index]! + this.widths[index]! : this.x[index]!
  }

  /** The end where it stands behind it. */
  endOf(index: number): number {
    return this.runsFromRight(index) ? this.x[index]! : this.x[index]! + this.widths[index]!
  }
}

const geometry = new RangeGeometry()
let placed: { range: CParagraphRange | undefined; layout: number; x: number } = { range: undefined, layout: -1, x: 0 }

export function placeElements(paragraph: CParagraph, range: CParagraphRange): RangeGeometry {
  const { layoutMemory: memory } = paragraph
  const layout = memory?.layoutNumber ?? -1
  if (placed.range === range && placed.layout === layout && placed.x === range.visibleX) return geometry
  placed.range = range
  placed.layout = layout
  placed.x = range.visibleX
  const { elements, runs, positions, x, widths, levels } = geometry
  let isTurned = memory?.props?.Bidi === true
  let count = 0
  for (let run = range.startRun; run <= range.endRun; run++) {
    const list = memory?.text.runs[run]?.elements ?? []
    const last = run === range.endRun ? Math.min(range.end, list.length) : list.length
    for (let position = run === range.startRun ? range.start : 0; position < last; position++) {
      const element = list[position]!
      elements[count] = element
      runs[count] = run
      positions[count] = position
      isTurned ||= runsFromRight(element.codePoint ?? 0)
      count++
    }
  }
  geometry.count = count
  geometry.baseLevel = memory?.props?.Bidi ? 1 : 0
  geometry.left = range.visibleX
  geometry.right = range.visibleX + range.width

  const { stretch, stretchStart, stretchEnd, addition } = range
  for (let i = 0; i < count; i++) {
    const element = elements[i]!
    let width = element.isHidden || !element.isInline ? 0 : lineWidthOf(element)
    if (addition > 0 && i >= stretchStart && i < stretchEnd - 1 && isStretched(stretch, element, elements[i + 1])) {
      width += addition
    }
    widths[i] = width
  }
  if (isTurned) placeTurned(range, memory?.props?.Bidi === true)
  else {
    let left = range.visibleX
    for (let i = 0; i < count; i++) {
      x[i] = left
      levels[i] = 0
      left += widths[i]!
    }
  }
  return geometry
}

/** A mark at the end has a width for the selection only. */
function lineWidthOf(element: CRunElement): number {
  return element.kind === RunElementKind.Break ? element.visibleWidth : element.width
}

function placeTurned(range: CParagraphRange, isFromRight: boolean): void {
  const { count, elements, widths, x, levels } = geometry
  const signs = elements.slice(0, count).map(signOf)
  const order = resolveBidi(signs, isFromRight ? 'rtl' : 'ltr')
  // What hangs beyond the text stands to its left, where that is its end.
  let left = isFromRight ? range.visibleX - range.trailingWidth - range.endMarkWidth : range.visibleX
  for (const index of visualOrder(order.levels)) {
    x[index] = left
    levels[index] = order.levels[index]!
    left += widths[index]!
  }
}

function signOf(element: CRunElement): number {
  if (element.isHidden) return Sign.Nothing
  const { codePoint, kind } = element
  if (codePoint !== undefined) return codePoint
  if (kind === RunElementKind.Tab) return 0x09
  // The pieces of an equation keep their order.
  if (element instanceof LinePiece) return Sign.Letter
  if (kind === RunElementKind.ParagraphEnd) return Sign.ParagraphEnd
  return kind === RunElementKind.Break ? Sign.LineEnd : Sign.Object
}

/** The left end of the list marker, which moves with the text of its range. */
export function markerLeft(range: CParagraphRange, marker: ParagraphMarker, isFromRight: boolean): number {
  const { offset, textWidth, width } = marker
  if (isFromRight) return range.visibleX + range.width + width - offset - textWidth
  return range.visibleX - width + offset
}
