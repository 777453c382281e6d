/*
 * Opens generated PDF files with line annotations, moves or edits the lines, and checks the
 * resulting fields and rendered pixels. Pages are rendered at 300 by 400 pixels, one per point, so
 * pixel positions can be read as points from the top left. The `L` and `Rect` entries count from
 * the bottom instead: y = 280 in the file is 120 in the editor. Several tests save and reopen the
 * file first, so that they see what was really written.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { selectDrawing } from '../../common/drawing/control/selection/selection'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { allAnnotations, annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { pdfOf } from '../module/pdf-files.test-model'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'

beforeEach(resetEngine)

/**
 * Millimetres per point. Drawings are placed in mm, so `10 * mm` is a distance of 10 points, and
 * dividing by it gives points again.
 */
const mm = 25.4 / 72

test('a line keeps its dashes and filled endings when it is moved', async () => {
  const file = await pdfOf({})
  const looks = { C: [1, 0, 0], IC: [0, 1, 0], BS: { W: 2, S: 'D', D: [6, 4] } }
  annotate(file, 'Line', { Rect: [50, 180, 250, 220], L: [60, 200, 240, 200], LE: ['None', 'Square'], ...looks })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const { controller } = editor.document.pageDrawings
  selectDrawing(controller, allAnnotations(editor)[0]!.drawing!, 0)
  moveSelectionBy(controller, 0, 10 * mm)
  const again = await openInEditor(await editor.writeFile())
  const { border, interiorColor } = allAnnotations(again)[0]!.props
  expect([border!.width, border!.dashes, interiorColor]).toEqual([2, [6, 4], [0, 1, 0]])
  const { data, width } = again.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  // A pixel takes 4 bytes, of which the first three are compared as red, green and blue.
  const colorAt = (left: number, top: number) => [...data.subarray(4 * (top * width + left)).subarray(0, 3)]
  // The line is at y = 210. From x = 60, it has dashes of 6 points and gaps of 4 points.
  expect([colorAt(62, 210), colorAt(67, 210), colorAt(72, 210)]).toEqual([
    [255, 0, 0],
    [255, 255, 255],
    [255, 0, 0],
  ])
  // The square ending is centred on the line's end at x = 240, so this pixel shows its interior
  // colour rather than the red of the stroke.
  expect(colorAt(240, 210)).toEqual([0, 255, 0])
})

test('the caption moves together with its line', async () => {
  const file = await pdfOf({})
  const { context } = file
  // The caption is a red box above the line.
  const look = context.flateStream('1 0 0 rg 40 10 20 10 re f', {
    Type: 'XObject',
    Subtype: 'Form',
    BBox: [0, 0, 100, 20],
  })
  // PDF streams must be indirect objects, so the form is registered and the appearance refers to
  // it.
  const AP = { N: context.register(look) }
  annotate(file, 'Line', { Rect: [50, 300, 150, 320], L: [50, 305, 150, 305], Cap: true, Contents: '(5 m)', AP })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  // Tests the green byte at x = 100, which is 255 on white paper and 0 in the red box.
  const isRed = ({ viewer }: typeof editor, top: number) =>
    viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!.data[4 * (top * 300 + 100) + 1]! < 128
  const { controller } = editor.document.pageDrawings
  selectDrawing(controller, allAnnotations(editor)[0]!.drawing!, 0)
  moveSelectionBy(controller, 0, 100 * mm)
  // The box fills y = 10 to 20 of a form placed at 300 to 320, so it is 80 to 90 from the top, and
  // 180 to 190 after the move by 100. The first probe proves that no copy stays behind.
  expect([isRed(editor, 85), isRed(editor, 185)]).toEqual([false, true])
  const again = await openInEditor(await editor.writeFile())
  expect([isRed(again, 85), isRed(again, 185)]).toEqual([false, true])
})

test('the rectangle of a line includes its arrow heads', async () => {
  const file = await pdfOf({})
  annotate(file, 'Line', { L: [100, 300, 150, 300], LE: ['OpenArrow', 'OpenArrow'] })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [line] = allAnnotations(editor)
  const frame = { x: 100 * mm, y: 100 * mm, extX: 100 * mm, extY: 0, rot: 0, flipH: false, flipV: false }
  editor.document.pageDrawings.runStep(0, () => writeFrame(line!.drawing!, frame))
  // The line now runs from 100 to 200 at y = 100. An open arrow counts as 6 line widths, so with
  // the default width of 1 it reaches 3 points to every side of its end.
  expect(line!.props.rect!.map(length => Math.round(length * 10) / 10)).toEqual([97, 97, 203, 103])
})

test('leader lines stay when an end of their line is dragged', async () => {
  const file = await pdfOf({})
  // The line is 30 points above the measured points. The leader lines begin 5 points above these, and end 10 points
  // above the line.
  const leaders = { LL: 25, LLO: 5, LLE: 10 }
  annotate(file, 'Line', { Rect: [50, 280, 150, 330], L: [50, 280, 150, 280], C: [1, 0, 0], BS: { W: 2 }, ...leaders })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [line] = allAnnotations(editor)
  const { drawing } = line!
  // The measured points are 120 from the top, and 25 + 5 = 30 points of leader length and offset
  // put the visible line at 90. The drawing has the position of that line, not of the measured
  // points.
  expect([drawing!.x / mm, drawing!.y / mm].map(Math.round)).toEqual([50, 90])
  const frame = { x: 50 * mm, y: 90 * mm, extX: 150 * mm, extY: 0, rot: 0, flipH: false, flipV: false }
  editor.document.pageDrawings.runStep(0, () => writeFrame(drawing!, frame))
  // Only the right end was dragged, from 150 to 200. The distance of 30 is taken off again, so the
  // measured points stay at 120.
  expect(line!.props.points!.map(Math.round)).toEqual([50, 120, 200, 120])
  const again = await openInEditor(await editor.writeFile())
  const { data, width } = again.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  const isRed = (left: number, top: number) => data[4 * (top * width + left) + 1]! < 128
  // The right leader line runs from 115 up to 80, so 75 is beyond its end, 100 is on it and 118 is
  // in the space before the measured point. It is centred on x = 200, hence the two pixel columns.
  const [above, onLeader, free] = [75, 100, 118].map(top => isRed(199, top) || isRed(200, top))
  expect([isRed(125, 90), above, onLeader, free]).toEqual([true, false, true, false])
  // Between the visible line at 90 and the leader's end at 80, this is the extension of 10 points.
  expect(isRed(199, 82) || isRed(200, 82)).toBe(true)
})

test('a caption interrupts its line, and changes with the text of the comment', async () => {
  const file = await pdfOf({})
  annotate(file, 'Line', { L: [50, 280, 250, 280], C: [1, 0, 0], BS: { W: 2 }, Cap: true, Contents: '(5 m)' })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [line] = allAnnotations(editor)
  const written = new zyl_CCommentData(line!.props.comment, line!.id)
  written.zyl_putText('5 metres')
  editor.zyl_changeComment(line!.id, written)
  const again = await openInEditor(await editor.writeFile())
  const { data, width } = again.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  const isRed = (left: number) => data[4 * (120 * width + left) + 1]! < 128
  // The line goes from 50 to 250, so its caption is centred at 150. The pixels at 60 and 240
  // belong to the two pieces beside the gap.
  expect([60, 150, 240].map(isRed)).toEqual([true, false, true])
})
