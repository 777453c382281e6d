/*
 * Checks that drawings recorded by `DocumentRenderer` as a byte stream can be played back by
 * `StreamPlayer` with the same result. A drawing is a function that takes a renderer, so the same
 * one can paint straight onto a canvas and also be recorded, and the pixels are then compared.
 * Other tests read the recorded command codes directly, damage the bytes, or follow how pages wait
 * for their pictures. The picture loader and the platform are shared by the tests, so a test that
 * needs certain pictures replaces `platform.loadPicture` before it draws.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { platform } from '../../base/platform'
import { setDocumentFolder } from '../../images/image-addresses'
import { imageLoader } from '../../images/image-loader'
import { CanvasGraphics } from '../canvas-graphics'
import type { RendererBase } from '../renderer-base'
import { DocumentRenderer } from './document-renderer'
import { metafileCommands } from './metafile-commands'
import { loadScenePicture, randomScene, side } from './random-scene.test-model'
import { StreamError, StreamPlayer } from './stream-player'

const pixelsPerMm = 4

beforeEach(() => {
  installTestFonts()
  setDocumentFolder('https://example.com/letter/')
})

function canvasGraphics() {
  const pixels = side * pixelsPerMm
  const context = createCanvas(pixels, pixels).getContext('2d') as unknown as CanvasRenderingContext2D
  // An untouched canvas is transparent black, whose channels add up to 0. Without the white
  // ground, `differences` would count it as fully painted and the test for blank output would
  // fail.
  context.fillStyle = 'white'
  context.fillRect(0, 0, pixels, pixels)
  const graphics = new CanvasGraphics(context, { width: pixels, height: pixels, widthMm: side, heightMm: side })
  // Paths now reach the context with unrounded coordinates, and both canvases of a comparison
  // start in the same state.
  graphics.setIntegerGrid(false)
  return { graphics, pixels: () => context.getImageData(0, 0, pixels, pixels).data }
}

/** Returns a page with the drawing, as bytes. */
function streamOf(draw: (renderer: RendererBase) => void): Uint8Array {
  const renderer = new DocumentRenderer()
  renderer.beginPage(side, side)
  draw(renderer)
  renderer.endPage()
  return renderer.stream.getData()
}

/**
 * Compares a drawing with its copy played from a stream. Returns the number of clearly different pixels, and that of
 * painted ones.
 */
function differences(draw: (renderer: RendererBase) => void): { differing: number; painted: number } {
  // `draw` runs twice, once on the canvas and once into the stream, so it must paint the same
  // thing each time.
  const [direct, played] = [canvasGraphics(), canvasGraphics()]
  draw(direct.graphics)
  const player = new StreamPlayer(streamOf(draw))
  expect(player.nextPage()).toEqual({ width: side, height: side })
  player.play(played.graphics)
  expect(player.nextPage()).toBeUndefined()
  const [expected, found] = [direct.pixels(), played.pixels()]
  let [differing, painted] = [0, 0]
  for (let i = 0; i < expected.length; i += 4) {
    // White adds up to 765, so a pixel of 255, 255, 254 already counts as painted.
    if (expected[i]! + expected[i + 1]! + expected[i + 2]! < 3 * 255) painted++
    // Alpha is ignored. A channel of 100 against 108 still counts as equal, but 100 against 109
    // doesn't.
    if ([0, 1, 2].some(part => Math.abs(expected[i + part]! - found[i + part]!) > 8)) differing++
  }
  return { differing, painted }
}

test('a drawing played from a stream looks like the original', async () => {
  await loadScenePicture()
  for (let seed = 1; seed <= 30; seed++) {
    const { differing, painted } = differences(randomScene(new Random(seed)))
    // An empty scene would compare nothing. With 501 painted pixels, at most 5 may differ.
    expect(painted, `seed ${seed}`).toBeGreaterThan(500)
    // The edges of transparent pictures are smoothed differently.
    expect(differing / painted, `seed ${seed}`).toBeLessThan(0.01)
  }
})

test('reading a damaged stream ends, either normally or with a StreamError', () => {
  const bytes = streamOf(randomScene(new Random(5)))
  const random = new Random(1)
  for (let round = 0; round < 200; round++) {
    // `slice` copies, so the damage of one round doesn't carry over to the next. The cut usually
    // falls inside the page, and the changed bytes can hit codes as well as operands.
    const broken = bytes.slice(0, random.below(bytes.length))
    for (let i = 0; i < 5; i++) broken[random.below(broken.length)] = random.below(256)
    const player = new StreamPlayer(broken)
    try {
      while (player.nextPage()) player.play(canvasGraphics().graphics)
    } catch (error) {
      // A `TypeError` or `RangeError` from reading past the data would fail here.
      expect(error).toBeInstanceOf(StreamError)
    }
  }
})

/** Returns the codes of the commands that a drawing adds to a page. */
function codesOf(draw: (renderer: DocumentRenderer) => void): readonly number[] {
  const renderer = new DocumentRenderer()
  renderer.beginPage(side, side)
  // Whatever `beginPage` wrote lies before this position and is skipped. `endPage` isn't called,
  // so the rest comes from `draw` alone.
  const start = renderer.stream.pos
  draw(renderer)
  const reader = new BinaryStreamReader(renderer.stream.getData())
  reader.seek(start)
  const codes: number[] = []
  while (reader.bytesLeft > 0) {
    const code = reader.readByte()
    codes.push(code)
    // `read` must consume exactly the operands of its command, because the next byte is taken as a
    // code. An unknown code makes `find` return undefined, and the call throws.
    Object.values(metafileCommands)
      .find(command => command.code === code)!
      .read(reader)
  }
  return codes
}

// The numbers are the expected codes in order. In the second case the repeated colour adds
// nothing, and the changed alpha adds just a 24.
test.each<[string, (renderer: DocumentRenderer) => void, readonly number[]]>([
  ['a first colour', renderer => renderer.setBrushColor(0, 0, 0, 255), [21, 22, 24]],
  [
    'the same colour, then only another alpha',
    renderer => [255, 255, 90].forEach(alpha => renderer.setBrushColor(1, 2, 3, alpha)),
    [21, 22, 24, 24],
  ],
  [
    'a colour before and after a picture',
    renderer => {
      renderer.setBrushColor(1, 2, 3, 255)
      // The texture replaces the colour, so the same colour has to be written again: the list ends
      // with a second 21, 22.
      renderer.setBrushTexture('picture.png', 1)
      renderer.setBrushColor(1, 2, 3, 255)
    },
    [21, 22, 24, 21, 32, 28, 24, 21, 22],
  ],
  ['the first transform, even if it changes nothing', renderer => renderer.transform(1, 0, 0, 1, 0, 0), [130]],
  [
    'a clip that ends inside of another',
    renderer => {
      renderer.saveState()
      renderer.addClipRect(0, 0, 50, 50)
      renderer.saveState()
      renderer.addClipRect(0, 0, 20, 20)
      // The outer clip is still in force here. The run from 91 to 98 therefore occurs three times
      // for two clips.
      renderer.restoreState()
    },
    [121, 130, 91, 92, 94, 94, 94, 98, 122, 121, 91, 92, 94, 94, 94, 98, 122, 122, 121, 91, 92, 94, 94, 94, 98, 122],
  ],
  ['the subject of a document without its other texts', renderer => renderer.writeStrings({ subject: 'Boats' }), [163]],
])('settings are written only when they change: %s', async (_name, draw, codes) => {
  platform.loadPicture = async () => createCanvas(1, 1) as unknown as HTMLImageElement
  await new Promise<void>(done => imageLoader.load(['picture.png'], done))
  expect(codesOf(draw)).toEqual(codes)
})

test('sizes that are 0, NaN or infinite leave a readable page and paint nothing', () => {
  const { graphics, pixels } = canvasGraphics()
  const bytes = streamOf(renderer => {
    // There is no saved state at this point, so this must be harmless too.
    renderer.restoreState()
    renderer.fillRect(NaN, 0, 10, 10)
    renderer.drawHorizontalLine(0, Infinity, 0, 10, 1)
    renderer.drawImage('missing.png', 0, 0, 10, 10)
    for (const flat of [0, NaN]) {
      renderer.transform(flat, 0, 0, 1, 0, 0)
      renderer.fillRect(0, 0, 50, 50)
      renderer.rect(0, 0, 50, 50)
      renderer.stroke()
      renderer.fillText('Text', 10, 10)
    }
  })
  const player = new StreamPlayer(bytes)
  player.nextPage()
  player.play(graphics)
  // Reaching the end shows that the odd numbers didn't upset the reading of later commands.
  expect(player.nextPage()).toBeUndefined()
  expect(pixels().every(value => value === 255)).toBe(true)
})

test('a page is drawn again until all its pictures are loaded', async () => {
  platform.loadPicture = async () => createCanvas(1, 1) as unknown as HTMLImageElement
  const renderer = new DocumentRenderer()
  let count = 0
  await renderer.drawWhenLoaded(() => {
    count++
    renderer.beginPage(side, side)
    renderer.drawImage('late.png', 0, 0, 10, 10)
    if (count > 1) renderer.drawImage('later.png', 0, 0, 10, 10)
    renderer.endPage()
  })
  // The first run asks for `late.png`, the second also for `later.png`, and the third finds both.
  // The pages of the first two runs are dropped, so one remains.
  expect([count, renderer.pages.length, [...renderer.pictures]]).toEqual([3, 1, ['media/late.png', 'media/later.png']])
  const player = new StreamPlayer(renderer.stream.getData())
  expect([player.nextPage(), player.nextPage()]).toEqual([{ width: side, height: side }, undefined])
})

test('a picture in two colours is written as a picture of its own', async () => {
  platform.createCanvas = createCanvas as unknown as typeof platform.createCanvas
  // A canvas lacks the natural size that an image element has, so it is added.
  platform.loadPicture = async () =>
    Object.assign(createCanvas(1, 1), { naturalWidth: 1, naturalHeight: 1 }) as unknown as HTMLImageElement
  const renderer = new DocumentRenderer()
  const [red, blue] = [
    { red: 255, green: 0, blue: 0, alpha: 255 },
    { red: 0, green: 0, blue: 255, alpha: 255 },
  ]
  await renderer.drawWhenLoaded(() => {
    renderer.beginPage(side, side)
    renderer.drawImage('grey.png', 0, 0, 10, 10, [red, blue])
    renderer.endPage()
  })
  expect([...renderer.pictures]).toEqual([expect.stringMatching(/^data:image\/png;/)])
})

test('a page is printed without a picture that never loads', async () => {
  // The clock must be replaced before `drawWhenLoaded` starts, or its waiting would run in real
  // time.
  vi.useFakeTimers()
  try {
    platform.loadPicture = () => new Promise(() => {})
    const renderer = new DocumentRenderer()
    // Awaiting this here would hang, since time passes only when the test advances it.
    const printed = renderer.drawWhenLoaded(() => {
      renderer.beginPage(side, side)
      renderer.drawImage('never.png', 0, 0, 10, 10)
      renderer.endPage()
      return 'printed'
    })
    await vi.advanceTimersByTimeAsync(20_000)
    expect([await printed, renderer.pages.length]).toEqual(['printed', 1])
  } finally {
    // Later tests need real timers even if this one fails.
    vi.useRealTimers()
  }
})
