/*
 * Checks which comment survives when cells are merged, what undo and redo bring back, where boxes,
 * markers and highlights are placed, and how a change waits for its lock. The tests start from
 * openSheet, which names comments after their cells, and then call the change functions directly
 * or go through a Commentator from openCommentator. That Commentator gets its cell positions from
 * the simple `view` and draws on a fake layer, which records shapes in `drawn`. Undo is checked by
 * comparing descriptions of the whole workbook from before and after.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import { commentDisplay } from '../../../common/base/comment-display'
import { resetEngine } from '../../../common/base/reset-engine'
import { UserInfoParser } from '../../../common/base/user-info-parser'
import { CellRectangle } from '../cell-rectangle'
import { SheetCoEditing } from '../co-editing/sheet-co-editing'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { addComment, addReply, keepOneCommentInRows, keepOneCommentOnMerge, removeComment } from './comment-changes'
import { CommentCoords } from './comment-coords'
import { CommentData } from './comment-data'
import { Commentator, type CommentLayer, type CommentView } from './commentator'

// Some tests change state that the whole engine shares, such as the author groups and
// `commentDisplay.isOn`.
afterEach(resetEngine)

/** Opens a sheet with comments on these cells. The id of each comment is the address of its cell. */
function openSheet(...cells: readonly string[]): Worksheet {
  const sheet = testWorkbook().sheets[0]!
  for (const id of cells) {
    const { r1: row, c1: column } = CellRectangle.fromA1(id)!
    // The unusual width of 10 makes this box recognisable after an undo.
    const coords = new CommentCoords({ row, column, width: 10 })
    // The part of the name before the invisible separator is the author's group, which decides who
    // may see the comment.
    addComment(sheet, new CommentData({ id, row, column, text: id, coords, userName: 'team\u2063Ann' }))
  }
  return sheet
}

const idsOf = ({ comments }: Worksheet): string[] => comments.map(({ id = '' }) => id)
const placesOf = ({ comments }: Worksheet): string[] =>
  comments.map(({ column = -1, row = -1 }) => new CellRectangle(column, row).toA1())

/** View with columns of 50 and rows of 20 pixels without zoom. In the file, the rows are half as high. */
const view: CommentView = {
  zoom: 2,
  pixelRatio: 1,
  // The first column begins at 30 and the first row at 10, so code that forgets to subtract the
  // start of the grid gets wrong results.
  columnLeft: column => 30 + column * 100,
  rowTop: row => 10 + row * 40,
  // 7.5 points are 10 pixels at 96 pixels per inch.
  rowPoints: () => 7.5,
  cellRect: (column, row) => ({ x: 30 + column * 100, y: 10 + row * 40, width: 100, height: 40 }),
  // Columns after J are out of view, so a comment on M1 has no visible part.
  getVisibleParts: ({ c1, r1, width, height }) =>
    c1 > 9
      ? []
      : [
          {
            left: c1 * 100,
            top: r1 * 40,
            width: width * 100,
            height: height * 40,
            clip: { left: 0, top: 0, right: 900, bottom: 900 },
          },
        ],
  scrollToCell() {},
  redraw() {},
}

/**
 * Markers and highlight share one layer here, so clearing either empties `drawn`. After `draw()`,
 * which handles the highlight last, the markers are therefore gone from the list.
 */
function openCommentator(sheet: Worksheet, shown = view): { commentator: Commentator; drawn: unknown[] } {
  const drawn: unknown[] = []
  const layer: CommentLayer = {
    setFillColor() {},
    fillRect: (...area) => void drawn.push(area),
    fillPolygon: points => void drawn.push(points.map(({ x, y }) => [x, y])),
    clip() {},
    save() {},
    restore() {},
    // Empties the array in place, because the caller holds a reference to it.
    clear: () => void (drawn.length = 0),
  }
  return {
    commentator: new Commentator(sheet, shown, { markers: layer, highlight: layer }, new SheetCoEditing()),
    drawn,
  }
}

describe('merging cells', () => {
  const range = new CellRectangle(1, 1, 4, 4)

  // In the first case C3 is kept although D2 is in a higher row and B4 further to the left. In the
  // second, B3 is kept although C3 comes before it in the list.
  test.each([
    [['C3', 'D2', 'B4'], 'C3'],
    [['C3', 'B3', 'E5'], 'B3'],
    [['D4', 'A1', 'B2'], 'B2'],
  ])('keeps one of the comments on %j and moves it to the first cell', (cells, keptId) => {
    const sheet = openSheet(...cells)
    const before = describeWorkbook(sheet.workbook)
    keepOneCommentOnMerge(sheet, range)
    // Skips the comment on A1, which is outside the merged range B2:E5 and has to survive.
    const [comment] = sheet.comments.filter(({ row = 0 }) => row > 0)
    expect([comment?.id, comment?.row, comment?.column]).toEqual([keptId, 1, 1])
    expect(sheet.comments).toHaveLength(cells.includes('A1') ? 2 : 1)
    sheet.workbook.history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  })

  test('row by row keeps one comment in each row', () => {
    const sheet = openSheet('C2', 'D2', 'D3', 'C9')
    keepOneCommentInRows(sheet, range)
    // C2 and D2 share a row, so one of them ends up on B2. D3 moves to B3, and C9 is below the
    // range.
    expect(placesOf(sheet).sort()).toEqual(['B2', 'B3', 'C9'])
  })

  test('leaves the comment on its cell if the sheet has comments that the user is not allowed to see', () => {
    const sheet = openSheet('C3', 'D4')
    addComment(sheet, new CommentData({ id: 'x', row: 9, column: 9, userName: 'secret\u2063Bob' }))
    // Set after the comments were added, so that the restriction applies to the merge alone.
    UserInfoParser.setAuthorGroups({ commentGroups: { view: ['team'] } })
    keepOneCommentOnMerge(sheet, range)
    // The comment on J10 is outside the merged range, but still keeps C3 from moving to B2. The
    // one on D4 is removed all the same.
    expect(placesOf(sheet)).toEqual(['C3', 'J10'])
  })
})

test('removed comments and replies are restored at the end of their lists', () => {
  const sheet = openSheet('A1', 'B2')
  const { history } = sheet.workbook
  addReply(sheet, sheet.comments[0]!, new CommentData({ id: 'r1', text: 'yes' }))
  addReply(sheet, sheet.comments[0]!, new CommentData({ id: 'r2', text: 'no' }))
  removeComment(sheet, sheet.comments[0]!.replies![0]!)
  history.undo()
  expect(sheet.comments[0]!.replies!.map(({ id, level }) => [id, level])).toEqual([
    ['r2', 1],
    ['r1', 1],
  ])
  // This is still A1; the undo above changed the order of its replies, not that of the comments.
  removeComment(sheet, sheet.comments[0]!)
  history.undo()
  expect(idsOf(sheet)).toEqual(['B2', 'A1'])
  expect(sheet.comments[1]!.coords?.width).toBe(10)
  history.redo()
  // Redo has to find A1 by something other than its index, since undo put it in another place.
  expect(idsOf(sheet)).toEqual(['B2'])
})

test('undo restores the box of a comment that was changed and moved', () => {
  const sheet = openSheet('A1')
  const { commentator } = openCommentator(sheet)
  const before = describeWorkbook(sheet.workbook)
  // Without `move`, the row and column in the data would be ignored. The data has no user name, so
  // the old one must be kept.
  commentator.changeComment('A1', new CommentData({ text: 'new', row: 5, column: 2 }), { move: true })
  const after = describeWorkbook(sheet.workbook)
  const [moved] = sheet.comments
  expect([moved?.text, moved?.userName, placesOf(sheet)[0]]).toEqual(['new', 'team\u2063Ann', 'C6'])
  // The box begins 14 pixels after column C and 11 pixels above row 6. In the file, columns are 50 pixels wide and rows
  // 10 pixels high.
  const { leftColumn, leftOffset, topRow, topOffset, rightColumn, bottomRow, width } = moved!.coords!
  // Row 6 begins at 50 in the file, so the top is at 39, which is 9 pixels into row index 3. The
  // bottom is at 39 + 79 = 118, in row index 11. The right edge is at 150 + 14 + 144 = 308, in
  // column index 6.
  expect([leftColumn, leftOffset, topRow, topOffset, rightColumn, bottomRow]).toEqual([3, 14, 3, 9, 6, 11])
  expect(width).toBeCloseTo(38.1)
  sheet.workbook.history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
  sheet.workbook.history.redo()
  expect(describeWorkbook(sheet.workbook)).toBe(after)
})

test('the box of a new comment covers the same cells on every screen, and never begins outside the sheet', () => {
  const sheet = openSheet('C6', 'A1')
  const boxes = [1, 3].map(pixelRatio => {
    const sharp = {
      ...view,
      pixelRatio,
      // The start of the grid is scaled too, as it would be on a screen with three times the
      // pixels.
      columnLeft: (column: number) => view.columnLeft(column) * pixelRatio,
      rowTop: (row: number) => view.rowTop(row) * pixelRatio,
    }
    const { commentator } = openCommentator(sheet, sharp)
    for (const comment of sheet.comments) commentator.placeNewCommentBox(comment)
    return sheet.comments.map(({ coords }) => coords?.toObject())
  })
  expect(boxes[1]).toEqual(boxes[0])
  // The box of A1 would begin 11 pixels above the sheet, so its top is limited to 0.
  expect(boxes[0]?.[1]).toMatchObject({ topRow: 0, topOffset: 0, top: 0 })
})

test('if a lock is refused, the comment is not changed and nothing is recorded', () => {
  const sheet = openSheet('A1')
  const { history } = sheet.workbook
  const steps = history.points.length
  const { requestLocks } = coEditing
  // Refuses before `requestLocks` returns, which is the case that changeComment can report with
  // false.
  coEditing.requestLocks = (_ids, done) => done(false)
  const isChanged = openCommentator(sheet).commentator.changeComment('A1', new CommentData({ text: 'new' }))
  coEditing.requestLocks = requestLocks
  expect([isChanged, sheet.comments[0]!.text, history.points.length]).toEqual([false, 'A1', steps])
})

test('changing a comment also succeeds if the lock is granted later', () => {
  const sheet = openSheet('A1')
  const { requestLocks } = coEditing
  let grant = (): void => undefined
  // Keeps the answer for later. Until `grant` runs, changeComment has seen no refusal and returns
  // true, but the text is still the old one.
  coEditing.requestLocks = (_ids, done) => (grant = () => done(true))
  const isChanged = openCommentator(sheet).commentator.changeComment('A1', new CommentData({ text: 'new' }))
  coEditing.requestLocks = requestLocks
  expect([isChanged, sheet.comments[0]!.text]).toEqual([true, 'A1'])
  grant()
  expect(sheet.comments[0]!.text).toBe('new')
})

test('only the first comment of a merged area can be found, even if it is hidden', () => {
  const sheet = openSheet('B2', 'C3')
  sheet.merges.add(new CellRectangle(1, 1, 2, 2), undefined)
  const { commentator } = openCommentator(sheet)
  // A solved comment counts as hidden here. `noLock` makes the change happen at once.
  commentator.changeComment('B2', new CommentData({ solved: true }), { noLock: true })
  const cell = { row: 2, column: 2 }
  expect(commentator.findCommentAt(cell)?.id).toBe('B2')
  // The comment on C3 is not offered as a replacement for the hidden one on B2.
  expect(commentator.findCommentAt(cell, { respectHidden: true })).toBeNull()
  expect(commentator.findCommentAt({ row: 7, column: 7 })).toBeNull()
})

test('the marker of a merged area is in its upper right corner, and hidden cells and comments have none', () => {
  const sheet = openSheet('B2', 'M1')
  sheet.merges.add(new CellRectangle(1, 1, 3, 2), undefined)
  addComment(sheet, new CommentData({ id: 'book', document: true }))
  const { getVisibleParts } = view
  const { commentator, drawn } = openCommentator(sheet, {
    ...view,
    // Column D, the last one of the merged area, is hidden.
    getVisibleParts: cells => (cells.c1 === 3 ? [] : getVisibleParts(cells)),
  })
  commentator.drawMarkers()
  // The area B2:D3 ends at 400, and the marker is 6 * 2 = 12 pixels wide and high. It reaches from
  // 400 - 13 to 400 - 1. It is drawn although D is hidden, because the visible parts are requested
  // for the whole area.
  expect(drawn).toEqual([
    [
      [387, 40],
      [399, 40],
      [399, 52],
    ],
  ])
  // The anchor belongs to the corner cell D2, not to the whole area: x is 30 + 300, and y is 10 +
  // 40 plus half of the height of 40.
  expect(commentator.getCommentAnchor(sheet.comments[0]!)).toEqual({ leftX: 330, rightX: 430, middleY: 70 })
  commentator.highlightComment('B2')
  expect(drawn).toEqual([[100, 40, 299, 79]])
  commentDisplay.isOn = false
  commentator.drawMarkers()
  expect(drawn).toEqual([])
})

test('the highlight of a comment moves with its cell, and ends when another cell becomes active', () => {
  const sheet = openSheet('B2', 'C3')
  let scrolled = 0
  const { getVisibleParts } = view
  const { commentator, drawn } = openCommentator(sheet, {
    ...view,
    // Imitates scrolling: B2 is shown three rows further down, at 4 * 40 = 160.
    getVisibleParts: ({ c1, r1 }) => getVisibleParts(new CellRectangle(c1, r1 + scrolled)),
  })
  sheet.selection.reset(new CellRectangle(1, 1))
  commentator.highlightComment('B2')
  scrolled = 3
  commentator.draw()
  commentator.followActiveCell()
  // B2 is still the active cell, so followActiveCell left the highlight alone.
  expect(drawn).toEqual([[100, 160, 99, 39]])
  sheet.selection.reset(new CellRectangle(2, 2))
  commentator.followActiveCell()
  commentator.draw()
  expect(drawn).toEqual([])
})
