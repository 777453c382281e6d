/** Settings that apply to a whole pivot table. */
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

/**
 * Settings to change. Missing ones stay as they are. `compact`, `outline` and the settings of fields apply to all
 * fields of the table.
 */
export interface PivotSettings extends Partial<TableSettings>, Partial<FieldSettings> {
  readonly name?: string
  readonly hideValuesRow?: boolean
  /** Whether outer labels are repeated in each line. */
  readonly fillDownLabels?: boolean
  readonly source?: Readonly<CacheSource>
  readonly title?: string
  readonly description?: string
}

/** Gives the pivot table another source, or returns an error if that isn't possible. */
export type ChangeSource = (draft: PivotDraft, source: Readonly<CacheSource>) => ErrorId | undefined

const { InvalidNameError, PivotSourceError } = c_oZylError.ID

/** Returns an error if the name is empty or not a text, or if another pivot table of the sheet has it. Ignores case. */
export function refusePivotTableName({ sheet, table }: PivotDraft, name: unknown): ErrorId | undefined {
  if (typeof name !== 'string') return InvalidNameError
  const upperCaseName = name.trim().toUpperCase()
  const isTaken = sheet.pivotTables.some(other => other.id !== table.id && other.name?.toUpperCase() === upperCaseName)
  return upperCaseName === '' || isTaken ? InvalidNameError : undefined
}

/** Applies the settings, or returns an error, in which case nothing has changed. */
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
  // The data fields count as another field, which has its own settings.
  Object.assign(table, definedSettings({ ...ofTable, compactData: compact, outlineData: outline }))
  const ofFields = definedSettings({ compact, outline, insertBlankRow, defaultSubtotal, subtotalTop })
  if (Object.keys(ofFields).length > 0)
    table.pivotFields = table.pivotFields?.map(field => withSettings(field, ofFields))
  const ofExtension = definedSettings({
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

/** Returns the settings without undefined values. */
function definedSettings(settings: object): object {
  return Object.fromEntries(Object.entries(settings).filter(([, value]) => value !== undefined))
}
