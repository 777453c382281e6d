/*
 * Checks how table styles look once they are resolved: the contrast of letters in each cell, bold
 * headings, and the picture of a preview. The tests add tables through the editor's commands and
 * then read the compiled properties of the new table, or the pixels of the preview image.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import type { CTableFrame } from '../../common/drawing/objects/table-frame'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { getCellProps } from '../../word/tables/table-formatting'
import { fillColor, isLegible, letterColor, shadingColor } from '../../word/text/drawing/text-colors'
import { compiledProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { offeredTableStyles } from '../model/offered-table-styles'
import './registrations'
import { editorWithSlides } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts()
  installTestPhone()
})

test.each([
  ['light', 0],
  ['dark', 4],
])('text can be read in all cells of all offered table styles on a %s slide', async (_, theme) => {
  const editor = await editorWithSlides(['One'])
  editor.zyl_setTheme(theme)
  const [slide] = editor.presentation.slides
  for (const name of offeredTableStyles) {
    // The tables pile up on one slide, so the one under test is found as the last drawing. All
    // optional parts are then turned on, because each can bring its own letter and background
    // colours.
    editor.zyl_addTable(4, 5, name)
    for (const part of ['FirstRow', 'LastRow', 'FirstColumn', 'LastColumn', 'BandedRows'] as const)
      editor.zyl_setTableLook(part, true)
    const { table } = slide!.drawings.at(-1) as CTableFrame
    const unreadable = table!.rows.flatMap(({ cells }, row) =>
      cells.flatMap((cell, column) => {
        const [paragraph] = paragraphsOf(cell.content)
        const { colorContext } = surroundingsOf(paragraph)
        const text = letterColor(compiledProps(paragraph!).TextPr, colorContext)
        const background = shadingColor(getCellProps(cell).Shd, colorContext)
        // A cell without shading shows the slide, so its letters are compared with the background
        // of the slide.
        const behind = background ?? fillColor(slide!.backgroundFill!, slide!.colorContext)
        // A missing letter colour also counts as unreadable. The message names the style and the
        // cell, counted from 1, so a failure shows where to look.
        return text && isLegible(text, behind) ? [] : `${name}: row ${row + 1}, column ${column + 1}`
      }),
    )
    expect(unreadable).toEqual([])
  }
})

test('the headings of a table are bold in all languages', async () => {
  const editor = await editorWithSlides(['One'])
  editor.zyl_addTable(1, 2)
  const { table } = editor.presentation.slides[0]!.drawings.at(-1) as CTableFrame
  const looks = table!.rows.map(({ cells }) => {
    // Bold and BoldCS are separate properties, the second for complex scripts such as Arabic, so a
    // heading needs both. Unset values count as false.
    const { Bold = false, BoldCS = false } = compiledProps(paragraphsOf(cells[0]!.content)[0]!).TextPr
    return [Bold, BoldCS]
  })
  expect(looks).toEqual([
    [true, true],
    [false, false],
  ])
})

test('previews of table styles have no heading column, like new tables', async () => {
  // The preview code needs a canvas outside a browser, so the platform gets one from the library,
  // with an empty style object added.
  platform.createCanvas = (width, height) =>
    Object.assign(createCanvas(width, height), { style: {} }) as unknown as HTMLCanvasElement
  const editor = await editorWithSlides(['One'])
  editor.zyl_addTable(4, 5)
  const [preview] = editor.zyl_getTableStylesPreviews(true)
  const picture = await loadImage(preview!.image)
  const canvas = createCanvas(picture.width, picture.height)
  const context = canvas.getContext('2d')
  context.drawImage(picture, 0, 0)
  // Takes one pixel from a cell of the 5 by 5 grid in the picture. Column 0 and row 2, for
  // example, are read at 0.3 / 5 = 6% of the width and 2.7 / 5 = 54% of the height.
  const colorAt = (column: number, row: number) =>
    context.getImageData((picture.width * (column + 0.3)) / 5, (picture.height * (row + 0.7)) / 5, 1, 1).data.join()
  // Within one row, the first column must look like the third. The next check makes sure that the
  // heading row does differ, so a blank picture can't pass.
  expect(colorAt(0, 2)).toBe(colorAt(2, 2))
  expect(colorAt(0, 0)).not.toBe(colorAt(0, 2))
})
