import { onResetEngine } from '../../common/base/reset-engine'
import type { ControlWithSettings } from './control-settings'

/** All controls that show data of their document. They are referenced weakly, so that unused ones can be freed. */
const known = new Set<WeakRef<ControlWithSettings>>()
let noted = new WeakSet<ControlWithSettings>()
onResetEngine(() => {
  known.clear()
  noted = new WeakSet()
})

/** Registers a control if it shows data of its document. Has to be called whenever a control has got its settings. */
export function noteBinding(control: ControlWithSettings): void {
  if (!control.settings.binding || noted.has(control)) return
  noted.add(control)
  known.add(new WeakRef(control))
}

/** Returns the controls in a document's texts that show its data, in no particular order. */
export function boundControls(document: object): readonly ControlWithSettings[] {
  return [...known].flatMap(reference => {
    const control = reference.deref()
    if (!control) known.delete(reference)
    return control?.settings.binding && control.document === document ? control : []
  })
}
