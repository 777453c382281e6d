/** What the user can set for a whole pivot table. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { CacheSource } from '../cache/pivot-cache'
import { findSourceCells } from '../cache/source'
import type { PivotDraft } from '../pivot-draft'
import { withSubtotalItems } from './field-items'
import { withDefaults } from './own-kinds'
import { placePageFields } from './page-fields'
import type { PivotField } from './pivot-field'
import { type PivotTable, PivotTableExtension } from './pivot-table'

type TableSettings = Pick<
  PivotTable,
  | ('rowGrandTotals' | 'colGrandTotals' | 'pageOverThenDown' | 'pageWrap' | 'showHeaders')
  | ('compact' | 'outline' | 'gridDropZones' | 'useAutoFormatting')
>
type FieldSettings = Pick<PivotField, 'insertBlankRow' | 'defaultSubtotal' | 'subtotalTop'>

/** What is missing stays. `compact` and `outline`, and those of fields, hold for the whole table with all its fields. */
export interface PivotSettings extends Partial<TableSettings>, Partial<FieldSettings> {
  readonly name?: string
  readonly hideValuesRow?: boolean
  /** Outer labels stand in each line. */
  readonly fillDownLabels?: boolean
  readonly source?: Readonly<CacheSource>
  readonly title?: string
  readonly description?: string
}

/** Puts the table on another source; answers why it can't. */
export type ChangeSource = (draft: PivotDraft, source: Readonly<CacheSource>) => ErrorId | undefined

const { InvalidNameError, PivotSourceError } = c_oZylError.ID

/** Two tables of a sheet never have the same name, however it is written. */
export function refusePivotTableName({ sheet, table }: PivotDraft, name: string): ErrorId | undefined {
  const wanted = name.trim().toUpperCase()
  const isTaken = sheet.pivotTables.some(other => other.id !== table.id && other.name?.toUpperCase() === wanted)
  return wanted === '' || isTaken ? InvalidNameError : undefined
}

/** Answers why nothing has changed. */
export function applyPivotSettings(
  draft: PivotDraft,
  settings: PivotSettings,
  changeSource: ChangeSource,
): ErrorId | undefined {
  const { table, workbook, cache } = draft
  const { name, hideValuesRow, fillDownLabels, source, title, description, ...others } = settings
  const refusal = name === undefined ? undefined : refusePivotTableName(draft, name)
  if (refusal !== undefined) return refusal
  if (source && !cache.cacheSource?.isEqual(source)) {
    if (!findSourceCells(workbook, { cacheSource: source })) return PivotSourceError
    const error = changeSource(draft, source)
    if (error !== undefined) return error
  }
  if (name !== undefined) table.name = name.trim()
  const { insertBlankRow, defaultSubtotal, subtotalTop, ...ofTable } = others
  const { compact, outline } = ofTable
  // The values are one more field.
  Object.assign(table, given({ ...ofTable, compactData: compact, outlineData: outline }))
  const ofFields = given({ compact, outline, insertBlankRow, defaultSubtotal, subtotalTop })
  if (Object.keys(ofFields).length > 0)
    table.pivotFields = table.pivotFields?.map(field => withSettings(field, ofFields))
  const ofExtension = given({
    hideValuesRow,
    fillDownLabelsDefault: fillDownLabels,
    altText: title,
    altTextSummary: description,
  })
  if (Object.keys(ofExtension).length > 0) {
    const extension = table.extension?.copy() ?? withDefaults(PivotTableExtension)
    table.extension = Object.assign(extension, ofExtension)
  }
  placePageFields(table)
  return undefined
}

function withSettings(field: Readonly<PivotField>, settings: object): Readonly<PivotField> {
  const changed = Object.assign(field.copy(), settings)
  if (changed.items && changed.defaultSubtotal !== field.defaultSubtotal) changed.items = withSubtotalItems(changed)
  return changed
}

/** Without what is not set. */
function given(settings: object): object {
  return Object.fromEntries(Object.entries(settings).filter(([, value]) => value !== undefined))
}
