/*
 * Follows the formatting of text runs through its life: setting defaults, writing and reading,
 * merging and intersecting, and copying to other surroundings. Expectations often turn on the
 * difference between a value that is not set and one that is set to "none" or false, since only
 * the latter can override a lower layer. One test sets the shared tracking state and the clock
 * before it stamps a change. The font tests resolve references to the theme through a small
 * scheme, and check how names and references displace each other in the same slot.
 */
import { describe, expect, test } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { MemoryStream } from '../../../common/base/memory-stream'
import { platform } from '../../../common/base/platform'
import type { FieldRecord } from '../../../common/base/records/records'
import { CThemeFontCollection, CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'
import { FontSlot } from '../../../common/libfont/font-types'
import { CDocColor } from './doc-color'
import { copyWithoutChange, CReviewInfo } from './review-info'
import { CRunFonts, FontName } from './run-fonts'
import { CRunLanguage } from './run-language'
import { CRunProps, HighlightNone, VertAlign } from './run-props'
import { themeColorFill, WordThemeColor } from './theme-color-fill'
import { runWithoutTrackedRevisions, trackChanges } from './track-changes-state'
import { collectFontKeys, collectUsedFonts, type FontKey } from './used-fonts'

/**
 * Gives the stored form of a record from a new stream, so that two records can be compared byte by
 * byte.
 */
function bytesOf(record: FieldRecord): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  record.write(stream)
  return stream.getData()
}

const red = new CDocColor({ r: 255, g: 0, b: 0 })
/**
 * The index 7 stands for a font that has been looked up. It makes visible that writing drops the
 * index and reading sets -1.
 */
const fontName = (name: string) => new FontName({ Name: name, Index: 7 })

test('run properties are empty until something is set', () => {
  const props = new CRunProps()
  expect(props.isEmpty()).toBe(true)
  expect(
    new CRunProps({ WordOnlyValue: 1, PrChange: { before: new CRunProps(), info: new CReviewInfo() } }).isEmpty(),
  ).toBe(true)
  // `setDefaults` changes `props` itself, and the expectation after this one relies on that.
  expect(props.setDefaults().isEmpty()).toBe(false)
  expect(props.toObject()).toMatchObject({
    FontFamily: { Name: 'Times New Roman', Index: -1 },
    FontSize: 10,
    Color: { r: 0, g: 0, b: 0, Auto: true },
    VertAlign: 'Baseline',
    Highlight: HighlightNone,
  })
})

test('run properties are read as they were written', () => {
  const props = new CRunProps({
    Bold: false,
    Highlight: red,
    VertAlign: VertAlign.SubScript,
    RFonts: new CRunFonts({ Latin: fontName('Arimo'), Hint: 2, CSTheme: 'minorBidi' }),
    Lang: new CRunLanguage({ Val: 1036 }),
    PrChange: { before: new CRunProps({ Highlight: HighlightNone }), info: new CReviewInfo({ UserId: 'a' }) },
  })
  const read = new CRunProps().read(new BinaryStreamReader(bytesOf(props)))
  // The records count as equal although the font index is 7 in one and -1 in the other.
  expect(read.isEqual(props)).toBe(true)
  expect([read.RFonts.Latin?.Index, read.PrChange?.before.Highlight]).toEqual([-1, HighlightNone])
})

test('an explicit "no highlight" overrides the highlight of a style', () => {
  const style = new CRunProps({ Highlight: red, Color: red })
  expect(style.copy().merge(new CRunProps({ Highlight: HighlightNone })).Highlight).toBe(HighlightNone)
  // Intersecting keeps what both have: the colours are equal and stay, while red and "no
  // highlight" differ, so no highlight is left.
  expect(
    style
      .copy()
      .intersect(new CRunProps({ Highlight: HighlightNone, Color: red }))
      .toObject(),
  ).toEqual({
    Color: red.toObject(),
  })
})

test('a colour replaces the theme colours that it is merged into', () => {
  const fill = themeColorFill(WordThemeColor.accent1)
  const filled = new CRunProps({ TextFill: fill })
  // A colour or `Unifill` from above removes the lower `TextFill`, unless the upper record brings
  // its own. Formatting unrelated to colour, such as bold, leaves it alone.
  const above = [{ Color: red }, { Unifill: fill }, { Color: red, TextFill: fill }, { Bold: true }]
  expect(above.map(fields => filled.copy().merge(new CRunProps(fields)).TextFill)).toEqual([
    undefined,
    undefined,
    fill,
    fill,
  ])
  const heading = new CRunProps({ Unifill: fill, Color: red })
  expect(heading.copy().merge(new CRunProps({ Color: red })).Unifill).toBeUndefined()
  expect(heading.copy().merge(new CRunProps({ Bold: true })).Unifill).toBe(fill)
  expect(heading.copy().merge(new CRunProps({ Color: red, Unifill: fill })).Unifill).toBe(fill)
})

test('a colour without `Auto` is the same as one that is not automatic', () => {
  const plain = new CRunProps({ Color: new CDocColor({ r: 255, g: 0, b: 0, Auto: false }) })
  // Passing true asks for an exact comparison, and even then `Auto: false` equals an `Auto` that
  // is not set.
  expect(plain.isEqual(new CRunProps({ Color: red }), true)).toBe(true)
  expect(bytesOf(plain)).toEqual(bytesOf(new CRunProps({ Color: red })))
  const automatic = new CRunProps({ Color: new CDocColor({ r: 255, g: 0, b: 0, Auto: true }) })
  expect(automatic.isEqual(plain)).toBe(false)
})

test('text that moves to other surroundings keeps only the formatting that does not depend on them', () => {
  const props = new CRunProps({ Bold: true, FontSize: 12, Position: 1, RStyle: '7' })
  expect(props.copyWithOptions().toObject()).toEqual({ Bold: true })
  // Custom text also keeps its font size. The position and the character style are dropped in both
  // cases.
  expect(props.copyWithOptions({ isCustomText: true }).toObject()).toEqual({ Bold: true, FontSize: 12 })
  const styleIds = new Map([['7', '9']])
  expect(props.copyWithStyleIds(styleIds).RStyle).toBe('9')
  // A style id that the map lacks is removed, not kept. The mapping works on a copy, so `props`
  // still has '7' when it is used below.
  expect(props.copyWithStyleIds(new Map()).RStyle).toBeUndefined()
  const changed = new CRunProps({ PrChange: { before: props, info: new CReviewInfo() } })
  // The properties before a tracked change refer to styles as well, so their ids are mapped too.
  expect(changed.copyWithStyleIds(styleIds).PrChange?.before.RStyle).toBe('9')
})

test('a description lists the properties that are set', () => {
  // False is a set value and is listed as "No", whereas properties that are not set are left out.
  expect(new CRunProps({ Bold: false, FontSize: 12 }).describe()).toBe('Text formatting: No Bold; 12FontSize; ')
})

test('a tracked change contains the user and the time, and a copy can leave it out', () => {
  // `stamp` reads the user from this shared state and the time from `platform.now`, so both must
  // be set before it is called.
  Object.assign(trackChanges, { isOn: true, userId: 'u1', userName: 'Ada' })
  platform.now = () => 1_700_000_000_123
  const info = new CReviewInfo().stamp()
  expect(info.toObject()).toEqual({ UserId: 'u1', UserName: 'Ada', DateTime: 1_700_000_000_123 })
  expect([info.isCurrentUser(), new CReviewInfo({ UserId: 'u2' }).isCurrentUser()]).toEqual([true, false])

  const props = new CRunProps({ Bold: true, PrChange: { before: new CRunProps(), info } })
  expect(copyWithoutChange(props).toObject()).toEqual({ Bold: true })
  expect(props.copy().PrChange?.info).toBe(info)
  // The error carries the state seen inside the callback: tracking is off there, and it must be on
  // again afterwards even though the callback throws.
  expect(() =>
    runWithoutTrackedRevisions(() => {
      throw new Error(String(trackChanges.isOn))
    }),
  ).toThrow('false')
  expect(trackChanges.isOn).toBe(true)
})

describe('fonts', () => {
  // There is no East Asian font in this scheme, so the reference `minorEastAsia` below yields no
  // key.
  const scheme = new CThemeFontScheme({ minor: new CThemeFontCollection({ latin: 'Carlito', cs: 'Tinos' }) })

  test('of the theme are loaded by their names', () => {
    const RFonts = new CRunFonts({
      LatinTheme: 'minorAscii',
      EastAsiaTheme: 'minorEastAsia',
      HAnsi: fontName('+mn-lt'),
      CS: fontName('Arimo'),
    })
    const props = new CRunProps({ RFonts, Bold: true, FontSize: 11, ItalicCS: true, FontSizeCS: 12 })
    const keys = new Map<string, FontKey>()
    collectFontKeys(props, keys, scheme)
    // `Latin` and `HAnsi` both resolve to Carlito, bold, at size 11, and share one key. The `CS`
    // slot takes its style and size from `ItalicCS` and `FontSizeCS`, which gives style 2 and size
    // 12.
    expect([...keys]).toEqual([
      ['Carlito_1_11', { name: 'Carlito', style: 1, size: 11 }],
      ['Arimo_2_12', { name: 'Arimo', style: 2, size: 12 }],
    ])
    expect(collectUsedFonts(props, FontSlot.HAnsi, scheme).map(font => font.name)).toEqual(['Carlito'])
    // Theme fonts are resolved on a copy, so the run keeps its references.
    expect(props.RFonts).toBe(RFonts)
  })

  // Several tests share this record, so they copy it, or the run that holds it, before merging or
  // intersecting.
  const arimo = new CRunFonts({ Latin: fontName('Arimo'), Hint: 1 })

  test('and references to the theme replace each other', () => {
    const themed = arimo.copy().merge(new CRunFonts({ LatinTheme: 'minorAscii', Hint: 0 }))
    // The reference clears the font name in its slot. `Hint: 0` is not merged, because only a hint
    // other than 0 replaces the existing one.
    expect(themed.toObject()).toEqual({ LatinTheme: 'minorAscii', Hint: 1 })
    expect(themed.merge(arimo).isEqual(arimo)).toBe(true)
    // Neither null nor a font without a name counts as a font to merge, so nothing changes.
    expect(
      arimo
        .copy()
        .merge(new CRunFonts({ Latin: null, CS: new FontName({ Index: -1 }) }))
        .isEqual(arimo),
    ).toBe(true)
  })

  test('have no name in slots where two runs differ', () => {
    const run = new CRunProps({ RFonts: arimo })
    const others = [new CRunProps(), new CRunProps({ RFonts: new CRunFonts({ Latin: fontName('Tinos') }) })]
    for (const other of others) {
      // The slot is compared by name, so a missing font differs from Arimo just as Tinos does.
      // Both directions are checked because intersecting writes into the record it is called on.
      expect(run.copy().intersect(other).RFonts.Latin?.toObject()).toEqual({ Index: -1 })
      expect(other.copy().intersect(run).RFonts.Latin?.toObject()).toEqual({ Index: -1 })
    }
  })

  test('are written only for the slots that are set', () => {
    expect([...bytesOf(new CRunFonts({ Latin: null }))]).toEqual([0, 0, 0, 0])
    // The first four bytes flag the slots that are set, here the second one. The name follows with
    // its length, 2 bytes for one character, and the index 7 is not written.
    expect([...bytesOf(new CRunFonts({ EastAsia: fontName('A') }))]).toEqual([2, 0, 0, 0, 2, 0, 0, 0, 65, 0])
  })
})
