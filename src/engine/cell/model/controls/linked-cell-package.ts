import { objectRegistry } from '../../../common/base/object-registry'
import type { DefinedName } from '../../formula/defined-names'
import type { Range } from '../range/range'
import type { Workbook } from '../workbook'
import { Worksheet } from '../worksheet'
import type { CFormControlShape } from './control-shape'
import { linkedContentOf } from './control-values'

interface LinkedCells {
  /** Defined name by which the control refers to its cell. Empty if it uses none. */
  readonly definedNames: readonly DefinedName[]
  /** Sheet that contains only the linked cell. It doesn't belong to the workbook's list of sheets. */
  readonly sheet: Worksheet
  readonly range: Range
}

/**
 * Returns the linked cell of a control, by the name of its sheet, for storing or sending it without the rest of the
 * workbook.
 */
export function buildLinkedCellPackage(
  control: CFormControlShape,
  workbook: Workbook,
): ReadonlyMap<string, LinkedCells> {
  const found = control.cells.find('fmlaLink')
  if (!found) return new Map()
  const { rectangle, sheet: linked } = found
  const sheet = objectRegistry.withoutRegistration(() => new Worksheet(workbook, linked.index))
  sheet.name = linked.name
  const name = workbook.dependencyGraph.names.find(control.formProps.fmlaLink ?? '', control.sheet?.id)
  const range = sheet.getRangeByIndexes(rectangle.r1, rectangle.c1, rectangle.r2, rectangle.c2)
  sheet.changeCell(rectangle.r1, rectangle.c1, cell => (cell.value = linkedContentOf(control)))
  return new Map([[linked.name, { definedNames: name ? [name] : [], sheet, range }]])
}
