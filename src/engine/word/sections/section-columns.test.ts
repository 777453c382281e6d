/*
 * Checks the page geometry of sections: the text box after margins and gutter, the division into
 * columns, and the fallback for page sizes out of range. Expected values are in mm and, where no
 * page size is given, rest on the default width of 210.
 */
import { expect, test } from 'vitest'
import { columnsOf, frameOf, pageSizeOf } from './section-columns'
import { CPageMargins, CPageSize, CSectionColumn, CSectionColumns, CSectionSettings } from './section-settings'

/**
 * The top is negative on purpose: its absolute value counts, so the text begins at 25.
 */
const margins = { left: 30, right: 20, top: -25, bottom: 25, gutter: 10 }

// On mirrored page 1 the text would span 20 to 180, and the gutter on the right leaves 170.
test.each([
  ['the gutter on the inner side', {}, { mirrorMargins: true }, 0, [40, 25, 190]],
  ['mirrored margins on every second page', {}, { mirrorMargins: true }, 1, [20, 25, 170]],
  ['the gutter at the top', {}, { gutterAtTop: true }, 1, [30, 35, 190]],
  ['the gutter on the right', { rtlGutter: true }, {}, 0, [30, 25, 180]],
])('the text leaves room for %s', (_name, settings, document, page, [x, y, xLimit]) => {
  const section = new CSectionSettings({ pgMar: new CPageMargins(margins), ...settings })
  const frame = frameOf(section, page, { mirrorMargins: false, gutterAtTop: false, ...document })
  expect([frame.x, frame.y, frame.xLimit]).toEqual([x, y, xLimit])
})

test('columns fill the whole width of the text, and none is narrower than 10 mm', () => {
  const frame = { x: 20, y: 0, xLimit: 200, yLimit: 200 }
  const edges = (cols: CSectionColumns) =>
    columnsOf(new CSectionSettings({ cols }), frame).map(({ x, xLimit }) => [x, xLimit])
  expect(edges(new CSectionColumns({ num: 2, space: 10 }))).toEqual([
    [20, 105],
    [115, 200],
  ])
  // The second column begins at 90 and is cut off at 200.
  const columns = [60, 500].map(w => new CSectionColumn({ w, space: 10 }))
  expect(edges(new CSectionColumns({ equalWidth: false, cols: columns }))).toEqual([
    [20, 80],
    [90, 200],
  ])
  // Nine columns fit, since (180 + 10) / (10 + 10) is 9.5.
  expect(edges(new CSectionColumns({ num: 1000, space: 10 }))).toHaveLength(9)
})

test('an impossible page size is replaced with A4', () => {
  const sizeOf = (w: number, h: number) => pageSizeOf(new CSectionSettings({ pgSz: new CPageSize({ w, h }) }))
  // One bad side replaces both, but exactly 10 is still allowed.
  expect([sizeOf(9, 100), sizeOf(100, 10)]).toEqual([
    { width: 210, height: 297 },
    { width: 100, height: 10 },
  ])
})
