import { onResetEngine } from '../../common/base/reset-engine'
import type { ControlWithSettings } from './control-settings'

/** Controls that show data of their document, as long as somebody holds them. */
const known = new Set<WeakRef<ControlWithSettings>>()
let noted = new WeakSet<ControlWithSettings>()
onResetEngine(() => {
  known.clear()
  noted = new WeakSet()
})

/** To be called whenever a control has got its settings. */
export function noteBinding(control: ControlWithSettings): void {
  if (!control.settings.binding || noted.has(control)) return
  noted.add(control)
  known.add(new WeakRef(control))
}

/** Those that stand in a text of the document, however they came there, in no order. */
export function boundControls(document: object): readonly ControlWithSettings[] {
  return [...known].flatMap(reference => {
    const control = reference.deref()
    if (!control) known.delete(reference)
    return control?.settings.binding && control.document === document ? control : []
  })
}
