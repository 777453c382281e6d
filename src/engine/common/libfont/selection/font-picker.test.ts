/*
 * Checks the choice of a replacement font at three levels: the penalty for single differences, the
 * choice among a few made-up fonts, and the whole path from a font name in a document to a family.
 * The first two levels hand their fonts straight to the picker and need no registered ones. The
 * last goes through `mapFontName` after `installTestFonts`, so the expected families depend on
 * that set of fonts as well as on the tables of known fonts.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { MemoryStream } from '../../base/memory-stream'
import { resetEngine } from '../../base/reset-engine'
import { createFontInfo, OpenTypeFormat, type FontInfo } from './font-info'
import { computeFontPenalty, namePenalty, selectBestFont, type FontSelectionRequest } from './font-picker'
import { mapFontName } from './font-selector'
import { registerInstalledFonts } from './installed-fonts'

// Fonts that one test installs or registers change what `mapFontName` answers, so they must not
// reach the next test.
beforeEach(resetEngine)

/**
 * A request without a format counts as one for `OpenTypeFormat`, so the format 0 from
 * `createFontInfo` would add 100 to totals such as the one for fixed pitch.
 */
const font = (known: Partial<FontInfo>) => createFontInfo({ format: OpenTypeFormat, ...known })
const penalty = (fontInfo: Partial<FontInfo>, request: FontSelectionRequest) =>
  computeFontPenalty(font(fontInfo), request, new Map())

test.each([
  ['', 'Arial', 0],
  ['Arial', '', 10000],
  ['Arial', 'Arial', 0],
  ['times-new, Roman', 'Times New Roman', 100],
  ['SimSun', 'NSimSun', 700],
  ['Arial Black', 'Arial', 1000],
  ['Helvetica', 'Arial', 999],
  ['arialBlack', 'Arial', 2050],
  ['Verdana', 'Arial', 10000],
])('a request for %j gives the font %j a penalty of %i for its name', (requested, candidate, expected) => {
  expect(namePenalty(requested, candidate)).toBe(expected)
})

// In the ranges case, 6 and 3 share bit 1, while bit 0 is missing and bit 2 is extra, at 10 each.
// In the metrics case, the ascent differs by 100, which costs 10, and the xHeight by 5000, which
// is capped at 100.
test.each<[string, Partial<FontInfo>, FontSelectionRequest, number]>([
  ['a PANOSE family', { panose: [3, 1, 0, 0, 0, 0, 0, 0, 0, 0] }, { panose: [2, 3, 0, 0, 0, 0, 0, 0, 0, 0] }, 1200],
  ['missing and extra ranges', { ranges: [6, 0, 0, 0, 0, 0] }, { ranges: [3, 0, 0, 0, 0, 0] }, 20],
  ['fixed pitch', { fixedPitch: true }, { fixedPitch: false }, 500],
  ['weight and width', { weight: 700, width: 3 }, { weight: 400, width: 5 }, 130],
  ['the subclass', { familyClass: 0x802 }, { familyClass: 0x801, genericFamily: 'roman' }, 10],
  ['the generic family', { familyClass: 0x802 }, { genericFamily: 'roman' }, 100],
  ['another format', { format: 1 }, {}, 100],
  ['metrics', { ascent: 900, xHeight: 0 }, { ascent: 800, xHeight: 5000 }, 110],
  [
    'fixed pitch, but not for Cambria Math',
    { name: 'Cambria Math', fixedPitch: true },
    { name: 'Cambria Math', fixedPitch: false },
    0,
  ],
])('a font gets a penalty for each difference from the request: %s', (_what, fontInfo, request, expected) => {
  expect(penalty(fontInfo, request).total).toBe(expected)
})

test('the first of the best fonts is selected, or the preferred one if it is equally good', () => {
  const fonts = [
    font({ name: 'A', weight: 700 }),
    font({ name: 'B' }),
    font({ name: 'C' }),
    font({ name: 'A', weight: 900 }),
  ]
  const request = { weight: 0 }
  expect(selectBestFont(request, fonts)).toBe(1)
  expect(selectBestFont(request, fonts, { preferred: 2 })).toBe(2)
  expect(selectBestFont(request, fonts, { preferred: 3 })).toBe(1)
  // Font 0 gets 20 for its weight and 100 for not being bold, font 3 just the 100, so the later
  // font of that name wins.
  expect(selectBestFont({ name: 'A', weight: 900, bold: true }, fonts, { nameFirst: true })).toBe(3)
  expect(selectBestFont(request, [])).toBe(-1)
})

test('a font without a requested East Asian code page is selected last', () => {
  const japanese = [0, 0, 0, 0, 1 << 17, 0] as const
  const fonts = [font({ name: 'Gothic', weight: 400 }), font({ name: 'Other', weight: 900, ranges: japanese })]
  // The first font lacks bit 145 and gets 1000, the second gets 50 for its weight. At the usual 10
  // for a missing range, the first would win.
  expect(selectBestFont({ weight: 400, ranges: japanese }, fonts)).toBe(1)
})

test.each([
  [' ARIAL ', 'Arial'],
  ['Helvetica', 'Arial'],
  ['宋体', 'SimSun'],
  ['仿宋', 'FangSong_GB2312'],
  ['Georgia', 'Times New Roman'],
  ['Aptos Narrow', 'Calibri'],
  ['Consolas', 'Courier New'],
  ['Verdana', 'Arial'],
  ['微软雅黑', 'WenQuanYi Micro Hei Mono'],
  ['MS Mincho', 'SimSun'],
  ['Malgun Gothic', 'Monoplex KR'],
  ['Never Heard Of', 'Arial'],
  ['没听说过', 'SimSun'],
  ['Embedded: Helvetica', 'Arial'],
  ['Noto Sans', 'Arial'],
  ['Wingdings', 'Noto Sans Symbols 2'],
  ['Webdings', 'Noto Sans Symbols 2'],
])('text in the font %j is shown with %s', (name, family) => {
  installTestFonts()
  expect(mapFontName(name)?.family.name).toBe(family)
})

test.each(['cn', 'gg'] as const)(
  'East Asian fonts with and without serifs are replaced by similar ones, with the fonts of the edition "%s"',
  edition => {
    installTestFonts(edition)
    const familyOf = (name: string) => mapFontName(name)?.family.name
    const withoutSerifs = ['MS Gothic', 'Microsoft YaHei', 'Microsoft JhengHei'].map(familyOf)
    expect(new Set(withoutSerifs)).toEqual(new Set(['WenQuanYi Micro Hei Mono']))
    expect(['Yu Mincho', 'MingLiU', 'DFKai-SB'].map(familyOf)).toEqual(['SimSun', 'SimSun', 'SimSun'])
  },
)

test('a font list registered by the app determines which fonts are similar', () => {
  installTestFonts()
  expect(mapFontName('Amtsschreiber')?.family.name).toBe('Arial')
  const name = new TextEncoder().encode('Amtsschreiber')
  const stream = new MemoryStream()
  const write = (...values: number[]) => values.forEach(value => stream.writeInt32(value))
  const writeName = () => {
    write(name.length)
    stream.writeBytes(name)
  }
  write(1)
  writeName()
  // There is no regular record, and the italic one is record 0. The reader takes the first place
  // that is not -1.
  write(-1, 0, -1, -1)
  write(1)
  writeName()
  write(0, 0)
  // Bold, italic and fixed pitch, then the PANOSE classes of typewriters.
  stream.writeBytes(Uint8Array.from([0, 1, 1, 2, 7, 3, 9, 2, 2, 5, 2, 4, 4]))
  write(0, 0, 0, 0, 1, 0, 400, 5, 0x200, 3, 0, 0, 0, 0, 0, 0)
  expect(registerInstalledFonts(stream.toBase64())).toBe(true)
  // `mapFontName` keeps its answers, so this also shows that registering a list drops the earlier
  // answer for the same name.
  expect(mapFontName('Amtsschreiber')?.family.name).toBe('Courier New')
  // Without its last eight base64 characters, the list ends inside the metrics of its record and
  // must be refused as a whole.
  expect(registerInstalledFonts(stream.toBase64().slice(0, -8))).toBe(false)
})
