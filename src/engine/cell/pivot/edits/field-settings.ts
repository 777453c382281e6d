/** Settings of a single field of a pivot table. */
import type { PivotDraft } from '../pivot-draft'
import { withSubtotalItems } from '../table/field-items'
import { withDefaults } from '../table/own-kinds'
import { DataConsolidateFunction, subtotalFlags } from '../table/pivot-codes'
import { type PivotField, PivotFieldExtension } from '../table/pivot-field'

type FieldValues = Pick<
  PivotField,
  | ('name' | 'outline' | 'compact' | 'insertBlankRow' | 'defaultSubtotal' | 'subtotalTop')
  | ('showAll' | 'includeNewItemsInFilter' | 'subtotalCaption')
>

/** Settings to change. Missing ones stay as they are. */
export interface PivotFieldSettings extends Partial<FieldValues> {
  /** Whether outer labels are repeated in each line. */
  readonly fillDownLabels?: boolean
  readonly subtotalFunctions?: readonly DataConsolidateFunction[]
}

/**
 * Sets the flags of the given subtotal functions and clears all others. Functions without a flag, such as the default
 * one, are ignored.
 */
export function setSubtotalFunctions(field: PivotField, functions: readonly DataConsolidateFunction[]): void {
  for (const [flag, code] of Object.entries(subtotalFlags)) Object.assign(field, { [flag]: functions.includes(code) })
}

export function applyFieldSettings(
  { table }: PivotDraft,
  fieldIndex: number,
  { fillDownLabels, subtotalFunctions: functions, ...settings }: PivotFieldSettings,
): void {
  const { pivotFields = [] } = table
  const field = pivotFields[fieldIndex]?.copy()
  if (!field) return
  Object.assign(field, Object.fromEntries(Object.entries(settings).filter(([, value]) => value !== undefined)))
  if (fillDownLabels !== undefined) {
    const extension = field.extension?.copy() ?? withDefaults(PivotFieldExtension)
    field.extension = Object.assign(extension, { fillDownLabels })
  }
  if (functions) setSubtotalFunctions(field, functions)
  if (field.items) field.items = withSubtotalItems(field)
  table.pivotFields = pivotFields.with(fieldIndex, field)
}
