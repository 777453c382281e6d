/*
 * Has a canvas parse each preset name as a web colour keyword and compares the result with the
 * table.
 */
import { createCanvas } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { presetColorTable } from './preset-colors'

test('all preset colours except six have the values of the web colours with the same name', () => {
  const canvas = createCanvas(1, 1).getContext('2d')
  const different = [...presetColorTable()].filter(([name, value]) => {
    const keyword = name
      .replace(/^dk/, 'dark')
      .replace(/^lt/, 'light')
      .replace(/^med(?=[A-Z])/, 'medium')
    // A canvas ignores colours that it can't parse. This reset makes an unknown keyword show up as
    // different instead of keeping the previous colour.
    canvas.fillStyle = '#010203'
    canvas.fillStyle = keyword.toLowerCase()
    return canvas.fillStyle !== `#${value.toString(16).padStart(6, '0')}`
  })
  expect(new Map(different)).toEqual(
    new Map([
      ['dkSeaGreen', 0x8fbc8b],
      ['ltGoldenrodYellow', 0xfafa78],
      ['mistyRose', 0xffe4ff],
      ['plum', 0xd3a0d3],
      ['slateBlue', 0x6a5aeb],
      ['tomato', 0xff7347],
    ]),
  )
  expect(presetColorTable().size).toBe(190)
})
