/*
 * Carries out the actions that a form field has for a mouse or focus event. All of them run within
 * one call of `withinStep`, in order, and each is sent by its kind to a script, a form reset, a
 * change of visibility, a link or a page jump. A counter shared by the whole module limits how
 * many actions run, including those that other actions set off.
 */
import { openLink } from '../../common/base/links'
import { PdfActionType, PdfDisplay, PdfTriggerType } from '../module/pdf-codes'
import type { CPdfField } from './field'
import { actionsOf } from './field-actions'
import { widgetFields, type CPdfAction } from './field-props'
import type { CPdfForm } from './form'
import { changeValues, runScript, withinStep } from './form-steps'
import { followGoTo } from './goto-action'
import { FormEvent } from './scripts/script-event'

const eventNames = {
  [PdfTriggerType.MouseUp]: 'Mouse Up',
  [PdfTriggerType.MouseDown]: 'Mouse Down',
  [PdfTriggerType.MouseEnter]: 'Mouse Enter',
  [PdfTriggerType.MouseExit]: 'Mouse Exit',
  [PdfTriggerType.Focus]: 'Focus',
  [PdfTriggerType.Blur]: 'Blur',
} as const

/** Largest number of actions that one tap can trigger. */
const mostActions = 1000
let running = 0

/** Runs the actions that a field has for an event, one after the other. If one fails, the others still run. */
export function runActions(form: CPdfForm, field: CPdfField, trigger: keyof typeof eventNames): void {
  withinStep(() => runAll(form, field, trigger))
}

function runAll(form: CPdfForm, field: CPdfField, trigger: keyof typeof eventNames): void {
  // Only the call that finds the counter at 0 resets it. A nested call, made while an action runs,
  // sees at least 1 and adds to the same count, so actions that trigger each other stop after
  // 1000.
  const isOutermost = running === 0
  try {
    for (const action of actionsOf(field, trigger)) {
      if (running++ >= mostActions) return
      try {
        runAction(form, field, action, trigger)
      } catch (cause) {
        // Caught for each action, so the loop goes on with the next one.
        form.document.editor?.raise('zyl_onInternalFailure', cause)
      }
    }
  } finally {
    if (isOutermost) running = 0
  }
}

function runAction(
  form: CPdfForm,
  field: CPdfField,
  action: Readonly<CPdfAction>,
  trigger: keyof typeof eventNames,
): void {
  const { kind, script = '', names, isExcluding, isShowing, address, name } = action
  const { document } = form
  const isPress = trigger === PdfTriggerType.MouseUp || trigger === PdfTriggerType.MouseDown
  switch (kind) {
    case PdfActionType.Script:
      return runScript(form, script, () => new FormEvent(eventNames[trigger], field, { value: form.valueOf(field) }))
    case PdfActionType.ResetForm:
      return form.reset(names, isExcluding)
    case PdfActionType.Hide:
      return hideFields(form, isShowing !== true, names)
    case PdfActionType.URI:
      // Links open only on a mouse press or release, so moving the pointer or the focus over a
      // field never opens one.
      if (isPress && address !== undefined) openLink(address)
      return
    case PdfActionType.GoTo:
      // Another action may have moved the focus.
      if (trigger !== PdfTriggerType.Focus || document.active.current === field) followGoTo(document, action)
      return
    case PdfActionType.Named:
      return goToNamedPage(form, name)
  }
}

function hideFields(form: CPdfForm, isHidden: boolean, names?: readonly string[]): void {
  // Without `names`, all widgets of the form change. An empty list changes none.
  const widgets = names?.flatMap(name => form.fieldsBelow(name).flatMap(field => field.widgets)) ?? form.widgets
  changeValues(form, () => {
    for (const widget of widgets) widgetFields.display.set(widget, isHidden ? PdfDisplay.Hidden : PdfDisplay.Visible)
  })
}

function goToNamedPage({ document }: CPdfForm, name: string | undefined): void {
  const { viewer } = document.editor ?? {}
  if (!viewer) return
  const last = document.pages.length - 1
  const pages: Readonly<Record<string, number>> = {
    NextPage: Math.min(viewer.currentPage + 1, last),
    PrevPage: Math.max(viewer.currentPage - 1, 0),
    FirstPage: 0,
    LastPage: last,
  }
  // `hasOwn` keeps names such as `toString` from finding an inherited member instead of a page
  // index.
  const page = name === undefined || !Object.hasOwn(pages, name) ? undefined : pages[name]
  if (page !== undefined) viewer.goTo({ page })
}
