/**
 * Ranges that are marked on the grid in addition to the user's own selection: selections of other users, and
 * highlights.
 */
import { decodeBase64 } from '../../../common/base/base64'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { userColorFromText } from '../../../common/base/user-color'
import { CellRectangle, wholeSheet } from '../../model/cell-rectangle'
import { sheetSeams } from '../../model/sheet-seams'
import { outlineRange, OutlinePart } from '../sheet-painting/range-outlines'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { BookView } from './book-view'

interface ForeignSelection {
  readonly sheetId: string
  readonly ranges: readonly CellRectangle[]
}

interface Highlight {
  readonly range: CellRectangle
  /** Colour as 0xRRGGBB. */
  readonly color: number
}

export class MarkedRanges {
  private readonly view: BookView
  /** Selections of other users, by user id. */
  private readonly foreign = new Map<string, ForeignSelection>()
  private readonly highlights = new Map<string, readonly Highlight[]>()

  constructor(view: BookView) {
    this.view = view
  }

  /**
   * Shows the selection of another user. `text` has the form "text cursor,cells", where at most one part is not empty.
   * If both are empty, the old mark is removed. Text cursors in drawings are not shown.
   */
  showForeignCursor(text: string, userId: string): void {
    if (userId === sheetSeams.getCurrentUserId()) return
    const [inDrawing, cells] = text.split(',', 2)
    const selection = !inDrawing && cells !== undefined ? readSelection(cells) : undefined
    if (selection) this.foreign.set(userId, selection)
    else this.foreign.delete(userId)
    this.view.requestMarks()
  }

  /**
   * Marks a range until `removeHighlights()` is called with the same key. Cells that already have this colour under
   * this key are not marked twice.
   */
  addHighlightRange(key: string, range: CellRectangle | undefined, color: number): void {
    if (!range) return
    const marked = this.highlights.get(key) ?? []
    const pieces = marked
      .filter(other => other.color === color)
      .reduce<readonly CellRectangle[]>((left, other) => left.flatMap(piece => piece.difference(other.range)), [range])
    this.highlights.set(key, [...marked, ...pieces.map(piece => ({ range: piece, color }))])
    this.view.requestMarks()
  }

  removeHighlights(key: string): void {
    if (this.highlights.delete(key)) this.view.requestMarks()
  }

  draw(sheetView: SheetGridView): void {
    for (const [userId, { sheetId, ranges }] of this.foreign) {
      if (sheetId !== sheetView.model.id) continue
      const color = userColorFromText(userId, true)
      for (const range of ranges) outlineRange(sheetView, range, OutlinePart.Selection, color)
    }
    for (const marked of this.highlights.values()) {
      for (const { range, color } of marked) outlineRange(sheetView, range, OutlinePart.Selection, color)
    }
  }
}

/** Reads a received selection, which has four numbers for each range. Ranges are cropped to the sheet. */
function readSelection(text: string): ForeignSelection | undefined {
  const bytes = decodeBase64(text)
  if (!bytes) return undefined
  const reader = new BinaryStreamReader(bytes)
  const sheetId = reader.readString()
  reader.readBool()
  const numbers = reader.readString().split(',').map(Number)
  const ranges: CellRectangle[] = []
  for (let i = 0; i + 4 <= numbers.length; i += 4) {
    const [c1 = 0, r1 = 0, c2 = 0, r2 = 0] = numbers.slice(i, i + 4)
    const range = [c1, r1, c2, r2].every(Number.isSafeInteger) ? new CellRectangle(c1, r1, c2, r2) : undefined
    const onSheet = range?.normalise().intersection(wholeSheet)
    if (onSheet) ranges.push(onSheet)
  }
  return reader.damaged ? undefined : { sheetId, ranges }
}
