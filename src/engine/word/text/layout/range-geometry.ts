import { resolveBidi, visualOrder } from '../../../common/libfont/bidi-queue'
import { RunElementKind } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { Character, joinsCharacterBefore } from '../run/character-classes'
import type { CRunElement } from '../run/run-element'
import { isStretched } from './align-line'
import type { CParagraphLine, CParagraphRange, ParagraphMarker } from './layout-records'
import { LinePiece } from './self-laid-item'
import { runsFromRight } from './text-measuring'

/** Characters that represent other elements when text directions are resolved. */
const Sign = { Object: 0xfffc, LineEnd: 0x2028, ParagraphEnd: 0x2029, Nothing: 0x200b, Letter: 0x78 } as const

/**
 * Positions of the elements of a range on the page, in reading order. All lengths are in mm. There is one object for
 * all ranges, which is valid until the next call of `placeElements`.
 */
export class RangeGeometry {
  count = 0
  readonly elements: CRunElement[] = []
  /** Index of each element's run in `LayoutText.runs`. */
  readonly runs: number[] = []
  /** Position of each element in its run. */
  readonly positions: number[] = []
  /** Left end of each element. */
  readonly x: number[] = []
  readonly widths: number[] = []
  /** Nesting level of each element's text direction. Text with an odd level runs from right to left. */
  readonly levels: number[] = []
  /** Nesting level of the paragraph: 0 if it runs from left to right, 1 if from right to left. */
  baseLevel = 0
  /** Left end of the text, without hanging spaces. */
  left = 0
  /** Right end of the text, without hanging spaces. */
  right = 0

  /** Index of the element for which `joinsCharacterBefore` is called. */
  private joined = 0
  private readonly codeBefore = (distance: number): number | undefined =>
    this.joined >= distance ? this.elements[this.joined - distance]?.codePoint : undefined

  /** Whether the element forms one character with the one before, so that the cursor can't be between them. */
  joinsBefore(index: number): boolean {
    const codePoint = index > 0 && index < this.count ? this.elements[index]!.codePoint : undefined
    if (codePoint === undefined || codePoint < 0x300) return false
    this.joined = index
    return joinsCharacterBefore(codePoint, this.codeBefore)
  }

  runsFromRight(index: number): boolean {
    return this.levels[index]! % 2 === 1
  }

  /** Returns the x position of the cursor before all elements ("start") or after them ("end"). */
  edge(side: 'start' | 'end'): number {
    return (side === 'start') === (this.baseLevel === 0) ? this.left : this.right
  }

  /** Returns the x position of the cursor before the element. */
  startOf(index: number): number {
    return this.runsFromRight(index) ? this.x[index]! + this.widths[index]! : this.x[index]!
  }

  /** Returns the x position of the cursor after the element. */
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

/** Whether a line shows nothing, because it has only spaces and breaks. */
export function isLineBlank(paragraph: CParagraph, { ranges }: CParagraphLine): boolean {
  return ranges.every(range => {
    const { elements, count } = placeElements(paragraph, range)
    return elements.slice(0, count).every(({ kind, codePoint }) => {
      return blankKinds.has(kind) || codePoint === Character.NoBreakSpace
    })
  })
}

const blankKinds: ReadonlySet<number> = new Set([
  RunElementKind.Space,
  RunElementKind.Break,
  RunElementKind.ParagraphEnd,
])

/** Returns the width of an element in the line. The mark of a break has a width for the selection only. */
function lineWidthOf(element: CRunElement): number {
  return element.kind === RunElementKind.Break ? element.visibleWidth : element.width
}

function placeTurned(range: CParagraphRange, isFromRight: boolean): void {
  const { count, elements, widths, x, levels } = geometry
  const signs = elements.slice(0, count).map(signOf)
  const order = resolveBidi(signs, isFromRight ? 'rtl' : 'ltr')
  // In right-to-left text, hanging spaces and the end mark are to the left of the text.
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
  // Treated as letters, the pieces of an equation keep their order.
  if (element instanceof LinePiece) return Sign.Letter
  if (kind === RunElementKind.ParagraphEnd) return Sign.ParagraphEnd
  return kind === RunElementKind.Break ? Sign.LineEnd : Sign.Object
}

/** Returns the left end of the list marker, in mm. The marker moves with the text of its range. */
export function markerLeft(range: CParagraphRange, marker: ParagraphMarker, isFromRight: boolean): number {
  const { offset, textWidth, width } = marker
  if (isFromRight) return range.visibleX + range.width + width - offset - textWidth
  return range.visibleX - width + offset
}
