/*
 * Checks what is left of pictures, shapes, annotations and form entries when a redaction covers
 * part of them. Most tests put an object on a page, mark an area with `addRedactMarks` and run
 * `zyl_applyRedaction`, then look at the objects of the page or at the saved file. Pixels are read
 * after saving and opening again, so they show what the file holds and not what the editor still
 * has in memory. Loaded pictures and the platform are shared by the whole engine, which is why the
 * engine is reset before each test. Drawings are placed in millimetres, but marks and pixels are
 * in points from the top of the page.
 */
import { rgb } from '@cantoo/pdf-lib'
import { createCanvas, ImageData, loadImage } from '@napi-rs/canvas'
import { beforeEach, expect, test, vi } from 'vitest'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { CRelativeRect, noFill } from '../../common/drawing/format/fills'
import { CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { nonVisualFields, shapeFields } from '../../common/drawing/objects/drawing-props'
import { createShape } from '../../common/drawing/objects/shape/shape-factory'
import { imageLoader } from '../../common/images/image-loader'
import { dataAddressOf, keepPictureData } from '../../common/images/user-pictures'
import { annotate, openInEditor } from '../annotations/annotated-file.test-model'
import { AnnotationAction } from '../annotations/annotation-dfh'
import { addRedactMarks } from '../annotations/markup-commands'
import { FormUser } from '../forms/form.test-model'
import { boxAround } from '../module/redaction/mark-boxes'
import { quadOfRect } from '../module/redaction/mark-hits'
import { contentOf, pdfOf } from '../module/pdf-files.test-model'
import { doAction } from './history-actions'

beforeEach(() => {
  resetEngine()
  // The cut draws on canvases from `platform` and needs loaded pictures, so both come from the
  // canvas library here. They are set after the reset, for each test anew.
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
  platform.loadPicture = async address => (await loadImage(address)) as unknown as HTMLImageElement
  vi.stubGlobal('ImageData', ImageData)
})

/**
 * The parts are 0 or 250 because `colorAt` rounds to multiples of 250. Pure white, 255, also
 * becomes 250 there.
 */
const red = [250, 0, 0] as const
const green = [0, 250, 0] as const
const black = [0, 0, 0] as const
const white = [250, 250, 250] as const

/** Returns the data address of a grainy red picture, with a green square in the upper left corner. */
function createPhoto(type: 'image/jpeg' | 'image/png'): string {
  // At 60 x 40 mm, the uncropped picture has 10 pixels per millimetre, so the green square of 150
  // pixels is 15 mm wide.
  const canvas = createCanvas(600, 400)
  const context = canvas.getContext('2d')
  for (let y = 0; y < 400; y += 2) {
    for (let x = 0; x < 600; x += 2) {
      const [r, g, b] = x < 150 && y < 150 ? green : red
      // The grain is 0 to 22, so a red part is at least 228 and still rounds to 250. Negative
      // parts are clamped to 0 by the canvas. Flat colours would compress so well that the size
      // limits below would say little.
      const grain = (x * y * 7919) % 23
      context.fillStyle = `rgb(${r - grain} ${g - grain} ${b + grain})`
      context.fillRect(x, y, 2, 2)
    }
  }
  // Only PNG files keep this part transparent.
  if (type === 'image/png') context.clearRect(450, 250, 150, 150)
  return type === 'image/png' ? canvas.toDataURL(type) : canvas.toDataURL(type, 90)
}

interface Example {
  readonly name: string
  readonly type?: 'image/jpeg' | 'image/png'
  /** Whether the file was saved and opened again before. */
  readonly isReopened?: boolean
  /** Rotation in degrees. */
  readonly turn?: 0 | 180
  readonly flipH?: boolean
  /** Percentages of the picture that are shown. */
  readonly shown?: readonly [across: number, down: number]
  /** Colour of the lower right corner. */
  readonly lastColor?: readonly number[]
}

// Each example changes only what it names; the defaults are an upright, uncropped JPEG whose lower
// right corner is red. In the cropped PNG the transparent corner is cut off, so red is expected
// there too.
test.each<Example>([
  { name: 'photo' },
  { name: 'photo from an opened file', isReopened: true },
  { name: 'photo that is upside down', turn: 180 },
  { name: 'mirrored photo', flipH: true },
  { name: 'cropped photo', shown: [50, 75] },
  { name: 'cropped transparent picture', type: 'image/png', shown: [50, 60] },
  { name: 'transparent picture', type: 'image/png', lastColor: white },
])('a partly blacked-out $name keeps the rest', async example => {
  const { type = 'image/jpeg', turn = 0, flipH = false, shown: [r, b] = [100, 100], lastColor = red } = example
  let editor = await openInEditor(await (await pdfOf({ size: [300, 400] })).save())
  const { document } = editor
  const address = createPhoto(type)
  const id = keepPictureData(address)!
  // `createPicture` comes after the picture has been loaded under its id.
  await new Promise<void>(done => imageLoader.load([id], done))
  const frame = { x: 10, y: 10, extX: 60, extY: 40, rot: (turn * Math.PI) / 180, flipH, flipV: false }
  doAction(document, AnnotationAction.AddNote, () => {
    const picture = createPicture(id, 60, 40)
    nonVisualFields.cNvPr.set(picture, new CNvCommonProps({ descr: 'Green square' }))
    if (example.shown) picture.setSrcRect(new CRelativeRect({ l: 0, t: 0, r, b }))
    document.pageDrawings.insertDrawing(picture, 0)
    writeFrame(picture, frame)
    return true
  })
  const added = await editor.writeFile()
  if (example.isReopened) {
    // Without this, the picture would still be in memory from its creation. Now the redaction has
    // to load it from the opened file before it can cut it.
    imageLoader.clear()
    editor = await openInEditor(added)
  }
  // A half turn also swaps left and right, so together with a flip it would cancel out. The frame
  // spans 10 to 70 mm across and 10 to 50 mm down, so mirroring about its centre gives 80 - x and
  // 60 - y.
  const isMirrored = flipH !== turn > 0
  /** Returns the position on the page, in points, of a position on the unturned picture, in mm. */
  const onPage = (x: number, y: number): readonly [number, number] => {
    const [across, down] = [isMirrored ? 80 - x : x, turn > 0 ? 60 - y : y]
    return [across / millimetresPerPoint, down / millimetresPerPoint]
  }
  // The green square starts at 10 mm, and the mark goes 1 mm beyond it on each side. A crop
  // enlarges the square: with 50 % of the width shown, 300 pixels fill 60 mm, so it is 1500 / 50 =
  // 30 mm wide and the mark ends at 41 mm. On turned or mirrored pictures the corners come in
  // another order, which `boxAround` evens out.
  const corners = [onPage(9, 9), onPage(11 + 1500 / r, 11 + 1500 / b)]
  // The mark covers the green square.
  const { left, right, top: bottom, bottom: top } = boxAround(corners.flat())
  addRedactMarks(editor.document, [{ page: 0, quads: [quadOfRect({ left, top, right, bottom })] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  const saved = await editor.writeFile()
  // The limit is relative to the file with the whole picture, so the cut may not make the file
  // much larger.
  expect(saved.length).toBeLessThan(1.5 * added.length)
  if (type === 'image/jpeg') expect(saved.length).toBeLessThan(4 * address.length)

  const again = await openInEditor(saved)
  // The page is 300 x 400 points and is drawn with as many pixels, so a position in points is also
  // a pixel. Each pixel takes four bytes.
  const { data } = again.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  const colorAt = (x: number, y: number) => {
    const [column, row] = onPage(x, y).map(Math.round) as [number, number]
    // Parts below 125 become 0 and the others 250, which hides the grain and the losses of JPEG.
    return [...data.subarray(4 * (row * 300 + column)).subarray(0, 3)].map(part => Math.round(part / 250) * 250)
  }
  // The points are inside the mark, outside it, and in the lower right corner. A PNG has a hole
  // under the mark, so its black comes from the page and not from the picture.
  expect([colorAt(15, 15), colorAt(50, 40), colorAt(65, 45)]).toEqual([black, red, lastColor])

  const { blipFill, nonVisual } = again.document.pages[0]!.objects.drawings[0]!.drawing!.props
  expect(nonVisual.cNvPr.descr).toBe(undefined)
  // The page could merely hide the covered part, so the stored picture is checked too. It must
  // keep its resolution: a crop to 50 x 75 % leaves 300 x 300 pixels.
  const image = await loadImage(dataAddressOf(blipFill!.rasterImageId!)!)
  const canvas = createCanvas(image.width, image.height)
  canvas.getContext('2d').drawImage(image, 0, 0)
  const pixels = canvas.getContext('2d').getImageData(0, 0, image.width, image.height).data
  // Cropped parts are gone, too.
  expect([image.width, image.height]).toEqual([6 * r, 4 * b])
  // Index 1 of each four bytes is the green part. Red areas have almost none, so a high value
  // would be a rest of the square.
  expect(pixels.some((value, index) => index % 4 === 1 && value > 150)).toBe(false)
})

test('a photo that is moved right after the file was opened is still there for other programs', async () => {
  const first = await openInEditor(await (await pdfOf({ size: [300, 400] })).save())
  const id = keepPictureData(createPhoto('image/jpeg'))!
  await new Promise<void>(done => imageLoader.load([id], done))
  doAction(first.document, AnnotationAction.AddNote, () => {
    first.document.pageDrawings.insertDrawing(createPicture(id, 60, 40), 0)
    return true
  })
  const added = await first.writeFile()
  // The picture must come from the opened file. It isn't loaded while its drawing is unchanged,
  // and the file is written right after the move, without waiting here.
  imageLoader.clear()
  const editor = await openInEditor(added)
  const { drawing } = editor.document.pages[0]!.objects.drawings[0]!
  doAction(editor.document, AnnotationAction.AddNote, () => {
    writeFrame(drawing!, { x: 20, y: 80, extX: 60, extY: 40, rot: 0, flipH: false, flipV: false })
    return true
  })
  const again = await openInEditor(await editor.writeFile())
  const { data } = again.viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
  // The moved picture spans 20 to 80 mm across and 80 to 120 mm down, so this is its centre, which
  // is red.
  const [x, y] = [50, 100].map(length => Math.round(length / millimetresPerPoint)) as [number, number]
  // The default values make the check fail if the pixel is outside the data. An empty white page
  // fails because of its green part.
  const [r = 0, g = 255] = data.subarray(4 * (y * 300 + x))
  expect([r > 200, g < 50]).toEqual([true, true])
})

test.each(['an annotation', 'a shape'])(
  'an empty frame around a blacked-out word stays if it is %s, unless the area touches its line',
  async kind => {
    const file = await pdfOf({ lines: ['A secret word'] })
    if (kind === 'an annotation') annotate(file, 'Square', { Rect: [30, 250, 250, 350], C: [1, 0, 0], BS: { W: 2 } })
    const editor = await openInEditor(await file.save())
    const { document } = editor
    if (kind === 'a shape') {
      doAction(document, AnnotationAction.AddNote, () => {
        const shape = createShape(
          'rect',
          { x: 10, y: 15, width: 80, height: 40 },
          { theme: document.colorContext.theme },
        )
        // Only a shape without fill counts with its lines. A filled one would be covered as soon
        // as a mark overlaps its area.
        shapeFields.fill.set(shape, noFill())
        document.pageDrawings.insertDrawing(shape, 0)
        return true
      })
    }
    const shown = () => {
      const { drawings, annotations } = document.pages[0]!.objects
      return [...drawings, ...annotations].flatMap(({ drawing }) => drawing?.kind ?? [])
    }
    const blackOutTo = async (right: number) => {
      // The right edge of the frame is at 250 points for the annotation and at about 255 for the
      // shape (90 mm). A mark that ends at 100 stays inside, and one that ends at 280 crosses the
      // line.
      addRedactMarks(document, [{ page: 0, quads: [quadOfRect({ left: 60, top: 89, right, bottom: 103 })] }])
      expect(await editor.zyl_applyRedaction()).toBe(true)
    }
    await blackOutTo(100)
    expect(shown()).toEqual(['shape'])
    await blackOutTo(280)
    // The touched shape is replaced by a picture of what remains. The annotation has no text, so
    // nothing remains of it.
    expect(shown()).toEqual(kind === 'a shape' ? ['picture'] : [])
  },
)

// The mark lies well inside the frame and misses its border, so each frame must go for another
// reason. The label, for example, is at 70 to 90 points across and 90 to 100 down, under the mark.
test.each([
  ['a label in its picture', '30 250 220 100 re S 70 300 20 10 re f', {}],
  ['hidden text in an empty picture', '', {}],
  ['hidden text and no line', undefined, { BS: { W: 0 } }],
  ['hidden text and can not be seen', undefined, { F: 2 }],
])('a blacked-out frame is removed if it has %s', async (_, drawn, entries) => {
  const file = await pdfOf({ size: [300, 400] })
  const { context } = file
  const Rect = [30, 250, 250, 350]
  const form = { Type: 'XObject', Subtype: 'Form', BBox: Rect }
  // If `drawn` is undefined, the annotation gets no picture, and its look is drawn from its fields
  // instead.
  const picture = drawn !== undefined && { AP: { N: context.register(context.stream(drawn, form)) } }
  annotate(file, 'Square', { Rect, C: [1, 0, 0], Contents: '(secret)', ...picture, ...entries })
  const editor = await openInEditor(await file.save())
  addRedactMarks(editor.document, [{ page: 0, quads: [quadOfRect({ left: 60, top: 85, right: 100, bottom: 105 })] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(await contentOf(await editor.writeFile())).not.toContain('secret')
})

test.each(['in the file', 'just typed', 'of a free text'])(
  'an entry %s that is partly blacked out keeps the rest, as a picture',
  async example => {
    const file = await pdfOf({ size: [300, 400] })
    // Measured from the top, the entry spans 80 to 100 points, and 50 to 250 across. The mark
    // starts at 150, so the left half stays visible.
    const place = { x: 50, y: 300, width: 200, height: 20 }
    if (example === 'of a free text') {
      annotate(file, 'FreeText', { Rect: [50, 300, 250, 320], Contents: '(hidden entry)', C: [0, 1, 0], DA: '(0 g)' })
    } else {
      const field = file.getForm().createTextField('code')
      if (example === 'in the file') field.setText('hidden entry')
      field.addToPage(file.getPage(0), { ...place, backgroundColor: rgb(0, 1, 0), borderWidth: 0 })
    }
    const user = await FormUser.open(file)
    const { editor } = user
    // The file that was opened has an empty field in this example, so the entry exists only in the
    // editor.
    if (example === 'just typed') user.type('code', 'hidden entry')
    addRedactMarks(editor.document, [{ page: 0, quads: [quadOfRect({ left: 150, top: 70, right: 260, bottom: 110 })] }])
    expect(await editor.zyl_applyRedaction()).toBe(true)
    const saved = await editor.writeFile()
    expect(await contentOf(saved)).not.toMatch(/hidden|68696464656E/i)
    const { document, viewer } = await openInEditor(saved)
    const { data } = viewer.file!.module.getPagePixmap(0, 300, 400, 0xffffff)!
    const colorAt = (x: number, y: number) => [...data.subarray(4 * (y * 300 + x)).subarray(0, 3)]
    expect([colorAt(145, 84), colorAt(200, 90)]).toEqual([[0, 255, 0], [...black]])
    // Exactly one drawing must remain. A field or annotation that stayed would still hold the
    // whole entry.
    expect(document.pages[0]!.objects).toMatchObject({ fields: [], annotations: [], drawings: [{}] })

    // A single undo must both remove the picture and bring back the entry, including one that was
    // just typed.
    editor.zyl_undo()
    const { drawings, annotations, fields } = editor.document.pages[0]!.objects
    expect(drawings).toEqual([])
    expect([...annotations, ...fields].map(({ shownText }) => shownText)).toContain('hidden entry')
  },
)
