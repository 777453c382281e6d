/** The binary form of the names that a workbook defines. Some names are different in files. */
import { sheetPrefixText } from '../../../cell/formula/text/reference-parser'
import { AbsoluteEdge, CellRectangle, wholeSheet } from '../../../cell/model/cell-rectangle'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { recordList, recordsOf } from '../../base/records/forms'
import { bool, int32, record, string } from '../../base/records/records'
import { workbookRecords } from './record-kinds'
import { definedNameNumbers, listEntry, WorkbookRecord } from './record-numbers'

/** A name in files. `localSheetId` is the index of the sheet that has the name, counted from 0. */
class StoredName extends record({ name: string, reference: string, localSheetId: int32, hidden: bool }) {}
const definedNames = recordsOf(listEntry, recordList(StoredName, definedNameNumbers))

const builtInPrefix = '_xlnm.'
/** Names of print areas and print titles. If they belong to a sheet, they begin with `builtInPrefix` in files. */
const printNames = new Set(['PRINT_AREA', 'PRINT_TITLES'])
const filterName = '_FilterDatabase'
/**
 * Both spellings occur, because reading removes the prefix from print names only. Unlike the test
 * for print names, this one depends on case.
 */
const isFilterName = (name: string): boolean => name === filterName || name === builtInPrefix + filterName

/**
 * Collects the names in two passes: first those of the dependency graph, then a hidden filter name
 * for each sheet with a filter that the first pass didn't cover.
 */
function describeNames(workbook: Workbook, sheets: readonly Worksheet[]): StoredName[] {
  const stored: StoredName[] = []
  const withFilterName = new Set<Worksheet>()
  for (const { name, sheetId, isTable, isHidden, formula } of workbook.dependencyGraph.names.all()) {
    const sheet = sheets.find(({ id }) => id === sheetId)
    // Leaves out the names of tables, and those of sheets that are not among `sheets`.
    if (isTable || (sheetId !== undefined && !sheet)) continue
    // A filter name takes its range from the sheet's current filter. The name's own formula is
    // used only if the sheet has none.
    const ref = sheet && isFilterName(name) ? sheet.autoFilter?.ref : undefined
    if (sheet && isFilterName(name)) withFilterName.add(sheet)
    // On a sheet, `Print_Area` becomes `_xlnm.Print_Area`. Without a sheet it stays as it is.
    stored.push(
      new StoredName({
        name: sheet && printNames.has(name.toUpperCase()) ? builtInPrefix + name : name,
        reference: sheet && ref ? absoluteReference(sheet, ref) : formula.getText('file'),
        localSheetId: sheet && sheets.indexOf(sheet),
        hidden: isHidden || undefined,
      }),
    )
  }
  for (const sheet of sheets) {
    const ref = sheet.autoFilter?.ref
    if (!ref || withFilterName.has(sheet)) continue
    const reference = absoluteReference(sheet, ref)
    stored.push(
      new StoredName({
        name: builtInPrefix + filterName,
        reference,
        localSheetId: sheets.indexOf(sheet),
        hidden: true,
      }),
    )
  }
  return stored.sort((one, other) => {
    // Names without a sheet count as -1, so they come before those of sheet 0. Within a sheet,
    // names are in the order of their character codes, whatever the locale.
    const difference = (one.localSheetId ?? -1) - (other.localSheetId ?? -1)
    return difference || ((one.name ?? '') < (other.name ?? '') ? -1 : 1)
  })
}

function absoluteReference({ name }: Worksheet, { c1, r1, c2, r2 }: CellRectangle): string {
  // The sum of the four flags makes every edge absolute, as in `$A$1:$C$10`.
  const { C1, R1, C2, R2 } = AbsoluteEdge
  const prefix = sheetPrefixText({ book: undefined, first: name, last: name })
  return prefix + new CellRectangle(c1, r1, c2, r2, C1 + R1 + C2 + R2).toA1()
}

workbookRecords.register(WorkbookRecord.DefinedNames, {
  isCopied: true,
  write(workbook, { stream, sheets, selection }) {
    // Whole sheets can be put into other workbooks, so they need their names. A few cells don't.
    if (selection && !selection.range.contains(wholeSheet)) return
    definedNames.write(stream, describeNames(workbook, sheets))
  },
  read(workbook, context) {
    const stored = definedNames.read(context.stream) ?? []
    // The records are read from the stream at once, but an index can be turned into a sheet only
    // when the sheets are there.
    context.whenSheetsAreRead(() => {
      for (const { name, reference = '', localSheetId, hidden: isHidden } of stored) {
        const sheet = localSheetId === undefined ? undefined : workbook.sheets[localSheetId]
        // Skips entries without a name, and those whose index has no sheet, such as 5 in a
        // workbook with three sheets. They would otherwise turn into names of the whole workbook.
        if (!name || (localSheetId !== undefined && !sheet)) continue
        // Only print names of a sheet are loaded without the prefix. `_xlnm._FilterDatabase` keeps
        // it, as do print names without a sheet.
        const plain = name.startsWith(builtInPrefix) ? name.slice(builtInPrefix.length) : name
        workbook.dependencyGraph.names.load({
          name: sheet && printNames.has(plain.toUpperCase()) ? plain : name,
          reference,
          sheetId: sheet?.id,
          isHidden,
          isTable: false,
        })
      }
    })
  },
})
