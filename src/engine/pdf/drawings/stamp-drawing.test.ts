/*
 * Checks that moving, resizing or rotating a stamp's drawing also changes the picture rendered on
 * the page and the annotation written to the file. Each test builds a small PDF with red pictures,
 * opens it in an editor and samples pixels after each change. The saved bytes are then opened
 * again, and another library reads the rectangle. Undoing the changes must give back the original
 * bytes, so the steps within a test depend on their order.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { selectDrawing } from '../../common/drawing/control/selection/selection'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { allAnnotations, annotate, openInEditor, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import { pdfOf } from '../module/pdf-files.test-model'
import { zyl_CImgProperty } from '../../common/drawing/control/commands/interface-records'

beforeEach(resetEngine)

/**
 * Millimetres per point: drawings are measured in mm, files and sampled pixels in points.
 */
const mm = 25.4 / 72

test('the picture of a stamp moves and grows with the stamp', async () => {
  const file = await pdfOf({})
  const { context } = file
  const look = context.flateStream('1 0 0 rg 0 0 60 40 re f', {
    Type: 'XObject',
    Subtype: 'Form',
    BBox: [0, 0, 60, 40],
  })
  annotate(file, 'Stamp', { Rect: [50, 280, 110, 320], AP: { N: context.register(look) } })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  const { controller } = editor.document.pageDrawings
  const isRed = ({ viewer }: typeof editor, left: number, top: number) => {
    const { data } = viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
    // Reads the green byte of a four-byte pixel: about 0 in red, 255 on the white background. At
    // 300 by 400 pixels, one pixel is one point.
    return data[4 * (top * 300 + left) + 1]! < 128
  }
  // Samples points just inside the original upper left corner, the moved one, and the lower right
  // corner after enlarging.
  const corners = (of: typeof editor) => [isRed(of, 52, 82), isRed(of, 152, 82), isRed(of, 268, 158)]
  expect(corners(editor)).toEqual([true, false, false])
  selectDrawing(controller, allAnnotations(editor)[0]!.drawing!, 0)
  moveSelectionBy(controller, 100 * mm, 0)
  expect(corners(editor)).toEqual([false, true, false])
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Width: 120 * mm, Height: 80 * mm }))
  expect(corners(editor)).toEqual([false, true, true])

  const saved = await editor.writeFile()
  const [stamp] = await readByOtherLibrary(saved)
  // File positions count upwards from the bottom of the 400-point page, so 80 to 160 from the top
  // becomes 240 to 320.
  expect([...stamp!.rect].map(Math.round)).toEqual([150, 240, 270, 320])
  expect(corners(await openInEditor(saved))).toEqual([false, true, true])
  editor.zyl_undo()
  editor.zyl_undo()
  expect(corners(editor)).toEqual([true, false, false])
  expect(await editor.writeFile()).toEqual(bytes)
})

test('the picture of a stamp rotates with it, and stays upright in another stamp that shares the picture', async () => {
  const file = await pdfOf({})
  const { context } = file
  // The left half of the picture is red.
  const look = { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 60, 40] }
  // Both stamps refer to this one stream, so rotating the first must not alter the stream itself.
  const AP = { N: context.register(context.flateStream('1 0 0 rg 0 0 30 40 re f', look)) }
  annotate(file, 'Stamp', { Rect: [50, 280, 110, 320], AP })
  annotate(file, 'Stamp', { Rect: [200, 280, 260, 320], AP })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  const isRed = ({ viewer }: typeof editor, left: number, top: number) => {
    const { data } = viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
    return data[4 * (top * 300 + left) + 1]! < 128
  }
  // Whether each stamp is red to the left of its middle, to the right, above and below.
  const halves = (of: typeof editor) =>
    [80, 230].map(x => [isRed(of, x - 15, 100), isRed(of, x + 15, 100), isRed(of, x, 80), isRed(of, x, 120)])
  const upright = [true, false, false, false]
  const turn = (of: typeof editor, rot: number) => {
    const [stamp] = allAnnotations(of)
    const frame = { x: 50 * mm, y: 80 * mm, extX: 60 * mm, extY: 40 * mm, rot, flipH: false, flipV: false }
    // The step matters: when it ends, runStep passes the changed frame on to the annotation's
    // fields.
    of.document.pageDrawings.runStep(0, () => writeFrame(stamp!.drawing!, frame))
    return halves(of)[0]
  }
  expect(turn(editor, Math.PI / 2)).toEqual([false, false, true, false])
  const saved = await editor.writeFile()
  const [stamp] = await readByOtherLibrary(saved)
  // The centre stays at (80, 100) from the top left while 60 by 40 becomes 40 by 60, giving 60 to
  // 100 across and 70 to 130 down.
  expect([...stamp!.rect].map(Math.round)).toEqual([60, 270, 100, 330])
  editor.zyl_undo()
  expect(halves(editor)).toEqual([upright, upright])
  expect(await editor.writeFile()).toEqual(bytes)

  const again = await openInEditor(saved)
  expect(halves(again)).toEqual([[false, false, true, false], upright])
  expect(allAnnotations(again)[0]!.drawing!.rot).toBeCloseTo(Math.PI / 2)
  expect(await again.writeFile()).toEqual(saved)
  expect(turn(again, 0)).toEqual(upright)
  expect(halves(await openInEditor(await again.writeFile()))).toEqual([upright, upright])
})
