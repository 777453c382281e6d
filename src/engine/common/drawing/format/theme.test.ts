/*
 * Exercises themes together with the history that records their changes, and the parts of a theme
 * that shapes and text refer to: fonts, format styles and default shape styles. A setter in
 * `themeFields` records a change and bumps the theme's change count, and fetching the
 * recalculation data then refreshes the registered owner. Tests that edit a theme open a history
 * point first, so that undo has a step to revert.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { historyBytes } from '../../../../../test/random-records'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { FontCollection, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { History, useHistory } from '../../base/history/history'
import { createObject } from '../../base/history/zyl-dfh'
import { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import { rgbColor, schemeColor } from './colors'
import { createDefaultTheme } from './default-theme'
import { CThemeFormatScheme } from './format-scheme'
import { toInterfaceColor } from './interface-colors'
import { RGBA } from './rgba'
import { createDefaultShapeStyle, createPlainShapeStyle } from './shape-styles'
import { CDrawingTheme, CExtraColorScheme, themeFields } from './theme'
import { replaceThemeFontPlaceholders, CThemeFontCollection, CThemeFontScheme } from './theme-fonts'
import { registerThemeOwner, ThemeChange, type ThemeOwner } from './theme-refresh'

const { accent1, accent2 } = ThemeColorSlot

let history: History
beforeEach(() => {
  // The history is shared state, so each test starts with a new one, free of earlier undo points
  // and recalculation data.
  history = useHistory(new History())
})
// The owner is kept at module level and would otherwise still be refreshed by theme changes in
// later tests.
afterEach(() => registerThemeOwner(undefined))

test('a new accent colour changes the colours that refer to it, also in undo and redo', () => {
  const theme = createDefaultTheme()
  const painted = (): number => toInterfaceColor(schemeColor(accent1), { theme }).r
  const before = historyBytes(theme.props)
  const counts = [theme.changeCount]
  history.createPoint()
  theme.setSlotColor(accent1, rgbColor(1, 2, 3))
  counts.push(theme.changeCount)
  expect(painted()).toBe(1)
  history.undo()
  counts.push(theme.changeCount)
  expect([painted(), historyBytes(theme.props)]).toEqual([0x4f, before])
  history.redo()
  counts.push(theme.changeCount)
  // Four different counts show that undo raises the count instead of restoring it. Otherwise a
  // value cached for the changed theme could pass as valid after undo.
  expect([painted(), new Set(counts).size]).toEqual([1, 4])
  expect(objectRegistry.get(theme.id)).toBe(theme)
})

test('a theme can be rebuilt from its record', () => {
  const theme = createDefaultTheme()
  const stream = new MemoryStream()
  theme.writeRecord(stream)
  const built = createObject(theme.classNumber, 'other')
  built?.readRecord(new BinaryStreamReader(stream.getData()))
  // The new object keeps the id it was created with, since the record restores the properties
  // only.
  expect(built instanceof CDrawingTheme && [built.id, built.props.isEqual(theme.props)]).toEqual(['other', true])
})

test('a theme change refreshes the open document, also in undo', () => {
  const theme = createDefaultTheme()
  const heard: unknown[] = []
  const hear = (what: string) => () => void heard.push(what)
  const changesHeardBy = (owner: ThemeOwner): unknown[] => {
    registerThemeOwner(owner)
    history.createPoint()
    // Clears a copy, because clearing the theme's own scheme would bypass the setter and leave
    // nothing to undo.
    themeFields.clrScheme.set(theme, theme.props.clrScheme.copy().clear())
    themeFields.extraClrSchemeLst.set(theme, [new CExtraColorScheme({ clrScheme: theme.props.clrScheme })])
    themeFields.name.set(theme, 'Mine')
    // The arguments are evaluated before `push` runs, so whatever the owner's callbacks add while
    // the data is fetched precedes the entries.
    heard.push(...history.getRecalcData().entries)
    const ofChange = heard.splice(0)
    history.resetRecalcIndex()
    // Undo must give the same list in the same order: `markUsers` goes through the kinds of change
    // in the order of `ThemeChange`, not in the order of the edits.
    heard.push(...history.getRecalcData(history.undo()?.reverse()).entries)
    expect(heard.splice(0)).toEqual(ofChange)
    return ofChange
  }

  // A document reacts to the content change only. The extra colour schemes and the name cause
  // neither a callback nor an entry.
  expect(
    changesHeardBy({
      kind: 'document',
      recalculateAll: hear('document'),
      getInnerContents: () => [{ recalculateAll: hear('content') }],
      clearDrawingCaches: hear('caches'),
    }),
  ).toEqual(['document', 'content', 'caches'])

  const users = [{ refreshAllContents: hear('master') }, { refreshAllContents: hear('slide') }]
  const presentation = { kind: 'presentation', isThemeChanged: false, getThemeUsers: () => users } as const
  // Only the content change refreshes the users. Extra colour schemes just pass them on in an
  // entry, and a new name yields an entry without an object.
  expect(changesHeardBy(presentation)).toEqual([
    'master',
    'slide',
    { type: ThemeChange.Content, object: theme },
    { type: ThemeChange.ExtraColorSchemes, object: users },
    { type: ThemeChange.Name },
  ])
  expect(presentation.isThemeChanged).toBe(true)
})

test('references to theme fonts are replaced with font names', () => {
  const fonts = new CThemeFontScheme({
    major: new CThemeFontCollection({ latin: 'Head', ea: 'Kopf', cs: 'Tete' }),
    minor: new CThemeFontCollection({ latin: 'Body', ea: '', cs: 'Corps' }),
  })
  const used = new Set<string>()
  fonts.collectFonts(used)
  // Five names from six fields, as the empty `ea` of the minor fonts is skipped.
  expect([...used]).toEqual(['Head', 'Kopf', 'Tete', 'Body', 'Corps'])

  fonts.setFontMapEntry('New', FontCollection.minor, 'latin')
  fonts.setFontMapEntry('Never', FontCollection.none, 'latin')
  const references = ['+mn-lt', 'minorAscii', 'minorHAnsi', '+mn-ea', 'majorEastAsia', '+mj-cs', 'Arial']
  const names = ['New', 'New', 'New', '', 'Kopf', 'Tete', 'Arial']
  expect(references.map(name => fonts.resolveFontName(name))).toEqual(names)

  const placeholders = new Set(['+mn-lt', '+mn-ea', 'Arial'])
  replaceThemeFontPlaceholders(placeholders, fonts)
  // "New" comes last because the placeholder is deleted and its font added at the end of the set.
  // "+mn-ea" disappears without a replacement, since its font name is empty.
  expect([...placeholders]).toEqual(['Arial', 'New'])
})

test('style references count from 1, and their colour replaces the placeholder colour', () => {
  const theme = createDefaultTheme()
  const { fmtScheme } = theme.props
  const color = schemeColor(accent2)
  color.addMod('shade', 50_000)
  const lines = [0, 1, 3, 4].map(index => fmtScheme.lineStyle(index, color)?.w)
  expect(lines).toEqual([undefined, 9_525, 38_100, undefined])
  const painted = fmtScheme.fillStyle(1, color)?.calculate({ theme }).getRGBAColor().number
  const expected = new RGBA()
  color.calculate({ theme }, expected)
  expect(painted).toBe(expected.number)
  // Indexes from 1001 count through the background fills, so 1000 means no fill just as 0 does,
  // and 4 and 1004 are past the end of three styles.
  const fills = [0, 3, 4, 1000, 1001, 1003, 1004].map(index => fmtScheme.fillStyle(index, color) !== undefined)
  expect(fills).toEqual([false, true, false, false, true, true, false])
  expect(fmtScheme.effectStyle(1, color)?.isEmpty()).toBe(true)
})

test('an empty format scheme is stored as an empty name and four counts of 0', () => {
  expect([...historyBytes(new CThemeFormatScheme())]).toEqual(new Array(17).fill(0))
})

// Each row gives the expected line, fill and effect indexes, then the slot of the font colour: 12
// is `lt1`, for text on a filled shape, and 15 is `tx1`, for text directly on the page. A missing
// preset isn't line-like, so it gets the filled style.
test.each([
  ['a rectangle', createDefaultShapeStyle('rect'), [2, 1, 0], 12],
  ['any shape', createDefaultShapeStyle(), [2, 1, 0], 12],
  ['a connector', createDefaultShapeStyle('bentConnector3'), [1, 0, 0], 15],
  ['a plain shape', createPlainShapeStyle(), [0, 0, 0], 15],
])(
  'the default style of %s refers to the right theme styles and font colour',
  (_name, { lnRef, fillRef, effectRef, fontRef }, indexes, fontColor) => {
    expect([lnRef.idx, fillRef.idx, effectRef.idx]).toEqual(indexes)
    expect([lnRef.color.getModValue('shade'), fillRef.color.getModValue('shade')]).toEqual([50_000, null])
    expect([fontRef.idx, fontRef.color.isEqual(schemeColor(fontColor as ThemeColorSlot))]).toEqual([
      FontCollection.minor,
      true,
    ])
  },
)
