/*
 * Measures how fast formats of cells are changed, shared and combined, without a real sheet. A
 * typed array of format ids takes the place of the cells, and one holder moves over it while the
 * style manager reads and writes through it. The last part resolves formats through layers of
 * tables and rules, with a minimal sheet and the formats made at the start.
 */
import { CellFill, FillPattern } from '../src/engine/cell/format/cell-fill'
import { CellFont } from '../src/engine/cell/format/cell-font'
import { CellFormat } from '../src/engine/cell/format/cell-format'
import { DefaultStyles, styleCache } from '../src/engine/cell/format/style-cache'
import { fontProperties, formatProperties, StyleManager } from '../src/engine/cell/format/style-manager'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { resolveCellFormat, SheetFormattingLayers } from '../src/engine/cell/model/formatting-layers/layers'
import { tableBands } from '../src/engine/cell/model/formatting-layers/table-bands'
import { measureRate } from './support/measure'

/**
 * The style manager puts the changed format into the holder it is given. This makes ten formats
 * with sizes from 20 to 29.
 */
const formats = Array.from({ length: 10 }, (_, i) => {
  const holder = { format: undefined as CellFormat | undefined }
  StyleManager.setFormatProperty(holder, fontProperties.size, 20 + i)
  return holder.format!
})

const cellCount = 1_000_000
/** Format ids of the cells, in the form in which sheets store them. */
const ids = new Uint32Array(cellCount)
/**
 * A single object acts as each cell in turn, so no million objects are created. Reading looks up
 * the id at the current position, and writing stores the id of the new format, or 0 for none.
 */
const holder = {
  at: 0,
  get format(): CellFormat | undefined {
    return styleCache.getFormat(ids[this.at]!)
  },
  set format(format) {
    ids[this.at] = format?.id ?? 0
  },
}
function setEverywhere(set: () => void): void {
  // Gives all cells their ten formats back, so that a change never meets its own result from an
  // earlier run. This reset is part of the measured time.
  for (let i = 0; i < cellCount; i++) ids[i] = formats[i % 10]!.id
  // The loop counts with the position of the holder itself, which is how `set` reaches the next
  // cell without a parameter.
  for (holder.at = 0; holder.at < cellCount; holder.at++) set()
}

measureRate('a million cells of ten formats become bold', cellCount, () =>
  setEverywhere(() => StyleManager.setFormatProperty(holder, fontProperties.bold, true)),
)
const fill = new CellFill({ patternType: FillPattern.solid })
measureRate('a million cells get a fill', cellCount, () =>
  setEverywhere(() => StyleManager.setFormatProperty(holder, formatProperties.fill, fill)),
)
// Counts the ids that the fill has left. Ten formats with the same fill should give ten ids, and
// many more would mean that equal formats are not shared.
console.log(`formats after that: ${new Set(ids).size} in use`)

measureRate('100,000 different formats come from a file', 100_000, () => {
  for (let i = 0; i < 100_000; i++) {
    // The size differs each time, so none of these formats equals another one in the loop.
    styleCache.internFormat(new CellFormat({ font: new CellFont({ name: 'Arimo', size: i }), num: DefaultStyles.num }))
  }
})

/**
 * Hides nothing and has no formats for rows and columns, so only the cell, the tables and the
 * rules contribute.
 */
const sheet = {
  prepareFormatting() {},
  countHiddenRows: () => 0,
  countHiddenColumns: () => 0,
  getRowFormat: () => undefined,
  getColumnFormat: () => undefined,
}
const layers = new SheetFormattingLayers()
const bold = new CellFormat({ font: new CellFont({ bold: true }) })
// Makes 1000 tables of 99 rows, with one free row after each: rows 0 to 98, then 100 to 198.
for (let row = 0; row < 100_000; row += 100) {
  const range = new CellRectangle(0, row, 9, row + 98)
  layers.addTableStyle(range, bold)
  for (const band of tableBands(true, 1, 1)) layers.addTableStyle(range, new CellFormat({ fill }), band)
}
const red = new CellFormat({ font: new CellFont({ italic: true }) })
// Each rule covers the first 51 rows of a table. Row 20 thus has a table and a rule, row 70 only a
// table, and row 99 neither.
layers.setConditions(
  Array.from({ length: 1000 }, (_, i) => ({
    ranges: [new CellRectangle(0, 100 * i, 9, 100 * i + 50)],
    priority: i,
    dxf: red,
    getFormat: () => red,
  })),
)
measureRate('formats of cells with 1000 tables and 1000 rules', 1_000_000, () => {
  for (let row = 0; row < 100_000; row++) {
    for (let column = 0; column < 10; column++) {
      resolveCellFormat(layers, sheet, row, column, { cell: { format: formats[column]! } })
    }
  }
})
