import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { moveSelectionBy } from '../../common/drawing/control/committed-moves'
import { writeFrame } from '../../common/drawing/control/written-frame'
import { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { zyl_CStroke } from '../../common/drawing/format/stroke-conversion'
import { c_oZylStrokeType } from '../../common/base/constants/drawing-codes'
import { zyl_CImgProperty } from '../../common/drawing/control/interface-records'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection'
import type { CShapeGroup } from '../../common/drawing/objects/shape-group'
import type { CTableFrame } from '../../common/drawing/objects/table-frame'
import { allAnnotations, annotate, openInEditor, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import { pdfOf } from '../module/pdf-files.test-model'

beforeEach(resetEngine)

const mm = 25.4 / 72

test('a shape is a stamp for other programs, and a shape again here', async () => {
  const bytes = new Uint8Array(await (await pdfOf({ lines: ['Text'] })).save())
  const editor = await openInEditor(bytes)
  editor.AddShapeOnCurrentPage('ellipse')
  const [shape] = editor.document.pages[0]!.objects.drawings
  const saved = await editor.writeFile()
  const [stamp] = await readByOtherLibrary(saved)
  expect([stamp!.subtype, stamp!.hasAppearance]).toEqual(['Stamp', true])
  expect(stamp!.rect[0]).toBeCloseTo(shape!.bounds.left, 1)

  const again = await openInEditor(saved)
  expect(allAnnotations(again)).toEqual([])
  const [read] = again.document.pages[0]!.objects.drawings
  expect(read!.drawing!.props.spPr.geometry!.preset).toBe('ellipse')
  expect(await again.writeFile()).toEqual(saved)
  const { controller } = again.document.pageDrawings
  selectDrawing(controller, read!.drawing!, 0)
  moveSelectionBy(controller, 10, 0)
  const [moved] = await readByOtherLibrary(await again.writeFile())
  expect(moved!.rect[0]! - stamp!.rect[0]!).toBeCloseTo(10 / mm, 1)
  again.zyl_removeSelectedDrawings()
  expect(await readByOtherLibrary(await again.writeFile())).toEqual([])
  again.zyl_undo()
  again.zyl_undo()
  expect(await again.writeFile()).toEqual(saved)
})

test.each([
  ['Square', { C: [1, 0, 0] }, {}],
  ['Line', { L: [60, 290, 90, 300], LE: ['None', 'OpenArrow'] }, { lineCoordinates: [88.3, 290, 118.3, 300] }],
  ['PolyLine', { Vertices: [60, 290, 90, 300, 95, 285] }, {}],
  ['Ink', { InkList: [[60, 290, 70, 300, 80, 285]] }, {}],
])('what is dragged of a %s is what the file has afterwards, and undone', async (type, fields, expected) => {
  const file = await pdfOf({})
  annotate(file, type, fields)
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  const [annotation] = allAnnotations(editor)
  const { controller } = editor.document.pageDrawings
  selectDrawing(controller, annotation!.drawing!, 0)
  moveSelectionBy(controller, 10, 0)
  const [before] = await readByOtherLibrary(bytes)
  const [after] = await readByOtherLibrary(await editor.writeFile())
  const middle = ({ rect }: { readonly rect: readonly number[] }) => (rect[0]! + rect[2]!) / 2
  if (type === 'Square') expect(middle(after!) - middle(before!)).toBeCloseTo(10 / mm, 1)
  expect(after!.hasAppearance).toBe(true)
  for (const [name, value] of Object.entries(expected)) {
    expect(Array.from(Reflect.get(after!, name) as Iterable<number>, length => Math.round(length * 10) / 10)).toEqual(
      value,
    )
  }
  clearSelection(controller)
  editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
})

test('a stroke of the pen is an ink annotation, which the eraser takes away', async () => {
  const bytes = new Uint8Array(await (await pdfOf({ lines: ['Text'] })).save())
  const editor = await openInEditor(bytes)
  const { pageDrawings: drawings, pages } = editor.document
  const page = pages[0]!
  const stroke = Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_COLOR, width: 1 })
  stroke.color = new zyl_CColor(200, 30, 30)
  const drag = (...points: readonly (readonly [number, number])[]) => {
    const [[x, y], ...others] = points as [readonly [number, number]]
    drawings.press(page, { x, y, presses: 1, extend: false, isFinger: true })
    for (const [left, top] of others as typeof points) drawings.drag(page, { x: left, y: top })
    const [right, bottom] = points.at(-1)!
    drawings.release(page, { x: right, y: bottom })
  }
  editor.zyl_StartDrawInk(stroke)
  drag([100, 100], [130, 120], [160, 100], [190, 130])
  editor.zyl_StopInkDrawer()
  expect(editor.document.pages[0]!.objects.drawings).toEqual([])
  const saved = await editor.writeFile()
  const [ink] = await readByOtherLibrary(saved)
  expect([ink!.subtype, ink!.hasAppearance, [...ink!.color]]).toEqual(['Ink', true, [200, 30, 30]])
  expect(ink!.rect[0]).toBeGreaterThan(95)
  expect(ink!.rect[2]).toBeLessThan(195)

  const again = await openInEditor(saved)
  expect(again.zyl_HaveInks()).toBe(true)
  again.zyl_RemoveAllInks()
  expect(await readByOtherLibrary(await again.writeFile())).toEqual([])
  again.zyl_undo()
  expect(await again.writeFile()).toEqual(saved)
  editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
  editor.zyl_redo()
  expect((await readByOtherLibrary(await editor.writeFile()))[0]!.rect).toEqual(ink!.rect)
})

test('a new text box waits for its text', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  editor.AddShapeOnCurrentPage('textRect')
  const { activeText } = editor.drawings
  expect(activeText).toBe(editor.document.pages[0]!.objects.drawings[0]!.drawing)
})

test('dashes and filled line ends stay when a line is moved', async () => {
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
  const colorAt = (left: number, top: number) => [...data.subarray(4 * (top * width + left)).subarray(0, 3)]
  // The line is at 210 from above; after 60 there are 6 points of a dash and 4 of a gap.
  expect([colorAt(62, 210), colorAt(67, 210), colorAt(72, 210)]).toEqual([
    [255, 0, 0],
    [255, 255, 255],
    [255, 0, 0],
  ])
  expect(colorAt(240, 210)).toEqual([0, 255, 0])
})

test('a stamp is moved and made larger with its picture', async () => {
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
    return data[4 * (top * 300 + left) + 1]! < 128
  }
  const corners = (of: typeof editor) => [isRed(of, 52, 82), isRed(of, 152, 82), isRed(of, 268, 158)]
  expect(corners(editor)).toEqual([true, false, false])
  selectDrawing(controller, allAnnotations(editor)[0]!.drawing!, 0)
  moveSelectionBy(controller, 100 * mm, 0)
  expect(corners(editor)).toEqual([false, true, false])
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Width: 120 * mm, Height: 80 * mm }))
  expect(corners(editor)).toEqual([false, true, true])

  const saved = await editor.writeFile()
  const [stamp] = await readByOtherLibrary(saved)
  expect([...stamp!.rect].map(Math.round)).toEqual([150, 240, 270, 320])
  expect(corners(await openInEditor(saved))).toEqual([false, true, true])
  editor.zyl_undo()
  editor.zyl_undo()
  expect(corners(editor)).toEqual([true, false, false])
  expect(await editor.writeFile()).toEqual(bytes)
})

test('a table on a page gets rows and columns, and goes with its last row', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  editor.zyl_addTable(2, 2)
  const sizeIn = ({ document }: typeof editor) => {
    const { extX = 0, extY = 0 } = document.pages[0]!.objects.drawings[0]!.drawing ?? {}
    return [extX, extY].map(length => Number(length.toFixed(2)))
  }
  // Two thirds of the page, and the lines between the rows.
  expect(sizeIn(editor)).toEqual([70.56, 15.16])
  const saved = await editor.writeFile()
  const frames = () => editor.document.pages[0]!.objects.drawings.map(({ drawing }) => drawing as CTableFrame)
  const sizes = () => frames().map(({ table }) => [table!.rows.length, table!.rows[0]!.cells.length])
  editor.zyl_addTableRows('after')
  editor.zyl_addTableColumns('before')
  expect(sizes()).toEqual([[3, 3]])
  for (let row = 0; row < 3; row++) editor.zyl_removeTableRows()
  expect(sizes()).toEqual([])
  editor.zyl_undo()
  expect(sizes()).toEqual([[1, 3]])
  expect(sizeIn(await openInEditor(saved))).toEqual([70.56, 15.16])
})

test('a line that is moved takes its caption along', async () => {
  const file = await pdfOf({})
  const { context } = file
  // The caption is a red box above the line.
  const look = context.flateStream('1 0 0 rg 40 10 20 10 re f', {
    ...{ Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 100, 20] },
  })
  const AP = { N: context.register(look) }
  annotate(file, 'Line', { Rect: [50, 300, 150, 320], L: [50, 305, 150, 305], Cap: true, Contents: '(5 m)', AP })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const isRed = ({ viewer }: typeof editor, top: number) =>
    viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!.data[4 * (top * 300 + 100) + 1]! < 128
  const { controller } = editor.document.pageDrawings
  selectDrawing(controller, allAnnotations(editor)[0]!.drawing!, 0)
  moveSelectionBy(controller, 0, 100 * mm)
  expect([isRed(editor, 85), isRed(editor, 185)]).toEqual([false, true])
  const again = await openInEditor(await editor.writeFile())
  expect([isRed(again, 85), isRed(again, 185)]).toEqual([false, true])
})

test('an annotation that the file hides is not touched', async () => {
  const file = await pdfOf({})
  annotate(file, 'Square', { F: 2, IC: [1, 0, 0] })
  annotate(file, 'Square', { Rect: [150, 280, 200, 310], IC: [1, 0, 0] })
  const { document } = await openInEditor(new Uint8Array(await file.save()))
  const [, shown] = document.pages[0]!.objects.annotations
  expect(document.pageDrawings.getDrawings(0)).toEqual([shown!.drawing])
})

test('a callout never points into its own box, and its knee keeps level with where it leaves that', async () => {
  const file = await pdfOf({})
  // On the page, the box goes from (150, 100) to (250, 150).
  const callout = { RD: [100, 0, 0, 50], CL: [50, 200, 100, 275, 150, 275] }
  annotate(file, 'FreeText', { Rect: [50, 200, 250, 300], Contents: '(Here)', DA: '(0 g /Helv 12 Tf)', ...callout })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [remark] = allAnnotations(editor)
  const group = remark!.drawing as CShapeGroup
  const [, pointer] = group.spTree
  const dragTo = (x: number, y: number, right: number, bottom: number) => {
    const frame = { x: x * mm - group.x, y: y * mm - group.y, extX: (right - x) * mm, extY: (bottom - y) * mm }
    const write = () => writeFrame(pointer!, { ...frame, rot: 0, flipH: false, flipV: false })
    editor.document.pageDrawings.runStep(0, write)
    return remark!.props.callout!.map(Math.round)
  }
  expect(dragTo(100, 125, 200, 130)).toEqual([200, 178, 100, 125, 150, 125])
  expect(dragTo(120, 110, 200, 178)).toEqual([200, 178, 120, 125, 150, 125])
  expect([pointer!.bounds.left / mm, pointer!.bounds.top / mm].map(Math.round)).toEqual([120, 125])
  editor.zyl_undo()
  editor.zyl_undo()
  expect(remark!.props.callout!.map(Math.round)).toEqual([50, 200, 100, 125, 150, 125])
})

test('the rectangle of a line has room for what stands at its ends', async () => {
  const file = await pdfOf({})
  annotate(file, 'Line', { L: [100, 300, 150, 300], LE: ['OpenArrow', 'OpenArrow'] })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  const [line] = allAnnotations(editor)
  const frame = { x: 100 * mm, y: 100 * mm, extX: 100 * mm, extY: 0, rot: 0, flipH: false, flipV: false }
  editor.document.pageDrawings.runStep(0, () => writeFrame(line!.drawing!, frame))
  expect(line!.props.rect!.map(length => Math.round(length * 10) / 10)).toEqual([97, 97, 203, 103])
})
