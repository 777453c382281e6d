import type { PageRect, SelectionBounds } from '../block-element'
import { markerLeft, placeElements } from '../layout/range-geometry'
import { ItemLineRun, LinePiece, type PieceBox } from '../layout/self-laid-item'
import type { Direction, ParagraphItem } from '../item-contract'
import { getPositionLineRange } from '../run/run-cursor'
import type { CParagraph } from '../paragraph/paragraph'
import type { CRunElement } from '../run/run-element'
import { getContentPos, isSelectionEmpty } from './paragraph-selection'
import { cursorPoint, partIndexOfLine } from './cursor-point'
import { placeAt } from './text-walk'

/**
 * Returns the selection in a part of the paragraph as rectangles with the height of their lines. A line has several if
 * its text is interrupted or changes direction. Selected parts of an equation have rectangles of their own size. A
 * selected end mark is shown as a narrow tail.
 */
export function selectionRects(paragraph: CParagraph, partIndex: number): readonly PageRect[] {
  const { selection } = paragraph
  if (!selection.isUsed && !paragraph.applyToAll) return []
  if (selection.isListMarker) return markerRects(paragraph, partIndex)
  return rectsOf(paragraph, partIndex, selectionTest(paragraph), { withParts: true })
}

/**
 * Returns rectangles around the text of certain runs, regardless of the selection. They have the height of their lines.
 */
export function runRects(
  paragraph: CParagraph,
  partIndex: number,
  matches: (run: ParagraphItem) => boolean,
): readonly PageRect[] {
  const matchesByRun =
    paragraph.layoutMemory?.text.runs.map(run => matches(run instanceof ItemLineRun ? run.item : run)) ?? []
  return rectsOf(paragraph, partIndex, run => matchesByRun[run] === true)
}

function rectsOf(
  paragraph: CParagraph,
  partIndex: number,
  isSelected: (run: number, position: number) => boolean,
  { withParts = false } = {},
): readonly PageRect[] {
  const { parts, lines, layoutMemory: memory } = paragraph
  const part = parts[partIndex]
  if (!part || !memory) return []
  const rects: PageRect[] = []
  for (let index = part.firstLine; index <= part.lastLine; index++) {
    const line = lines[index]
    for (const range of line?.ranges ?? []) {
      const { count, elements, runs, positions, x, widths } = placeElements(paragraph, range)
      const pieces: { left: number; right: number }[] = []
      for (let i = 0; i < count; i++) {
        const boxes = withParts ? selectedInItem(paragraph, elements[i]!, runs[i]!) : undefined
        for (const { x: left, top, width, height } of boxes ?? []) {
          rects.push({ x: x[i]! + left, y: part.y + line!.baseline + top, width, height, page: part.page })
        }
        if (widths[i] === 0 || boxes || !isSelected(runs[i]!, positions[i]!)) continue
        const [left, right] = [x[i]!, x[i]! + widths[i]!]
        const last = pieces.at(-1)
        if (last && Math.abs(last.right - left) < touching) last.right = right
        else if (last && Math.abs(last.left - right) < touching) last.left = left
        else pieces.push({ left, right })
      }
      for (const { left, right } of pieces) {
        const [top, bottom] = [line!.top, line!.bottom]
        rects.push({ x: left, y: part.y + top, width: right - left, height: bottom - top, page: part.page })
      }
    }
  }
  return rects
}

/**
 * Returns the selected areas in an item with its own layout, such as an equation. Undefined for ordinary text, and for
 * an item that is selected as a whole.
 */
function selectedInItem(
  { layoutMemory, applyToAll }: CParagraph,
  piece: CRunElement,
  run: number,
): readonly PieceBox[] | undefined {
  const holder = piece instanceof LinePiece && !applyToAll ? layoutMemory?.text.runs[run] : undefined
  return holder instanceof ItemLineRun && piece instanceof LinePiece ? holder.item.selectedBoxes(piece) : undefined
}

/** Largest gap between two rectangles that are joined, in mm. */
const touching = 0.01

/**
 * Returns a function that tells whether an element is selected. It receives the index of the run in the layout, and the
 * position in that run.
 */
function selectionTest(paragraph: CParagraph): (run: number, position: number) => boolean {
  const runs = paragraph.layoutMemory?.text.runs ?? []
  if (paragraph.applyToAll) return () => true
  // All pieces of an item with its own layout count as selected here. `selectedInItem` handles those that are selected
  // in part.
  const ranges = runs.map(run => run.getSelectedRange(run instanceof ItemLineRun))
  return (run, position) => {
    const [start = 0, end = 0] = ranges[run] ?? []
    return start <= position && position < end
  }
}

function markerRects({ parts, lines, listMarker: marker, layoutMemory }: CParagraph, partIndex: number): PageRect[] {
  const part = parts[partIndex]
  const line = marker && lines[marker.line]
  const range = marker && line?.ranges[marker.range]
  if (!part || !line || !range || part.firstLine > marker.line || part.lastLine < marker.line) return []
  const x = markerLeft(range, marker, layoutMemory?.props?.Bidi === true)
  return [{ x, y: part.y + line.top, width: marker.textWidth, height: line.bottom - line.top, page: part.page }]
}

/** Returns the positions of the selection's handles. Without a selection, both are at the cursor. */
export function selectionBounds(paragraph: CParagraph): SelectionBounds | undefined {
  const { selection, cursor } = paragraph
  const isUsed = selection.isUsed && !isSelectionEmpty(paragraph)
  const [from, to] = isUsed
    ? [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')]
    : [getContentPos(paragraph), getContentPos(paragraph)]
  const direction = from.compare(to) > 0 ? -1 : 1
  const [first, last] = direction < 0 ? [to, from] : [from, to]
  const [start, end] = [first, last].map((position, i): PageRect | undefined => {
    const place = placeAt(paragraph, position)
    if (!place) return undefined
    // The ends of a selection are shown at its first and last letter, even if a line or a text of the other direction
    // begins there.
    const side: Direction = i === 0 ? 1 : -1
    const shownIn = isUsed ? { ...getPositionLineRange(place.run, place.position, side), side } : cursor
    const point = cursorPoint(paragraph, place, shownIn)
    const line = point && paragraph.lines[point.line]
    const part = point && paragraph.parts[partIndexOfLine(paragraph, point.line)]
    if (!point || !line || !part) return undefined
    return { x: point.x, y: part.y + line.top, width: 0, height: line.bottom - line.top, page: part.page }
  })
  return start && end && { start, end, direction }
}
