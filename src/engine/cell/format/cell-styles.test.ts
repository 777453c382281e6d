/*
 * Checks how the named styles of a workbook are looked up, filled in on demand and applied to
 * cells. Looking up a built-in name adds a copy of that style with the next free `xfId`, so the
 * order of the lookups decides the numbers that the first test expects.
 */
import { expect, test } from 'vitest'
import { CDrawingTheme } from '../../common/drawing/format/theme'
import { createBuiltInCellStyles } from './built-in-cell-styles'
import { CellFont } from './cell-font'
import { CellFormat } from './cell-format'
import { CellStyle, CellStyles } from './cell-styles'
import { DefaultStyles } from './style-cache'
import { StyleManager } from './style-manager'

/**
 * The outline styles share `builtinId` 1 and are told apart by `level` alone. The tests can share
 * this list because a lookup numbers a copy, not the entry itself.
 */
const builtIn = [
  new CellStyle({ name: 'Normal', builtinId: 0, xfId: 0 }),
  new CellStyle({ name: 'RowLevel_1', builtinId: 1, level: 0 }),
  new CellStyle({ name: 'RowLevel_2', builtinId: 1, level: 1 }),
  new CellStyle({
    name: 'Total',
    builtinId: 25,
    format: new CellFormat({ font: new CellFont({ bold: true }) }),
    applyFill: false,
  }),
]

test('a built-in style is added to the workbook when it is first used', () => {
  const styles = new CellStyles(builtIn)
  expect(styles.findStyleXfId('Total')).toBe(0)
  // "Standard" has the `builtinId` of "Normal" and no level, so it counts as the same built-in
  // style under another name.
  styles.add(new CellStyle({ name: 'Standard', builtinId: 0, xfId: 7 }))
  // "Total" keeps 0 and "Normal" finds "Standard" with 7. The outline styles are new, so they get
  // the largest number plus one: 8, then 9.
  expect(['Total', 'Normal', 'RowLevel_2', 'RowLevel_1'].map(name => styles.findStyleXfId(name))).toEqual([0, 7, 8, 9])
  expect(styles.all).toHaveLength(4)
  expect(styles.getStyleName(new CellFormat({ xfId: 8 }))).toBe('RowLevel_2')
  expect(styles.offeredNames).toEqual(['Standard', 'Total'])

  expect(styles.findStyleXfId('My own')).toBe(DefaultStyles.xfId)
  styles.add(new CellStyle({ name: 'My own', xfId: 20 }))
  expect(styles.findStyleXfId('My own')).toBe(20)
})

test('a style returns only the parts of its format that it applies', () => {
  // The fill is undefined because `applyFill` is false. `applyBorder` is unset, which counts as
  // true, so the missing border becomes the default one.
  const { font, fill, border } = new CellStyles(builtIn).find('Total')!.getParts()
  expect([font?.bold, fill, border]).toEqual([true, undefined, DefaultStyles.border])
})

test('a cell can get a named style', () => {
  const styles = new CellStyles(builtIn)
  const cell = { format: DefaultStyles.format }
  const { oldFormat, newFormat } = StyleManager.setNamedStyle(cell, styles.find('Total')!)
  expect([oldFormat, newFormat]).toEqual([DefaultStyles.format, cell.format])
  expect(styles.getStyleName(cell.format)).toBe('Total')
})

test('only "Normal" and the styles for numbers set a number format', () => {
  const styles = createBuiltInCellStyles(new CDrawingTheme())
  // A style without a number format falls back to `DefaultStyles.num` unless `applyNumberFormat`
  // is false, so a built-in style that lacks this flag would show up here.
  expect(styles.filter(style => style.getParts().num).map(({ name }) => name)).toEqual([
    'Normal',
    'Comma',
    'Currency',
    'Percent',
    'Comma [0]',
    'Currency [0]',
  ])
})
