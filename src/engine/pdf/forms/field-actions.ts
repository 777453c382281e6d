/** What fields do by themselves, and when. */
import { PdfTriggerType } from '../module/pdf-codes'
import type { CPdfField } from './field'
import { dataFields, widgetFields, type CPdfAction } from './field-props'

const { Keystroke, Validate, Calculate, Format } = PdfTriggerType
/** They belong to the field, wherever it is shown. */
const fieldTriggers: ReadonlySet<PdfTriggerType> = new Set([Keystroke, Validate, Calculate, Format])

export const isFieldTrigger = (trigger: PdfTriggerType | undefined): boolean =>
  trigger !== undefined && fieldTriggers.has(trigger)

export function actionsOf(field: CPdfField, trigger: PdfTriggerType): readonly Readonly<CPdfAction>[] {
  const { actions = [] } = isFieldTrigger(trigger) ? field.fieldData : field.props
  return actions.filter(action => action.trigger === trigger)
}

/** The first script of a trigger; empty without one. */
export const scriptOf = (field: CPdfField, trigger: PdfTriggerType): string =>
  actionsOf(field, trigger)[0]?.script ?? ''

/** In place of what there was for that trigger. Part of a step. */
export function setActions(field: CPdfField, trigger: PdfTriggerType, actions: readonly Readonly<CPdfAction>[]): void {
  const others = (before: readonly Readonly<CPdfAction>[] = []) => before.filter(action => action.trigger !== trigger)
  const joined = (before?: readonly Readonly<CPdfAction>[]) => {
    const next = [...others(before), ...actions]
    return next.length > 0 ? next : undefined
  }
  if (isFieldTrigger(trigger)) dataFields.actions.set(field.holder, joined(field.fieldData.actions))
  else widgetFields.actions.set(field, joined(field.props.actions))
}
