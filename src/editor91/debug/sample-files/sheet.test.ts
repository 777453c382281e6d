/*
 * Paints the sample sheet on a canvas and compares it with a stored picture, pixel by pixel. Fonts
 * and metrics mode are set before painting, because the glyphs depend on them. If anything
 * differs, the new picture is written to the results folder before the test fails.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { createCanvas, loadImage, type Canvas } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { setMetricsMode } from '../../../engine/common/libfont/face-metrics'
import { setFrozenCell } from '../../../engine/cell/model/sheet-settings'
import { LoneSheetOwner } from '../../../engine/cell/view/lone-sheet-owner'
import { sampleSheet } from './sheet'

const expectedPicture = 'src/editor91/debug/sample-files/sheet.png'
const results = 'test-results'

function paint(): Canvas {
  const canvas = createCanvas(400, 1300)
  const sheet = sampleSheet()
  setFrozenCell(sheet, { row: 1, column: 1 })
  const owner = new LoneSheetOwner(sheet.workbook, { cells: canvas as unknown as HTMLCanvasElement })
  owner.openSheet(sheet).draw()
  return canvas
}

const pixelsOf = (canvas: Canvas) => canvas.getContext('2d').getImageData(0, 0, canvas.width, canvas.height).data

test('every pixel of the sample sheet is the same as in the picture that was checked by eye', async () => {
  installTestFonts()
  setMetricsMode('plain')
  const painted = paint()
  // Without a stored picture the expected canvas stays transparent with all channels 0, so every
  // painted pixel that is not black counts as different.
  const picture = existsSync(expectedPicture) ? await loadImage(expectedPicture) : undefined
  const expected = createCanvas(painted.width, painted.height)
  if (picture) expected.getContext('2d').drawImage(picture, 0, 0)
  const [is, was] = [pixelsOf(painted), pixelsOf(expected)]
  let count = 0
  let first: readonly [x: number, y: number] | undefined
  // Each pixel has four bytes; alpha is not compared. At a width of 400, index 6408 is pixel 1602,
  // which is x = 2, y = 4.
  for (let index = 0; index < is.length; index += 4) {
    if (is[index] === was[index] && is[index + 1] === was[index + 1] && is[index + 2] === was[index + 2]) continue
    count++
    first ??= [(index / 4) % painted.width, Math.floor(index / 4 / painted.width)]
  }
  // Must come before the assertion, which ends the test when it fails.
  if (count > 0) {
    mkdirSync(results, { recursive: true })
    writeFileSync(`${results}/sample-sheet.png`, await painted.encode('png'))
    console.log(`If ${results}/sample-sheet.png is right, put it in place of ${expectedPicture}`)
  }
  expect({ count, first }).toEqual({ count: 0, first: undefined })
})
