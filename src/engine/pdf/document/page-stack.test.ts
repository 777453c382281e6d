/*
 * Tests how annotations and drawings of a page share one stack, and when an annotation has to be
 * painted over the page's own picture instead of being shown by it. Most cases build a small PDF,
 * open it in the editor, add a shape and change its place in the stack. They then compare the
 * stack, the object hit by a press, the written file or the painted result. The expected outcomes
 * follow from `settleStack`, which marks an object as covered if a lower one that is painted over
 * the picture overlaps it.
 */
import { rgb } from '@cantoo/pdf-lib'
import { createCanvas, ImageData } from '@napi-rs/canvas'
import { beforeEach, expect, test, vi } from 'vitest'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { changeOrder } from '../../common/drawing/control/commands/drawing-order'
import { selectDrawing } from '../../common/drawing/control/selection/selection'
import { CPdfAnnotation } from '../annotations/annotation'
import { annotate, openInEditor, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import { FormUser } from '../forms/form.test-model'
import { PdfContentWriter } from '../module/content-writer'
import { PdfAnnotationType } from '../module/pdf-codes'
import { pdfOf } from '../module/pdf-files.test-model'
import { getPrintPicture } from '../viewer/page-layers'
import { objectAt, type PdfPageObject } from './page-object'
import { stackOf } from './page-stack'

beforeEach(() => {
  // The reset also starts the counter behind `nextLevel` at 0 again, so levels from one test don't
  // carry over to the next.
  resetEngine()
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
})

type Editor = Awaited<ReturnType<typeof openInEditor>>

/** Returns the annotations and drawings of the first page, from the lowest to the topmost. */
const stack = ({ document }: Editor) => stackOf(document.pages[0]!)
/**
 * Gives the numeric type of an annotation but the kind string of a drawing, so a mixed stack reads
 * like `[square, note, 'shape']`. The result is undefined if there is no object.
 */
const kindOf = (object: PdfPageObject | undefined) =>
  object instanceof CPdfAnnotation ? object.type : object?.drawing?.kind
const kinds = (editor: Editor) => stack(editor).map(kindOf)
const square = PdfAnnotationType.Square
const note = PdfAnnotationType.Text
/**
 * A shape is written to the file as a stamp annotation, so it appears here as 'Stamp'. The order
 * of the subtypes shows the stacking order in the file.
 */
const inFile = async (editor: Editor) =>
  (await readByOtherLibrary(await editor.writeFile())).map(({ subtype }) => subtype)

/** Opens a page with a square and a note, and adds a shape on top of both. */
async function open() {
  const file = await pdfOf({ size: [600, 600] })
  // The note lies in the middle of the square, so the point (300, 300) is inside both and a press
  // there tells which object is on top.
  annotate(file, 'Square', { Rect: [250, 250, 350, 350], IC: [1, 0, 0] })
  annotate(file, 'Text', { Rect: [290, 290, 310, 310] })
  const bytes = new Uint8Array(await file.save())
  const editor = await openInEditor(bytes)
  editor.viewer.size = { width: 1000, height: 1000 }
  editor.AddShapeOnCurrentPage('rect')
  // A newly added shape is already selected, which is how the test gets hold of it.
  const shape = editor.drawings.selectedDrawings[0]!
  const order = (to: 'back' | 'backward' | 'front') =>
    editor.document.pageDrawings.runStep(0, () => changeOrder(editor.drawings, [shape], to))
  return { editor, bytes, order }
}

test('a new drawing is on top of everything, on the page and in the file, until it is sent backward', async () => {
  const { editor, bytes, order } = await open()
  const pressed = () => kindOf(objectAt(editor.document.pages[0]!, { x: 300, y: 300 }))
  expect(kinds(editor)).toEqual([square, note, 'shape'])
  expect(pressed()).toBe('shape')
  expect(await inFile(editor)).toEqual(['Square', 'Text', 'Stamp'])
  // One step backward takes the shape below both annotations. The note, as the topmost object at
  // the pressed point, is hit from then on.
  order('backward')
  expect(kinds(editor)).toEqual(['shape', square, note])
  expect(pressed()).toBe(note)
  expect(await inFile(editor)).toEqual(['Stamp', 'Square', 'Text'])
  order('front')
  expect(kinds(editor)).toEqual([square, note, 'shape'])
  // Takes back both changes of order and the added shape. The file must then equal the opened one
  // byte for byte, so no trace of a level may remain in it.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(await editor.writeFile()).toEqual(bytes)
})

test('annotations above a drawing stay visible after the file is reopened and the drawing is moved', async () => {
  // Looks at the two lowest objects only. With the shape at the back these are the shape and the
  // square; the note is left out.
  const drawnByFile = (editor: Editor) =>
    stack(editor)
      .slice(0, 2)
      .map(object => 'isDrawnByFile' in object && object.isDrawnByFile)
  const { editor, order } = await open()
  order('back')
  // The page's own picture would show the square below the shape.
  expect(drawnByFile(editor)).toEqual([false, false])
  const again = await openInEditor(await editor.writeFile())
  // The saved file already has the shape below the square, so its own picture is right for both
  // until something changes.
  expect(drawnByFile(again)).toEqual([true, true])
  selectDrawing(again.drawings, stack(again)[0]!.drawing!, 0)
  moveSelectionBy(again.drawings, 1, 1)
  // The moved shape must be painted over the picture. The square still overlaps it and would
  // disappear below it, so it has to be painted again too.
  expect(drawnByFile(again)).toEqual([false, false])
  moveSelectionBy(again.drawings, -80, -80)
  // Now the shape has left the area of the square, which is no longer covered and can be shown by
  // the page's own picture again.
  expect(drawnByFile(again)).toEqual([false, true])
})

test('a stamp above a drawing that moves is painted over it', async () => {
  vi.stubGlobal('ImageData', ImageData)
  const file = await pdfOf({ size: [600, 600] })
  const look = { Subtype: 'Form', BBox: [0, 0, 100, 100] }
  // The appearance is a plain red area of 100 by 100 points, the same size as the `Rect` of the
  // stamp, so it isn't scaled.
  const red = file.context.register(file.context.flateStream('1 0 0 rg 0 0 100 100 re f', look))
  annotate(file, 'Stamp', { Rect: [250, 250, 350, 350], AP: { N: red } })
  const editor = await openInEditor(new Uint8Array(await file.save()))
  editor.viewer.size = { width: 1000, height: 1000 }
  editor.AddShapeOnCurrentPage('rect')
  const painted = (): readonly string[] => {
    const images: string[] = []
    // The page measures 600 points, which is about 212 mm.
    const renderer = new PdfContentWriter(212, 212)
    // Records only images, as the first 14 characters of their data URL (`data:image/png`) and
    // their rounded place. Whatever the shape draws by other methods doesn't get into the list.
    renderer.drawImage = (image, x, y, width, height) =>
      images.push(`${image.slice(0, 14)} ${[x, y, width, height].map(Math.round).join(' ')}`)
    for (const object of stack(editor)) object.draw(renderer, 'screen')
    return images
  }
  // The stamp is still below the shape, so the page's own picture shows it and it draws no image.
  expect(painted()).toEqual([])
  editor.document.pageDrawings.runStep(0, () =>
    changeOrder(editor.drawings, [editor.drawings.selectedDrawings[0]!], 'back'),
  )
  // The stamp begins at 250 points, or 88 mm, and is 100 points, or 35 mm, wide and high.
  expect(painted()).toEqual(['data:image/png 88 88 35 35'])
})

test('a drawing over a form field is not hidden by its background, even after the entry has changed', async () => {
  vi.stubGlobal('ImageData', ImageData)
  const file = await pdfOf({ size: [300, 400] })
  // PDF counts y from the bottom, so on the page of 400 points the field lies between 80 and 100
  // from the top. The row at 90 in `colors` runs through its middle.
  const place = { x: 50, y: 300, width: 200, height: 20, backgroundColor: rgb(0, 1, 0) }
  file.getForm().createTextField('name').addToPage(file.getPage(0), place)
  annotate(file, 'Square', { Rect: [100, 290, 200, 330], IC: [1, 0, 0] })
  const user = await FormUser.open(file)
  const { document } = user.editor
  const colors = () => {
    const picture = getPrintPicture(document.file!, document.pages[0]!, 300, 400)
    const colorAt = (x: number) => [...picture.getContext('2d')!.getImageData(x, 90, 1, 1).data].slice(0, 3)
    // The picture has one pixel per point. The field reaches from x = 50 to 250 and the square
    // from 100 to 200, so 80 shows only the field's background and 150 shows the square above it.
    return [colorAt(80), colorAt(150)]
  }
  const [green, red] = [
    [0, 255, 0],
    [255, 0, 0],
  ]
  expect(colors()).toEqual([green, red])
  // Changing the entry gives the field a new look, which must not end up on top of the square.
  user.type('name', 'x')
  user.leave()
  expect(colors()).toEqual([green, red])
})
