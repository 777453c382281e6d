/*
 * Checks how pictures and tables change when they are copied from one document and pasted into
 * another with less room, or into a table cell. Each test builds a source editor, adds pictures,
 * copies everything and pastes it, mostly into a new portrait document. The results are compared
 * as left and right edges in whole millimetres, read after a completed layout. Where heights
 * matter, they are compared with the bounds of the cell instead.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { resetEngine } from '../../common/base/reset-engine'
import { moveCursorToEnd } from '../blocks/container-cursor'
import { allDrawings, graphicOf } from '../drawings/drawing-holders'
import { drawingsOf } from '../drawings/drawings-manager'
import { scaleDrawing } from '../../common/drawing/control/commands/fit-drawing'
import { insertPictures } from '../drawings/insert-drawing'
import { finishLayout } from '../layout/layout-slices'
import { PageOrientation } from '../sections/section-settings'
import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingRelationH,
  DrawingRelationV,
} from '../text/floating/drawing-position'
import { CDrawingPlacement, DrawingType, WrapKind } from '../text/floating/paragraph-drawing'
import type { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  installTestPhone()
})

/**
 * Adds a picture at the cursor. It floats at this distance from the edges of the page, in mm, if that is given. `from`
 * is another reference for its height.
 */
function addPicture(
  { document }: WordEditor,
  width: number,
  position?: { readonly x: number; readonly y: number; readonly wrap?: WrapKind; readonly from?: DrawingRelationV },
): void {
  // The new drawing is found by comparing with the earlier ones, because the list isn't in order
  // of insertion: a picture in a table can come before an older one.
  const before = new Set(allDrawings(document))
  document.runAction(0, () =>
    insertPictures(drawingsOf(document)!, [{ src: 'a.png', Image: { width, height: width / 4 } }]),
  )
  const drawing = allDrawings(document).find(drawing => !before.has(drawing))!
  document.drawings?.leave()
  if (!position) return
  // The position is set only after the insertion, so a large picture has already been reduced to
  // the room at the cursor. A width of 100 becomes about 26 mm.
  drawing.placement = new CDrawingPlacement({
    DrawingType: DrawingType.Anchor,
    WrapKind: position.wrap ?? WrapKind.Square,
    PositionH: new CDrawingPositionH({ RelativeFrom: DrawingRelationH.page, Value: position.x }),
    PositionV: new CDrawingPositionV({ RelativeFrom: position.from ?? DrawingRelationV.page, Value: position.y }),
  }).share()
}

/**
 * The selection remains after copying, so a paste into the same editor replaces what was copied.
 */
async function copyAll(editor: WordEditor): Promise<void> {
  editor.zyl_selectAll()
  await editor.zyl_Copy()
}

/** Returns the edges of all drawings on their page, in whole mm. */
const edgesIn = ({ document }: WordEditor) => {
  // The placement was assigned directly to the drawing, so everything is laid out again before
  // bounds are read.
  document.markAllChanged()
  finishLayout(document)
  return allDrawings(document).map(drawing => {
    const { left, right } = graphicOf(drawing)!.bounds
    return [left, right].map(Math.round)
  })
}

test('pictures from a landscape page stay in their cells and on the paper', async () => {
  const wide = editorWith('|')
  wide.zyl_setPageSetup({ orientation: PageOrientation.Landscape })
  addPicture(wide, 2000, { x: 0, y: 100 })
  wide.zyl_addTable(2, 1)
  addPicture(wide, 2000)
  // The picture in the cell comes first, although it was added last.
  expect(edgesIn(wide)).toEqual([
    [27, 147],
    [0, 246],
  ])
  await copyAll(wide)
  const editor = editorWith('|')
  await editor.zyl_Paste()
  // The table shrinks from about 246 mm to the text width of about 159 mm, and its picture by the
  // same factor: 119 mm become 77. The floating picture may use the whole paper, so it ends at
  // 210.
  expect(edgesIn(editor)).toEqual([
    [27, 104],
    [0, 210],
  ])
})

test('floating pictures in the cells of a table stay there if the table was copied from a landscape page', async () => {
  const wide = editorWith('|')
  wide.zyl_setPageSetup({ orientation: PageOrientation.Landscape })
  wide.zyl_addTable(2, 1)
  addPicture(wide, 200, { x: 60, y: 0 })
  // In the cell, the distance of 60 counts from the cell's left edge at about 25, not from the
  // page.
  expect(edgesIn(wide)).toEqual([[85, 138]])
  await copyAll(wide)
  const editor = editorWith('|')
  await editor.zyl_Paste()
  // Where the cell is two thirds as wide, so are the picture and its distance from the left.
  expect(edgesIn(editor)).toEqual([[64, 98]])
})

test.each([
  ['a small', 100, [75, 101]],
  ['a wide', 500, [25, 101]],
])('%s floating picture that is pasted into a table cell stands inside it', async (_, width, edges) => {
  const source = editorWith('|')
  addPicture(source, width, { x: 120, y: 200 })
  const copied = edgesIn(source)
  await copyAll(source)
  const editor = editorWith('|')
  const { document } = editor
  editor.zyl_addTable(2, 1)
  await editor.zyl_Paste()
  // The distance of 120 is limited to the free width of the cell, so the small picture ends at its
  // right edge. The wide one is first reduced to the cell's width, which leaves no free width, so
  // it starts at the left.
  expect(edgesIn(editor)).toEqual([edges])
  const [cell] = document.paragraphs[0]!.parent!.getCellBounds!(0)
  const { top, bottom } = graphicOf(allDrawings(document)[0]!)!.bounds
  expect([cell!.top <= top, bottom <= cell!.bottom]).toEqual([true, true])
  // Below the table, it stands where it was copied.
  moveCursorToEnd(document)
  await editor.zyl_Paste()
  // A floating picture outside a cell is only moved if its left edge is beyond the paper. Here
  // that edge is at 120 of 210, so even the wide picture stays.
  expect(edgesIn(editor)).toEqual([edges, ...copied])
})

// Without text, the distance of 100 is dropped, because it would only make the cell higher.
test.each([
  ['', 0],
  ['text beside it', 100],
])('a picture far below its paragraph, copied with %j, is pasted into a table cell %i mm below', async (text, down) => {
  const source = editorWith(`${text}|`)
  addPicture(source, 100, { x: 20, y: 100, from: DrawingRelationV.paragraph })
  await copyAll(source)
  const editor = editorWith('|')
  const { document } = editor
  editor.zyl_addTable(2, 1)
  await editor.zyl_Paste()
  // Called only for the layout, without which the bounds below would be out of date.
  edgesIn(editor)
  const [cell] = document.paragraphs[0]!.parent!.getCellBounds!(0)
  expect(Math.round(graphicOf(allDrawings(document)[0]!)!.bounds.top - cell!.top)).toBe(down)
})

test('a picture in front of the text stays on the paper, even if it was copied from the edge of a larger page', async () => {
  const wide = editorWith('|')
  wide.zyl_setPageSetup({ orientation: PageOrientation.Landscape })
  addPicture(wide, 100, { x: 250, y: 160, wrap: WrapKind.None })
  expect(edgesIn(wide)).toEqual([[250, 276]])
  await copyAll(wide)
  const editor = editorWith('|')
  await editor.zyl_Paste()
  // The left edge at 250 is beyond the paper's width of 210, so the picture is moved until its
  // right edge is at 210.
  expect(edgesIn(editor)).toEqual([[184, 210]])
})

test('a background that is slightly larger than the paper keeps its size', async () => {
  const editor = editorWith('|')
  addPicture(editor, 100, { x: -5, y: 0, wrap: WrapKind.None })
  const [background] = allDrawings(editor.document)
  // Makes the picture 220 mm wide, so that it extends 5 mm beyond both sides of the paper. That is
  // just the limit: 210 plus twice the 5 mm by which it begins outside.
  scaleDrawing(graphicOf(background!)!, 220 / background!.width)
  background!.onDrawingResized()
  const edges = edgesIn(editor)
  expect(edges).toEqual([[-5, 215]])
  await copyAll(editor)
  await editor.zyl_Paste()
  expect(edgesIn(editor)).toEqual(edges)
})
