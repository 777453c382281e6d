import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { ControlLock, kindOfControl, type CContentControlSettings, type ControlKind } from './control-settings'

/** The text of the control can be changed, as far as its lock goes. */
export function isControlEditable({ lock }: Readonly<CContentControlSettings>): boolean {
  return lock !== ControlLock.ContentLocked && lock !== ControlLock.AllLocked
}

export function isControlDeletable({ lock }: Readonly<CContentControlSettings>): boolean {
  return lock !== ControlLock.ControlLocked && lock !== ControlLock.AllLocked
}

/** Their text follows from what is chosen. */
const chosenKinds: ReadonlySet<ControlKind> = new Set(['checkBox', 'dropDownList', 'picture'])

/** Somebody can type in the control, unless its lock forbids that. */
export function isTypedInto(settings: Readonly<CContentControlSettings>): boolean {
  return !chosenKinds.has(kindOfControl(settings))
}

const removing: ReadonlySet<LockCheckKind> = new Set([LockCheckKind.CheckRemove, LockCheckKind.CheckDelete])
const formatting: ReadonlySet<LockCheckKind> = new Set([
  LockCheckKind.CheckParaProps,
  LockCheckKind.CheckCurrentParagraph,
])

/** The control forbids such a change in it. `isWhole`: all of it is selected. */
export function refusesInControl(
  settings: Readonly<CContentControlSettings>,
  kind: LockCheckKind,
  isWhole: boolean,
): boolean {
  if (formatting.has(kind)) return false
  if (isWhole && removing.has(kind) && !isControlDeletable(settings)) return true
  if (!isControlEditable(settings)) return !(isWhole && removing.has(kind))
  return kind === LockCheckKind.CheckAddText && !isTypedInto(settings)
}
