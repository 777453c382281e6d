/*
 * Checks that a presentation with content from other programs survives being opened and saved.
 * `open` reads a payload and draws its first slide to pixels; the test does this with the received
 * file and again with what the writer makes of the model, and compares the two. The fonts, the
 * canvas and the picture have to be in place before the first drawing, since both drawings depend
 * on them.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { platform } from '../../../engine/common/base/platform'
import { resetEngine } from '../../../engine/common/base/reset-engine'
import { readPptyFile, writePptyFile } from '../../../engine/common/binary/slide/ppty-file'
import { CanvasGraphics } from '../../../engine/common/graphics/canvas-graphics'
import { imageLoader } from '../../../engine/common/images/image-loader'
import { CPresentation } from '../../../engine/slide/model/presentation'
import { drawSlidePage } from '../../../engine/slide/model/slide-painting'
import { writeReceivedPresentation } from './received-talk'

const picture = 'https://example.org/moor.png'

/** Loads a picture whose left half is black and whose right half is white. */
async function loadPicture(): Promise<void> {
  const canvas = createCanvas(80, 40)
  const context = canvas.getContext('2d')
  // A canvas starts with black as its fill colour, so the left half needs none set.
  context.fillRect(0, 0, 40, 40)
  context.fillStyle = 'white'
  context.fillRect(40, 0, 40, 40)
  const loaded = await loadImage(canvas.toBuffer('image/png'))
  // Answers any request with this picture, so the address above is not fetched. Loading it now
  // makes it ready before a slide is drawn.
  platform.loadPicture = () => Promise.resolve(loaded as unknown as HTMLImageElement)
  await new Promise<void>(done => imageLoader.load([picture], done))
}

/** Opens a payload and draws its first slide. */
function open(payload: Uint8Array) {
  const presentation = new CPresentation()
  readPptyFile(payload, presentation)
  const slide = presentation.slides[0]!
  const { width: widthMm, height: heightMm } = slide.size
  const [width, height] = [2 * widthMm, 2 * heightMm].map(Math.round) as [number, number]
  const context = createCanvas(width, height).getContext('2d') as unknown as CanvasRenderingContext2D
  drawSlidePage(new CanvasGraphics(context, { width, height, widthMm, heightMm }), slide, { isForShow: true })
  const { data } = context.getImageData(0, 0, width, height)
  // Gathers the colours as text such as `79,129,189`, from four bytes per pixel without the last,
  // the opacity.
  const colors = new Set(Array.from({ length: data.length / 4 }, (_, i) => data.slice(4 * i, 4 * i + 3).join()))
  return { presentation, slide, data: Buffer.from(data), colors }
}

test('a presentation of another program keeps its look, comments and transition when it is saved', async () => {
  resetEngine()
  installTestFonts()
  platform.createCanvas = createCanvas as unknown as typeof platform.createCanvas
  await loadPicture()
  const first = open(writeReceivedPresentation(picture))
  const again = open(writePptyFile(first.presentation))
  // Equal pixels alone would also pass if both drawings lacked the same thing, so the checks below
  // look for the content itself.
  expect(again.data.equals(first.data)).toBe(true)
  const { slide, colors } = again
  // The box of the title, the text box, and the dark and the light parts of the background.
  const expected = ['79,129,189', '255,240,90', '71,43,23', '154,137,128']
  expect(expected.filter(color => !colors.has(color))).toEqual([])
  expect(slide.slideComments.map(({ data }) => data.text)).toEqual(['Which map?', 'The one from the station'])
  // Without unread data, the empty list makes this fail as a check instead of throwing.
  expect(Buffer.from(slide.transition.unread ?? []).includes(Buffer.from('4', 'utf16le'))).toBe(true)
})
