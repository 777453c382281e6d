import { describe, expect, test } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { MemoryStream } from '../../../common/base/memory-stream'
import type { FieldRecord } from '../../../common/base/records/records'
import { CDocColor } from './doc-color'
import { CReviewInfo } from './review-info'
import { CRunFonts, FontName } from './run-fonts'
import { CRunLanguage } from './run-language'
import { CRunProps, HighlightNone, VertAlign } from './run-props'

function bytesOf(record: FieldRecord): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  record.write(stream)
  return stream.getData()
}

const red = new CDocColor({ r: 255, g: 0, b: 0 })
const fontName = (name: string) => new FontName({ Name: name, Index: 7 })

test('run properties are empty until something is set', () => {
  const props = new CRunProps()
  expect(props.isEmpty()).toBe(true)
  expect(
    new CRunProps({ WordOnlyValue: 1, PrChange: { before: new CRunProps(), info: new CReviewInfo() } }).isEmpty(),
  ).toBe(true)
  expect(props.setDefaults().isEmpty()).toBe(false)
  expect(props.toObject()).toMatchObject({
    FontFamily: { Name: 'Times New Roman', Index: -1 },
    FontSize: 10,
    Color: { r: 0, g: 0, b: 0, Auto: true },
    VertAlign: 'Baseline',
    Highlight: HighlightNone,
  })
})

test('run properties read back as they were written', () => {
  const props = new CRunProps({
    Bold: false,
    Highlight: red,
    VertAlign: VertAlign.SubScript,
    RFonts: new CRunFonts({ Latin: fontName('Arimo'), Hint: 2, CSTheme: 'minorBidi' }),
    Lang: new CRunLanguage({ Val: 1036 }),
    PrChange: { before: new CRunProps({ Highlight: HighlightNone }), info: new CReviewInfo({ UserId: 'a' }) },
  })
  const read = new CRunProps().read(new BinaryStreamReader(bytesOf(props)))
  expect(read.isEqual(props)).toBe(true)
  expect([read.RFonts.Latin?.Index, read.PrChange?.before.Highlight]).toEqual([-1, HighlightNone])
})

test('no highlight wins over that of a style', () => {
  const style = new CRunProps({ Highlight: red, Color: red })
  expect(style.copy().merge(new CRunProps({ Highlight: HighlightNone })).Highlight).toBe(HighlightNone)
  expect(
    style
      .copy()
      .intersect(new CRunProps({ Highlight: HighlightNone, Color: red }))
      .toObject(),
  ).toEqual({
    Color: red.toObject(),
  })
})

describe('fonts', () => {
  const arimo = new CRunFonts({ Latin: fontName('Arimo'), Hint: 1 })

  test('a font and a reference to the theme replace each other', () => {
    const themed = arimo.copy().merge(new CRunFonts({ LatinTheme: 'minorAscii', Hint: 0 }))
    expect(themed.toObject()).toEqual({ LatinTheme: 'minorAscii', Hint: 1 })
    expect(themed.merge(arimo).isEqual(arimo)).toBe(true)
    expect(
      arimo
        .copy()
        .merge(new CRunFonts({ Latin: null, CS: new FontName({ Index: -1 }) }))
        .isEqual(arimo),
    ).toBe(true)
  })

  test('where runs differ, the font has no name', () => {
    const run = new CRunProps({ RFonts: arimo })
    const others = [new CRunProps(), new CRunProps({ RFonts: new CRunFonts({ Latin: fontName('Tinos') }) })]
    for (const other of others) {
      expect(run.copy().intersect(other).RFonts.Latin?.toObject()).toEqual({ Index: -1 })
      expect(other.copy().intersect(run).RFonts.Latin?.toObject()).toEqual({ Index: -1 })
    }
  })

  test('only the names of set slots are written', () => {
    expect([...bytesOf(new CRunFonts({ Latin: null }))]).toEqual([0, 0, 0, 0])
    expect([...bytesOf(new CRunFonts({ EastAsia: fontName('A') }))]).toEqual([2, 0, 0, 0, 2, 0, 0, 0, 65, 0])
  })
})
