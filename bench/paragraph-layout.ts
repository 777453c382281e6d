/*
 * Times the work on one paragraph from typing to drawing, on a fixed page and with short and very
 * long text. The loop over the two lengths first types into the middle of a laid-out paragraph,
 * then lays out sets of paragraphs for the first time and again at another width, and finally
 * turns taps into cursor positions. The taps use the paragraph that the typing has already
 * changed, so the order of the steps affects what is measured. A separate text is drawn at the end
 * on a canvas with the pixel size of a phone.
 */
import { createCanvas } from '@napi-rs/canvas'
import { CanvasGraphics } from '../src/engine/common/graphics/canvas-graphics'
import { setContentPos } from '../src/engine/word/text/paragraph/content-correction'
import { CursorPoint, cursorPoint } from '../src/engine/word/text/cursor/cursor-point'
import { HitResult, hitTest } from '../src/engine/word/text/cursor/hit-test'
import '../src/engine/word/text/paragraph/paragraph-block-element'
import type { CParagraph } from '../src/engine/word/text/paragraph/paragraph'
import { textParagraph } from '../src/engine/word/text/paragraph/paragraph.test-model'
import { runsOf } from '../src/engine/word/text/paragraph/paragraph-content'
import { contentPosOf } from '../src/engine/word/text/cursor/text-walk'
import { typeTextAtCursor } from '../src/engine/word/text/typing/typing'
import { recalculateFastRange } from '../src/engine/word/text/layout/fast-range'
import { layOut } from '../src/engine/word/text/layout/layout.test-model'
import { installTestFonts } from '../test/fonts'
import { Random } from '../test/random'
import { time } from './support/measure'

installTestFonts()

const words = 'a of and the with from quick brown fourteen happening otherwise international lazy dog over jumps'.split(
  ' ',
)

/** Returns words in random order, so that lines have different lengths as in real text. */
function textOf(length: number): string {
  const random = new Random(1)
  let text = ''
  while (text.length < length) text += `${random.pick(...words)} `
  // The loop adds whole words and usually overshoots, so the cut gives exactly the requested
  // length, even in the middle of a word.
  return text.slice(0, length)
}

const page = { width: 170, height: 250 }

/**
 * The step returns its own figure, a time or a rate, so it can leave its preparations out. Three
 * runs warm up the engine and are dropped. Of the next seven, the sorted result at index 3 is the
 * median, which a single slow run hardly moves.
 */
function measure(what: string, unit: 'µs' | 'ms' | 'characters a second', run: () => number): void {
  for (let warmUp = 0; warmUp < 3; warmUp++) run()
  const results = Array.from({ length: 7 }, run).toSorted((a, b) => a - b)
  console.log(`${what.padEnd(62)} ${results[3]!.toFixed(unit === 'µs' ? 2 : 1).padStart(12)} ${unit}`)
}

for (const length of [100, 100_000]) {
  const paragraph = layOut(textParagraph(textOf(length)), page)
  const [run] = [...runsOf(paragraph)]
  setContentPos(paragraph, contentPosOf({ run: run!, position: length >> 1 })!)
  const letters = 200
  measure(`a letter typed into ${length} characters, and its layout`, 'µs', () => {
    const milliseconds = time(() => {
      for (let i = 0; i < letters; i++) {
        // Every sixth character is a space (i = 5, 11, 17), so the typed text consists of words of
        // five letters and lines can still break in it.
        typeTextAtCursor(paragraph, i % 6 === 5 ? ' ' : 'x')
        // A negative result means that the fast path did not handle the change, and the whole
        // paragraph is laid out instead. The time per letter is thus an average over both ways.
        if (recalculateFastRange(paragraph) < 0) layOut(paragraph, page)
      }
    })
    return (milliseconds * 1000) / letters
  })
  // Short paragraphs are repeated so that both lengths lay out a similar amount of text: 1,001
  // paragraphs of 100 characters, or 2 of 100,000.
  const repeats = 1 + 100_000 / length
  const paragraphs = (): CParagraph[] => Array.from({ length: repeats }, () => textParagraph(textOf(length)))
  measure(`first layout of paragraphs of ${length} characters`, 'characters a second', () => {
    // Each run needs new paragraphs, because a second layout would no longer be the first. They
    // are created before the clock starts.
    const newParagraphs = paragraphs()
    return (length * repeats) / (time(() => newParagraphs.forEach(item => layOut(item, page))) / 1000)
  })
  const measured = paragraphs()
  let width = 170
  for (const item of measured) layOut(item, page)
  measure('their next layout, at another width', 'characters a second', () => {
    // The width alternates between 130 and 170, so no run repeats the width of the run before it.
    width = 300 - width
    return (length * repeats) / (time(() => measured.forEach(item => layOut(item, { ...page, width }))) / 1000)
  })

  const hit = new HitResult()
  const point = new CursorPoint()
  const taps = 10_000
  measure(`a tap in ${length} characters, which places the cursor`, 'µs', () => {
    const milliseconds = time(() => {
      for (let i = 0; i < taps; i++) {
        // The factors scatter the taps over the page: x runs from 20 to 189, and because 7 and 240
        // have no common divisor, y reaches each height from 10 to 249. Tap 1 is at 21 and 17.
        hitTest(paragraph, 20 + (i % 170), 10 + ((i * 7) % 240), (i * 13) % paragraph.parts.length, {}, hit)
        // The run and position come from the hit that the line above has just filled. One hit and
        // one point serve all taps, so creating them is not part of the time.
        cursorPoint(paragraph, { run: hit.run!, position: hit.position.get(1) }, hit, point)
      }
    })
    return (milliseconds * 1000) / taps
  })
}

const screen = layOut(textParagraph(textOf(1500)), { width: 85, height: 1000, x: 5, top: 5 })
const canvas = createCanvas(1170, 2532)
const context = canvas.getContext('2d') as unknown as CanvasRenderingContext2D
/**
 * Both directions have the same scale, about 11.9 pixels per millimetre (1170 / 98 and 2532 /
 * 212).
 */
const graphics = new CanvasGraphics(context, { width: 1170, height: 2532, widthMm: 98, heightMm: 212 })
measure('a phone screen of 1,500 characters drawn', 'ms', () => time(() => screen.drawPart(0, graphics)))
