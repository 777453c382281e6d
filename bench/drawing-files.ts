/** Measures how long it takes to write drawings to files and to read them. */
import { installTestFonts } from '../test/fonts'
import { BinaryStreamReader } from '../src/engine/common/base/binary-stream-reader'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { MemoryStream } from '../src/engine/common/base/memory-stream'
import { objectRegistry } from '../src/engine/common/base/object-registry'
import { resetEngine } from '../src/engine/common/base/reset-engine'
import { DrawingContentLoader } from '../src/engine/common/binary/drawing/content-loader'
import { DrawingContentWriter } from '../src/engine/common/binary/drawing/content-writer'
import { CPictureFillSpec } from '../src/engine/common/drawing/format/fills'
import { placedPicture } from '../src/engine/common/drawing/objects/drawings.test-model'
import type { GraphicObjectBase } from '../src/engine/common/drawing/objects/graphic-object-base'
import { setBlipFill } from '../src/engine/common/drawing/objects/picture/picture-fill-changes'
import { shapeWith, TestSheet } from '../src/engine/common/drawing/objects/shape/shapes.test-model'
import { keepPictureData } from '../src/engine/common/images/user-pictures'
import { measureResult } from './support/measure'

installTestFonts('gg')

const count = 10_000

/**
 * Writes all drawings one after another into one stream, and notes where each of them ends. The
 * reader needs these positions, because it is told the length of every drawing.
 */
function write(drawings: readonly GraphicObjectBase[]): { stream: MemoryStream; ends: readonly number[] } {
  const writer = new DrawingContentWriter()
  const stream = new MemoryStream(1 << 20)
  const ends = drawings.map(drawing => {
    writer.writeDrawing(stream, drawing)
    return stream.pos
  })
  // Ends the writer once, after the last drawing; its time is part of the measurement.
  writer.end()
  return { stream, ends }
}

const sheet = new TestSheet()
// The empty text is falsy, which also makes the label say "without".
for (const text of ['A line of text', '']) {
  const what = `${count} shapes ${text ? 'with' : 'without'} text`
  // The shapes are made outside the history, before the clock of the writing step starts.
  const shapes = runWithoutHistory(() =>
    Array.from({ length: count }, (_, i) => shapeWith(text, { box: [i % 100, i / 100, 30, 20] }, sheet)),
  )
  // The result of the measured function is passed on, so the reading step gets the bytes and ends
  // of these same shapes.
  const { stream, ends } = measureResult(`${what}: written`, () => write(shapes))
  const bytes = stream.getData()
  measureResult(`${what}: read`, () => {
    // A document is always read into an empty page.
    resetEngine()
    // The loader is created, used and ended within the loading phase of the registry.
    objectRegistry.whileLoading(() => {
      const reader = new BinaryStreamReader(bytes)
      const loader = new DrawingContentLoader()
      // The length is the distance to the previous end, and the first drawing counts from 0. Ends
      // at 120 and 300 give the lengths 120 and 180.
      ends.forEach((end, i) => loader.readDrawing(reader, end - (ends[i - 1] ?? 0), sheet))
      loader.end()
    })
  })
  // The reading step has reset the engine, so the fonts are installed again before the next round
  // makes its shapes.
  installTestFonts('gg')
}

/**
 * Base64 holds 3 bytes in 4 characters, so 7,000,000 characters stand for 5,250,000 bytes.
 */
const id = keepPictureData(`data:image/png;base64,${'A'.repeat(7_000_000)}`)
const pictures = Array.from({ length: 3 }, () => placedPicture())
// All three pictures refer to the same image id, so the writer meets the same data three times.
for (const picture of pictures) setBlipFill(picture, new CPictureFillSpec({ rasterImageId: id }))
measureResult('a photo of 5 MB, used three times: written', () => write(pictures))
