/*
 * Tests the forms of cell formats and the reader of whole stylesheets. The first test reads single
 * records with unusual or invalid members, the second gives the reader incomplete input, and the
 * third sends formats, named styles, table styles and slicer styles through JSON text into a new
 * workbook. The last one has no ready-made writer to call, so it puts the JSON together from the
 * registries and the forms.
 */
import { expect, test } from 'vitest'
import { CellAlignment, HorizontalAlign, standardAlignment } from '../../../cell/format/cell-alignment'
import { ThemeColor } from '../../../cell/format/cell-colors'
import { CellFill, CellGradient, CellGradientStop, CellGradientType } from '../../../cell/format/cell-fill'
import { CellFormat, CellNumberFormat } from '../../../cell/format/cell-format'
import { StoredNumberFormat } from '../../../cell/format/format-records'
import { DefaultStyles } from '../../../cell/format/style-cache'
import { createWorkbook } from '../../../cell/model/book/workbook-opening'
import { SlicerStyle, TableStyle, TableStyleElement } from '../../../cell/model/tables/table-styles'
import { DifferentialFormats } from '../../binary/xlsy/differential-formats'
import { NumberFormatTable, StyleWriteRegistry } from '../../binary/xlsy/style-registry'
import { applyStylesheet } from '../../binary/xlsy/styles-table'
import {
  cellStyle,
  styleAlignment,
  styleBorder,
  styleDxf,
  styleFill,
  styleFont,
  styleNumberFormat,
  styleXf,
} from './style-forms'
import { CJsonStylesheetReader } from './stylesheet'

/**
 * The keys select the form in the table below and appear in the names of the tests.
 */
const forms = { styleAlignment, styleBorder, styleFill, styleFont, styleXf }

// Each row has a form, the JSON and the members expected after reading. Values that can't be
// understood, such as 'nowhere', 'wavy' or 'yes', are dropped without affecting their neighbours.
// Several names may lead to one value, as 'distributed' does to 'justify', and a pattern fill with
// just a foreground colour becomes solid.
test.for<readonly [form: keyof typeof forms, plain: object, record: object]>([
  ['styleAlignment', { horizontal: 'distributed', vertical: 'nowhere' }, { horizontal: 'justify' }],
  ['styleAlignment', { horizontal: 'centerContinuous', textRotation: 45 }, { horizontal: 'center', textRotation: 45 }],
  ['styleAlignment', { horizontal: 'general', indent: null }, {}],
  ['styleBorder', { diagonalUp: true, end: { style: 'wavy' } }, { diagonalUp: true, end: {} }],
  ['styleFont', { u: 'single', vertAlign: 'baseline', b: 'yes', sz: 12 }, { underline: 'single', size: 12 }],
  [
    'styleFill',
    { patternFill: { fgColor: { indexed: 2 } } },
    { patternType: 'solid', fgColor: { type: 1, rgb: 0xff0000 } },
  ],
  ['styleFill', { gradientFill: { type: 'round', degree: 90 } }, { gradient: { degree: 90 } }],
  ['styleXf', { fontId: 3, protection: { locked: false } }, { fontId: 3, protection: { locked: false } }],
])('%s reads %j as %j', ([form, plain, record]) => {
  expect(forms[form].fromPlain(plain)?.toObject()).toEqual(record)
})

test('a stylesheet with a single list leaves all others empty, and invalid data changes nothing', () => {
  const workbook = createWorkbook()
  const reader = new CJsonStylesheetReader(workbook)
  // The same reader takes all the invalid inputs before the valid one, so anything they left
  // behind would show up in the checks below.
  for (const plain of [undefined, 'text', [], { fonts: 5, borders: null }]) reader.readStylesheet(plain)
  reader.readStylesheet({ fonts: [{ name: 'Arial', scheme: 'minor' }, { name: 'Arial' }] })
  // Both fonts are called Arial in the JSON, but the first follows the minor font of the theme and
  // takes its name from there. The second has no scheme and keeps its own.
  expect(reader.fonts.map(({ name }) => name)).toEqual([workbook.theme.props.fontScheme.minor.latin, 'Arial'])
  expect([reader.borders, reader.cellXfs, reader.dxfs.all, reader.tableStyles.size]).toEqual([[], [], [], 0])
  // Cell formats come from `cellXfs`, which is empty here, so the fonts alone produce none.
  expect(applyStylesheet(workbook, reader)).toEqual([])
})

/** Returns the parts of a style in JSON. Their formats are added to `dxfs`. */
function partsOf(style: TableStyle | SlicerStyle, dxfs: DifferentialFormats): readonly object[] {
  // Both classes describe their members in the static list `fields`, which allows one function to
  // go through either kind of style.
  const { fields } = style instanceof TableStyle ? TableStyle : SlicerStyle
  return fields.flatMap(({ name: type, get }) => {
    const part = get(style)
    // Parts of slicer styles are plain formats and need just the index returned by `add`.
    if (part instanceof CellFormat) return { type, dxfId: dxfs.add(part) }
    // Parts of table styles have a size as well. Other members, such as the name, and parts that
    // aren't set give an empty array and disappear.
    return part instanceof TableStyleElement ? { type, size: part.size, dxfId: dxfs.add(part.dxf!) } : []
  })
}

test('a stylesheet keeps all formats after writing and reading', () => {
  const source = createWorkbook()
  const names = ['Good', 'Heading 1', 'Total', 'Currency', 'Note']
  const named = names.map(name => source.cellStyles.find(name)!)
  const stops = [new CellGradientStop({ position: 0, color: new ThemeColor({ theme: 4, tint: 0.5 }) })]
  // Adds a gradient, a number format with a quoted text, an alignment and an unlocked cell to the
  // named formats.
  const customFormat = Object.assign(DefaultStyles.format.copy(), {
    fill: new CellFill({ gradient: new CellGradient({ type: CellGradientType.linear, degree: 45, stops }) }),
    num: new CellNumberFormat({ code: '0.00 "kg"' }),
    align: new CellAlignment({ horizontal: HorizontalAlign.right, wrapText: true }).over(standardAlignment),
    locked: false,
  })
  const formats = [...named.map(({ format }) => format!), customFormat]
  const ids = new NumberFormatTable()
  const lists = new StyleWriteRegistry(ids)
  // Looking up an index also registers the format, which fills the lists of fonts, fills and
  // borders. This has to happen before the JSON is put together from those lists.
  const indexes = formats.map(format => lists.indexOf(format))
  const cellStyleXfs = source.cellStyles.all.map(style => lists.createXf(style.format ?? DefaultStyles.format, style))
  // Table styles and slicer styles count their formats separately, so an index is valid only in
  // the table it was added to.
  const [dxfs, extDxfs] = [new DifferentialFormats(), new DifferentialFormats()]
  // Copied before it is renamed, so that the style in the source workbook keeps its name.
  const tableStyle = Object.assign(source.tableStyles.tableStyles.find('TableStyleMedium9')!.copy(), { name: 'Mine' })
  const slicerStyle = new SlicerStyle({ name: 'Slices', selectedItemWithData: tableStyle.headerRow!.dxf })
  const { name, displayName, pivot, table } = tableStyle
  // `partsOf` adds to `dxfs` as it goes, so this line and the next must come before the formats
  // are written below.
  const tableStylePlain = { name, displayName, pivot, table, tableStyleElement: partsOf(tableStyle, dxfs) }
  const slicerStylePlain = { name: slicerStyle.name, slicerStyleElement: partsOf(slicerStyle, extDxfs) }
  const tableStyles = { defaultTableStyle: 'Mine', tableStyle: [tableStylePlain] }
  const slicerStyles = { defaultSlicerStyle: 'Slices', slicerStyle: [slicerStylePlain] }
  // Table styles precede the formats they refer to. That does no harm, because the reader picks
  // each part by name and follows its own order.
  const plain = JSON.stringify({
    tableStyles,
    slicerStyles,
    borders: lists.borders.all.map(each => styleBorder.toPlain(each)),
    fills: lists.fills.all.map(each => styleFill.toPlain(each)),
    fonts: lists.fonts.all.map(each => styleFont.toPlain(each)),
    cellXfs: lists.xfs.map(each => styleXf.toPlain(each)),
    cellStyleXfs: cellStyleXfs.map(each => styleXf.toPlain(each)),
    cellStyles: source.cellStyles.all.map(each => cellStyle.toPlain(each)),
    numFmts: Array.from(ids.codes, ([id, code]) => styleNumberFormat.toPlain(new StoredNumberFormat({ id, code }))),
    dxfs: dxfs.all.map(each => styleDxf.toPlain(each)),
    extDxfs: extDxfs.all.map(each => styleDxf.toPlain(each)),
  })
  // A second workbook, so that the styles named Mine and Slices can only come from the JSON.
  const workbook = createWorkbook()
  const reader = new CJsonStylesheetReader(workbook)
  // Going through text rather than passing the objects on makes sure that the result consists of
  // nothing but JSON values.
  reader.readStylesheet(JSON.parse(plain))
  const read = applyStylesheet(workbook, reader)
  // The formats are returned in the order of `cellXfs`, so the indexes from the registry find them
  // again.
  expect(indexes.map(index => read[index]!.toObject())).toEqual(formats.map(format => format.toObject()))
  expect(names.map(name => workbook.cellStyles.find(name)!.format?.font?.toObject())).toEqual(
    named.map(({ format }) => format?.font?.toObject()),
  )
  const { tableStyles: sets } = workbook
  expect([sets.defaultTableStyle, sets.defaultSlicerStyle]).toEqual(['Mine', 'Slices'])
  // Comparing the whole record covers the formats of the parts too, and thus the indexes into the
  // table of differential formats.
  expect(sets.tableStyles.find('Mine')!.toObject()).toEqual(tableStyle.toObject())
  expect(sets.slicerStyles.find('Slices')!.toObject()).toEqual(slicerStyle.toObject())
})
