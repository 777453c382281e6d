/** Actions of form fields, and the events that trigger them. */
import { PdfTriggerType } from '../module/pdf-codes'
import type { CPdfField } from './field'
import { dataFields, widgetFields, type CPdfAction } from './field-props'

const { Keystroke, Validate, Calculate, Format } = PdfTriggerType
/** Triggers whose actions belong to the field itself, and not to one of the places where it is shown. */
const fieldTriggers: ReadonlySet<PdfTriggerType> = new Set([Keystroke, Validate, Calculate, Format])

export const isFieldTrigger = (trigger: PdfTriggerType | undefined): boolean =>
  trigger !== undefined && fieldTriggers.has(trigger)

export function actionsOf(field: CPdfField, trigger: PdfTriggerType): readonly Readonly<CPdfAction>[] {
  const { actions = [] } = isFieldTrigger(trigger) ? field.fieldData : field.props
  return actions.filter(action => action.trigger === trigger)
}

/**
 * Returns the script of the first action for a trigger, or an empty text if that action doesn't exist or isn't a
 * script.
 */
export const scriptOf = (field: CPdfField, trigger: PdfTriggerType): string =>
  actionsOf(field, trigger)[0]?.script ?? ''

/** Replaces the actions for a trigger. Must be called in an undo step. */
export function setActions(field: CPdfField, trigger: PdfTriggerType, actions: readonly Readonly<CPdfAction>[]): void {
  const others = (before: readonly Readonly<CPdfAction>[] = []) => before.filter(action => action.trigger !== trigger)
  const joined = (before?: readonly Readonly<CPdfAction>[]) => {
    const next = [...others(before), ...actions]
    return next.length > 0 ? next : undefined
  }
  if (isFieldTrigger(trigger)) dataFields.actions.set(field.holder, joined(field.fieldData.actions))
  else widgetFields.actions.set(field, joined(field.props.actions))
}
