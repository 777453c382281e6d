/** Measures large sheets with formulas that are opened from a file. */
import '../../src/engine/cell/model/registrations'
import '../../src/engine/common/binary/xlsy/registrations'
import { createWorkbook } from '../../src/engine/cell/model/book/workbook-opening'
import { setTypedText } from '../../src/engine/cell/model/cells/cell-values'
import { insertRows } from '../../src/engine/cell/model/structure/insert-delete'
import { Workbook } from '../../src/engine/cell/model/workbook'
import { XlsyFileReader } from '../../src/engine/common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../src/engine/common/binary/xlsy/xlsy-file-writer'
import { chainOf, type Figures, fixedWork, formulaOf, rowCount, timeOf, usedMemory } from './figures'

/**
 * Creates the file of a sheet. If `calculatesAll` is true, all formulas are calculated when the file opens, and stored
 * values are ignored.
 */
function fileWith(textsOf: (row: number) => readonly string[], calculatesAll = false): Uint8Array {
  // Recalculation is locked while the 100,000 rows are filled, so that formulas are not calculated
  // after each typed cell, and recording is off because nobody undoes this work.
  const workbook = createWorkbook()
  const [sheet] = workbook.sheets
  workbook.history.withoutRecording(() => {
    workbook.dependencyGraph.lockRecalc()
    for (let row = 0; row < rowCount; row++) {
      textsOf(row).forEach((text, column) => sheet!.changeCell(row, column, cell => setTypedText(cell, text)))
    }
    workbook.dependencyGraph.unlockRecalc()
  })
  if (calculatesAll) {
    // The settings are changed on a copy, which then replaces those of the workbook.
    const settings = workbook.calculationSettings.copy()
    settings.fullCalcOnLoad = true
    workbook.calculationSettings = settings.share()
  }
  return new XlsyFileWriter(workbook).write({ form: 'raw' })
}

function open(bytes: Uint8Array): Workbook {
  const workbook = new Workbook()
  new XlsyFileReader().read(bytes, workbook)
  return workbook
}

export function measureOwnSheets(): Figures {
  const textsOf = (row: number): readonly string[] => [String(row), String(row % 7), formulaOf(row)]
  // The first two files have the same cells. Opening the first one measures loading with stored
  // values, and opening the second adds the calculation of all formulas, which counts as `build`.
  const [file, uncalculated, chainFile] = [fileWith(textsOf), fileWith(textsOf, true), fileWith(row => [chainOf(row)])]
  // Warms up the reader before anything is timed.
  open(file)
  const build = timeOf(() => open(uncalculated))
  // The bytes of all three files exist by now, so they do not count in the memory of the opened
  // workbook.
  const before = usedMemory()
  let workbook = new Workbook()
  const opening = timeOf(() => (workbook = open(file)))
  const memory = usedMemory() - before
  const save = timeOf(() => new XlsyFileWriter(workbook).write({ form: 'raw' }))
  const [sheet] = workbook.sheets
  // Splits the sheet in the middle, so half of the formulas move. The one in row 50,001,
  // `=A50001*2+B50001`, has to become `=A50002*2+B50002`.
  const insert = timeOf(() => insertRows(sheet!, rowCount / 2))
  // Has to follow the insertion directly, because it takes back the latest action.
  const undo = timeOf(() => workbook.history.undo())

  const chained = open(chainFile)
  const type = (text: string): void =>
    void chained.history.runAction(0, () => chained.sheets[0]!.changeCell(0, 0, cell => setTypedText(cell, text)))
  type('2')
  // The first cell goes from 2 to 3, so the last one, which adds 1 in 99,999 steps, goes from
  // 100,001 to 100,002.
  const chain = timeOf(() => type('3'))
  // The fixed work runs in this same process, so it shows the speed at which the other times were
  // measured.
  return { build, open: opening, memory, save, insert, undo, chain, fixedWork: timeOf(fixedWork) }
}
