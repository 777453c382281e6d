/*
 * Checks what remains of JSON for fills, lines, effects, outlines, themes and text properties
 * after it was read into the model and written again. A helper reads, writes and serializes a
 * plain object, and the tests compare the outcome with the input. Where the two differ, the
 * expected value shows what the round trip drops, replaces or adds.
 */
import { expect, test } from 'vitest'
import { readFill, writeFill } from './fills'
import { readGeometry, writeGeometry } from './geometry'
import { namedOrNull } from './json-forms'
import { CJsonReader } from './json-reader'
import { CJsonWriter } from './json-writer'
import { readEffectList, readLine, writeEffectList, writeLine } from './lines-and-effects'
import { readColorMapping, readTheme, writeColorMapping, writeTheme } from './theme'
import { readPositionH, writePositionH } from './text/anchor'
import { readTableCellPr, readTableRowPr, writeTableCellPr, writeTableRowPr } from './text/table-props'
import { readReviewInfo, writeReviewInfo } from './text/shared-formats'

/** Reads a JSON value and returns what is written for the result. */
function again<Value>(
  plain: unknown,
  write: (writer: CJsonWriter, value: Value | undefined) => unknown,
  read: (reader: CJsonReader, plain: unknown) => Value | undefined,
): unknown {
  // The detour through JSON text removes members that are undefined, so the comparisons see only
  // what the text would contain. If nothing were written, JSON.parse would throw instead of
  // returning undefined.
  return JSON.parse(JSON.stringify(write(new CJsonWriter(), read(new CJsonReader(), plain))))
}

const red = { type: 'srgbClr', val: 'FF0000' }
const solid = { fill: { type: 'solid', color: red }, type: 'fill', fillType: 'solid' }

// The cases "none" and "noFill" differ in the model: the first has no inner fill at all, the
// second has an inner fill that says so.
test.each([
  ['a colour', solid],
  ['no inner fill', { fill: null, type: 'fill', fillType: 'none' }],
  ['an explicit "none"', { fill: { type: 'noFill' }, type: 'fill', fillType: 'noFill' }],
  [
    'colours along a path',
    {
      fill: {
        type: 'gradFill',
        gsLst: [{ pos: 0, color: { type: 'schemeClr', val: 'accent1', mods: [{ name: 'lumMod', val: 75_000 }] } }],
        path: { path: 'rect', fillToRect: { l: 10, t: 20, r: 30, b: 40 } },
      },
      transparent: 128,
      type: 'fill',
      fillType: 'grad',
    },
  ],
])('keeps a fill with %s', (_, fill) => {
  expect(again(fill, writeFill, readFill)).toEqual(fill)
})

test('a fill of an unknown kind or without a type keeps only its transparency', () => {
  const read = (plain: object) => again({ transparent: 7, ...plain }, writeFill, readFill)
  const bare = { fill: null, transparent: 7, type: 'fill', fillType: 'none' }
  // No inner fill has the name "none", so the lookup by type finds nothing.
  expect(read({ type: 'fill', fill: { type: 'none' } })).toEqual(bare)
  // The inner fill is valid here, but it isn't read because the outer type is missing.
  expect(read({ fill: { type: 'solid', color: red } })).toEqual(bare)
})

test('a line keeps unknown dash styles as numbers, and writes null for other unknown values', () => {
  const line = { fill: solid, w: 12_700, cap: 'rnd', prstDash: 77, headEnd: { type: 'oval', w: 'lg' } }
  // The input has no type, and the writer adds "stroke".
  expect(again(line, writeLine, readLine)).toEqual({ ...line, type: 'stroke' })
  // Only 0 has a name here, so 9 is written as null.
  expect(namedOrNull<number>({ lg: 0 }).toPlain(9)).toBeNull()
  // An unknown alignment comes back as "in", while an unknown cap ("round" instead of "rnd") is
  // left out.
  expect(again({ algn: 'outside', cap: 'round' }, writeLine, readLine)).toEqual({ algn: 'in', type: 'stroke' })
})

test('effects keep their colours and fills', () => {
  // The overlay contains a complete fill, so this also covers the deferred lookup of the fill
  // format from within the effects.
  const effects = {
    outerShdw: { color: red, blurRad: 50_800, dist: 38_100, dir: 2_700_000, algn: 'tl', rotWithShape: false },
    fillOverlay: { fill: solid, blend: 'mult' },
  }
  expect(again(effects, writeEffectList, readEffectList)).toEqual(effects)
})

test('an outline keeps its handles, guides and curves', () => {
  // Strings such as "x1" or "hc" are names of guides and must stay strings. Numbers in handles and
  // guides are held as text in the model and must come back as numbers. In avLst, true marks an
  // adjustment whose value is in adjLst: "adj" has 25000, "other" has none.
  const outline = {
    ahLst: { ahPolar: [], ahXY: [{ pos: { x: 'x1', y: 100 }, gdRefX: 'adj', maxX: 50_000, minX: 0 }] },
    avLst: { adj: true, other: false },
    adjLst: { adj: 25_000 },
    cnxLst: [{ ang: 'cd4', pos: { x: 'hc', y: 't' } }],
    gdLst: [{ name: 'x1', fmla: '?:', x: 'adj', y: 'w', z: 7 }],
    pathLst: [
      {
        commands: [
          { id: 'moveTo', pt: { x: 0, y: 'vc' } },
          { id: 'cubicBezTo', pt: { x0: 1, y0: 2, x1: 3, y1: 4 } },
          { id: 'close' },
        ],
        h: 100,
        stroke: false,
        w: 200,
      },
    ],
    rect: { l: 'l', t: 't', r: 'r', b: 'b' },
  }
  expect(again(outline, writeGeometry, readGeometry)).toEqual(outline)
  // A preset alone comes back with empty handle and adjustment lists, which are written even if
  // the model has none, but without sites, guides, paths or a rectangle.
  const empty = { ahLst: { ahPolar: [], ahXY: [] }, avLst: {}, adjLst: {}, preset: 'rect' }
  expect(again({ preset: 'rect' }, writeGeometry, readGeometry)).toEqual(empty)
})

test('a theme is read without its custom colours, and a colour mapping keeps the colours that it sets', () => {
  const colors = { dk1: red, lt1: { type: 'sysClr', val: 'window', lastClr: 'FFFFFF' }, type: 'clrScheme' }
  const theme = readTheme(new CJsonReader(), {
    custClrLst: [{ name: 'Ours', color: red }],
    extraClrSchemeLst: [],
    id: 'a',
    themeElements: { clrScheme: colors, fontScheme: { majorFont: { latin: 'Arial' } } },
  })
  const written = writeTheme(new CJsonWriter(), theme)
  expect(written).toMatchObject({ themeElements: { clrScheme: colors, fontScheme: { majorFont: { latin: 'Arial' } } } })
  // The custom colours of the input are gone, whereas the empty list of extra schemes is still
  // written as a list.
  expect([written.custClrLst, written.extraClrSchemeLst]).toEqual([undefined, []])
  const mapping = { bg1: 'lt1', tx1: 'dk1' }
  // Colours that the mapping doesn't set must not be filled in with defaults.
  expect(again(mapping, writeColorMapping, readColorMapping)).toEqual(mapping)
})

test('positions can be lengths or percentages, and rows and cells keep their named values', () => {
  const position = readPositionH(new CJsonReader(), { posOffset: 36_000, relativeFrom: 'page' })
  // One millimetre is 36,000 EMU, so the offset becomes 1.
  expect(position?.Value).toBe(1)
  // A percentage keeps its fraction: 12.5 must come back unrounded.
  const share = { posOffset: 12.5, percent: true, relativeFrom: 'margin' }
  expect(again(share, writePositionH, readPositionH)).toEqual(share)
  const cell = { gridSpan: 2, vMerge: 'restart', vAlign: 'center', type: 'tableCellPr' }
  expect(again(cell, writeTableCellPr, readTableCellPr)).toEqual(cell)
  const row = { trHeight: { val: 600, hRule: 'auto' }, type: 'tableRowPr' }
  // With the rule "auto" the height isn't kept: 600 comes back as 0.
  expect(again(row, writeTableRowPr, readTableRowPr)).toEqual({ ...row, trHeight: { val: 0, hRule: 'auto' } })
})

test('review information keeps the author of a change and the kind of move', () => {
  const info = { userId: 'u', author: 'Ada', date: 1000, moveType: 'moveFrom' }
  const read = again(info, writeReviewInfo, readReviewInfo)
  // The previous type isn't in the input, and -1 is written for it.
  expect(read).toMatchObject({ ...info, prevType: -1 })
  // A missing kind of move must stay missing, not turn into a named default.
  expect(again({ author: 'Ada' }, writeReviewInfo, readReviewInfo)).not.toHaveProperty('moveType')
})
