/*
 * Checks that cells whose formats have equal content hold the very same format object, so toBe can
 * stand in for a comparison of fields. Changes go through StyleManager, which derives each new
 * format from the holder's own one or from the default, and styleCache supplies the shared
 * instance. The defaults and the cache are state that all tests here share. A test that calls
 * StyleManager.init therefore has to call resetEngine before the next one starts.
 */
import { expect, test } from 'vitest'
import { string } from '../../common/base/records/records'
import { resetEngine } from '../../common/base/reset-engine'
import { CellAlignment, HorizontalAlign, VerticalAlign } from './cell-alignment'
import { BorderSide, BorderStyle, CellBorder } from './cell-border'
import { CellFill, FillPattern } from './cell-fill'
import { CellFont } from './cell-font'
import { CellFormat, CellNumberFormat } from './cell-format'
import { DefaultStyles, styleCache } from './style-cache'
import { alignmentProperties, fontProperties, formatProperties, StyleManager, type FormatHolder } from './style-manager'
import { styleRecord } from './style-record'

const cell = (format?: CellFormat): FormatHolder => ({ format })

test('cells with the same changes share one format', () => {
  // Two holders have no format and one has the default explicitly; all three must start from the
  // same base.
  const cells = [cell(), cell(), cell(DefaultStyles.format)]
  for (const target of cells) StyleManager.setFormatProperty(target, fontProperties.bold, true)
  const [first] = cells
  expect(new Set(cells.map(({ format }) => format)).size).toBe(1)
  expect(styleCache.getFormat(first!.format!.id)).toBe(first!.format)
  // The name comes along because the default font is copied before bold is set on it.
  expect([first!.format?.font?.bold, first!.format?.font?.name]).toEqual([true, DefaultStyles.font.name])

  // Here the two changes come in the opposite order, so the formats in between differ and only
  // equal content can lead to the same object.
  const other = cell()
  StyleManager.setFormatProperty(other, alignmentProperties.wrapText, true)
  StyleManager.setFormatProperty(other, fontProperties.bold, true)
  StyleManager.setFormatProperty(first!, alignmentProperties.wrapText, true)
  expect(other.format).toBe(first!.format)
})

test('setting a property returns the old and the new value, and the old one can be restored', () => {
  const target = cell()
  const { setFormatProperty } = StyleManager
  // 11 is the size of the default font, since the holder has no format yet.
  expect(setFormatProperty(target, fontProperties.size, 9)).toEqual({ oldValue: 11, newValue: 9 })
  const before = target.format
  expect(setFormatProperty(target, fontProperties.size, 20)).toEqual({ oldValue: 9, newValue: 20 })
  const red = new CellFill({ patternType: FillPattern.solid })
  // This property replaces the fill as a whole, so the old value is the entire earlier part and
  // not one of its fields.
  const { oldValue } = setFormatProperty(target, formatProperties.fill, red)
  expect(target.format?.fill?.patternType).toBe(FillPattern.solid)
  setFormatProperty(target, formatProperties.fill, oldValue)
  setFormatProperty(target, fontProperties.size, 9)
  expect(target.format).toBe(before)
  // The cell had no format before its size was set.
  setFormatProperty(target, fontProperties.size, 11)
  expect(target.format).toBe(DefaultStyles.format)
})

test('equal formats are the same object, wherever they were created', () => {
  // Every call builds new objects, so identity can only come from interning. The font name
  // contains the bar that also separates values in keys.
  const make = (style: BorderStyle): CellFormat =>
    styleCache.internFormat(
      new CellFormat({
        border: new CellBorder({ top: new BorderSide({ style }) }),
        font: new CellFont({ name: 'A|B' }),
      }),
    )
  expect(make(BorderStyle.thin)).toBe(make(BorderStyle.thin))
  expect(make(BorderStyle.thin)).not.toBe(make(BorderStyle.thick))
  expect(make(BorderStyle.thin).border).toBe(
    styleCache.internBorder(new CellBorder({ top: new BorderSide({ style: BorderStyle.thin }) })),
  )
  // A format in the cache is shared, so assigning to it must throw; otherwise every holder would
  // change.
  expect(() => (make(BorderStyle.thin).locked = true)).toThrow('held elsewhere')
  // Both borders contain one empty side, so their keys may differ only in its position.
  const withEmpty = (side: 'start' | 'top'): CellBorder => new CellBorder({ [side]: new BorderSide() })
  expect(styleCache.internBorder(withEmpty('start'))).not.toBe(styleCache.internBorder(withEmpty('top')))
})

test('records with several texts have different keys, whatever characters the texts contain', () => {
  class Label extends styleRecord({ title: string, text: string }) {}
  // The keys are "2:a||1:b" and "1:a|2:|b". Without the lengths in front, both would be "a||b".
  expect(new Label({ title: 'a|', text: 'b' }).getKey()).not.toBe(new Label({ title: 'a', text: '|b' }).getKey())
})

test('a workbook sets the default format', () => {
  const font = new CellFont({ name: 'Arimo', size: 10 })
  const align = new CellAlignment({ vertical: VerticalAlign.center })
  // Read before init, because a part that the given format lacks must stay as it was.
  const { num } = DefaultStyles
  StyleManager.init(new CellFormat({ font, align, xfId: 0 }))
  expect([DefaultStyles.font, DefaultStyles.num, DefaultStyles.xfId]).toEqual([font, num, 0])
  const target = cell()
  StyleManager.setFormatProperty(target, formatProperties.num, new CellNumberFormat({ code: '0%' }))
  expect(target.format?.font?.isEqual(font)).toBe(true)

  const old = DefaultStyles.format
  resetEngine()
  expect(DefaultStyles.font.name).toBe('Calibri')
  // A format made under the earlier defaults can still be interned after the reset and keeps its
  // own font.
  expect(styleCache.internFormat(old).font?.name).toBe('Arimo')
  expect(styleCache.getFormat(DefaultStyles.format.id)).toBe(DefaultStyles.format)
})

test('plain text and general alignment can be set if the default is bold and centred, and undone', () => {
  const font = new CellFont({ name: 'Arimo', bold: true })
  const align = new CellAlignment({ horizontal: HorizontalAlign.center })
  StyleManager.init(new CellFormat({ font, align }))
  // The cell has its own font with bold unset, so the old value is undefined: the default is
  // consulted for a missing part, not for a missing field.
  const target = cell(new CellFormat({ font: new CellFont({ name: 'Arimo' }) }))
  const { oldValue } = StyleManager.setFormatProperty(target, fontProperties.bold, true)
  StyleManager.setFormatProperty(target, fontProperties.bold, oldValue)
  expect(target.format?.font?.bold).toBeUndefined()

  const fresh = cell()
  // Without a format the old value is the default's centre, and undefined then unsets the field in
  // a copy of the default alignment.
  const old = StyleManager.setFormatProperty(fresh, alignmentProperties.horizontal, undefined).oldValue
  expect([old, fresh.format?.align?.horizontal]).toEqual([HorizontalAlign.center, undefined])
  StyleManager.setFormatProperty(fresh, alignmentProperties.horizontal, old)
  expect(fresh.format).toBe(DefaultStyles.format)
  resetEngine()
})

test('combining alignments: fields that differ from the default have priority', () => {
  const { center, left } = HorizontalAlign
  const defaults = new CellAlignment({ vertical: VerticalAlign.bottom, wrapText: false })
  const upper = new CellAlignment({ horizontal: center, vertical: VerticalAlign.bottom, wrapText: false })
  const lower = new CellAlignment({ horizontal: left, vertical: VerticalAlign.top, indent: 1 })
  const merged = { horizontal: center, vertical: VerticalAlign.top, indent: 1, wrapText: false }
  // Centre wins because the default has no horizontal value. Bottom equals the default, so top
  // from the lower record is taken, and wrapText stays false because the lower record doesn't set
  // it.
  expect(upper.over(lower, defaults).isEqual(new CellAlignment(merged))).toBe(true)
  expect(upper.difference(defaults)?.isEqual(new CellAlignment({ horizontal: center }))).toBe(true)
  expect(defaults.difference(defaults)).toBeUndefined()
  // General alignment is also a difference if the default is centred.
  expect(defaults.difference(upper)?.horizontal).toBe(HorizontalAlign.general)
  // Measured against a centred default, the unset horizontal value counts as a difference, so it
  // takes precedence over left.
  expect(defaults.over(lower, upper).horizontal).toBeUndefined()
})
