/*
 * Compares the widths that the engine's text measurer gives for single characters with those that
 * the browser's canvas gives for the same font. The browser loads the font file named in the
 * table, while the measurer finds its font by name. If the two differed, text would be laid out
 * with other widths than a browser gives it.
 */
import { beforeAll, expect } from 'vitest'
import { millimetresPerPoint } from '../../src/engine/common/base/constants/units'
import { FontTextMeasurer } from '../../src/engine/common/libfont/text-measurer'
import { installTestFonts } from '../fonts'
import { test } from './page-test'

beforeAll(() => installTestFonts())

const characters = Array.from('AVWaefgimtw0123456789 ,.;(é')
const size = 100

test.for([
  ['Arial', '000'],
  ['Calibri', '001'],
  ['Times New Roman', '007'],
  ['SimSun', '010'],
])('characters of %s have the same width as in the browser', async ([name, file], { openPage }) => {
  // The page matters only for its address: "fonts/000.json" is resolved against it.
  const page = await openPage('assets/editor91/v104/fonts/cn/AllFonts.js')
  const widths = await page.evaluate(
    async ({ file, characters, size }) => {
      const face = new FontFace('Measured', `url(fonts/${file}.json)`)
      document.fonts.add(await face.load())
      const context = document.createElement('canvas').getContext('2d')!
      // Without this, the browser may round widths to suit the screen.
      context.textRendering = 'geometricPrecision'
      context.font = `${size}px Measured`
      return characters.map(character => context.measureText(character).width)
    },
    { file: file!, characters, size },
  )
  const measurer = new FontTextMeasurer()
  measurer.setFont({ name: name!, size, bold: false, italic: false })
  // The measurer answers in millimetres, so the division gives points. As the size is 100 in both
  // units, points here and pixels in the browser are the same numbers.
  const measured = characters.map(
    character => measurer.measureCodePoint(character.codePointAt(0)!) / millimetresPerPoint,
  )
  expect(measured.map(width => width.toFixed(2))).toEqual(widths.map(width => width.toFixed(2)))
})
