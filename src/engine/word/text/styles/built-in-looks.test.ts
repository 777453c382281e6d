/*
 * Checks built-in looks and list levels on bare style objects, with no document around them. The
 * first two tests build one look over another on the same style, so they also show what the second
 * build replaces. The last one carries a single list style through merging, copying and clearing,
 * so its steps depend on their order.
 */
import { expect, test } from 'vitest'
import { rgbColor } from '../../../common/drawing/format/colors'
import { solidFill } from '../../../common/drawing/format/fills'
import { CParagraphProps } from '../props/paragraph-props'
import { CRunFonts, fontNamed } from '../props/run-fonts'
import { CRunProps } from '../props/run-props'
import { BorderValue } from '../props/shading-border-measure'
import { buildDefaultTableStyle } from './built-in-table-styles'
import { buildDefaultStyleByKind, c_oZylTOCStylesType } from './contents-styles'
import { CTextListStyle } from './text-list-style'
import { WordStyle } from './word-style'

const red = rgbColor(255, 0, 0)
const green = rgbColor(0, 255, 0)
const blue = rgbColor(0, 0, 255)

test('default table styles use the given colours for headers, bands and text', () => {
  const style = new WordStyle()
  buildDefaultTableStyle(style, 'filledHeaders', [red, green])
  const { firstRow, bandedRowEven, topLeftCell } = style.props.Parts
  expect(firstRow.TextPr.Color?.toObject()).toEqual({ r: 242, g: 242, b: 242, Auto: false })
  expect(firstRow.TableCellPr.Shd?.ThemeFill?.isEqual(solidFill(red))).toBe(true)
  expect(bandedRowEven.TableCellPr.Shd?.Unifill?.isEqual(solidFill(green))).toBe(true)
  // This look gives no corner cells, yet the part can still be read and is empty.
  expect([topLeftCell.isEmpty(), style.props.UiPriority]).toEqual([true, 99])

  // Reuses the style on purpose: the parts and borders checked below must come from the second
  // look alone.
  buildDefaultTableStyle(style, 'coloredText', [red, green, blue])
  const { Parts, TablePr } = style.props
  expect(Parts.lastColumn.TextPr.Unifill?.isEqual(solidFill(blue))).toBe(true)
  // The look sets lines only above and below the table, so the left border stays undefined.
  expect([TablePr.TableBorders.Top?.Value, TablePr.TableBorders.Left]).toEqual([BorderValue.Single, undefined])
})

test('entries of a table of contents are plain unless a kind is given', () => {
  const style = new WordStyle()
  buildDefaultStyleByKind(style)
  expect(style.props.TextPr.toObject()).toEqual({ ExtraFlag: true })
  // Italic and bold now appear without `ExtraFlag`, because the text formatting is replaced, not
  // merged with the plain one.
  buildDefaultStyleByKind(style, c_oZylTOCStylesType.Centred)
  expect([style.props.ParaPr.toObject(), style.props.TextPr.toObject()]).toEqual([
    { Jc: 'Center', Spacing: { After: 0, AfterAutoSpacing: false } },
    { Bold: true, Italic: true },
  ])
})

test('changing a level of a list style merges its properties, and sets a font for all characters', () => {
  const style = new CTextListStyle()
  style.applyToLevel(2, new CParagraphProps({ DefaultRunPr: new CRunProps({ FontSize: 48 }) }))
  const RFonts = new CRunFonts({ Latin: fontNamed('Arimo') })
  // Gives no size and only a Latin font. The size 48 must survive from the first call, and the
  // font must also reach `CS`.
  style.applyToLevel(2, new CParagraphProps({ KeepNext: true, DefaultRunPr: new CRunProps({ RFonts }) }))
  const { DefaultRunPr: text, KeepNext } = style.getLevel(2) ?? {}
  expect([text?.FontSize, text?.RFonts.CS?.Name, KeepNext]).toEqual([48, 'Arimo', true])

  const shape = new CTextListStyle({ Lvl2: new CParagraphProps({ KeepNext: false }) })
  expect(style.copy().merge(shape).getLevel(2)?.DefaultRunPr?.FontSize).toBe(48)
  style.setLevel(2, undefined)
  // Level 9 is not kept, so once level 2 is cleared the style has no levels at all.
  style.setLevel(9, new CParagraphProps())
  expect(style.hasAny()).toBe(false)
})
