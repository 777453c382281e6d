/** Finds the other workbooks that the formula of a cell reads. */
import type { CellRectangle } from '../../model/cell-rectangle'
import { importedRanges } from '../../formula/functions/references'
import { OperandType } from '../../formula/operand-types'
import { isExternalReference, type LinkedBook } from '../../model/book/workbook-links'
import type { Worksheet } from '../../model/worksheet'

interface ExternalUse {
  readonly book: LinkedBook
  /** Index of the link in the external references of the workbook. */
  readonly index: number
  /** Name of the sheet that is read, or "" for a name of the whole workbook. */
  readonly sheetName: string
  /** Cells or defined name that are read from the other workbook. */
  readonly target: CellRectangle | string
}

/**
 * Returns one entry for each reference to another workbook, so that a workbook can occur several times. Returns
 * undefined if the cell has no formula, or if the formula has no such references.
 */
export function externalReferencesOfCell(
  sheet: Worksheet,
  { r1, c1 }: CellRectangle,
): readonly ExternalUse[] | undefined {
  const { workbook } = sheet
  const formula = sheet.visitCell(r1, c1, cell => cell?.formula)
  if (!formula) return undefined
  const uses: ExternalUse[] = []
  const add = (index: number, sheetName: string, target: ExternalUse['target']): void => {
    const book = workbook.externalReferences[index]
    if (isExternalReference(book)) uses.push({ book, index, sheetName, target })
  }
  let imports = false
  for (const entry of formula.stack) {
    if (typeof entry === 'number') continue
    if (entry.type === OperandType.Unbound && entry.prefix.book !== undefined) {
      add(Number(entry.prefix.book) - 1, entry.prefix.first, entry.target)
    }
    imports ||= entry.type === OperandType.Function && entry.declaration.name === 'IMPORTRANGE'
  }
  if (imports) {
    for (const [path, ranges] of importedRanges.get(workbook) ?? []) {
      const index = workbook.externalReferences.findIndex(book => isExternalReference(book) && book.path === path)
      // Other cells may import ranges from the same workbook.
      const rangesInFormula = [...ranges].filter(
        ([written]) => formula.text.includes(path) && formula.text.includes(written),
      )
      for (const [, { first, range }] of rangesInFormula) add(index, first, range)
    }
  }
  return uses.length > 0 ? uses : undefined
}
