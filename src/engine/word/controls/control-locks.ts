import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { replacingKinds } from '../text/paragraph/locked-items'
import { trackChanges } from '../text/props/track-changes-state'
import { ControlLock, kindOfControl, type CContentControlSettings, type ControlKind } from './control-settings'

/** Whether the lock of a control allows changes of its text. */
export function isControlEditable({ lock }: Readonly<CContentControlSettings>): boolean {
  return lock !== ControlLock.ContentLocked && lock !== ControlLock.AllLocked
}

export function isControlDeletable({ lock }: Readonly<CContentControlSettings>): boolean {
  return lock !== ControlLock.ControlLocked && lock !== ControlLock.AllLocked
}

/** Kinds of controls in which the user chooses something instead of typing. */
const chosenKinds: ReadonlySet<ControlKind> = new Set(['checkBox', 'dropDownList', 'picture'])

/** Whether the user can type in a control of this kind. Its lock can still forbid it. */
export function isTypedInto(settings: Readonly<CContentControlSettings>): boolean {
  return !chosenKinds.has(kindOfControl(settings))
}

const removing: ReadonlySet<LockCheckKind> = new Set([LockCheckKind.CheckRemove, LockCheckKind.CheckDelete])
const formatting: ReadonlySet<LockCheckKind> = new Set([
  LockCheckKind.CheckParaProps,
  LockCheckKind.CheckCurrentParagraph,
])

/**
 * Whether a control refuses a change of its text or its own removal. `isWhole` says whether the whole control is
 * selected.
 */
export function refusesInControl(
  settings: Readonly<CContentControlSettings>,
  kind: LockCheckKind,
  isWhole: boolean,
): boolean {
  if (formatting.has(kind)) return false
  if (isWhole && removing.has(kind) && !isControlDeletable(settings)) return true
  // While changes are tracked, only the text would go, and nobody could fill in the empty control.
  if (!isControlEditable(settings)) return !isWhole || !removing.has(kind) || trackChanges.isOn
  return replacingKinds.has(kind) && !isTypedInto(settings)
}
